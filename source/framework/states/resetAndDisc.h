// Resets and disc errors, which interrupt the game from outside. A soft reset ends every state and builds the first
// mode anew.
#pragma once

struct _TBEventData;

inline int g_canWeSoftResetYet = 0;
inline int g_requestReset = 0;        // read by every state's update
inline int g_justDidAReset = 0;       // pictures during which no card is watched
inline int g_diskErrorDetected = 0;   // until the head's next update
inline float g_timeSinceError = 100;  // seconds

void ResetButtonCallback(const char* event, const char* text, const _TBEventData* data, void* context);
void DiskErrorCallback(const char* event, const char* text, const _TBEventData* data, void* context);
void DisplayDiskError(int code);
