/*
 * Counts the leaks that cubes have plugged and turns the count into growing effects and, at four,
 * into the release of the bell. In each picture Update compares every cube with the leaks; a match
 * fixes the cube, ends that leak's effect and starts the next stage, while the stage before runs
 * on for about a second. The fourth plug sends the bell, and Gorrak if he is still here, on their
 * way and finishes the room.
 */
#include "rooms/omrahChamber.h"

#include <algorithm>
#include <numbers>

#include "bMaths/quaternion.h"
#include "core/frameInfo.h"
#include "effects/fxManager.h"
#include "effects/transformInfo.h"
#include "progress/gameData.h"
#include "sound/sfxManager.h"

namespace {

constexpr const char* kCubes[] = {"roll;A", "roll;B", "roll;C", "roll"};
// Row i gives the block kept in m_leaks[i] and the effect that Plug stops for it, so the two must
// stay paired. The order of kCubes is free, since any cube may plug any leak.
constexpr struct {
    const char *block, *effect;
} kLeakRows[] = {{"dummy;A", "omrah leak effect 2"},
                 {"dummy;C", "omrah leak effect 3"},
                 {"dummy;B", "omrah leak effect 4"},
                 {"dummy", "omrah leak effect"}};

constexpr int kFloor[3] = {15, 5, 14};  // the tile below the bell
constexpr float kFadeSeconds = 1;

std::string StageEffect(int stage) { return "omrah_stage" + std::to_string(stage); }

std::unique_ptr<QGM_TransformInfo> BelowBell() {
    // In x and z this is the middle of the tile in kFloor, with tiles of 250: 15.5 times 250 is
    // 3875, and 14.5 times 250 is 3625.
    constexpr float kPlace[4] = {3875, 1275, 3625, 1};
    constexpr float kUpwards[4] = {1, 0, 0, std::numbers::pi_v<float> / 2};  // an axis, and the angle about it
    float orientation[4];
    bmRotationToQuat(orientation, kUpwards);
    return std::make_unique<QGM_VectorTransformInfo>(kPlace, orientation);
}

}  // namespace

int QGM_OmrahChamber::Init() {
    if (!QGM_StoryRoom::Init()) return 0;
    for (size_t i = 0; i < kLeaks; ++i)
        if (!Know(kCubes[i], m_cubes[i]) || !Know(kLeakRows[i].block, m_leaks[i])) return 0;
    if (!Know("omrah unit MESH", m_bell)) return 0;
    // Once he is won he isn't looked for, so m_gorrak stays null and Release has to test it.
    if (g_gameData.m_garage.m_collected[QGM_ROBOT_GORRAK]) return 1;
    if (!Know("GORRAK_PICKUP", m_gorrak)) return 0;
    if (!IsRoomFinished()) Shut(1);
    return 1;
}

// Nobody meets him through the glass.
void QGM_OmrahChamber::Shut(int isIn) {
    m_gorrak->m_collisionType = isIn ? QGM_COLLIDE_FULL : QGM_COLLIDE_NONE;
    m_gorrak->m_direction = isIn ? QGM_DIRECTION_STOPPED : QGM_DIRECTION_FORWARD;
}

void QGM_OmrahChamber::Update() {
    QGM_StoryRoom::Update();
    if (!Runs() || IsRoomFinished()) return;
    for (QGM_CollisionBlock* cube : m_cubes) {
        const auto leak = std::ranges::find_if(m_leaks, [=](const auto* below) { return Plugs(cube, below); });
        // The count stays right only as long as Fix leaves the cube in a state that Plugs rejects
        // from then on.
        if (leak != m_leaks.end()) Plug(cube, size_t(leak - m_leaks.begin()));
    }
    FadeOldStage();
    if (m_plugged == int(kLeaks)) Release();
}

bool QGM_OmrahChamber::Plugs(const QGM_CollisionBlock* cube, const QGM_CollisionBlock* leak) {
    return cube->m_rollable && !cube->m_moving && cube->m_rollState == QGM_ROLL_YELLOWTOP_REDZ &&
           LiesOn(cube, leak);
}

void QGM_OmrahChamber::Plug(QGM_CollisionBlock* cube, size_t leak) {
    Fix(cube);
    m_roomFx.StopEffect(kLeakRows[leak].effect);
    PlaySfx("steam3.wav");
    // The last plug starts no stage, as Update calls Release in the same picture.
    if (++m_plugged == int(kLeaks)) return;
    m_fxManager->StartEffect(StageEffect(m_plugged).c_str(), BelowBell(), kUntilStopped, 0);
    // The second plug starts stage 2 and lets stage 1 run out, the third does so with 3 and 2. The
    // first has no stage before it.
    if (m_plugged >= 2) m_fadingStage = m_plugged - 1;
}

void QGM_OmrahChamber::FadeOldStage() {
    if (!m_fadingStage) return;
    m_fadingTime += g_frame.m_gameFrameTime;
    if (m_fadingTime > kFadeSeconds) StopOldStage();
}

void QGM_OmrahChamber::StopOldStage() {
    if (m_fadingStage) m_fxManager->StopEffect(StageEffect(m_fadingStage).c_str());
    m_fadingStage = 0;
    m_fadingTime = 0;
}

void QGM_OmrahChamber::Release() {
    // An old stage may still be fading when the last plug comes, so it is ended without waiting
    // for its second.
    StopOldStage();
    m_fxManager->StopEffect(StageEffect(kLeaks - 1).c_str());
    m_sfxManager->StopSample("steamloop.wav");
    Start(m_bell);
    if (m_gorrak) {
        Shut(0);
        // The waypoint must be there before Start, which sends him on to his next one.
        m_gorrak->AddWaypoint(kFloor[0], kFloor[1], kFloor[2], 0, 1);
        Start(m_gorrak);
    }
    m_camera.StartCameraCase("CameraCase-45", 6);
    LetOnlySpeak("free");
    FinishRoom();
}

void QGM_OmrahChamber::Start(QGM_CollisionBlock* block) {
    // Direction and hold are set first, because the new course is worked out from the block's
    // state.
    block->m_direction = QGM_DIRECTION_FORWARD;
    block->m_holdAtWaypoints = 1;
    block->CalculateNewDirection();
}
