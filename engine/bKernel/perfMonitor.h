// A graph of where each frame's time goes. Until bkPerfMonInit is called, all other calls do nothing.
#pragma once

void bkPerfMonInit(int eventCount);
void bkPerfMonShutdown();
void bkPerfMonEnable(int on);
void bkPerfMonStart(int event);
void bkPerfMonEnd(int event);

void bPerfMonPrepare();
void bPerfMonFinish();
void bPerfMonDraw();
