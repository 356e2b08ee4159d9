// Start, main loop and end of the game.
#pragma once

int GameMain(int argc, char** argv);  // the console's program; returns the exit code

int mainInitialise();  // 0 when the game can't run
void mainShutdown();
void mainFrame();  // one picture
