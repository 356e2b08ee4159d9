// Start, main loop and end of the game.
#pragma once

int GameMain(int argc, char** argv);  // the console's program; returns the exit code

// The steps of GameMain. mainInitialise returns 0 when the game can't run; mainShutdown may come at any moment.
int mainInitialise();
void mainFrame();  // one picture
void mainShutdown();
