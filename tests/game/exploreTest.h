// A game that begins in a room of the sample disc.
#pragma once

#include "gameTest.h"
#include "progress/battleInfo.h"
#include "room/explore.h"
#include "states/screens.h"

struct ExploreTest : GameTest {
    // Above the menu, as for a player.
    void EnterRoom(const std::string& disc, int district, int room) {
        Start({.disc = disc, .blind = true});
        ASSERT_TRUE(PressUntil([] { return HeadIs("Front End"); }));
        // CreateExplore gets no arguments, so the wanted room has to stand in the game data before
        // the call.
        g_gameData.m_district = district;
        g_gameData.m_room = room;
        g_gameData.m_cutsceneNumbers = {};
        CreateExplore();
        ASSERT_TRUE(RunUntil(CanWalk)) << "the room didn't begin";
    }
    // Waits for the present room to go first; CanWalk alone could still hold for it and end the
    // wait at once.
    bool AwaitNextRoom() {
        return RunUntil([] { return !IsInRoom(); }) && RunUntil(CanWalk);
    }

    // The cast holds only while a room is the head state. IsInRoom asks for that before it touches
    // Room(), and CanWalk goes through IsInRoom.
    static QGM_Explore& Room() { return *static_cast<QGM_Explore*>(g_gameStateStack->m_head); }
    static QGM_PlayerBlock& Player() { return *Room().m_player; }
    static bool IsInRoom() { return HeadIsRoom() && Room().m_initialised; }
    static bool CanWalk() { return IsInRoom() && !Room().IsFadingIn() && !Player().m_controlsLocked; }

    // Gives the first block of the kind, or null if the room has none. PutPlayerAt needs a real
    // block, so a test should assert on the result in between.
    static QGM_CollisionBlock* Find(QGM_EBlockType kind) {
        for (const auto& block : Room().m_collision.m_blocks)
            if (block->m_kind == kind) return block.get();
        return nullptr;
    }
    static void PutPlayerAt(const QGM_CollisionBlock* block) {
        Player().SetPosition(block->m_at[QGM_POS_CURRENT].position, QGM_POS_CURRENT);
    }
    // Whoever fights wins or loses at once.
    void EndBattle(bool won) {
        ASSERT_TRUE(RunUntil([] { return HeadIs("Battle"); }));
        Frames(2);
        g_battleInfo->m_result = won ? 1 : 2;
        g_gameStateStack->m_head->RequestShutdown();
        Frames(2);
    }
};
