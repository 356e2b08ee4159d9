// What tools say after they have saved, or tried to.
#pragma once

constexpr const char* SavingText(int saved) {
    return saved ? "Saved in the folder of --host" : "Not saved: start with --host FOLDER";
}
