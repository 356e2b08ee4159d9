// What becomes of a script beyond its own sections.
#pragma once

#include "rooms/script.h"

// Those for the meshes, the floors' sounds and the camera's limits. A room's own camera and light change the kit's.
void AddOwnSections(const TileMap& tiles, std::vector<ScriptSection>& script);
// Sections take the place of those with the same name. One without fields only removes it; but what was sunk into
// the ground stays there, and a dialog keeps its place and falls silent.
std::vector<ScriptSection> Replace(const std::vector<ScriptSection>& script,
                                   const std::vector<ScriptSection>& changes);
// The player first, since entrances move him, and RESPAWN last, since it moves him once more.
std::vector<ScriptSection> InOrder(std::vector<ScriptSection> script);
