/*
 * Fills the placeholders of a file pattern with one character's words and loads the texture of
 * that name. Portraits take the same path with a fixed package and pattern.
 */
#include "characters.h"

#include "resources/fileResources.h"
#include "resources/resourceManager.h"

// Rows are found by the character's number, so their order must stay that of
// QGM_EMinigameCharacter.
const QGM_CharacterWords g_characterWords[kMinigamePlayers] = {{"sazzo", "yellow", "yell", "yell", "y"},
                                                               {"halden", "blue", "blue", "blue", "b"},
                                                               {"pikkel", "green", "green", "green", "g"},
                                                               {"lorna", "red", "red", "pink", "r"}};

// The character indexes the table directly and must lie from 0 to kMinigamePlayers - 1.
std::string ForCharacter(const char* pattern, int character) {
    const QGM_CharacterWords& words = g_characterWords[character];
    const std::pair<std::string_view, const char*> kColumns[] = {{"{name}", words.name},
                                                                 {"{colour}", words.colour},
                                                                 {"{short}", words.shortColour},
                                                                 {"{frame}", words.frame},
                                                                 {"{letter}", words.letter}};
    std::string text = pattern;
    for (const auto& [column, word] : kColumns) {
        // Each placeholder is replaced once, at its first place. One that is absent is skipped, so
        // a plain file name comes out unchanged.
        const size_t place = text.find(column);
        if (place != std::string::npos) text.replace(place, column.size(), word);
    }
    return text;
}

QGM_TextureResource* LoadForCharacter(const std::string& package, const char* pattern, int character) {
    return g_resourceManager->AddResource(
        new QGM_TextureResource(PackageCRC(package), ForCharacter(pattern, character).c_str()));
}

QGM_TextureResource* LoadPortrait(int character) {
    return LoadForCharacter(MiscPackageName(QGM_MISC_PLAYERICONS), "char_{name}.tga", character);
}
