/*
 * Builds the viewer's scene, steps it once a frame, draws its floor and fills its debug menu. The
 * constructor makes lights, cameras and overlay sets before it asks for the first actor, because
 * choosing an actor already writes to texts and hints. Update then hands the frame to the actor,
 * the pivot camera and the buttons, and holds some of them back while the game is paused, the help
 * page is open or the effect editor is in edit mode. Pad and menu work on the same fields and call
 * the same methods for changing actors, so both must leave slots, hints and menu items in
 * agreement.
 */
#include "modelViewer.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/texture.h"
#include "bDisplay/view.h"
#include "bKernel/text.h"
#include "bMaths/pi.h"
#include "cameras/pivotCamera.h"
#include "core/colour.h"
#include "core/controller.h"
#include "core/displaySettings.h"
#include "core/frameInfo.h"
#include "core/renderStates.h"
#include "core/utilities.h"
#include "debug/debugDisplay.h"
#include "debug/gui.h"
#include "effects/fxManager.h"
#include "effects/light.h"
#include "overlays/loadingScreen.h"
#include "overlays/overlayManager.h"
#include "overlays/pieces.h"
#include "resources/packageManager.h"
#include "resources/proceduralTexture.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/musicManager.h"

// FocusOnActor in modelViewerActors.cpp writes the same height as a plain 250, so a change here
// needs one there.
constexpr float kFocusHeight = 250;
constexpr float kLowestEye = 50;
constexpr float kFocusSpeed = 625;  // units a second
constexpr float kIdleSeconds = 3.5f;
constexpr float kRotateStartSeconds = 4;
constexpr float kSlideSeconds = 0.25f;
constexpr float kHintAlpha = 0.65f;

// ---- Construction

QGM_ModelView::QGM_ModelView(const char* name) : QGM_ResourceGameState(name), m_fxEditor(this, 0, 0) {
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    // Both pushes last as long as the viewer does and are undone by the two pops in the
    // destructor.
    bdPushRenderState(BRENDERSTATE_DEPTHWRITE, 1);
    bdPushRenderState(BRENDERSTATE_DEPTHCOMPARE, 3);
    CreateLights();
    CreateCameras();
    m_grassTexture = g_resourceManager->AddResource(
        new QGM_ProceduralTexture(PackageCRC("robots\\garno"), "garno01.bmp", QGM_PROCEDURAL_GRASS));
    CreateMainSet();
    CreateHelpSet();
    CreateHintSet();
    SetEnvironmentMap("general\\effects", "envir01.bmp");
    // Has to come last: with no actor yet it calls ChangeActor(0), which swings a hint, sets the
    // texts and scales the progress bar, and these must exist by then.
    ResetActorList();
}

QGM_ModelView::~QGM_ModelView() {
    bdPopRenderState(BRENDERSTATE_DEPTHWRITE);
    bdPopRenderState(BRENDERSTATE_DEPTHCOMPARE);
    for (int slot = 0; slot < 2; slot++) RemoveActor(slot);
    g_displaySettings.RestoreDefaultFov();  // a close-up changed it
}

void QGM_ModelView::CreateLights() {
    constexpr int kColours[2][3] = {{40, 60, 80}, {127, 127, 127}};
    constexpr float kDirection[4] = {1, 1, 1, 1};
    for (int i = 0; i < 2; i++) {
        // The product gives 0 for the first light and QGM_LIGHT_SPECULAR for the second.
        m_lights[i] = m_lightManager->AddLightSource(new QGM_LightSource(i * QGM_LIGHT_SPECULAR));
        // Just a starting value, since Draw turns both lights anew in each frame.
        m_lights[i]->SetAsDirectional(kDirection);
        m_lights[i]->SetColour(kColours[i][0], kColours[i][1], kColours[i][2]);
        m_lights[i]->Enable();
    }
    std::fill_n(m_ambientColour, 3, 0.25f);
}

