#include "bDisplay/graph.h"

void bRenderGraphs() {}
