/*
 * Builds and changes the texts and pictures that a shooting gallery lays over its scene. The
 * constructor makes either the instructions or the tally, depending on whether there are friends,
 * and an unseen loss text for each seat. These are kept and only faded, moved or coloured later.
 * The table of shots is different: ShowShots builds it from the cursors' numbers as they are at
 * that moment.
 */
#include "vossaTexts.h"

#include "characters.h"
#include "minigameFile.h"
#include "overlays/menuLook.h"
#include "resources/fileResources.h"
#include "vossaSparks.h"

constexpr float kFadeSeconds = 0.5f;
constexpr QGM_TextRow kContinue = {-55, -35, QGM_TEXT_COLOURBUTTONS, kMenuRed, 1, 1, kFromLeft};

// What is made first lies on top.
QGM_VossaTexts::QGM_VossaTexts(QGM_OverlayManager& manager, const QGM_Seats& seats, bool hasFriends)
    : m_manager(manager), m_seats(seats), m_instructions(AddHiddenSet(manager, "Boards")) {
    hasFriends ? AddInstructions() : AddTally();
    QGM_OverlaySet* losses = AddSet(manager, "Losses");
    // The text stays the same from here on; ShowLoss only gives it a place and a colour.
    for (QGM_StringOverlay*& loss : m_losses) loss = AddText(losses, {0, 0, QGM_TEXT_PLATE, kUnseen}, u"-1");
}

void QGM_VossaTexts::AddInstructions() {
    // The columns and rows follow the order of the enum: kinds 0 and 1 come under the first
    // heading, 2 and 3 under the second, as IsToBeHit divides them. A new kind needs a place here.
    constexpr float kX[] = {-40, 40, -40, 40}, kTop[] = {150, 150, 50, 50}, kSize = 64;  // by kind
    AddText(m_instructions, {0, 170, 0, kMenuRed}, "STR_VOSSA_HITTHESE");
    AddText(m_instructions, {0, 70, 0, kMenuRed}, "STR_VOSSA_AVOIDTHESE");
    for (int kind = 0; kind < QGM_VOSSA_KINDS; ++kind) {
        auto* picture = LoadMinigameFile<QGM_TextureResource>(QGM_MINIGAME_VOSSATARGET, kVossaPictures[kind]);
        AddPicture(m_instructions, picture,
                   {kX[kind], kTop[kind], kSize, kSize, kUntinted, QGM_STYLE_BLENDED | QGM_STYLE_TOP});
    }
    AddText(m_instructions, kContinue, "STR_HELP_TEXT_CONTINUE");
    // Made last, so that it lies behind the texts and pictures.
    AddBox(m_instructions, {0, 65, 350, 230});
}

void QGM_VossaTexts::ShowInstructions() { m_instructions->AlphaFade(1, kFadeSeconds, 0); }

void QGM_VossaTexts::HideInstructions() { m_instructions->AlphaFade(0, kFadeSeconds, 0); }

void QGM_VossaTexts::ShowLoss(int seat, const QGM_VossaTarget& target) {
    constexpr float kRise = 30, kSeconds = 1.2f;
    // Taken once, so the text rises from where the board was hit and doesn't follow it. Each seat
    // has a single text, which a further loss takes over.
    const auto [x, y] = target.GetMiddle();
    QGM_StringOverlay* loss = m_losses[seat];
    loss->SetInfo(QGM_INFO_POSITION, x, y, 0, 0);
    // Makes the text visible again, which is unseen at first and faded out after each use.
    loss->SetInfo(QGM_INFO_COLOUR, 1, 1, 1, 1);
    loss->AlterTo(QGM_INFO_POSITION, x, y + kRise, 0, 0, kSeconds);
    SetAlpha(loss, 0, kSeconds / 2, kSeconds / 2);
}

// ---- The tally

static _QGM_OverlayInfo TallyColour(const std::array<float, 3>& colour) {
    constexpr float kLight = 1.1f;
    return {colour[0] * kLight, colour[1] * kLight, colour[2] * kLight, 1};
}

