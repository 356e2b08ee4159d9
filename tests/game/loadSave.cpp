/*
 * Plays the card screens by pressing buttons while the card itself is a file in a temporary
 * folder, which is taken out and put in by renaming it. Each screen is opened over a state called
 * "Below" and has to give control back to it or to a room. Games are told apart by the number in
 * m_flags. Records are written and read past the screens through g_cardControl, so what a screen
 * left on the card can be compared with what it keeps in memory. The last test does all this at
 * random.
 */
#include "modes/saves/loadSave.h"

#include <random>
#include <set>

#include "cardAnswers.h"
#include "core/controller.h"
#include "gameTest.h"
#include "overlays/loadingScreen.h"
#include "progress/battleInfo.h"

namespace {

namespace fs = std::filesystem;

constexpr int A = QGM_BUTTON_A, B = QGM_BUTTON_B, X = QGM_BUTTON_X, LEFT = QGM_BUTTON_LEFT,
              RIGHT = QGM_BUTTON_RIGHT, DOWN = QGM_BUTTON_DOWN, START = QGM_BUTTON_START;
constexpr int kBlankCard = 4 * 131072;  // bytes

// Which game it is.
void Mark(QGM_GameSlotData& game, uint32_t number) {
    // Everything else is reset, so two games differ by their number alone. A slot counts as used
    // only with m_empty at 0.
    game = {};
    game.m_empty = 0;
    game.m_flags = number;
}

}  // namespace

// Each test calls StartWithCards first, for the other helpers need the running game and m_below.
class LoadSave : public GameTest {
  protected:
    void StartWithCards() {
        Start({.disc = SAMPLE_DISC, .cards = m_cards.Path()});
        ASSERT_TRUE(RunUntil([] { return CanSave(); }));
        m_below = g_gameStateStack->PushState<QGM_ResourceGameState>("Below");
    }

    // HasEnded and the tests know the screen by the name given here.
    QGM_GameState* Open(QGM_ELoadSaveType type, QGM_GarageData* garage = nullptr, int askFirst = 0) {
        return OpenLoadSave(type, "Card", garage, askFirst);
    }
    // True as soon as another state is on top, which may be a room as well as the state below.
    bool HasEnded() {
        return RunUntil([] { return !HeadIs("Card"); }, 1000);
    }
    // Only the present and coming statuses count. One that has already passed isn't found, so
    // statuses must be awaited in their order.
    bool IsAt(int status) {
        return RunUntil([=] { return g_cardControl->GetStatus() == status; }, 600);
    }
    void PressAndWait(int button, int pictures = 20) {
        Press(button);
        Frames(pictures);
    }
    // Until the card was read and a list or a question waits.
    void AwaitList() {
        // Loading is awaited first, because the card may also be idle before the read and that
        // would be taken for its end.
        ASSERT_TRUE(IsAt(BSTATUS_LOADING));
        ASSERT_TRUE(IsAt(BSTATUS_IDLE));
        Frames(5);
    }

    // Without any screen.
    void PutOnCard(const QGM_GameSaveData& record) {
        // The image must live until EndProcess, since the save runs on over several frames.
        std::vector<uint8_t> image(kGameSaveBytes);
        record.Encode(std::span<uint8_t, kGameSaveBytes>(image));
        g_cardControl->StartSave(image.data(), kGameSaveBytes);
        // With no screen to answer the card's questions, SayYes does it and gives the status for
        // the test.
        ASSERT_TRUE(RunUntil([] { return SayYes() == BSTATUS_SAVED; }, 200));
        g_cardControl->EndProcess();
    }
    // Game 10, while 20 is played.
    void PutAnotherGameOnCard() {
        QGM_GameSaveData record;
        record.m_saveID = 1;
        Mark(record.m_slots[0], 10);
        PutOnCard(record);
        // The game being played is marked last and differs from the one on the card, so a test
        // sees which of them was kept.
        Mark(g_gameData, 20);
    }
    // NULL when the card holds none.
    std::unique_ptr<QGM_GameSaveData> Card() {
        std::vector<uint8_t> image(kGameSaveBytes);
        g_cardControl->StartLoad(image.data(), kGameSaveBytes);
        // These are all the ends a read can come to here. Each one but BSTATUS_LOADED, and also
        // running out of time, gives NULL.
        const std::set<int> ends = {BSTATUS_LOADED,      BSTATUS_NOTHING_TO_LOAD, BSTATUS_NO_CARD,
                                    BSTATUS_UNFORMATTED, BSTATUS_DAMAGED,         BSTATUS_BROKEN,
                                    BSTATUS_LOAD_FAILED, BSTATUS_UNUSABLE};
        RunUntil([&] { return ends.contains(SayYes()); }, 200);
        // The result is taken before EndProcess, after which the status needn't tell of this load
        // any more.
        const bool loaded = g_cardControl->GetStatus() == BSTATUS_LOADED;
        g_cardControl->EndProcess();
        if (!loaded) return nullptr;
        auto record = std::make_unique<QGM_GameSaveData>();
        record->Decode(std::span<const uint8_t, kGameSaveBytes>(image));
        return record;
    }

