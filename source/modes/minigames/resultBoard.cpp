/*
 * Builds a hidden board once, with a row for each seat and a loaded actor for each character, then
 * fills it and fades it in with each Show. Show takes the order from the ranking, places the rows
 * through ShowRow and hands the leader's character to Cheer, which puts the model into the actor
 * overlay and starts its animation and speech. Hide leaves m_winner as it was, so that the next
 * Show can tell whether the same one leads again.
 */
#include "resultBoard.h"

#include <string>

#include "bKernel/text.h"
#include "bMaths/random.h"
#include "characters.h"
#include "effects/light.h"
#include "overlays/actorOverlay.h"
#include "overlays/menuLook.h"
#include "resources/actorResource.h"
#include "resources/resourceManager.h"
#include "resources/stringTable.h"
#include "sound/speechManager.h"

namespace {

constexpr float kFadeSeconds = 1;
constexpr float kTitleWidth = 390;  // within the box
constexpr float kPortraitX = -120, kTextX = -40, kTop = 110, kRowHeight = 70;

constexpr float kActorSize = 480, kActorShare = 0.54f;
constexpr int kShadowSize = 256;
constexpr float kShadowScale = 400;
constexpr float kAmbient[4] = {76, 82, 82, 1}, kLightDirection[4] = {0, 0.4472f, -0.8944f, 1};

// Package and model file both come from the character's name: a name of x gives general\x and
// x.obe.
QGM_ActorResource* LoadActor(const QGM_CharacterWords& words) {
    const std::string package = std::string("general\\") + words.name, file = std::string(words.name) + ".obe";
    auto* actor = g_resourceManager->AddResource(new QGM_ActorResource(PackageCRC(package), file.c_str(), "victory",
                                                                       QGM_ACTOR_ANIMATED | QGM_ACTOR_UPDATED));
    actor->SetupShadow(kShadowSize, kShadowSize);
    return actor;
}

}  // namespace

// m_set is declared before m_title and m_prompt, and so it exists when they are added to it; keep
// that order in the class.
QGM_ResultBoard::QGM_ResultBoard(QGM_OverlayManager& manager, const QGM_Seats& seats)
    : m_seats(seats),
      m_set(AddHiddenSet(manager, "Results")),
      m_title(AddText(m_set, {0, 170, QGM_TEXT_SHADOW | QGM_TEXT_PLATE})),
      m_prompt(AddText(m_set, {0, -155, QGM_TEXT_COLOURBUTTONS, kMenuRed}, "STR_HELP_TEXT_CONTINUE")) {
    // Actors go by character and rows by seat; Show gets from one to the other through m_seats.
    for (int i = 0; i < kMinigamePlayers; ++i) m_actors[i] = LoadActor(g_characterWords[i]);
    for (int seat = 0; seat < kSeats; ++seat) {
        QGM_TextureResource* portrait = LoadPortrait(seats[seat].character);
        m_rows[seat] = {AddPicture(m_set, portrait, {kPortraitX, 0}), AddText(m_set, {kTextX, 0, 0, kMenuRed})};
    }
    constexpr float kPivot[4] = {0, 0, 0, 1};
    m_actorOverlay =
        m_set->AddOverlay(new QGM_ActorOverlay(100, 10, kActorSize, kActorSize, nullptr, kPivot, 600, 1, 1, 1, 1,
                                               QGM_STYLE_BLENDED, QGM_ACTOROVERLAY_SHADOW));
    m_actorOverlay->FitActor(kActorShare);
    m_actorOverlay->SetShadowScale(kShadowScale);
    m_actorOverlay->SetupAmbientLight(kAmbient, 1);
    auto* light = new QGM_LightSource(0);
    light->SetAsDirectional(kLightDirection);
    light->SetColour(50, 70, 90);
    m_actorOverlay->SetupLight(light, 1);
    AddBox(m_set, {0, 0, 400, 375});
}

