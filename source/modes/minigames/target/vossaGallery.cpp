/*
 * Loads the gallery, its robots and the pictures on their boards, and shows what the rules report.
 * Step plays the animation of a robot whose board rises, sets off sparks for hits, and hands the
 * robots' places back to the rules, which move the boards there. FadePuffs moves the sparks on by
 * itself, so they can go on when the rules stand still. Draw adds the boards and sparks.
 */
#include "vossaGallery.h"

#include <algorithm>

#include "bMaths/random.h"
#include "effects/fxDrawing.h"
#include "minigameFile.h"
#include "resources/actorResource.h"
#include "resources/fileResources.h"

constexpr QGM_EMinigamePak kPackage = QGM_MINIGAME_VOSSATARGET;

static QGM_ActorResource* LoadActor(const char* model) {
    constexpr float kOrigin[] = {0, 500, 4000, 1};  // of all models
    auto* actor = LoadMinigameFile<QGM_ActorResource>(
        kPackage, model, nullptr, QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT);
    std::ranges::copy(kOrigin, actor->m_position);
    // Both positions are set alike, so that the present and the next one agree from the start.
    std::ranges::copy(kOrigin, actor->m_nextPosition);
    return actor;
}

QGM_VossaGallery::QGM_VossaGallery()
    : m_glow(LoadMinigameFile<QGM_TextureResource>(kPackage, "textures\\glow.bmp")),
      m_puffs(kVossaRobots, {32, 0.2f}) {
    // Nobody moves or asks the gallery itself, so its pointer isn't kept, unlike those of the
    // robots.
    LoadActor("shootinggallery.obe");
    for (int i = 0; i < kVossaRobots; ++i) m_robots[i] = LoadActor(kVossaGallery[i].model);
    for (int kind = 0; kind < QGM_VOSSA_KINDS; ++kind)
        m_pictures[kind] = LoadMinigameFile<QGM_TextureResource>(kPackage, kVossaPictures[kind]);
}

void QGM_VossaGallery::Step(QGM_VossaRules& rules, const QGM_Seats& seats) {
    if (const int raised = rules.m_now.raised; raised >= 0) {
        m_robots[raised]->FlushAnims(0);
        m_robots[raised]->PlayAnim(kVossaGallery[raised].anim, 0, 1, kVossaGallery[raised].speed);
    }
    // Before the robots' new places are handed on below, so that sparks start where the rules had
    // the board in this step.
    for (const auto& [seat, target, isGood] : rules.m_now.hits)
        Burst(m_puffs[target], rules.m_targets[target].GetPlace(), seats[seat].character, isGood);
    for (int i = 0; i < kVossaRobots; ++i) {
        float place[4];
        // When the node has no position to give, the board stays where it was, at first at the
        // place from kVossaGallery.
        if (m_robots[i]->GetNodePosition(m_robots[i]->m_rootNode, place))
            rules.PlaceRobot(i, {place[0], place[1], place[2]});
    }
}

// A good hit is a firework; what is left of a friend trickles down.
void QGM_VossaGallery::Burst(QGM_VossaSparks& puff, const QGM_VossaTarget::Point& place, int character,
                             bool isGood) {
    constexpr int kSparks = 64;
    constexpr float kLight = 1.5f;
    const float spread = isGood ? 8 : 2, rise = isGood ? 14 : -2;
    // The sparks of an earlier hit would take up room: a puff holds 64, just as many as are added
    // here.
    puff.Clear();
    for (int i = 0; i < kSparks; ++i) {
        const float x = 2 * bmRandShare() - 1, y = bmRandShare(), z = 2 * bmRandShare() - 1;
        puff.Add(place, {x * spread, y * rise, z * spread}, character, kLight);
    }
}

void QGM_VossaGallery::FadePuffs() {
    for (QGM_VossaSparks& puff : m_puffs) puff.Step();
}

void QGM_VossaGallery::Draw(const QGM_VossaRules& rules) const {
    bdSetIdentityObjectMatrix();
    for (const QGM_VossaTarget& target : rules.m_targets)
        if (target.IsSeen()) DrawBoard(target);
    // Boards come first and without this blending; the glow is then added to them.
    const QGM_FxBlending blending(BBLEND_ADD);
    bdSetTexture(0, m_glow->m_texture);
    for (const QGM_VossaSparks& puff : m_puffs) puff.Draw();
}

void QGM_VossaGallery::DrawBoard(const QGM_VossaTarget& target) const {
    const auto corners = target.GetCorners();
    const auto vertex = [&](int corner, float u, float v) {
        return fxVertex(corners[corner][0], corners[corner][1], corners[corner][2], kFullColour, u, v);
    };
    // The corners go round the board, but a strip needs them in zigzag: 0 and 3 make the left edge
    // of the picture, 1 and 2 the right one.
    const _TBPrimVertex strip[] = {vertex(0, 0, 0), vertex(3, 0, 1), vertex(1, 1, 0), vertex(2, 1, 1)};
    bdSetTexture(0, m_pictures[target.GetKind()]->m_texture);
    bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, 4);
}
