// Screens that explain a picture by labels around it. One press of A closes them.
#pragma once

#include "resources/packageNames.h"
#include "states/resourceGameState.h"

class QGM_OverlaySet;

class QGM_HelpGameState : public QGM_ResourceGameState {
  public:
    int Activate() override;
    void Update() override;

  protected:
    struct Label {
        float x, y;
        uint32_t side;  // of the text, that lies at x; 0: its middle
        float width;    // a longer text gets smaller letters
    };

    QGM_HelpGameState(const char* name, const char* titleKey, QGM_EMiscPackage package, const char* picture);
    void AddLabel(const Label& label, const char16_t* text);

  private:
    QGM_EMiscPackage m_package;
    QGM_OverlaySet* m_set;
};

// What the buttons do in the mode that the player comes from. Without texts all labels say "None".
class QGM_PadHelpGameState : public QGM_HelpGameState {
  public:
    QGM_PadHelpGameState(const char* name, const _QGM_PadHelpText* texts);
};

// What the parts of a robot's card in a battle mean.
class QGM_RobotCardHelpGameState : public QGM_HelpGameState {
  public:
    explicit QGM_RobotCardHelpGameState(const char* name);
};
