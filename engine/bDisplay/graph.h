// Scrolling graphs of frame time and free memory in the corner of the screen, for development.
#pragma once

enum EBMemoryGraphType : int { BMEMGRAPH_HEAP, BMEMGRAPH_SYSTEM, BMEMGRAPH_COUNT };

void bdEnableFrameTimeGraph(int enable);
void bdEnableMemoryGraph(int enable, EBMemoryGraphType type, int rangeKilobytes, int baseKilobytes);
void bdSetGraphMarker(int red, int green, int blue);  // a coloured line at this moment in every graph
void bRenderGraphs();