    void TakeOut(const fs::path& drawer) {
        fs::rename(m_card, drawer);
        // The game gets time to notice that the card is gone before the test goes on.
        Frames(30);
    }
    void PutIn(const fs::path& drawer) {
        fs::rename(drawer, m_card);
        Frames(2);
    }

    const TemporaryFolder m_cards;
    // Made from m_cards and so declared after it, as members are set up in the order of their
    // declaration.
    const fs::path m_card = m_cards / "slot-a.card";
    QGM_GameState* m_below = nullptr;
};

TEST_F(LoadSave, AGameSavedFromThePauseMenuIsThereAfterARestart) {
    StartWithCards();
    // The pause menu is opened by buttons, so the loading screen has to be gone first.
    RunUntil([] { return !g_loadingScreen->IsActive(); });
    Mark(g_gameData, 1);
    g_gameData.m_empty = 1;  // it didn't begin in the front end
    for (const int button : {START, DOWN, A}) PressAndWait(button, 2);
    ASSERT_TRUE(HeadIs("Explore Save"));
    ASSERT_TRUE(IsAt(BSTATUS_NOTHING_TO_LOAD));
    for (const int button : {A, RIGHT, A}) PressAndWait(button);
    ASSERT_TRUE(IsAt(BSTATUS_SAVED));
    ASSERT_TRUE(RunUntil([] { return HeadIs("Below"); }));
    // The pause menu was open before the save, so the state must come back paused.
    EXPECT_TRUE(m_below->m_paused);
    // The second start gets the same folder but a new game, so the number 1 can only come from the
    // card.
    End();

    StartWithCards();
    Open(QGM_LOAD_STORY);
    AwaitList();  // which opens on the game
    PressAndWait(A);
    ASSERT_TRUE(RunUntil([] { return !HeadIs("Card"); }));
    EXPECT_EQ(g_gameData.m_flags, 1u);
    EXPECT_TRUE(RunUntil([] { return HeadIsRoom(); }));
}

TEST_F(LoadSave, OnlyAfterGameOverDoSavedGamesGetNewLives) {
    StartWithCards();
    QGM_GameSaveData record;
    Mark(record.m_slots[0], 1);
    record.m_slots[0].m_lives = 0;
    record.m_slots[0].m_cutsceneNumbers = {};
    PutOnCard(record);
    // The saved game has 0 lives. Somebody who played with 2 gets these 0, but after a game over,
    // at -1, the loaded game starts with 5.
    for (const auto& [before, after] : {std::pair(2, 0), {-1, 5}}) {
        g_gameData.m_lives = before;
        Open(QGM_LOAD_STORY);
        AwaitList();
        PressAndWait(A);
        ASSERT_TRUE(RunUntil([] { return HeadIsRoom(); }));
        EXPECT_EQ(g_gameData.m_lives, after) << before;
    }
}

