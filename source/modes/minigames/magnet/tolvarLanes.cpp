/*
 * Draws the flat parts of the lanes in screen space, in three passes that the game calls around
 * its models. DrawBackdrop lays down the ground and the lane pictures, DrawLevel adds what the
 * current layout holds, and DrawBackdropMask puts the lower part of the ground over everything
 * again. What is drawn comes from the same tables and jets that the rules test for hits, so
 * pictures and collisions agree on rows and columns. Nothing here changes the rules' state.
 */
#include "tolvarLanes.h"

#include <algorithm>
#include <cmath>

#include "bDisplay/texture.h"
#include "characters.h"
#include "effects/fxDrawing.h"
#include "minigameFile.h"
#include "resources/fileResources.h"
#include "resources/resourceManager.h"

namespace {

constexpr float kShare = 0.75f;  // of the pictures of walls and nozzles that is seen
// The upper lane picture ends at kFoot, where the lower one begins and reaches down to kBottom.
constexpr float kFoot = -128, kBottom = -160;

struct Quad {
    float x, y;  // its middle
    float halfWidth, halfHeight;
    int quarterTurns = 0;  // clockwise
    float share = kShare;
    bool mirrored = false;
};

// Places a picture around a middle point, turned in steps of 90 degrees and mirrored if wanted.
void Draw(QGM_TextureResource* picture, const Quad& quad, QGM_Colour colour = kEvenColour) {
    constexpr float kAround[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};  // from the top-left corner, clockwise
    // The order of a triangle strip: top-left, bottom-left, top-right, bottom-right.
    constexpr int kStrip[4] = {0, 3, 1, 2};
    _TBPrimVertex corners[4];
    for (int i = 0; i < 4; ++i) {
        const auto& place = kAround[kStrip[i]];
        // Turns the picture by shifting its corners, not the quad's. With one quarter turn the
        // top-right corner (1) shows texel 0, the picture's top-left. Adding 4 keeps the index
        // from going negative for up to 4 turns.
        const auto& texel = kAround[(kStrip[i] - quad.quarterTurns + 4) % 4];
        // The corner's second value counts downwards but the screen's y upwards, hence the
        // opposite sign. Mirroring comes before the share is applied, so both ways show the same
        // part of the picture.
        corners[i] =
            fxVertex(quad.x + (2 * place[0] - 1) * quad.halfWidth, quad.y + (1 - 2 * place[1]) * quad.halfHeight, 0,
                     colour, quad.share * (quad.mirrored ? 1 - texel[0] : texel[0]), quad.share * texel[1]);
    }
    bdSetTexture(0, picture->m_texture);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

// What stands at the lane's wall opens towards its middle.
void DrawAtWalls(QGM_TextureResource* picture, float left, float x, float y, float halfHeight) {
    constexpr float kHalfWidth = kTolvarCell / 4;
    // The picture is used as it is at the right wall and mirrored at the left one.
    const bool isLeft = x < kTolvarLaneWidth / 2;
    Draw(picture, {left + x, y, kHalfWidth, halfHeight, 0, kShare, isLeft});
}

void DrawSteam(QGM_TextureResource* picture, const QGM_TolvarSteamJet& jet, float left, float turn) {
    for (int i = 0; i < QGM_TolvarSteamJet::kPuffs; ++i) {
        const QGM_TolvarSteamJet::Puff& puff = jet.puffs[i];
        const float distance = std::abs(puff.x - jet.OutletX());
        // A puff starts at a quarter of its size at the outlet and has all of it 36 pixels away:
        // 36 / 24 / 2 + 0.25 = 1. Its alpha shrinks it further as it fades.
        const float size = std::min(1.0f, distance / kTolvarCell / 2 + 0.25f) * puff.alpha;
        // Neighbouring puffs turn opposite ways and start one radian apart, so they don't look
        // like copies.
        const float angle = (i % 2 ? turn : -turn) + float(i), half = 0.5f * kTolvarCell * size;
        const float across = half * std::cos(angle), along = half * std::sin(angle);
        const QGM_Colour colour = MakeColour(1, 1, 1, std::min(puff.alpha, 1.0f), kEvenColour);
        const float x = left + puff.x, y = jet.Y();
        // The corners of a square turned by the angle, in strip order. At angle 0 they are
        // top-left, bottom-left, top-right and bottom-right.
        const _TBPrimVertex corners[] = {fxVertex(x - across - along, y + across - along, 0, colour, 0, 0),
                                         fxVertex(x - across + along, y - across - along, 0, colour, 0, 1),
                                         fxVertex(x + across - along, y + across + along, 0, colour, 1, 0),
                                         fxVertex(x + across + along, y - across + along, 0, colour, 1, 1)};
        bdSetTexture(0, picture->m_texture);
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
    }
}

QGM_TextureResource* Load(const char* file) {
    return LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_TOLVAR, file);
}

}  // namespace

QGM_TolvarLanes::QGM_TolvarLanes(const QGM_Seats& seats)
    : m_seats(seats),
      m_ground(g_resourceManager->AddMiscResource<QGM_TextureResource>(QGM_MISC_BOOT, "main_grad.bmp")),
      m_steam(Load("textures\\steam01.bmp")),
      m_spikes(Load("textures\\spikey_new1.gif")) {
    // Loaded for seats that don't play as well, because DrawBackdrop draws all the lanes.
    for (int seat = 0; seat < kSeats; ++seat) {
        const auto load = [&](const char* pattern) {
            return LoadForCharacter(MinigamePackageName(QGM_MINIGAME_TOLVAR), pattern, seats[seat].character);
        };
        // The order must be that of the members of Pictures. The two platforms are the emitter and
        // the floor; a maze uses both as walls.
        m_pictures[seat] = {
            load("textures\\{colour}background-top.bmp"), load("textures\\{colour}background-bot.bmp"),
            load("textures\\{colour}platform01.bmp"),     load("textures\\{colour}platform02.bmp"),
            load("textures\\{short}plat_corner1.bmp"),    load("textures\\{colour}steam.bmp")};
    }
}

