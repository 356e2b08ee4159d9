#include "bSound/aram.h"

void bUpdateARAM() {}
