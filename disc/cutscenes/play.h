// A scene as it is written: data/cutscenes/cast.txt explains how. Who plays in it comes first, then what happens.
#pragma once

#include "cutscenes/spokenLines.h"

struct PlayActor {
    std::string name, model = {};  // a file "MODEL.obe"
    std::filesystem::path modelFile = {};
    std::string keyword = {},
                package = {};  // of its section in the script; without a package the scene brings the model
    std::string lips = {};
    int node = 0, group = 0;
    TextLine line;
};

struct PlayRoom {
    std::string name;
    bool isArena = false;
    int group = 1;
    TextLine line;
};

struct Play {
    std::string name;
    std::vector<PlayRoom> rooms;
    std::vector<PlayActor> cast;
    std::vector<TextLine> actions;  // in order

    const PlayActor* Find(const std::string& actor) const;
};

Play ReadPlay(const std::filesystem::path& file);
std::string WriteScript(const Play& play);  // "script.cut"

// Groups of people follow those of rooms, and nodes are numbered from here.
constexpr int kFirstGroup = 10, kFirstNode = 2, kMostActors = 20;
