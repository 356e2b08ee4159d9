#include "bKernel/perfMonitor.h"

void bkPerfMonShutdown() {}

void bPerfMonPrepare() {}
void bPerfMonFinish() {}
void bPerfMonDraw() {}
