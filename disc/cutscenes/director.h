// Makes a play's choreography: each of its lines tells the camera or somebody what to do.
#pragma once

#include <filesystem>
#include <vector>

// "spider.obe", from the play and from the room that it plays in.
std::vector<uint8_t> DirectPlay(const std::filesystem::path& play, const std::filesystem::path& rooms);
