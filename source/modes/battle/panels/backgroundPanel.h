// One of the two shutters that cover the battle while the teams choose, each with three doors over what can be
// chosen. Where they meet, the upper one has locks and a display with two help lines.
#pragma once

#include "core/gameObject.h"
#include "core/steps.h"

class QGM_ActorResource;
class QGM_BattleTextures;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

enum QGM_EBackgroundState {  // one leads to the next
    QGM_BACKGROUND_CLOSE = 1,
    QGM_BACKGROUND_CLOSELOCKS,
    QGM_BACKGROUND_EXTENDBARS,
    QGM_BACKGROUND_RETRACTBARS,
    QGM_BACKGROUND_OPENLOCKS,
    QGM_BACKGROUND_OPEN
};

class QGM_BattleDisplayBackgroundPanel : public QGM_Object {
  public:
    static constexpr int kDoors = 3;

    QGM_BattleDisplayBackgroundPanel(int side, QGM_OverlayManager* manager, const QGM_BattleTextures& textures);

    // Close leads to extended bars and RetractBars to an open panel.
    void SetState(QGM_EBackgroundState state) { m_states.Begin(state); }
    void Update(float seconds);

    void OpenDoor(int door);
    void CloseDoor(int door);

    // Nothing on the lower shutter.
    void SetHelp(const char* left, const char* right);  // keys of texts; NULL: none
    void ToggleFadeHelp(int on);                        // the right line takes turns with "help"
    void ExtendBars();
    void RetractBars();

  private:
    enum Sound { DOORUP, DOORDOWN, SLIDE, LOCK, UNLOCK, EXTEND, RETRACT };

    struct Door {
        QGM_OverlaySet* set;
        QGM_TextureOverlay* shadows[2];
        bool isOpen = false;
    };

    static std::span<const QGM_StepRow<QGM_BattleDisplayBackgroundPanel>> States();

    void MakeShutter(const QGM_BattleTextures& textures);
    void MakeDoor(int door, const QGM_BattleTextures& textures);
    void MakeLocks();
    void MakeBar(int bar, const QGM_BattleTextures& textures);
    void Slide(float y, float alpha);
    void TakeTurns(float seconds);
    void ShowTypeHelp(bool on);
    void Request(Sound sound) { m_sounds |= 1u << sound; }

    template <QGM_EBackgroundState state, int milliseconds>
    void Continue();
    void Close();
    void CloseLocks();
    void OpenLocks();
    void Open();

    QGM_Steps<QGM_BattleDisplayBackgroundPanel> m_states{this, States()};
    int m_side;
    QGM_OverlayManager* m_manager;
    QGM_OverlaySet* m_shutter;
    Door m_doors[kDoors];
    QGM_ActorResource* m_lock = nullptr;  // here and below: the upper one's
    QGM_OverlaySet* m_lockSet = nullptr;
    QGM_OverlaySet* m_bars[2] = {};
    QGM_StringOverlay* m_help[2] = {};
    QGM_StringOverlay* m_typeHelp = nullptr;
    float m_turnSeconds = 0;  // for which the right line stands already
    bool m_takesTurns = false;
    bool m_isTypeHelp = false;  // in place of the right line
    uint32_t m_sounds = 0;      // to be played with the next update, each once
};
