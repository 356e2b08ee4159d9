/*
 * Hands MakeCutscenes to RunMaker, which checks arguments and reports errors.
 */
#include "cutscenes/cutsceneFiles.h"
#include "makerMain.h"

int main(int argc, char** argv) { return RunMaker(argc, argv, MakeCutscenes); }
