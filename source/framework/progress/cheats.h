// Cheats, unlocked by sequences of buttons on the first pad. The first sequence makes the others work, as the page
// of cheats does while it is open.
#pragma once

#include <cstdint>
#include <string>

constexpr int kCheats = 17;

class QGM_CheatControl {
  public:
    void Update();  // once a picture, after the pads were read
    void ResetCombo();
    void ActionCheatCombo(int cheat);
    void AllowAllCheats(int on) { m_enabled = on != 0; }
    bool IsComboPressed() const;  // whether a button that the sequences are made of was just pressed
    std::string GetComboString(int cheat) const;  // the sequence as pictures in a text
    void CreateGUI();

    uint8_t m_livesHeld = 0;
    uint8_t m_batteryHeld = 0;
    int8_t m_lastCheat = -1;  // that was entered; its reader clears it

  private:
    void NotePress(int button);

    static constexpr int kPresses = 15;

    bool m_enabled = false;
    char m_presses[kPresses] = {};  // the newest last, each by its button's letter
};

inline QGM_CheatControl g_cheat;
inline int g_cheatDontLoadSound = 0;

// Set by the debug menu alone.
inline int t_debugCutscene = 0;
