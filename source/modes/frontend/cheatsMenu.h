// The cheats that were found, each with its buttons. While the page is shown all of them can be entered.
#pragma once

#include "frontEndMenu.h"

class QGM_FrontEndMenuCheats : public QGM_FrontEndMenu {
  public:
    QGM_FrontEndMenuCheats(QGM_FrontEnd* frontEnd, const QGM_MenuPageRow& row);

    QGM_EMenuPage Update() override;
    void SelectItem(int firstShown, int) override;  // scrolls
    void StartFadeIn(int item) override;
    void StartFadeOut() override;

  private:
    void SetStrings();
    void ShowEntered(int cheat);
    void ScrollTo(int row);
    void PlaceRows(float scrollSeconds, float fadeSeconds);

    struct Row {
        int cheat;
        QGM_StringOverlay* name;
        QGM_StringOverlay* combo;
    };
    std::vector<Row> m_cheats;
    QGM_StringOverlay* m_emptyHint;
    QGM_HelpLine m_help;
    QGM_TextureOverlay* m_moreAbove;
    QGM_TextureOverlay* m_moreBelow;
    bool m_listChanged = true;
};
