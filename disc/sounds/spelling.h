// How written English sounds. The sounds of speech are
//     AA father  AE cat  AH cup  AX about  AO law  AW cow  AY my  EH bed  ER bird  EY day  IH sit  IY see  OW go
//     OY boy  UH book  UW too  B CH D DH(this) F G HH JH K L M N NG P R S SH T TH(thin) V W Y Z ZH(measure)
// and a stressed vowel has a 1 behind it.
#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

using Phones = std::vector<std::string>;
using Pronunciations = std::map<std::string, Phones>;

// A word and its sounds on each line, for words that don't sound as they are written.
Pronunciations ReadPronunciations(const std::filesystem::path& file);

// The marks , . ! ? stay as pauses. Sounds can also be written between braces: "{G AA1 R N OW} is here."
Phones SoundsOf(const std::string& sentence, const Pronunciations& words);