void QGM_ModelView::CreateCameras() {
    m_pivotCamera = std::make_unique<CBPivotCamera>();
    m_pivotCamera->SetInfo(0, kFocusHeight, 0, kPi / 4, kPi * 7 / 4, 0, 25, BPIVOT_INVERT);
    m_pivotCamera->SetDistance(1875, 250, 6250);
    m_pivotCamera->floor = kLowestEye;
    m_pivotCamera->SetupAutoBindings(0);
    g_displaySettings.SetupCameraInstance(m_pivotCamera.get());
    m_pivotCamera->Activate();
}

// x and y are offsets from the place that the overlay already has, so it must be given its final
// position first.
static void SlideIn(QGM_Overlay* overlay, float x, float y) {
    overlay->AlterFrom(QGM_INFO_POSITION, x, y, 0, 0, kSlideSeconds, 0, QGM_ALTER_RELATIVE, QGM_TASK_EXPONENTIAL);
}

void QGM_ModelView::CreateMainSet() {
    m_mainSet = AddSet(*m_overlayManager, "main");

    auto addText = [this](float x, float y, uint32_t style, uint32_t extStyle, float slideX, float slideY) {
        // The title alone is passed the bare blended style, so the style also picks the colour:
        // white for the title, 0.8, 0.8, 0.95 for the others. Another text with that style would
        // turn white too.
        const bool title = style == QGM_STYLE_BLENDED;
        const float redGreen = title ? 1 : 0.8f, blue = title ? 1 : 0.95f;
        auto* text = AddText(m_mainSet, {x, y, extStyle, {redGreen, redGreen, blue, 1}, 1, 1, style});
        SlideIn(text, slideX, slideY);
        return text;
    };
    auto addBar = [this](float x, float y, float width, float height, float r, float g, float b, uint32_t style) {
        return AddPicture(m_mainSet, nullptr, {x, y, width, height, {r, g, b, 0.5f}, style});
    };

    m_titleText = addText(0, 190, QGM_STYLE_BLENDED, 0, 0, -450);
    m_titleText->SetString(g_strings->String("STR_MODELVIEW_MAIN_TITLE"));
    SlideIn(addBar(0, 190, 440, 24, 0.2f, 0.2f, 0.9f, QGM_STYLE_BLENDED), 0, -450);
    m_actorNameText = addText(-220, 160, kFromLeft, QGM_TEXT_UPPER, -250, 0);
    SlideIn(addBar(-220, 160, 140, 30, 0.1f, 0.1f, 0.7f, kFromLeft), -250, 0);
    m_animNameText = addText(-65, 160, kFromLeft, 0, 250, 0);
    m_animInfoText = addText(220, 160, kFromRight, 0, 250, 0);
    SlideIn(addBar(220, 160, 285, 30, 0.1f, 0.1f, 0.7f, kFromRight), 250, 0);
    // The one bar that doesn't slide in. 285 is its width at scale 1: UpdateActor scales it by the
    // progress of the animation, and ShowNames sets it to 0 when there is nothing to play.
    m_progressBar = addBar(220, 140, 285, 5, 0.2f, 0.8f, 0.4f, kFromRight);
}

void QGM_ModelView::CreateHelpSet() {
    constexpr float kLines[] = {125, 100, 75, 55, 30, 10, -15, -35, -60, -85};
    m_helpSet = AddSet(*m_overlayManager, "help", 0.5f);
    // The index picks both the height and the string, so a further line needs a height here and an
    // entry under STR_MODELVIEW_HELP1 in the string table.
    for (int i = 0; i < static_cast<int>(std::size(kLines)); i++) {
        AddText(m_helpSet, {-100, kLines[i], 0, kUntinted, 1, 1, kFromLeft})
            ->SetString(g_strings->String("STR_MODELVIEW_HELP1", i), g_debug.GetFont());
    }
    m_helpSet->SetVisible(0);
}

void QGM_ModelView::SwingHint(QGM_Overlay* hint, int in, float delay) {
    // A quarter turn takes the hint out of sight without touching its alpha, which Update sets for
    // the whole set.
    hint->AlterTo(QGM_INFO_ROTATION, 0, in ? 0 : kPi / 2, 0, 0, kSlideSeconds, delay);
}

