// The model viewer's actors: which are shown, what they play and how two of them act out an attack.
#include <algorithm>
#include <utility>

#include "bKernel/text.h"
#include "bMaths/vector.h"
#include "cameras/pivotCamera.h"
#include "debug/gui.h"
#include "modelViewer.h"
#include "overlays/textOverlay.h"
#include "overlays/textureOverlay.h"
#include "resources/packageManager.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"

constexpr float kFramesASecond = 60;
constexpr float kApart = 750;  // of two actors, from the middle
// These fit the bars of CreateMainSet: 135 goes into the bar of 140, while 155 and 122 make 277
// and share the bar of 285.
constexpr float kActorNameWidth = 135, kAnimNameWidth = 155, kAnimInfoWidth = 122;

static void SetText(QGM_StringOverlay* overlay, const char* text, float width) {
    char16_t wide[kLongestText + 1];
    // The leading space keeps the text off the edge of its bar, which begins at the same x.
    // FitInto comes after SetString because it depends on the text.
    bkStringSprintf16(wide, std::size(wide), " %s", text);
    overlay->SetString(wide);
    overlay->FitInto(width);
}

// ---- The list

void QGM_ModelView::ResetActorList() {
    m_actorList.clear();
    for (auto* actor = bkWalkResourceList(BRES_ACTOR, nullptr); actor;
         actor = bkWalkResourceList(BRES_ACTOR, actor)) {
        // A file name may be unknown. The entry then gets an empty string, as a std::string can't
        // be made from null, and is still found by its CRC.
        const char* file = bkFindFilenameByCRC(actor->packageId, actor->name);
        m_actorList.push_back({file ? file : "", actor->name});
    }

    // Places in the old list mean nothing in the new one, so each actor is looked up again by CRC.
    // One whose model is gone from the list is removed.
    for (int slot = 0; slot < 2; slot++) {
        m_actorIndex[slot] = -1;
        if (!m_actors[slot]) continue;
        const auto found = std::ranges::find(m_actorList, m_actors[slot]->m_nameCRC, &ListedActor::name);
        if (found == m_actorList.end())
            RemoveActor(slot);
        else
            m_actorIndex[slot] = static_cast<int>(found - m_actorList.begin());
    }
    // Also right for an empty list: ChangeActor then creates nothing but still clears the names
    // and puts the hint away.
    if (!m_currentActor) ChangeActor(0);
}

void QGM_ModelView::RemoveActor(int slot) {
    // The slot is emptied first, and m_currentActor with it if it is the same actor, so that
    // neither points to an actor that has been given up. An empty slot is fine.
    QGM_ModelViewActor* const actor = std::exchange(m_actors[slot], nullptr);
    if (!actor) return;
    if (actor == m_currentActor) m_currentActor = nullptr;
    actor->RemoveAttachments(QGM_ACTOR_TEMPORARY | QGM_ACTOR_PERMANENT);
    g_resourceManager->RemoveResource(actor);
}

// Where a new one stands, and after a root motion.
void QGM_ModelView::PutActorsBack() {
    for (int i = 0; i < 2; i++) {
        if (!m_actors[i]) continue;
        // Alone an actor stands at x 0; of two, slot 0 stands at -750 and slot 1 at 750.
        const float position[4] = {m_dualActors ? (i ? kApart : -kApart) : 0, 0, 0, 1};
        std::copy_n(position, 4, m_actors[i]->m_position);
        // The next position is set as well, or the one left over from a root motion could carry
        // the actor off again.
        std::copy_n(position, 4, m_actors[i]->m_nextPosition);
    }
}

