// A running effect, the base of every kind. A kind reads the values of its definition by their places: numbers in
// every update, so that tools can change them while it runs, but counts that set the size of something only once.
#pragma once

#include <memory>

#include "bDisplay/renderState.h"
#include "core/screenSpace.h"
#include "effects/fxData.h"
#include "effects/fxTypes.h"
#include "effects/transformInfo.h"

class QGM_FxManager;

enum QGM_EFxFlag : uint32_t {
    QGM_FX_STARTSINITIALISING = 0x01,
    QGM_FX_SHUTSDOWN = 0x02,  // at the end of its time, instead of dying: it then fades and sets its death itself
    QGM_FX_VOLATILE = 0x04,
    QGM_FX_ENDLESS = 0x08,
    QGM_FX_KINDSWITCH = 0x10,    // for electricity conductors: widths count in pixels
    QGM_FX_OVEROVERLAYS = 0x20,  // drawn over the overlays
};

enum QGM_EFxState { QGM_FXSTATE_INITIALISING, QGM_FXSTATE_ALIVE, QGM_FXSTATE_SHUTDOWN, QGM_FXSTATE_DEATH };

constexpr float kUntilStopped = -1;  // a lifetime

// What an effect is made from.
struct QGM_FxStart {
    QGM_FxManager* manager = nullptr;
    const _QGM_Fx* definition = nullptr;
    std::unique_ptr<QGM_TransformInfo> where = nullptr;
    float lifetime = 0;
    int value = 0;
};

class QGM_FxInstance : public QGM_Object {
  public:
    explicit QGM_FxInstance(QGM_FxStart& start, uint32_t flags = 0);
    QGM_FxInstance(const QGM_FxInstance&) = delete;
    virtual ~QGM_FxInstance() = default;

    virtual int Update(float seconds);  // 0 when it is dead; kinds call it at the end of their own
    virtual void Draw() = 0;
    virtual void Restart();

    // NULL until there is a place. While its actor is away, an effect stays where it was.
    const QGM_Place* Place();
    // 0 while the definition is away with its script: the effect then waits, undrawn.
    int FindDefinition();

    float Number(int parameter) const { return m_definition->Number(parameter); }
    int Integer(int parameter) const { return m_definition->Integer(parameter); }
    int Count(int parameter, int least, int most) const { return m_definition->Count(parameter, least, most); }
    NameCRC Name(int parameter) const { return m_definition->Name(parameter); }
    // Red, green and blue from there on.
    QGM_Colour Colour(int parameter, float alpha = 1, QGM_Colour full = kFullColour) const {
        return MakeColour(Number(parameter), Number(parameter + 1), Number(parameter + 2), alpha, full);
    }
    EBBlendMode BlendMode(int parameter) const;  // 1 subtracts, 2 blends by alpha, others add

    QGM_FxManager* const m_manager;
    const std::string m_name;
    const NameCRC m_nameCRC;
    const QGM_EFxType m_type;
    const _QGM_Fx* m_definition;
    const std::unique_ptr<QGM_TransformInfo> m_where;  // NULL for kinds that sit nowhere
    float m_age = 0;
    float m_lifetime;
    float m_drawTime = 0;  // in frames
    QGM_EFxState m_state;
    uint32_t m_flags;
    int m_value;
    int m_updateWhenPaused = 0;
    int m_enabled = 1;  // otherwise it is neither updated nor drawn

  private:
    QGM_Place m_place;
    bool m_placed;
};

// A texture of the effects package that a parameter names. It goes with the effect that holds it.
class QGM_FxTexture {
  public:
    explicit QGM_FxTexture(NameCRC name);
    QGM_FxTexture(const QGM_FxTexture&) = delete;
    ~QGM_FxTexture();

    operator _TBTexture*() const { return m_resource->m_texture; }  // NULL while its package is away
    QGM_TextureResource* operator->() const { return m_resource; }

  private:
    QGM_TextureResource* m_resource;
};
