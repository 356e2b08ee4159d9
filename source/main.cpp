#include "console/host.h"
#include "mainLoop.h"

int main(int argc, char** argv) { return HostMain(argc, argv, GameMain); }