int QGM_ModelView::ChangeActor(int index) {
    const int count = static_cast<int>(m_actorList.size());
    // Wraps at both ends: with 5 actors, 5 becomes 0 and -1 becomes 4. An empty list gives 0,
    // which the test of count below keeps from being used.
    index = index >= count ? 0 : index < 0 ? count - 1 : index;
    m_actorIndex[m_activeActor] = index;

    float orientation[4] = {0, 0, 0, 1};
    // Copied before RemoveActor clears m_currentActor, so the next model faces the same way as the
    // last.
    if (m_currentActor) std::copy_n(m_currentActor->m_orientation, 4, orientation);
    RemoveActor(m_activeActor);
    if (count) CreateCurrentActor(m_actorList[index], orientation);

    OfferCloseUp();
    ShowNames();
    StopScorches();
    return m_currentActor != nullptr;
}

void QGM_ModelView::CreateCurrentActor(const ListedActor& listed, const float* orientation) {
    const auto* resource = bkFindResourceByCRC(BRES_ACTOR, listed.name, 0, kDefaultResourceGroup, 0);
    const QGM_Package* package =
        resource ? g_packageManager->GetPackageHandleByIndexCRC(resource->packageId >> 1) : nullptr;
    // The slot, emptied by ChangeActor, stays empty if the model or its package can't be found.
    if (!package) return;

    uint32_t flags =
        QGM_ACTOR_ANIMATED | QGM_ACTOR_DRAWN | QGM_ACTOR_UPDATED | QGM_ACTOR_LIT | QGM_ACTOR_ENVIRONMENT;
    // Two actors get no root motion, so that they keep their distance.
    if (m_applyMotion && !m_dualActors) flags |= QGM_ACTOR_ROOTMOTION;
    m_currentActor = m_actors[m_activeActor] =
        new QGM_ModelViewActor(package->m_nameCRC, listed.file.c_str(), nullptr, flags);
    std::copy_n(orientation, 4, m_currentActor->m_orientation);
    PutActorsBack();
    g_resourceManager->AddResource(m_currentActor);
    // A model without segments keeps -1, which UpdateActor, ShowNames and KeepPlaying take as
    // nothing to play.
    if (!m_currentActor->m_instance.segments.empty()) m_currentActor->m_animIndex = 0;
}

// Of the current actor, if it has a camera.
void QGM_ModelView::OfferCloseUp() {
    const bool hasCamera = m_currentActor && m_currentActor->m_cameraNode;
    SwingHint(m_hintCameraNode, hasCamera);
    // A close-up carries on with the new actor if that has a camera; otherwise the view falls back
    // to the pivot camera.
    if (m_useCameraNode) UseCameraNode(hasCamera);
}

int QGM_ModelView::ChangeAnim(int index) {
    // Needs a current actor with at least one segment. The callers make sure by testing that
    // m_animIndex is not negative.
    const std::span segments = m_currentActor->m_instance.segments;
    const int count = static_cast<int>(segments.size());
    m_currentActor->RemoveAttachments(QGM_ACTOR_TEMPORARY | QGM_ACTOR_PERMANENT);
    index = index >= count ? 0 : index < 0 ? count - 1 : index;
    m_currentActor->m_animIndex = index;
    // Nothing is played here: UpdateActor starts the new segment once it finds that no animation
    // is playing.
    m_currentActor->FlushAnims(0);

    ShowNames();
    StopScorches();
    return 1;
}

void QGM_ModelView::ShowNames() {
    const QGM_ModelViewActor* actor = m_currentActor;
    // All three are cleared first, because each is filled below only if there is something to
    // show.
    for (QGM_StringOverlay* text : {m_actorNameText, m_animNameText, m_animInfoText}) text->SetString(nullptr);
    if (actor) SetText(m_actorNameText, actor->m_name.c_str(), kActorNameWidth);
    if (!actor || !actor->m_loaded || actor->m_animIndex < 0) {
        m_progressBar->SetInfo(QGM_INFO_SCALE, 0, 1, 0, 0);
        return;
    }

    const std::span segments = actor->m_instance.segments;
    const _TBActorAnimSegment& segment = segments[actor->m_animIndex];
    if (segment.text) SetText(m_animNameText, segment.text, kAnimNameWidth);
    // A speed of 0 counts as 1024. A length of 122880 then lasts 122880 / (60 * 1024) = 2 seconds,
    // and at a speed of 2048 just one.
    const int speed = segment.speed ? segment.speed : 1024;
    const float seconds =
        static_cast<float>(segment.end - segment.start) / (kFramesASecond * static_cast<float>(speed));
    char16_t info[kLongestText + 1];
    bkStringSprintf16(info, std::size(info), "%S: %d/%d (%.2fs)", g_strings->String("STR_MODELVIEW_CURRENTANIM"),
                      actor->m_animIndex + 1, segments.size(), seconds);
    m_animInfoText->SetString(info);
    m_animInfoText->FitInto(kAnimInfoWidth);
}