TEST_F(LoadSave, CardsKeepTheirGamesAndIdentities) {
    StartWithCards();
    QGM_GameSaveData first;
    first.m_saveID = 1;
    for (int i = 0; i < kSaveSlots; ++i) Mark(first.m_slots[i], 10 + i);
    first.m_options.m_musicVolume = 1;
    PutOnCard(first);

    // Options are saved to a card that wasn't loaded yet.
    g_gameSave.m_options.m_musicVolume = 2;
    Open(QGM_SAVE_GLOBAL);
    ASSERT_TRUE(HasEnded());
    auto card = Card();
    ASSERT_TRUE(card);
    EXPECT_EQ(card->m_saveID, 1u);
    // Saving the options writes the whole record. The third game is still 12 only if the card was
    // read first and its games were put back.
    EXPECT_EQ(card->m_slots[2].m_flags, 12u);
    EXPECT_EQ(card->m_options.m_musicVolume, 2);

    // A game is saved to another one, which has none yet.
    const fs::path drawer = m_cards / "drawer";
    TakeOut(drawer);
    // A card of nothing but zeros has the right size but no format, so the screen must ask before
    // it can save.
    m_cards.Write("slot-a.card", std::string(kBlankCard, 0));
    Mark(g_gameData, 20);
    Open(QGM_SAVE_STORY);
    ASSERT_TRUE(IsAt(BSTATUS_UNFORMATTED));
    // Agrees to the formatting.
    PressAndWait(X);
    ASSERT_TRUE(IsAt(BSTATUS_FORMATTED));
    PressAndWait(A, 60);
    for (int i = 0; i < 2; ++i) PressAndWait(A, 30);  // yes, use this card; the first place
    ASSERT_TRUE(HasEnded());
    card = Card();
    ASSERT_TRUE(card);
    // The new card must not get the number of the first one, or the two couldn't be told apart
    // when they are swapped.
    EXPECT_GT(card->m_saveID, 1u);
    EXPECT_EQ(card->m_slots[0].m_flags, 20u);
    // The games of the first card were in memory before the swap and must not come along to the
    // second.
    EXPECT_TRUE(card->m_slots[1].m_empty);
}

TEST_F(LoadSave, NobodySavesOverAGameBeforeHeHasReadTheQuestion) {
    StartWithCards();
    PutAnotherGameOnCard();
    Open(QGM_SAVE_STORY);
    AwaitList();
    for (int i = 0; i < 12; ++i) {  // two seconds
        Hold("a", 4);
        Frames(5);
    }
    // All those presses came too early to answer the question, so the old game is still there.
    EXPECT_EQ(g_gameSave.m_slots[0].m_flags, 10u);
    // After this pause without a press the next one counts.
    Frames(40);
    Hold("a", 4);
    ASSERT_TRUE(HasEnded());
    EXPECT_EQ(g_gameSave.m_slots[0].m_flags, 20u);
}

TEST_F(LoadSave, WhoSavesOverNoGameTakesAnEmptySlotAtOnce) {
    StartWithCards();
    PutAnotherGameOnCard();
    Open(QGM_SAVE_STORY);
    AwaitList();
    Frames(20);
    // The first press picks the used slot and brings up the question, b says no to it, right goes
    // to the empty slot, and the last press saves there without another question.
    for (const char* button : {"a", "b", "right", "a"}) Hold(button, 4);
    ASSERT_TRUE(HasEnded());
    EXPECT_EQ(g_gameSave.m_slots[0].m_flags, 10u);
    EXPECT_EQ(g_gameSave.m_slots[1].m_flags, 20u);
}

TEST_F(LoadSave, ACardTakenOutAtTheListLoadsNothing) {
    StartWithCards();
    PutAnotherGameOnCard();
    Open(QGM_LOAD_STORY);
    AwaitList();
    TakeOut(m_cards / "drawer");
    ASSERT_TRUE(IsAt(BSTATUS_NO_CARD));
    PressAndWait(A);  // goes on without it
    ASSERT_TRUE(HasEnded());
    EXPECT_TRUE(HeadIs("Below"));
    // The game on the card is 10, so 20 shows that nothing was loaded.
    EXPECT_EQ(g_gameData.m_flags, 20u);
}

TEST_F(LoadSave, GamesThatComeWhileTheListIsShownStay) {
    StartWithCards();
    QGM_GameSaveData record;
    record.m_saveID = 1;
    Mark(record.m_slots[1], 11);
    PutOnCard(record);
    const fs::path newer = m_cards / "newer";
    // Both files have the same identity and differ in the second game only: the copy holds 11, the
    // card in the slot will hold 10.
    fs::copy_file(m_card, newer);
    Mark(record.m_slots[1], 10);
    PutOnCard(record);

    Mark(g_gameData, 20);
    Open(QGM_SAVE_STORY);
    AwaitList();
    // The rename replaces the card in one step, so there is no time without a card. The screen has
    // to notice the new contents and read them, which is the second wait.
    fs::rename(newer, m_card);
    AwaitList();
    for (const int button : {RIGHT, A}) PressAndWait(button);  // the place after the game
    ASSERT_TRUE(HasEnded());
    const auto card = Card();
    ASSERT_TRUE(card);
    EXPECT_EQ(card->m_slots[2].m_flags, 20u);
    // A save made from the first reading would have brought back the 10.
    EXPECT_EQ(card->m_slots[1].m_flags, 11u);
}