void QGM_TolvarLanes::DrawBackdrop() const {
    const QGM_ScreenSpace space;
    const QGM_FxScreenStates states(0);
    bdSetTexture(0, m_ground->m_texture);
    // The ground fills the screen first, and the lanes then cover their part of it.
    DrawWholeScreen(0, kEvenColour);
    for (int seat = 0; seat < kSeats; ++seat) {
        const float left = TolvarLaneLeft(seat), right = left + kTolvarLaneWidth;
        bdSetTexture(0, m_pictures[seat].top->m_texture);
        DrawScreenQuad(left, kTolvarTop, right, kFoot, 0, kEvenColour);
        bdSetTexture(0, m_pictures[seat].bottom->m_texture);
        DrawScreenQuad(left, kFoot, right, kBottom, 0, kEvenColour);
    }
}

void QGM_TolvarLanes::DrawBackdropMask() const {
    constexpr float kTop = -124;
    const float x = float(g_displaySettings.m_width) / 2, y = float(g_displaySettings.m_height) / 2;
    const QGM_ScreenSpace space;
    const QGM_FxScreenStates states(0);
    // The same part of the picture that lies there already.
    const float v = (y - kTop) / (2 * y);
    const _TBPrimVertex corners[] = {
        fxVertex(-x, kTop, 0, kEvenColour, 0, v), fxVertex(-x, -y, 0, kEvenColour, 0, 1),
        fxVertex(x, kTop, 0, kEvenColour, 1, v), fxVertex(x, -y, 0, kEvenColour, 1, 1)};
    bdSetTexture(0, m_ground->m_texture);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, corners, 4);
}

void QGM_TolvarLanes::DrawLevel(const QGM_TolvarRules& rules, float seconds) const {
    constexpr float kFramesPerSecond = 10;
    const QGM_ScreenSpace space;
    const QGM_FxScreenStates states(1);
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!m_seats[seat].plays) continue;
        const QGM_TolvarPlayer& player = rules.m_players[seat];
        const float left = TolvarLaneLeft(seat);
        if (rules.IsMaze()) {
            // The seat is added so that the lanes don't move in step with each other.
            DrawMaze(player.layout, m_pictures[seat], left, int(seconds * kFramesPerSecond) + seat);
            continue;
        }
        constexpr float kTurnsPerSecond = 6;
        // The steam goes first, so that the nozzles drawn by DrawField lie over its outlets. The
        // angle is taken as radians, and 6 of them are a little less than a full turn.
        for (const QGM_TolvarSteamJet& jet : player.jets) DrawSteam(m_steam, jet, left, seconds * kTurnsPerSecond);
        DrawField(player, m_pictures[seat], left);
    }
}

void QGM_TolvarLanes::DrawField(const QGM_TolvarPlayer& player, const Pictures& pictures, float left) const {
    // A wall picture is half a cell wide, so its middle is a quarter of a cell from the wall. The
    // emitter's half height equals the one that blocks in the rules; change both together.
    constexpr float kWall = kTolvarCell / 4, kEmitterHalf = 9.6f;
    for (const QGM_TolvarSteamJet& jet : player.jets)
        DrawAtWalls(pictures.nozzle, left, jet.IsLeft() ? kWall : kTolvarLaneWidth - kWall, jet.Y(),
                    kTolvarCell / 2);
    const float y = TolvarRowMiddle(g_tolvarFields[player.layout].barrierRow);
    for (const float x : {kWall, kTolvarLaneWidth - kWall}) DrawAtWalls(pictures.emitter, left, x, y, kEmitterHalf);
}

// Neighbouring spikes show different frames.
void QGM_TolvarLanes::DrawMaze(int layout, const Pictures& pictures, float left, int frame) const {
    constexpr float kHalf = kTolvarCell / 2;
    // The position of a letter is its number of clockwise turns: U is 0, R is 1, D is 2 and L is
    // 3. The picture itself therefore points up.
    constexpr std::string_view kSpikes = "URDL";  // by quarter turns
    for (int row = 0; row < kTolvarRows; ++row) {
        for (int column = 0; column < kTolvarColumns; ++column) {
            const char cell = TolvarMazeCell(layout, row, column);
            Quad quad = {left + kTolvarCell * float(column) + kHalf, TolvarRowMiddle(row), kHalf, kHalf};
            if (IsTolvarSpike(cell)) {
                quad.share = 1;
                quad.quarterTurns = int(kSpikes.find(cell));
                // All spikes share this one picture, so its frame has to be set right before each
                // is drawn.
                m_spikes->SetFrame(frame + row * kTolvarColumns + column);
                Draw(m_spikes, quad);
            } else if (IsTolvarWall(cell)) {
                // An upright wall is the floor picture turned once.
                quad.quarterTurns = cell == '|';
                Draw(cell == '-' ? pictures.emitter : cell == '+' ? pictures.corner : pictures.floor, quad);
            }
        }
    }
}
