// The board between the rounds: a title, the robots that are to be counted, and the button to go on.
#pragma once

#include <array>
#include <string>
#include <vector>

class QGM_ActorOverlay;
class QGM_ActorResource;
class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_StringOverlay;
class QGM_TextureOverlay;

class QGM_SpotterBoard {
  public:
    explicit QGM_SpotterBoard(QGM_OverlayManager& manager);

    void SetRobots(const std::vector<int>& robots);
    void Open(const char16_t* title);
    void ShowRobots(const std::vector<std::u16string>& labels);  // one above each, or none
    void HideRobots();
    void ShowPrompt();
    void Close();

  private:
    static constexpr int kMostRobots = 5;
    struct Place {
        QGM_StringOverlay* label;
        QGM_StringOverlay* name;
        QGM_ActorOverlay* view;
        QGM_TextureOverlay* shadow;
        QGM_ActorResource* robot = nullptr;
    };

    void SetRobot(Place& place, int number, float x, float width);

    QGM_OverlaySet* m_robotSet;
    std::array<Place, kMostRobots> m_places;
    QGM_OverlaySet* m_frame;
    QGM_StringOverlay* m_title;
    QGM_StringOverlay* m_prompt;
    bool m_prompts = false;
};
