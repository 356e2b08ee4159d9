// Where everybody is at a moment of a play, and what stands in the way.
#pragma once

#include <memory>

#include "cutscenes/play.h"
#include "models/blockers.h"
#include "rooms/room.h"

struct StageActor {
    const PlayActor* actor = nullptr;
    Vector at = {}, ahead = {0, 0, -1};
    Vector face = {};  // its middle, above his place
    float faceSize = 0;
    bool seen = true;
    bool isBusy = false;  // was told to do something, and nobody has waited for it
    std::string idle = "breathe";
    std::set<std::string> moves = {};

    Vector Face() const { return at + face; }
    bool IsAlive() const { return moves.contains("breathe"); }
};

class Stage {
  public:
    explicit Stage(const Play& play, const std::filesystem::path& rooms);

    StageActor* Find(const std::string& name);  // NULL when nobody is called so
    StageActor& Get(const std::string& name);

    // "1000,250,2000", "@a" of the shown room's map, or somebody's name; "+0,100,0" behind the last two moves it
    // on.
    Vector PlaceOf(const std::string& text);
    Vector FaceOf(const std::string& text);  // for whoever looks there

    void Put(StageActor& actor, const Vector& place) const;
    void Walk(StageActor& actor, const Vector& goal);  // straight on
    // Nothing may stand between the camera and a face. Whoever's shoulder it looks over may be in the picture.
    void CheckView(const Vector& camera, const StageActor& seen, const StageActor* shoulder = nullptr) const;

    void ShowRoom(size_t number) { m_shown = number; }

    std::vector<StageActor> m_actors;

  private:
    struct Place : Room {
        std::vector<Blocker> scenery;
    };
    void CheckPlace(const Vector& place) const;

    std::vector<std::unique_ptr<Place>> m_rooms;
    size_t m_shown = 0;
};
