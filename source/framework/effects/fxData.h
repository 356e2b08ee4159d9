// The definitions of all effects, by name. They come from the scripts of the effects package and go with them.
// A script lists definitions, each with a type and up to 82 values:
//     "wheelsmoke" { SMOKE 24 "smoke.bmp" 1.5 ... }
#pragma once

#include "core/parser.h"
#include "resources/fileResources.h"

constexpr int kFxParameters = 82;
inline constexpr char kFxPackage[] = "general\\effects";

struct _QGM_Fx {
    char name[32] = "";
    NameCRC nameCRC{};  // 0 in a free record
    NameCRC scriptCRC{};
    int32_t type = 0;  // QGM_EFxType
    // Floats, whole numbers and CRCs of texts, as the script has them. Whole numbers that are written for floats
    // and floats for whole numbers count as what they are worth.
    uint32_t parameters[kFxParameters] = {};

    float Number(int parameter) const;
    int Integer(int parameter) const;
    int Count(int parameter, int least, int most) const;
    NameCRC Name(int parameter) const { return NameCRC(parameters[parameter]); }
    void Set(int parameter, float number);
    void Set(int parameter, int number);
    void Set(int parameter, NameCRC name) { parameters[parameter] = uint32_t(name); }
};

class QGM_FxData : public QGM_Object {
  public:
    QGM_FxData();
    QGM_FxData(const QGM_FxData&) = delete;

    _QGM_Fx* FindEffect(const char* name) { return FindEffect(bkStringCRC(name)); }
    _QGM_Fx* FindEffect(NameCRC name);  // the first one, in the order in which they were read
    _QGM_Fx* FindFreeEffectSlot(int* index = nullptr);
    _QGM_Fx* ClearEffect(int index);
    void ClearScriptFx(NameCRC script);

    _QGM_Fx m_effects[580];
};

inline QGM_FxData* g_fxData = nullptr;

class QGM_ParserFx : public QGM_Parser {
  public:
    QGM_ParserFx(std::string_view text, const char* scriptName);

    // Fills the record with the next definition; what is wrong is left out and logged. 0 at the end of the script.
    int ReadDefinition(_QGM_Fx* fx);

  private:
    int ReadName(_QGM_Fx* fx);
    int ReadParameters(_QGM_Fx* fx);
    void FindNextDefinition();
};

class QGM_FxScriptResource : public QGM_ScriptResource {
  public:
    QGM_FxScriptResource(QGM_FxData* data, NameCRC package, const char* file)
        : QGM_ScriptResource(package, file), m_data(data) {}

    int Load(_TBPackageIndex* package) override;
    void Unload() override;

  private:
    QGM_FxData* m_data;
};