// ---- Two actors

// Its selected animation becomes the one that it returns to.
void QGM_ModelView::KeepPlaying(QGM_ModelViewActor* actor) {
    if (!actor->m_loaded || actor->m_animIndex < 0) return;
    actor->SetDefaultAnim(&actor->m_instance.segments[actor->m_animIndex], 1, 0);
}

void QGM_ModelView::FocusOnActor() {
    m_pivotCamera->SetFocus(m_dualActors ? (m_activeActor ? kApart : -kApart) : 0, 250, 0);
    m_pivotCamera->Update(0);  // its eye moves along, also while the help page holds the camera
}

void QGM_ModelView::ToggleActor() {
    if (!m_dualActors) return;
    // The actor left behind goes on with its animation by itself. The one taken over loses its
    // default below, since UpdateActor restarts the current actor's segment whenever nothing
    // plays.
    if (m_currentActor) KeepPlaying(m_currentActor);
    m_cameraActor = m_activeActor = !m_activeActor;
    m_currentActor = m_actors[m_activeActor];
    FocusOnActor();
    if (m_currentActor) m_currentActor->ClearDefaultAnim();
    OfferCloseUp();
    ShowNames();
}

void QGM_ModelView::SetDualActors(int on) {
    if (!m_currentActor) return;
    // Set before ChangeActor and PutActorsBack, which read it to place the actors.
    m_dualActors = on;
    if (on) {
        KeepPlaying(m_currentActor);
        m_currentActor->m_flags &= ~QGM_ACTOR_ROOTMOTION;
        // Cleared so that the second actor doesn't copy the first one's orientation, and so that
        // the pointer stays null if the second can't be created. The loop below relies on that
        // before it uses both slots.
        m_currentActor = nullptr;
        m_cameraActor = m_activeActor = 1;
        ChangeActor(0);
        for (int i = 0; m_currentActor && i < 2; i++) m_actors[i]->YRotateToFace(m_actors[!i]);
    } else {
        // The current actor stays and moves to slot 0, whichever slot it was in. Slot 1 is then
        // just set to null: RemoveActor there would destroy the actor that stays.
        QGM_ModelViewActor* const staying = m_currentActor;
        m_actorIndex[0] = m_actorIndex[m_activeActor];
        RemoveActor(!m_activeActor);
        m_actors[1] = nullptr;
        m_actors[0] = staying;
        m_cameraActor = m_activeActor = 0;
        PutActorsBack();
        // Undoes the turn towards the other actor.
        std::copy_n(bIdentityVector, 4, staying->m_orientation);
        ShowNames();
    }
    FocusOnActor();
    SwingHint(m_hintToggleActor, on);
    g_gui->FindItem("Toggle Active Actor").SetEnabled(on);
    g_gui->FindItem("Apply Motion").SetEnabled(!on);
}

void QGM_ModelView::Recoil(std::initializer_list<const char*> anims, int loopLast) {
    QGM_ModelViewActor* const defender = m_actors[!m_activeActor];
    if (!defender) return;
    defender->FlushAnims(0);
    // The last animation is recognised by its address in the list, so anim must remain a
    // reference: a copy would have another address and nothing would loop.
    for (const char* const& anim : anims) defender->PlayAnim(anim, loopLast && &anim == anims.end() - 1, 0, 1);
}

