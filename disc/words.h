// The words that sources are written in.
#pragma once

#include <string>
#include <vector>

std::vector<std::string> Split(const std::string& text, char separator);
