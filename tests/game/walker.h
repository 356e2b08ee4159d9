// A player for tests: he looks where things stand in the room, finds his way, and presses the buttons of the first
// pad. Whatever he can't do throws a std::runtime_error that says why. He reads what is said to him, skips scenes,
// and goes past the question whether to save.
#pragma once

#include <functional>
#include <random>
#include <stdexcept>
#include <string>

#include "walkMap.h"

struct LostBattle : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Walker {
  public:
    using IsGoal = std::function<bool(WalkTile)>;

    // Onto a block or into a thing; ends early when a battle begins. Waits for lifts and gates.
    void Go(const std::string& thing);
    void GoBeside(const std::string& thing, const std::string& direction);
    void GoTo(int x, int z);
    bool CanReach(const std::string& thing) const;

    void Push(const std::string& block, const std::string& direction, int times = 1);  // or rolls, slides, stacks
    void Ride(const std::string& lift);     // to its next stop, or a battle
    void Press(const std::string& button);  // a jumps, x lets the messenger speak, z offers to begin anew
    void Stomp();
    void Talk(const std::string& person);
    void Fight(bool won = true);  // in the battle that begins now; its robot falls at once
    void Recover();               // with the energy that he gets to
    void Leave(int room);         // by the door to it
    void Wait(float seconds);
    void AwaitWalk();  // until he can walk, or must fight, or is in the menu

    // From the main menu, and from a room.
    void StartStory();  // with the hero of g_gameData
    void LoadGame();
    void SaveGame();

    void BeginAnew();                                     // restarts the room
    void PlayAbout(std::mt19937& random, float seconds);  // without any sense

    std::string Where() const;  // for messages

  private:
    void PlayBattle();
    void Picture(const std::string& inputs = "");
    void WalkUntil(const IsGoal& isGoal, const std::string& what, const QGM_CollisionBlock* door = nullptr);
    void TakeStep(WalkTile from, const WalkMap::Way& way);
    std::string StickTowards(float x, float z, float most = 1) const;
    void Tap(const char* button, int times);
    void ReadOn();
    void VisitGarage();
    void ChooseTeam();
    void Rest();
    void AwaitMenu();
    void Confirm(const std::function<bool()>& isDone);

    int m_picture = 0;
};

constexpr int kPatience = 3600;  // pictures for one errand

bool IsHead(const char* name);  // whether such a state is on top: a room, a page, a battle

// What is asked of the room where he is.
QGM_Explore* RoomNow();  // NULL: in no room, or it isn't ready
bool CanWalkNow();
QGM_CollisionBlock& FindThing(const std::string& name);
