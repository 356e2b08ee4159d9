// The box in which someone talks to the player: lines with a portrait and a voice, shown one at a time. Its owner
// reads the pad and calls DisplayNextDialog and DisplayPrevDialog. A text that begins with "R:" is spoken by Marit,
// "S:" Strunn, "D:" Halden, "L:" Lorna, "V:" Vexlo. One that holds "@(?" is a question, to be answered with yes or
// no.
#pragma once

#include <vector>

#include "bKernel/crc.h"
#include "core/gameObject.h"
#include "overlays/menuLook.h"

class QGM_OverlayManager;
class QGM_TextureOverlay;
class QGM_TextureResource;

enum QGM_EPortrait {
    QGM_PORTRAIT_NONE,
    QGM_PORTRAIT_MARIT,
    QGM_PORTRAIT_STRUNN,
    QGM_PORTRAIT_HALDEN,
    QGM_PORTRAIT_LORNA,
    QGM_PORTRAIT_VEXLO,
    QGM_PORTRAIT_COUNT
};

constexpr float kDialogLow = -75, kDialogHigh = 75;  // places of the box, in the lower and the upper half

class QGM_ExploreDialog : public QGM_Object {
  public:
    QGM_ExploreDialog();  // in the active state, to which the box belongs
    QGM_ExploreDialog(const QGM_ExploreDialog&) = delete;
    virtual ~QGM_ExploreDialog() = default;

    // Adds a line with its voice: one of the game's texts, by key or index. The new line becomes the current one:
    // call ResetDialog after the last.
    int Say(const char* key, QGM_EPortrait portrait = QGM_PORTRAIT_NONE, float y = kDialogLow);
    int Say(int string, QGM_EPortrait portrait = QGM_PORTRAIT_NONE, float y = kDialogLow);

    // The long forms. The colours count for nothing, and the text must live as long as the line.
    int AddDialog(const char* key, float y, float r, float g, float b, float a, int icon, int question);
    int AddDialog(const char16_t* text, float y, float r, float g, float b, float a, NameCRC speech, int question,
                  int icon);
    void ClearDialogList();
    int DialogReadyToGo() const { return !m_nodes.empty(); }  // has lines

    void ResetDialog();       // to the first line
    int DisplayNextDialog();  // also opens the box; 0 when it has closed after the last line
    int DisplayPrevDialog();  // 0 when there is none
    int IsShown() const { return m_shown; }
    int GetLine() const { return int(m_current); }      // on show, from 0
    int IsQuestion() const { return m_questionShown; }  // the line that is shown

  private:
    struct Node {
        const char16_t* text;
        float y;
        int icon;
        int question;
        NameCRC speech;
    };

    int AddLine(int string, int icon, float y, int question);
    void DisplayDialog();
    void ShowPrompts();
    void SetIcon(int icon);
    void Speak() const;

    std::vector<Node> m_nodes;
    size_t m_current = 0;
    QGM_OverlayManager* m_overlayManager;
    QGM_OverlaySet* m_set;
    QGM_StringOverlay* m_textBox;
    QGM_HelpLine m_prompts;
    QGM_TextureOverlay* m_iconOverlay;
    QGM_TextureResource* m_iconTexture = nullptr;
    int m_icon = 0;  // the portrait that is loaded
    int m_shown = 0;
    int m_questionShown = 0;
};
