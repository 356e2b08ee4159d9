#include "bActor/camera.h"

int bUpdateViewFromCamera() { return 0; }
