/*
 * Gives callers a debug display whose every call does nothing, shared as g_debug.
 */
#pragma once

class QGM_FontResource;

class QGM_DebugControl {
  public:
    void Init() {}
    void Shutdown() {}
    void Update() {}
    void Draw() {}
    void ScreenPrint(float, float, const char*, int, int, int, QGM_FontResource*) {}
};

inline QGM_DebugControl g_debug;
