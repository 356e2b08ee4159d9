/*
 * Hands MakeDisc to RunMaker, whose result becomes the exit code.
 */
#include "makerMain.h"
#include "packing/disc.h"

int main(int argc, char** argv) { return RunMaker(argc, argv, MakeDisc); }