void QGM_ResultBoard::Show(const char16_t* title, const QGM_Ranking& ranking, const QGM_PerSeat<int>& values,
                           const QGM_ResultTexts& texts) {
    m_title->SetString(title);
    m_title->FitInto(kTitleWidth);
    // Seats without a place in the ranking get no row below, so every row is hidden first. This
    // also lets the ranked ones fade in from nothing on a second Show.
    for (const Row& row : m_rows) {
        SetAlpha(row.portrait, 0);
        SetAlpha(row.value, 0);
    }
    for (int place = 0; place < int(ranking.seats.size()); ++place) {
        const int seat = ranking.seats[place];
        ShowRow(place, seat, values[seat], texts);
    }
    SetAlpha(m_prompt, 0);
    // The last argument is a delay. With four places the rows start at 0, 1, 2 and 3 seconds, and
    // the prompt at 4, when the last row has finished its fade.
    SetAlpha(m_prompt, 1, kFadeSeconds, float(ranking.seats.size()));
    m_set->AlphaFade(1, kFadeSeconds, 0);
    const int best = ranking.seats[0];
    if (values[best] > 0) return Cheer(m_seats[best].character);
    // Without a winner the next Cheer doesn't count as a repeat, even for the character who
    // cheered before.
    m_winner = nullptr;
    m_actorOverlay->SetActor(nullptr);
}

// One row a second, so that the players see who comes next.
void QGM_ResultBoard::ShowRow(int place, int seat, int value, const QGM_ResultTexts& texts) {
    const auto [portrait, text] = m_rows[seat];
    char16_t line[64];
    bkStringSprintf16(line, std::size(line), "%d %S", value,
                      g_strings->String(value == 1 ? texts.one : texts.many));
    text->SetString(line);
    // The two pointers have different classes, and the casts give the list one type.
    for (QGM_Overlay* overlay : {static_cast<QGM_Overlay*>(portrait), static_cast<QGM_Overlay*>(text)}) {
        // Place 0 stands at y = 110, place 3 at 110 - 3 * 70 = -100.
        overlay->SetInfoIdx(QGM_INFO_POSITION, QGM_Y, kTop - kRowHeight * float(place));
        SetAlpha(overlay, 1, kFadeSeconds, float(place));
    }
}

// With other words than the last time, when the same one still leads.
void QGM_ResultBoard::Cheer(int character) {
    const bool again = m_winner == m_actors[character];
    // Draws 0, 1 or 2, and for a repeated winner draws again until the number differs from the
    // last one. With kCries at 1 that loop would never end.
    int cry = bmRand() % kCries;
    while (again && cry == m_cry) cry = bmRand() % kCries;
    m_cry = cry;
    m_winner = m_actors[character];
    m_actorOverlay->SetActor(m_winner);
    // Hide shrinks the overlay to 0, so its scale must be put back before a winner can be seen
    // again.
    m_actorOverlay->SetInfo(QGM_INFO_SCALE, 1, 1, 0, 0);
    m_winner->ShowMe();  // for its shadow: this state draws no actors of its own
    m_winner->FlushAnims(0);
    m_winner->PlayAnim("victory", 1, 0, 1);
    m_winner->Update();  // into its first pose, by which he gets his place

    // The files count from 1: for a name of x, a cry of 0 plays x_vic1.wav with the face x_normal.
    // The two names go through different CRC functions.
    const std::string name = g_characterWords[character].name;
    const std::string line = name + "_vic" + std::to_string(cry + 1) + ".wav", face = name + "_normal";
    g_speechManager->PlaySpeechAndLipSync(bkStringLwrCRC(line.c_str()), m_winner, bkStringCRC(face.c_str()));
}

// Models don't fade: the winner shrinks.
void QGM_ResultBoard::Hide() {
    m_set->AlphaFade(0, kFadeSeconds, 0);
    // The model is gone after half a second, while the rest of the board still fades.
    m_actorOverlay->AlterTo(QGM_INFO_SCALE, 0, 0, 0, 0, kFadeSeconds / 2);
}
