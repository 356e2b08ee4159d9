// Prints definitions as entries of an effect script, for their place in disc/data/effects.
#pragma once

#include <string>

#include "effects/fxData.h"

const char* FindTextureName(NameCRC texture);  // "" for none, NULL when the name isn't known

// On one line. "" when a texture's name isn't known, since it can't be read again then.
std::string PrintFx(const _QGM_Fx& fx);

// Saves for a tool, which shows for a while what came of it.
class QGM_FxSaver {
  public:
    // To "effects\NAME_NUMBER.fxs" in the folder of tools (--host), with another number each time. 0 when it
    // failed.
    int Save(const _QGM_Fx* fx);
    void Draw(float x, float y);

  private:
    const char* m_message = "";
    float m_timeLeft = 0;
};