TEST_F(LoadSave, FollowsTheCardUnderAnotherState) {
    StartWithCards();
    PutOnCard({});
    Open(QGM_LOAD_STORY);
    // Puts another state over the screen, lets something happen and removes that state again. The
    // last frame gives the screen its turn back.
    const auto cover = [this](const std::function<void()>& whatHappens) {
        QGM_GameState* above = g_gameStateStack->PushState<QGM_ResourceGameState>("Above");
        whatHappens();
        above->RequestShutdown();
        Frames(1);
    };
    cover([this] { Frames(60); });
    // This would miss the loading status if the read had gone on while the screen was covered.
    AwaitList();
    // It is the same card again, but the screen couldn't see that, so it must read it once more.
    cover([this] {
        TakeOut(m_cards / "drawer");
        PutIn(m_cards / "drawer");
    });
    EXPECT_TRUE(IsAt(BSTATUS_LOADING)) << "the list of another card is shown";
}

TEST_F(LoadSave, OnlyAGoodReadFillsTheGarage) {
    StartWithCards();
    QGM_GarageData garage;
    // The 77 marks a garage that nobody has filled.
    garage.m_battery = 77;
    Open(QGM_LOAD_GARAGE, &garage);
    ASSERT_TRUE(IsAt(BSTATUS_NOTHING_TO_LOAD));
    PressAndWait(A);
    ASSERT_TRUE(HasEnded());
    // An empty card is a good read too. It replaces the garage by the one a new global garage
    // starts with.
    EXPECT_EQ(garage.m_robotCount, QGM_GarageData(QGM_GARAGE_GLOBAL).m_robotCount) << "a guest without a game";

    QGM_GameSaveData record;
    record.m_garage.m_battery = 155;
    PutOnCard(record);
    garage.m_battery = 77;
    TakeOut(m_cards / "drawer");
    Open(QGM_LOAD_GARAGE, &garage);
    ASSERT_TRUE(IsAt(BSTATUS_NO_CARD));
    // Trying again without a card must end at the same question and still leave the garage alone.
    PressAndWait(X);  // tries again
    ASSERT_TRUE(IsAt(BSTATUS_NO_CARD));
    PressAndWait(A);
    ASSERT_TRUE(HasEnded());
    EXPECT_EQ(garage.m_battery, 77);

    // Now the screen asks before it reads, and the first press answers that.
    Open(QGM_LOAD_GARAGE, &garage, 1);
    PressAndWait(A);
    ASSERT_TRUE(IsAt(BSTATUS_NO_CARD));
    PutIn(m_cards / "drawer");
    // The card is read as soon as it is in, without another press.
    ASSERT_TRUE(HasEnded());
    EXPECT_EQ(garage.m_battery, 155);
}

TEST_F(LoadSave, AStateThatWatchesTheCardGetsItsProgress) {
    StartWithCards();
    QGM_GameSaveData record;
    record.m_saveID = 5;
    Mark(record.m_slots[0], 30);
    PutOnCard(record);
    TakeOut(m_cards / "drawer");
    // Any state may set this. The card that is then put in opens the loading screen by itself.
    g_cardControl->m_watchCard = true;
    PutIn(m_cards / "drawer");
    ASSERT_TRUE(HeadIs("Load Global Data"));
    ASSERT_TRUE(RunUntil([] { return HeadIs("Below"); }));
    // The global load takes over the games of the card too, not only the options.
    EXPECT_EQ(g_gameSave.m_slots[0].m_flags, 30u);

    // An interrupted load is made up for.
    Open(QGM_LOAD_GLOBAL);
    ASSERT_TRUE(IsAt(BSTATUS_LOADING));
    // The screen is closed in the middle of its read, which must also end the work on the card.
    g_gameStateStack->m_head->RequestShutdown();
    Frames(1);
    EXPECT_EQ(g_cardControl->GetStatus(), BSTATUS_IDLE);
    // No card was moved this time. The load that never finished is reason enough to open the
    // screen again.
    g_cardControl->m_watchCard = true;
    Frames(1);
    EXPECT_TRUE(HeadIs("Load Global Data"));
}