QGM_StringOverlay* QGM_ModelView::AddHint(float x, float y, uint32_t side, const char* format, const char* key) {
    char16_t text[kLongestText + 1];
    // The %S in the format takes the string from the table; the rest of the format, such as @(C),
    // stands after it on the right side and before it on the left.
    bkStringSprintf16(text, std::size(text), format, g_strings->String(key));
    auto* hint = AddText(m_hintSet, {x, y, 0, kUntinted, 1, 1, QGM_STYLE_BLENDED | side}, text);
    // Hints start edge-on, so one that nobody swings in stays unseen. The two on the right are
    // kept in fields for OfferCloseUp and SetDualActors; the two on the left apply all the time
    // and are swung in once.
    hint->SetInfo(QGM_INFO_ROTATION, 0, kPi / 2, 0, 0);
    return hint;
}

void QGM_ModelView::CreateHintSet() {
    m_hintSet = AddSet(*m_overlayManager, "hints");
    m_hintSet->AlphaFade(kHintAlpha, 0, 0);
    m_hintCameraNode = AddHint(220, -155, QGM_STYLE_RIGHT, "%S @(C)", "STR_MODELVIEW_HINTCAMNODE");
    m_hintToggleActor = AddHint(220, -185, QGM_STYLE_RIGHT, "%S @(S)", "STR_MODELVIEW_HINTTOGGLEACTOR");
    SwingHint(AddHint(-220, -155, QGM_STYLE_LEFT, "@(T) %S", "STR_MODELVIEW_HINTHELP"), 1, 1);
    SwingHint(AddHint(-220, -185, QGM_STYLE_LEFT, "@(X) %S", "STR_MODELVIEW_HINTDUALMODE"), 1, 1);
}

// ---- Packages

// The robots that the disc has: the others of the game are not asked for, nor are noises and other colours, whose
// packages have longer names.
static std::vector<std::string> FindRobotPackages() {
    std::vector<NameCRC> onDisc;
    _TBPackageIndex* all = g_packageManager->m_allPackages;
    // Without an index the list stays empty, and then no package passes the test below.
    for (int i = 0; all && i < all->files; i++) onDisc.push_back(bGetPackageIndexEntry(all, i)->name);
    // Names are gathered first and returned, so that Activate changes priorities only after the
    // walk through the lists, which are kept by priority.
    std::vector<std::string> names;
    for (int priority = 0; priority < QGM_PRIORITY_COUNT; priority++) {
        for (const QGM_Package& package : g_packageManager->GetPackages(QGM_EPakPriority(priority))) {
            const NameCRC file = bkStringCRC(bPackageFileName(package.GetName()).c_str());
            // An underscore marks the longer names: robots\garno passes, a name such as
            // robots\garno_x would not.
            const bool model =
                package.m_name.starts_with("robots\\") && package.m_name.find('_') == std::string::npos;
            if (model && std::ranges::count(onDisc, file)) names.push_back(package.m_name);
        }
    }
    return names;
}

int QGM_ModelView::Activate() {
    QGM_ResourceGameState::Activate();
    // The order of these steps matters. The loop sets the robots it finds to low, garno among
    // them, so the lines that raise a package have to follow it.
    for (const std::string& robot : FindRobotPackages())
        g_packageManager->SetPackagePriority(robot, QGM_PRIORITY_LOW);
    // This package also holds the grass texture that the constructor asked for, so it is needed
    // whichever robot is shown.
    g_packageManager->SetPackagePriority("robots\\garno", QGM_PRIORITY_NEEDED);
    g_musicManager->SetCurrentTrack("frontendmusic.wav", 0.5f, 1, 200);
    for (const QGM_ModelViewActor* actor : m_actors) {
        QGM_Package* package = actor ? actor->GetPackageHandle() : nullptr;
        // The test keeps garno at its needed priority when it is itself on show; the other shown
        // robots go from low to high.
        if (package && package->GetPriority() != QGM_PRIORITY_NEEDED) package->SetPriority(QGM_PRIORITY_HIGH);
    }
    return 1;
}

void QGM_ModelView::RespondToPackageChanges() {
    // Menu items for actors carry their place in m_actorList as id. Once the list is rebuilt, the
    // menu must be rebuilt as well, or an item would choose a different actor from the one it
    // names.
    ResetActorList();
    g_gui->RequestReset();
}

