/*
 * Passes GameMain and the settings to HostMain and returns its result.
 */
#include "app/commandLine.h"
#include "app/mainLoop.h"
#include "console/host.h"

int main(int argc, char** argv) { return HostMain(argc, argv, GameMain, GameSettings()); }
