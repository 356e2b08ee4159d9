/*
 * Shows a row of robots on a framed board, each with a name, a shadow and a label. The overlays
 * are made once, hidden, and reused: SetRobots swaps the models and lays out their places, Open
 * fades in the frame, ShowRobots sets the labels and brings up the robots, and Close takes both
 * from sight. Labels belong to robots by their position in the list.
 */
#include "spotterBoard.h"

#include <algorithm>
#include <utility>

#include "minigameFile.h"
#include "overlays/actorOverlay.h"
#include "overlays/menuLook.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"
#include "resources/stringTable.h"
#include "spotterRobots.h"

namespace {

constexpr float kFadeSeconds = 0.5f;
constexpr float kWidth = 420, kWidestPlace = 180, kShare = 0.9f;    // of the robots, within the frame
constexpr float kMiddleY = 28, kNameDepth = 28, kLabelHeight = 12;  // names stand below the robots, labels above
constexpr float kShadowWidth = 100, kShadowHeight = 24;

}  // namespace

// What is made first lies on top.
QGM_SpotterBoard::QGM_SpotterBoard(QGM_OverlayManager& manager) : m_robotSet(AddHiddenSet(manager, "Robots")) {
    constexpr float kPivot[4] = {0, 0, 0, 1};
    auto* shadow = g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_PLAYERICONS, "shadow.tga");
    for (Place& place : m_places) {
        place.label = AddText(m_robotSet, {0, 0, QGM_TEXT_COLOURBUTTONS, kMenuRed, 1.4f, 1.4f});
        place.label->AlterTo(QGM_INFO_SCALE, 1.6f, 1.6f, 0, 0, 0.3f, 0, 0, QGM_TASK_PINGPONG);
        place.name = AddText(m_robotSet, {0, 0, 0, kMenuRed});
        place.view = m_robotSet->AddOverlay(new QGM_ActorOverlay(0, 0, kWidestPlace, kWidestPlace, nullptr, kPivot,
                                                                 300, 1, 1, 1, 1, QGM_STYLE_BLENDED, 0));
        place.view->SetupFrontLight();
        place.shadow = AddPicture(m_robotSet, shadow, {0, 0, kShadowWidth, kShadowHeight});
    }
    m_frame = AddHiddenSet(manager, "Board");
    m_title = AddText(m_frame, {0, 160, QGM_TEXT_SHADOW | QGM_TEXT_PLATE});
    m_prompt = AddText(m_frame, {0, -130, QGM_TEXT_COLOURBUTTONS, kMenuRed}, "STR_HELP_TEXT_CONTINUE");
    // Made last, so the box lies behind the texts and the robots.
    AddBox(m_frame, {0, 10, 450, 340});
}

// Side by side; the fewer, the larger.
void QGM_SpotterBoard::SetRobots(const std::vector<int>& robots) {
    const int count = int(robots.size());
    // Two robots get 180 each, at x = -90 and 90; three get 420 / 3 = 140, at -140, 0 and 140. An
    // empty list only clears the places.
    const float width = std::min(kWidth / float(count), kWidestPlace);
    for (int i = 0; i < kMostRobots; ++i) {
        Place& place = m_places[i];
        // Places are emptied whether or not they are filled again. The exchange leaves null
        // behind, so the robot of a place that stays empty isn't removed twice.
        if (place.robot) g_resourceManager->RemoveResource(std::exchange(place.robot, nullptr));
        place.view->SetActor(nullptr);
        place.name->SetString(nullptr);
        SetAlpha(place.shadow, 0);
        if (i < count) SetRobot(place, robots[i], width * (float(i) - float(count - 1) / 2), width);
    }
}

void QGM_SpotterBoard::SetRobot(Place& place, int number, float x, float width) {
    const QGM_SpotterRobot& robot = g_spotterRobots[number];
    // At a width of 140 the ground is 28 - 70 = -42, the name stands at -70 and the label at -42 +
    // 140 + 12 = 110. The shadow shrinks with the robot, to 140 / 180 of its own scale.
    const float ground = kMiddleY - width / 2, shadow = robot.shadow * width / kWidestPlace;
    place.robot = LoadMinigameFile<QGM_ActorResource>(QGM_MINIGAME_MGAMES6, robot.model, "breathe",
                                                      QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT);
    place.view->SetActor(place.robot);
    place.view->SetSize(width, width);
    place.view->FitActor(kShare);
    place.view->SetInfo(QGM_INFO_POSITION, x, kMiddleY, 0, 0);
    place.shadow->SetInfo(QGM_INFO_POSITION, x, ground, 0, 0);
    place.shadow->SetInfo(QGM_INFO_SCALE, shadow, shadow, 0, 0);
    SetAlpha(place.shadow, 0.6f);
    place.name->SetString(g_strings->String("STR_ROBOTNAME_FIRST", robot.name));
    place.name->SetInfo(QGM_INFO_POSITION, x, ground - kNameDepth, 0, 0);
    place.label->SetInfo(QGM_INFO_POSITION, x, ground + width + kLabelHeight, 0, 0);
}

void QGM_SpotterBoard::Open(const char16_t* title) {
    m_title->SetString(title);
    m_title->FitInto(kWidth);
    SetAlpha(m_prompt, 0);
    m_prompts = false;
    m_frame->AlphaFade(1, kFadeSeconds, 0);
}

void QGM_SpotterBoard::ShowRobots(const std::vector<std::u16string>& labels) {
    // Every place is set, so that a shorter list doesn't leave old labels standing.
    for (int i = 0; i < kMostRobots; ++i)
        m_places[i].label->SetString(i < int(labels.size()) ? labels[i].c_str() : nullptr);
    m_robotSet->AlphaFade(1, kFadeSeconds, 0);
}

// Models don't fade.
void QGM_SpotterBoard::HideRobots() { m_robotSet->SetVisible(0); }

void QGM_SpotterBoard::ShowPrompt() {
    // May be called in every step: only the first call after Open, which resets m_prompts, starts
    // the fade.
    if (!std::exchange(m_prompts, true)) SetAlpha(m_prompt, 1, 1);
}

void QGM_SpotterBoard::Close() {
    // The robots vanish at once while the frame takes half a second. Their models stay loaded
    // until the next SetRobots.
    HideRobots();
    m_frame->AlphaFade(0, kFadeSeconds, 0);
}