// ---- A frame

void QGM_ModelView::Update() {
    // The help page freezes the animations. Setting the speed in each frame also reaches an actor
    // that was created since the last one.
    for (QGM_ModelViewActor* actor : m_actors)
        if (actor) actor->SetAnimSpeed(m_showHelp ? 0 : 1);
    QGM_ResourceGameState::Update();
    if (m_paused) {
        m_helpSet->SetVisible(0);
        m_mainSet->SetVisible(0);
    } else {
        if (!m_showHelp) {
            m_grassTexture->Update(g_frame.m_frameTime);
            if (m_currentActor && m_currentActor->m_loaded) UpdateActor();
            // The pivot camera rests while the view follows a node or the effect editor has the
            // pad, so that one stick doesn't steer two things.
            if (!m_useCameraNode && !m_fxEditor.TakesPad()) UpdatePivotCamera();
        }
        // Stands outside the test for the help page, because the button that closes the page is
        // read in here.
        if (!m_fxEditor.m_editMode) UpdateButtons();
        // Follows m_cameraActor, which animation events can set to the actor that the controls
        // don't act on. Its slot may be empty, and then the camera keeps its last place.
        if (m_useCameraNode && m_actors[m_cameraActor])
            m_actors[m_cameraActor]->GetCameraNodeInfo(m_nodeCamera.m_position, m_nodeCamera.m_aim);
        m_helpSet->SetVisible(m_showHelp && !m_fxEditor.m_editMode);
        m_mainSet->SetVisible(!m_fxEditor.m_editMode);
    }
    m_hintSet->AlphaFade(m_paused || m_fxEditor.m_editMode ? 0 : kHintAlpha, 0, 0);
    m_fxEditor.Update();
}

void QGM_ModelView::UpdateActor() {
    // Starts the selected segment whenever nothing plays. That repeats an animation, moves on to
    // the next one when cycling is on, and also starts what ChangeAnim has selected, since that
    // method only flushes. Actors go back to their places first, as root motion may have carried
    // them off.
    if (!m_currentActor->IsAnimPlaying()) {
        PutActorsBack();
        if (m_currentActor->m_animIndex >= 0) {
            if (m_animCycling) ChangeAnim(m_currentActor->m_animIndex + 1);
            m_currentActor->PlayAnim(&m_currentActor->m_instance.segments[m_currentActor->m_animIndex], 1, 1, 1);
        }
    } else {
        m_progressBar->SetInfo(QGM_INFO_SCALE, m_currentActor->GetAnimProgress(), 1, 0, 0);
    }

    if (m_fxEditor.m_editMode) return;
    if (m_currentActor->m_animIndex >= 0) {
        // R steps forward and R2 back; pressed together they give 0 and change nothing. ChangeAnim
        // wraps at both ends.
        const int step = IsPressed(QGM_BUTTON_R) - IsPressed(QGM_BUTTON_R2);
        if (step) ChangeAnim(m_currentActor->m_animIndex + step);
    }
    const int step = IsPressed(QGM_BUTTON_L) - IsPressed(QGM_BUTTON_L2);
    // Kept as the last step, because ChangeActor replaces m_currentActor and may leave it null.
    if (step) ChangeActor(m_actorIndex[m_activeActor] + step);
}

void QGM_ModelView::StartupAutoRotate() {
    m_autoRotating = true;
    // Starts the ramp again, so each automatic rotation speeds up over four seconds instead of
    // jerking into motion.
    m_rotateStart.Begin(kRotateStartSeconds);
}

