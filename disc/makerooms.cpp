/*
 * Hands MakeRooms to RunMaker, which turns exceptions into exit code 1.
 */
#include "makerMain.h"
#include "rooms/roomFiles.h"

int main(int argc, char** argv) { return RunMaker(argc, argv, MakeRooms); }
