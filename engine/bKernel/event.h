// Named events. Raising one calls or queues for every client in the order in which they trapped it.
// Deleting an event frees its clients: delete a client before its event goes, or leave it to the event.
// Callbacks run on the thread that raises, and may raise events themselves.
#pragma once

#include <cstdint>

#include "bKernel/crc.h"

struct _TBEventData {
    int32_t words[4] = {};
};

struct _TBEvent;
struct _TBEventClient;
using _TBEventCallback = void (*)(const char* event, const char* text, const _TBEventData* data, void* context);

enum EBEventQueueFlags : uint32_t {
    BQUEUE_NEWEST_FIRST = 0x01,
    BQUEUE_DROP_OLDEST = 0x02,  // a full queue otherwise loses the new entry and logs a warning
};

void bInitEvents();
void bShutdownEvents();

int bkCreateEvent(const char* name);
void bkDeleteEvent(const char* name);  // NULL: every event

_TBEventClient* bkTrapEventCallback(const char* event, _TBEventCallback callback, void* context);
_TBEventClient* bkTrapEventQueue(const char* event, int capacity, uint32_t queueFlags);
void bkDeleteEventClient(_TBEventClient* client);
void bkDeleteEventTraps(const char* event);

// Text (up to 255 characters) and data may be NULL. 0 when there is no such event.
int bkGenerateEvent(const char* event, const char* text, const _TBEventData* data, int lock);

// The text output has room for 256 characters; either output may be NULL. 0 when the queue is empty.
int bkPopEvent(_TBEventClient* client, char* text, _TBEventData* data);
void bkFlushEventQueue(_TBEventClient* client, int lock);
void bkFlushAllEventQueues(const char* event);  // NULL: of every event

_TBEvent* bFindEvent(NameCRC name);
bool bEventHasClients(const _TBEvent* event);
bool bInsideEventCallback();

uint32_t bkHexToInt32(const char* text);  // the first eight characters