void QGM_ModelView::UpdatePivotCamera() {
    const float seconds = g_frame.m_frameTime;
    if (m_autoRotating) {
        m_rotateStart.Step(seconds);
        // Yaw gains up to a quarter of pi a second, so at full speed a whole turn takes 8 seconds;
        // halfway up the ramp, at Way() 0.5, it goes half as fast. Pitch is meanwhile led to 22.5
        // degrees.
        m_pivotCamera->SetOrientation(utilAngleSlerp(m_pivotCamera->pitch, kPi / 8, kPi / 8 * seconds),
                                      utilAabs(m_pivotCamera->yaw + m_rotateStart.Way() * kPi / 4 * seconds), 0);
        if (g_controller[0].m_sticks[0].magnitude > 0) m_autoRotating = false;
    } else if (m_autoRotation && g_controller[0].m_idleTime > kIdleSeconds) {
        StartupAutoRotate();
    }
    const bool stick = g_controller[0].m_buttons[QGM_BUTTON_STICKY].level != 0;  // counts as up and down, but turns
    if (!m_fxEditor.m_editMode && !stick) {
        // Up and down together cancel out. The focus moves 625 units in a second whatever the
        // frame rate, stops at 0 below and has no limit above.
        const int rise = IsHeld(QGM_BUTTON_UP) - IsHeld(QGM_BUTTON_DOWN);
        const float* focus = m_pivotCamera->focus;
        if (rise)
            m_pivotCamera->SetFocus(
                focus[0], std::max(focus[1] + static_cast<float>(rise) * kFocusSpeed * seconds, 0.0f), focus[2]);
    }
    m_pivotCamera->Update(1);
}

void QGM_ModelView::UpdateButtons() {
    if (IsPressed(QGM_BUTTON_Y)) ShowHelp(!m_showHelp);
    // Turns the close-up off if it is on, and on only if the actor has a camera node.
    if (IsPressed(QGM_BUTTON_X) && m_currentActor) UseCameraNode(m_currentActor->m_cameraNode && !m_useCameraNode);
    if (IsPressed(QGM_BUTTON_A)) SetDualActors(!m_dualActors);
    if (IsPressed(QGM_BUTTON_B)) {
        // Comes before StartScorch, which acts on m_currentActor: with two actors the scorch goes
        // to the one just switched to.
        if (m_dualActors) ToggleActor();
        StartScorch();
    }
    if (IsPressed(QGM_BUTTON_Z)) m_fxManager->StopAllEffectsOfType(QGM_FX_SCORCH);
}

void QGM_ModelView::ShowHelp(int on) {
    // The flag does most of the work: Update reads it to freeze the actors, hold the camera and
    // show the page. Only the title, the fade and the slide are handled here.
    m_showHelp = on;
    m_titleText->SetString(g_strings->String(on ? "STR_MODELVIEW_PAUSE_TITLE" : "STR_MODELVIEW_MAIN_TITLE"));
    m_helpSet->AlphaFade(on ? 1 : 0, on ? 0.15f : 1, 0);
    if (!on) return;
    m_helpSet->AlterAllFrom(QGM_INFO_POSITION, 0.0f, -400.0f, 0.0f, 0.0f, kSlideSeconds, 0.0f, QGM_ALTER_RELATIVE,
                            QGM_TASK_EXPONENTIAL);
}

void QGM_ModelView::UseCameraNode(int on) {
    m_useCameraNode = on;
    if (on) {
        m_nodeCamera.Activate();
    } else {
        m_pivotCamera->Activate();
        // The pivot camera needs the usual field of view again after a close-up.
        g_displaySettings.RestoreDefaultFov();
    }
}

void QGM_ModelView::StartScorch() {
    m_fxManager->StopAllEffectsOfType(QGM_FX_MULTISCORCH);
    if (!m_currentActor) return;
    // The effect is tied to the current actor's "wheel". ChangeActor and ChangeAnim call
    // StopScorches, so a scorch doesn't outlast the actor or the animation it was started on.
    auto where = std::make_unique<QGM_ActorTransformInfo>(m_currentActor, bkStringCRC("wheel"));
    m_fxManager->StartEffect("easyscorch", std::move(where), 100, 0);
}

void QGM_ModelView::StopScorches() {
    for (const QGM_EFxType type : {QGM_FX_SCORCH, QGM_FX_MULTISCORCH}) m_fxManager->StopAllEffectsOfType(type);
}

// ---- Drawing