int QGM_ModelView::HandleAnimEvent(QGM_ActorResource* actor, _TBActorNodeInstance* node, uint32_t event,
                                   char* arguments) {
    QGM_ModelViewActor* const defender = m_actors[!m_activeActor];
    if (!m_dualActors || !defender) return QGM_ResourceGameState::HandleAnimEvent(actor, node, event, arguments);
    auto show = [](QGM_ModelViewActor* shown, bool on) {
        if (shown) shown->m_flags = on ? shown->m_flags | QGM_ACTOR_DRAWN : shown->m_flags & ~QGM_ACTOR_DRAWN;
    };
    // Read once, before a case flips it. Single hits alternate: weak, strong, weak. A loop leaves
    // the flag alone until its end, so that going in, looping and coming out have the same
    // strength.
    const bool weak = defender->m_weakRecoil;
    switch (event) {
        case QGM_ANIMEVENT_HITENEMY:
            Recoil({weak ? "recoilweak" : "recoilstrong"}, 0);
            defender->m_weakRecoil = !weak;
            return 1;
        case QGM_ANIMEVENT_HITENEMYWEAK: Recoil({"recoilweak"}, 0); return 1;
        case QGM_ANIMEVENT_HITENEMYLOOP:
            if (weak)
                Recoil({"recoilintoloopweak", "recoilloopweak"}, 1);
            else
                Recoil({"recoilintoloopstrong", "recoilloopstrong"}, 1);
            return 1;
        case QGM_ANIMEVENT_HITENEMYEND:
            Recoil({weak ? "recoiloutofloopweak" : "recoiloutofloopstrong"}, 0);
            defender->m_weakRecoil = !weak;
            return 1;
        case QGM_ANIMEVENT_HIDEME:
        // Events are taken from the active slot's point of view, without asking which actor sent
        // them: "me" is the current actor and "enemy" the other.
        case QGM_ANIMEVENT_SHOWME: show(m_currentActor, event == QGM_ANIMEVENT_SHOWME); return 1;
        case QGM_ANIMEVENT_HIDEENEMY:
        case QGM_ANIMEVENT_SHOWENEMY: show(defender, event == QGM_ANIMEVENT_SHOWENEMY); return 1;
        case QGM_ANIMEVENT_GOTOMYCAM: m_cameraActor = m_activeActor; return 1;
        case QGM_ANIMEVENT_GOTOENEMYCAM: m_cameraActor = !m_activeActor; return 1;
        default: return QGM_ResourceGameState::HandleAnimEvent(actor, node, event, arguments);
    }
}

// ---- An actor

int QGM_ModelViewActor::HandleAnimEvent(_TBActorNodeInstance* node, uint32_t event, char* arguments) {
    // The camera node can change in the middle of an animation; the view follows the new one from
    // the next time it asks for the node's place.
    if (event == QGM_ANIMEVENT_SETCAMERANODE)
        m_cameraNode = node;
    else if (event == QGM_ANIMEVENT_DEFAULTCAMERANODE)
        m_cameraNode = FindNode("camera");
    else
        return QGM_ActorResource::HandleAnimEvent(node, event, arguments);
    return 1;
}

void QGM_ModelViewActor::OnAnimEnded(_TBActorNodeInstance* node, const _TBActorAnimSegment* segment,
                                     void* context) {
    for (const char* recoil : {"recoilweak", "recoilstrong", "recoiloutofloopweak", "recoiloutofloopstrong"}) {
        // When a recoil is over, the view returns to the attacker, as the owner reads this event
        // for the active slot. The looping recoils are left out, since their way out ends them.
        // Testing segment first matters: FindAnim may find nothing, and two nulls would count as a
        // match.
        if (segment && segment == FindAnim(recoil) && m_owner)
            m_owner->HandleAnimEvent(nullptr, nullptr, QGM_ANIMEVENT_GOTOMYCAM, nullptr);
    }
    QGM_ActorResource::OnAnimEnded(node, segment, context);
}