TEST_F(LoadSave, TheSlotIsChosenAmongThoseWithACard) {
    StartWithCards();
    fs::copy_file(m_card, m_cards / "slot-b.card");
    std::vector<uint8_t> image(kGameSaveBytes);
    g_cardControl->StartLoad(image.data(), kGameSaveBytes);
    ASSERT_TRUE(IsAt(BSTATUS_CARD_READY));
    QGM_MemoryCardDisplay display(m_below->m_overlayManager.get());
    display.ArrangeOverlays(QGM_ARRANGE_CARDSLOTS, 1);
    display.Show(0);
    // There are two cards, so a second press to the right stays at slot 1 and doesn't wrap round.
    // Only A takes the slot. X and B give their own answers and leave the choice where it is.
    const struct {
        int button, answer, slot;
    } cases[] = {{RIGHT, QGM_ANSWER_NONE, 1}, {RIGHT, QGM_ANSWER_NONE, 1}, {A, QGM_ANSWER_FIRST, 1},
                 {LEFT, QGM_ANSWER_NONE, 0},  {X, QGM_ANSWER_THIRD, 0},    {B, QGM_ANSWER_BACK, 0}};
    for (const auto& [button, answer, slot] : cases) {
        // Update is called by the test and not by a state, so the press is written straight into
        // the controller just before it.
        g_controller[0].m_buttons[button].edge = 1;
        EXPECT_EQ(display.Update(), answer);
        EXPECT_EQ(biGameSaveGetActiveCardSlot(), slot);
        Frames(1);
    }
    g_cardControl->EndProcess();
}

// ---- Players who do what comes to their minds

namespace {

// A card in its drawer, with what was last read from it and what happened to it since. Without
// held there is nothing to compare, as for a card that was spoilt.
struct WalkingCard {
    fs::path drawer;
    std::unique_ptr<QGM_GameSaveData> held = nullptr;  // before the walk
    int saves = 0;                                     // to it, in this walk
    bool emptied = false;                              // by the player's own yes
};

void MakeBlank(const fs::path& card) {
    // Cutting the file to nothing first drops the old bytes, and growing it again fills it with
    // zeros.
    fs::resize_file(card, 0);
    fs::resize_file(card, kBlankCard);
}

// One byte of the saved game, if there is one.
void Damage(const fs::path& card) {
    std::fstream file(card, std::ios::in | std::ios::out | std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(file), {}};
    const size_t game = bytes.find("Garno Vantle\n");
    // Turning all bits over changes the byte whatever it was. A blank card has no such text and
    // stays as it is.
    if (game != bytes.npos) file.seekp(std::streamoff(game) + 6000).put(char(~bytes[game + 6000]));
}

// A save changes one place at most, and a game only into the one that was played.
void ExpectKept(const WalkingCard& card, const QGM_GameSaveData& holds, QGM_ELoadSaveType type, uint32_t played) {
    // Counts the places that differ from the record before the walk. A game that changed must
    // carry the number of the one played, and there can't be more changes than saves of that kind.
    // Every other kind of screen may change none.
    int games = 0, tournaments = 0;
    for (int i = 0; i < kSaveSlots; ++i) {
        if (holds.m_slots[i].m_flags != card.held->m_slots[i].m_flags) {
            ++games;
            EXPECT_EQ(holds.m_slots[i].m_flags, played);
        }
        // The flag is only 0 or 1, so a save over an equal one isn't seen. That is why the count
        // is an upper bound.
        tournaments += holds.m_tournaments[i].m_settingUp != card.held->m_tournaments[i].m_settingUp;
    }
    EXPECT_LE(games, type == QGM_SAVE_STORY ? card.saves : 0);
    EXPECT_LE(tournaments, type == QGM_SAVE_TOURNAMENT ? card.saves : 0);
}

}  // namespace