void QGM_ModelView::Draw() {
    const float t = g_frame.m_totalTime;
    // Three different rates make the light wander: the pattern repeats after 20 pi seconds, about
    // 63. Both lights share the direction, and it is not normalised here.
    const float direction[4] = {std::sin(0.4f * t), std::sin(1.1f * t), std::cos(0.7f * t), 1};
    for (QGM_LightSource* light : m_lights) light->SetAsDirectional(direction);
    m_fxEditor.Draw();

    bdSetIdentityObjectMatrix();
    bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
    if (m_showFloor) DrawFloor();  // effects are blended over it
    // Named, so that the object lives until the function ends and still exists during the base
    // class's Draw; an unnamed one would be destroyed at once.
    const QGM_RenderStates states{
        {BRENDERSTATE_LIGHTING, 1}, {BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, 0}};
    QGM_ResourceGameState::Draw();
}

void QGM_ModelView::DrawFloor() const {
    constexpr int kHalf = 8;  // tiles
    constexpr float kTile = 250;
    constexpr QGM_Colour kRim = {12, 12, 12}, kWhiteTile = {200, 200, 200}, kGreenTile = {0, 80, 0};
    // 16 by 16 tiles with four corners each make 1024 vertices. At 250 units a tile the floor
    // reaches 2000 units to each side, well past two actors at 750.
    _TBPrimVertex vertices[4 * kHalf * kHalf * 4];
    _TBPrimVertex* out = vertices;
    for (int row = -kHalf; row < kHalf; row++) {
        for (int column = -kHalf; column < kHalf; column++) {
            // The lowest bit also works for negative sums: row -3 and column 2 give -1, whose
            // lowest bit is set, so the chequer runs on through the middle.
            QGM_Colour colour = (row + column) & 1 ? kGreenTile : kWhiteTile;
            // Catches the outermost ring, where a row or column is -8 or 7.
            if (std::min(row, column) == -kHalf || std::max(row, column) == kHalf - 1) {
                colour = kRim;
            } else if (m_funkyFloor) {
                // Both shares run from 1/16 to 14/16 inside the rim. Where row and column are
                // above 0, red is turned round: row 4 and column 4 give 0.75 each way, so the
                // colour is made from 0.25, 0.75, 0.75.
                const float across = static_cast<float>(column + kHalf) / (2 * kHalf);
                const float along = static_cast<float>(row + kHalf) / (2 * kHalf);
                colour = MakeColour(row > 0 && column > 0 ? 1 - across : across, along, across);
            }
            // Corners go in a zigzag, not round the tile, and each four in a row form one quad.
            // The floor lies one unit below the height 0 at which actors stand.
            for (auto [x, z] : {std::pair{0, 0}, {0, 1}, {1, 0}, {1, 1}}) {
                *out++ = {.x = static_cast<float>(column + x) * kTile,
                          .y = -1,
                          .z = static_cast<float>(row + z) * kTile,
                          .r = colour.r,
                          .g = colour.g,
                          .b = colour.b,
                          .a = 64};
            }
        }
    }
    const QGM_RenderStates states{
        {BRENDERSTATE_LIGHTING, 0}, {BRENDERSTATE_BLENDING, 1}, {BRENDERSTATE_BLENDMODE, 0}};
    bdSetIdentityObjectMatrix();
    bdSetTexture(0, nullptr);
    bdDrawPrimitive(BPRIMKIND_QUADS, vertices, static_cast<int>(std::size(vertices)));
}

// ---- The debug menu

enum QGM_EModelViewItem {
    QGM_MODELVIEW_FLOOR,
    QGM_MODELVIEW_FUNKYFLOOR,
    QGM_MODELVIEW_AUTOROTATION,
    QGM_MODELVIEW_APPLYMOTION,
    QGM_MODELVIEW_ANIMCYCLING,
    QGM_MODELVIEW_CAMERANODE,
    QGM_MODELVIEW_RESETLIST,
    QGM_MODELVIEW_DUALACTORS,
    QGM_MODELVIEW_TOGGLEACTOR,
    // Must stay last: ids from here on are places in m_actorList. The third actor gets this value
    // plus 2, and the callback subtracts it again.
    QGM_MODELVIEW_FIRSTACTOR  // and one for each that follows in the list
};