void QGM_VossaTexts::AddTally() {
    constexpr float kFirstX = -230, kY = -110, kWidth = 14, kHeight = 16, kGap = 2;
    QGM_OverlaySet* set = AddSet(m_manager, "Tally");
    for (int hit = 0; hit < kVossaGoal; ++hit) {
        // The marks are 16 apart: the first at -230, the third at -198. They are grey until Count
        // colours them.
        const float x = kFirstX + (kWidth + kGap) * float(hit);
        m_tally.push_back(AddPicture(
            set, nullptr, {x, kY, kWidth, kHeight, TallyColour({0.25f, 0.25f, 0.25f}), QGM_STYLE_ADDITIVE}));
    }
}

void QGM_VossaTexts::Count(const std::vector<int>& hits) {
    // The list holds the seat of each hit in order and may only grow, since marks already coloured
    // are not looked at again. With two counted and a third hit by seat 1, only mark 2 changes. It
    // needs the tally, so a game without friends, and at most kVossaGoal hits.
    for (; m_counted < int(hits.size()); ++m_counted) {
        const auto [r, g, b, a] = TallyColour(kVossaColours[m_seats[hits[m_counted]].character]);
        m_tally[m_counted]->SetInfo(QGM_INFO_COLOUR, r, g, b, a);
    }
}

// ---- How everybody shot

constexpr struct {
    const char* key;
    const char* format;
    // Lambdas that capture nothing turn into plain function pointers, which lets the table be
    // constexpr.
    int (*valueOf)(const QGM_VossaCursor&);
} kRows[] = {{"STR_TOLVAR_SHOTSFIRED", "%d", [](const QGM_VossaCursor& cursor) { return cursor.shots; }},
             {"STR_TOLVAR_ACCURACY", "%d%%", [](const QGM_VossaCursor& cursor) { return cursor.GetAccuracy(); }},
             {"STR_TOLVAR_GOODHIT", "%d", [](const QGM_VossaCursor& cursor) { return cursor.goodHits; }},
             {"STR_TOLVAR_BADHIT", "%d", [](const QGM_VossaCursor& cursor) { return cursor.badHits; }}};

static float RowY(int row) { return 90 - 30 * float(row); }

void QGM_VossaTexts::ShowShots(const QGM_VossaRules& rules) {
    constexpr float kLabelX = -220, kLabelSize = 1.2f, kSeconds = 1;
    // Leaves out the bad hits where there are no friends to hit; that row must therefore stay the
    // last in kRows.
    const int rows = rules.HasFriends() ? 4 : 3;
    // Each call makes another set, so one call at the end is enough.
    QGM_OverlaySet* set = AddHiddenSet(m_manager, "Shots");
    AddText(set, {0, 165, 0, kMenuRed, kLabelSize, kLabelSize}, "STR_VOSSA_STATS_HEADER");
    AddText(set, kContinue, "STR_HELP_TEXT_CONTINUE");
    for (int row = 0; row < rows; ++row)
        AddText(set, {kLabelX, RowY(row), QGM_TEXT_INK, kUntinted, kLabelSize, kLabelSize, kFromLeft},
                kRows[row].key);
    for (int seat = 0; seat < kSeats; ++seat)
        if (m_seats[seat].plays) AddColumn(set, seat, rules.m_cursors[seat], rows);
    AddBox(set, {0, 65, 450, 230});
    set->AlphaFade(1, kSeconds, 0);
}

void QGM_VossaTexts::AddColumn(QGM_OverlaySet* set, int seat, const QGM_VossaCursor& cursor, int rows) const {
    constexpr float kFirstX = 37, kWidth = 50, kGap = 6, kPortraitY = 124, kPortraitSize = 32;
    // Reckoned from the seat, so an absent player leaves a gap: seat 2 stands at 137 whether or
    // not seat 1 plays.
    const float x = kFirstX + kWidth * float(seat);
    AddPicture(set, LoadPortrait(m_seats[seat].character), {x, kPortraitY, kPortraitSize, kPortraitSize});
    for (int row = 0; row < rows; ++row) {
        QGM_StringOverlay* text = AddText(set, {x, RowY(row), 0, kMenuRed});
        SetNumber(text, kRows[row].format, kRows[row].valueOf(cursor));
        // Comes after SetNumber, since the width depends on the number; 44 of the 50 units keep
        // neighbours apart.
        text->FitInto(kWidth - kGap);
    }
}
