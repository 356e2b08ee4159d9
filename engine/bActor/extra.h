// Extra systems: named pools of small records that live, move and are drawn through their creator's callbacks.
// Without a system, delete, reset, update and render reach all of them.
#pragma once

#include <cstdarg>
#include <cstdint>

#include "bKernel/crc.h"

struct _TBActorInstance;
struct _TBActorNodeInstance;
struct _TBExtraSystem;

enum EBExtraSystemFlag : uint32_t {
    BEXTRA_RECYCLE = 1,  // a full pool deletes the oldest extra that allows it
    BEXTRA_WORLDSPACE = 2,
    BEXTRA_MOVED = 4,  // the other bits are the creator's
};

enum EBExtraSystemReason { BEXTRASYSTEM_CREATED, BEXTRASYSTEM_DELETED };

using _TBExtraInit = void (*)(_TBExtraSystem* system, uint8_t* extra, va_list arguments);
using _TBExtraUpdate = void (*)(_TBExtraSystem* system, int count, uint8_t** extras, float time);
using _TBExtraDelete = int (*)(_TBExtraSystem* system, uint8_t* extra);  // 0 refuses
using _TBExtraRender = void (*)(_TBExtraSystem* system, int count, uint8_t** extras, void* context);
using _TBExtraSystemCallback = void (*)(_TBExtraSystem* system, int reason);

struct _TBExtraSystem {
    NameCRC name{};
    uint32_t flags = 0;
    _TBExtraSystem* next = nullptr;
    _TBExtraSystem* prev = nullptr;
    int32_t capacity = 0;  // even
    int32_t extraSize = 0;
    int32_t count = 0, peak = 0;
    int32_t cursor = 0;
    _TBExtraInit init = nullptr;
    _TBExtraUpdate update = nullptr;
    _TBExtraDelete remove = nullptr;
    _TBExtraRender render = nullptr;
    _TBExtraSystemCallback callback = nullptr;
    uint32_t* slotUsed = nullptr;
    uint8_t** extras = nullptr;  // the living ones, oldest first
    uint8_t* extraData = nullptr;
    void* systemData = nullptr;
    int32_t systemDataSize = 0;
    float position[4] = {};
    float orientation[4] = {};
    float matrix[4][4] = {};
    _TBActorInstance* instance = nullptr;  // attached to
    _TBActorNodeInstance* node = nullptr;
};

int bInitExtras();
void bShutdownExtras();

_TBExtraSystem* baCreateExtraSystem(const char* name, _TBExtraInit init, _TBExtraUpdate update,
                                    _TBExtraDelete remove, _TBExtraRender render, _TBExtraSystemCallback callback,
                                    int32_t extraSize, int32_t maxExtras, uint32_t flags, int32_t systemDataSize);
void baDeleteExtraSystem(_TBExtraSystem* system);
void baResetExtraSystem(_TBExtraSystem* system);
_TBExtraSystem* baFindExtraSystem(const char* name);
void baSetExtraSystemLimit(_TBExtraSystem* system, int maxExtras);  // makes it anew: find it by its name

void* baCreateExtra(_TBExtraSystem* system, ...);
void* baCloneExtra(_TBExtraSystem* system, const void* source);
int baDeleteExtraInstance(_TBExtraSystem* system, int index);

void baUpdateExtraSystem(_TBExtraSystem* system, float time);
void baRenderExtraSystem(_TBExtraSystem* system, void* context);

void baSetExtraSystemPosition(_TBExtraSystem* system, float x, float y, float z);
void baSetExtraSystemOrientation(_TBExtraSystem* system, const float* quaternion);
void baSetExtraSystemAttachment(_TBExtraSystem* system, _TBActorInstance* instance, _TBActorNodeInstance* node);