void QGM_ModelView::CreateGUI() {
    static const char kMenu[] = "Model Viewer", kActors[] = "Actors", kCallback[] = "modelview";
    QGM_ResourceGameState::CreateGUI();
    m_pivotCamera->TakeBackZoom();  // the stick opened the menus
    m_fxEditor.CreateGUI();
    g_gui->RegisterCallback(kCallback, GuiCallback_ModelView, this);
    g_gui->AddMenu(kMenu, nullptr);
    const struct {
        QGM_EModelViewItem id;
        const char* label;
        bool* value;
    } switches[] = {{QGM_MODELVIEW_FLOOR, "Show Floor Plane", &m_showFloor},
                    {QGM_MODELVIEW_FUNKYFLOOR, "Funky Floor Plane", &m_funkyFloor},
                    {QGM_MODELVIEW_AUTOROTATION, "Auto Rotation", &m_autoRotation},
                    {QGM_MODELVIEW_APPLYMOTION, "Apply Motion", &m_applyMotion},
                    {QGM_MODELVIEW_ANIMCYCLING, "Animation Cycling", &m_animCycling},
                    {QGM_MODELVIEW_CAMERANODE, "Use Camera Node", &m_useCameraNode}};
    // The items hold pointers to the fields, so the callback finds the new value already in place
    // and does just what follows from it.
    for (const auto& [id, label, value] : switches) g_gui->AddBooleanRefItem(label, id, kCallback, kMenu, value);
    g_gui->AddSeparator(kMenu);
    g_gui->AddItem("Dual Actor Mode", QGM_MODELVIEW_DUALACTORS, kCallback, kMenu);
    // SetDualActors looks up this item and "Apply Motion" by their labels, so a new label has to
    // be changed there too.
    g_gui->AddItem("Toggle Active Actor", QGM_MODELVIEW_TOGGLEACTOR, kCallback, kMenu, 0, 0);
    g_gui->AddMenu(kActors, nullptr);
    g_gui->AddItem("Reset Actor List", QGM_MODELVIEW_RESETLIST, kCallback, kActors);
    g_gui->AddSeparator(kActors);
    int id = QGM_MODELVIEW_FIRSTACTOR;
    for (const ListedActor& actor : m_actorList) g_gui->AddItem(actor.file.c_str(), id++, kCallback, kActors);
}

int QGM_ModelView::GuiCallback_ModelView(_QGM_GuiItem item, void* context) {
    auto* viewer = static_cast<QGM_ModelView*>(context);
    switch (item.id) {
        case QGM_MODELVIEW_FLOOR:
        case QGM_MODELVIEW_FUNKYFLOOR:
        case QGM_MODELVIEW_ANIMCYCLING: break;
        // Switching the option off also stops a rotation under way. Switching it on starts none:
        // UpdatePivotCamera waits until the pad has been idle long enough.
        case QGM_MODELVIEW_AUTOROTATION: viewer->m_autoRotating &= viewer->m_autoRotation; break;
        case QGM_MODELVIEW_APPLYMOTION:
            if (!viewer->m_currentActor) break;
            // Reaches the actor on show; later ones get the flag from m_applyMotion in
            // CreateCurrentActor.
            viewer->m_currentActor->m_flags &= ~QGM_ACTOR_ROOTMOTION;
            if (viewer->m_applyMotion) viewer->m_currentActor->m_flags |= QGM_ACTOR_ROOTMOTION;
            break;
        case QGM_MODELVIEW_CAMERANODE:
            baSetCameraInstance(viewer->m_useCameraNode ? nullptr : viewer->m_pivotCamera.get());
            break;
        case QGM_MODELVIEW_RESETLIST: viewer->RespondToPackageChanges(); return 1;
        case QGM_MODELVIEW_DUALACTORS:
            viewer->SetDualActors(!viewer->m_dualActors);
            // Read back from the field, because SetDualActors does nothing when there is no
            // current actor.
            item.SetTicked(viewer->m_dualActors);
            break;
        case QGM_MODELVIEW_TOGGLEACTOR: viewer->ToggleActor(); break;
        default: viewer->ChangeActor(item.id - QGM_MODELVIEW_FIRSTACTOR); break;
    }
    return 0;
}
