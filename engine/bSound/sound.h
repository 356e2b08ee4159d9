#pragma once

int bInitSound();
void bShutdownSound();