TEST_F(LoadSave, RandomPlayersLoseNoGame) {
    constexpr int kWalks = 6, kPictures = 700;
    // The fixed seed gives the same walks in every run, so a failure can be repeated.
    std::mt19937 random(13);
    StartWithCards();
    std::vector<WalkingCard> cards;
    for (uint32_t number = 1; number <= 5; ++number) {
        QGM_GameSaveData record;
        record.m_saveID = number;
        for (QGM_GameSlotData& game : record.m_slots)
            if (random() % 3) Mark(game, random());
        for (QGM_TournamentData& tournament : record.m_tournaments) tournament.m_settingUp = int(random() % 2);
        PutOnCard(record);
        cards.push_back(
            {m_cards / ("drawer" + std::to_string(number)), std::make_unique<QGM_GameSaveData>(record)});
        // The file in the slot is used again for the next card, so each one is copied to its
        // drawer.
        fs::copy_file(m_card, cards.back().drawer);
    }
    // From here on the slot is empty, and a card gets there only from its drawer.
    TakeOut(m_cards / "spare");

    for (int walk = 0; walk < kWalks; ++walk) {
        SCOPED_TRACE(walk);
        if (random() % 2) {
            WalkingCard& spoilt = cards[random() % cards.size()];
            random() % 2 ? MakeBlank(spoilt.drawer) : Damage(spoilt.drawer);
            // Nothing can be expected of its games any more, but the screens still have to cope
            // with it.
            spoilt.held = nullptr;
        }
        WalkingCard* inSlot = nullptr;
        // The card in the slot goes back to its own drawer first, so no card is lost or
        // overwritten. In one case of six the slot then stays empty.
        const auto moveCard = [&] {
            if (inSlot) TakeOut(inSlot->drawer);
            inSlot = random() % 6 ? &cards[random() % cards.size()] : nullptr;
            if (inSlot) PutIn(inSlot->drawer);
        };
        moveCard();
        // Takes one of the kinds that come before QGM_READ_CARD.
        const auto type = QGM_ELoadSaveType(random() % QGM_READ_CARD);
        const uint32_t number = random();
        Mark(g_gameData, number);
        g_tournament->m_settingUp = 0;
        QGM_GarageData garage;
        QGM_GameState* state = Open(type, &garage, int(random() % 2));
        // Compares the pointer only, for the screen may be gone already. Whatever uses state has
        // to ask this first.
        const auto isOpen = [&] { return g_gameStateStack->m_head == state; };
        const auto play = [&](std::initializer_list<int> buttons, int pictures) {
            const int button = std::data(buttons)[random() % buttons.size()];
            g_controller[0].m_buttons[button].edge = 1;
            for (int i = 0; i < pictures && isOpen(); ++i) {
                // The status is compared around each single frame, so a save counts once however
                // long its status lasts, and it counts for the card that is in the slot at that
                // moment.
                const int before = g_cardControl->GetStatus();
                Frames(1);
                const int status = g_cardControl->GetStatus();
                if (!inSlot || status == before) continue;
                inSlot->saves += status == BSTATUS_SAVED;
                // Both wipe the card after a yes, so its games may be missing afterwards.
                inSlot->emptied |= status == BSTATUS_FORMATTING || status == BSTATUS_DELETING;
            }
        };
        // One press comes every ten frames, so a walk has at most 70. Now and then the card is
        // changed or the screen closed in the middle of its work.
        for (int picture = 0; picture < kPictures && isOpen(); picture += 10) {
            play({A, A, B, X, LEFT, RIGHT}, 10);
            if (isOpen() && random() % 30 == 0) moveCard();
            if (isOpen() && random() % 200 == 0) state->RequestShutdown();
        }
        // Now nobody moves the card or closes the screen from outside. A and B alone must lead out
        // of it, whatever it is waiting for.
        for (int i = 0; i < 200 && isOpen(); ++i) play({A, B}, 25);
        ASSERT_FALSE(isOpen()) << "kind " << type << " at status " << g_cardControl->GetStatus();
        // A load may have led to a room or another state, and all of that has to go before the
        // next walk.
        while (g_gameStateStack->m_head != m_below) {
            g_gameStateStack->m_head->RequestShutdown();
            Frames(1);
        }

        if (inSlot) TakeOut(inSlot->drawer);
        std::set<uint32_t> identities;
        for (WalkingCard& card : cards) {
            SCOPED_TRACE(&card - cards.data());
            PutIn(card.drawer);
            auto holds = Card();
            TakeOut(card.drawer);
            // A card that can't be read has no identity and is passed over.
            EXPECT_TRUE(!holds || identities.insert(holds->m_saveID).second) << "two cards are the same";
            if (card.held && !card.emptied) {
                // A card that was neither spoilt nor wiped must still be readable, even if it was
                // pulled out during a save.
                ASSERT_TRUE(holds);
                ExpectKept(card, *holds, type, number);
            }
            // What was read is the measure for the next walk, and the saves and the yes are
            // forgotten.
            card = {card.drawer, std::move(holds)};
        }
    }
}
