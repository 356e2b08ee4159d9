/*
 * Keeps named events in a circular list, each with its own circular list of clients, and finds
 * them by name CRC. Raising an event walks its clients: a callback is called at once, while a
 * queue gets a copy of text and data that bkPopEvent hands out later. Raises under way are chained
 * through g_raises, so that deleting a client can move them past it. One mutex covers deleting and
 * popping, and raising too when the caller asks for it. bInitEvents has to come before any other
 * call, as it empties the list and creates the mutex.
 */
#include "bKernel/event.h"

#include <algorithm>
#include <cstdio>

#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bKernel/log.h"
#include "console/os.h"

struct _TBEventEntry {
    char text[256];
    _TBEventData data;
};

struct _TBEventClient {
    // Linked to itself, a client is an empty list, which is what the head in _TBEvent starts as.
    _TBEventClient* next = this;  // in the order of trapping
    _TBEventClient* previous = this;
    _TBEvent* event = nullptr;
    _TBEventCallback callback = nullptr;  // NULL: a queue
    void* context = nullptr;
    _TBEventEntry* entries = nullptr;  // a ring, in the client's own block
    int32_t first = 0;
    int32_t count = 0;
    int32_t capacity = 0;
    uint32_t queueFlags = 0;

    // Index 0 is the oldest entry. With capacity 4 and first 3, index 2 is slot 1. Only for
    // queues: a callback client has capacity 0, and the remainder would divide by zero.
    _TBEventEntry& Entry(int index) { return entries[(first + index) % capacity]; }
};

struct _TBEvent {
    char name[32] = {};
    NameCRC crc{};
    _TBEvent* next = this;
    _TBEvent* previous = this;
    _TBEventClient clients;  // the list's head
};

namespace {

// A raise under way. Its next client moves on when a callback deletes that client.
struct Raise {
    _TBEventClient* next;
    Raise* outer;
};

_TBEvent g_events;  // the list's head
OSMutex g_eventMutex;
Raise* g_raises;
int g_callbackDepth;

// The head stands at both ends of the circle, so neither an empty list nor the last item is a
// special case.
template <typename T>
void Append(T* item, T* head) {
    item->next = head;
    item->previous = head->previous;
    head->previous->next = item;
    head->previous = item;
}

template <typename T>
void Unlink(T* item) {
    item->previous->next = item->next;
    item->next->previous = item->previous;
}

void Lock(int lock) {
    if (lock) bkWaitMutex(&g_eventMutex);
}

void Unlock(int lock) {
    if (lock) bkReleaseMutex(&g_eventMutex);
}

_TBEvent* Find(const char* name) { return bFindEvent(bkStringCRC(name)); }

_TBEventClient* Trap(const char* eventName, const char* group, int capacity) {
    _TBEvent* event = Find(eventName);
    if (!event) return nullptr;
    // Client and ring share one block, so that a single free releases both. Callback clients pass
    // capacity 0 and get no ring.
    uint32_t size = sizeof(_TBEventClient) + capacity * sizeof(_TBEventEntry);
    void* memory = bkHeapAllocEx(size, __FILE__, __LINE__, BHEAP_DATA, bHeapGroup(group));
    if (!memory) return nullptr;
    auto* client = new (memory) _TBEventClient;
    client->event = event;
    client->capacity = capacity;
    client->entries = reinterpret_cast<_TBEventEntry*>(client + 1);
    Append(client, &event->clients);
    return client;
}

void DeleteClient(_TBEventClient* client, const char* label) {
    // Every raise in the chain is checked, as raises nest. If A's callback deletes B from A, B, C,
    // the raise's next client changes from B to C.
    for (Raise* raise = g_raises; raise; raise = raise->outer) {
        if (raise->next == client) raise->next = client->next;
    }
    Unlink(client);
    bkHeapFree(client, label);
}

void DeleteClients(_TBEvent* event) {
    while (event->clients.next != &event->clients) DeleteClient(event->clients.next, "client->prev");
}

// A callback may delete the very event being raised: removing the clients moves the raise on to
// the list's head, where its loop ends without reading the freed event.
void Delete(_TBEvent* event) {
    DeleteClients(event);
    Unlink(event);
    bkHeapFree(event, "event");
}

void FlushQueues(_TBEvent* event) {
    // Callback clients are reset too, which changes nothing, as their count stays 0.
    for (auto* client = event->clients.next; client != &event->clients; client = client->next) client->count = 0;
}

void RemoveOldest(_TBEventClient* queue) {
    queue->first = (queue->first + 1) % queue->capacity;
    queue->count--;
}

void ReportLoss(const _TBEvent* event, const char* text, const _TBEventData* data) {
    // Four words of eight digits, three spaces and the terminator take 36 characters.
    char words[40] = "[NULL]";
    if (data) {
        const int32_t* word = data->words;
        std::snprintf(words, sizeof(words), "%08x %08x %08x %08x", word[0], word[1], word[2], word[3]);
    }
    bkPrintf("bkGenerateEvent: *** WARNING *** Event '%s' lost parameters '%s' '%s' due to queue overflow ***\n",
             event->name, text ? text : "[NULL]", words);
}

void Queue(_TBEventClient* client, const char* text, const _TBEventData* data) {
    if (client->count == client->capacity) {
        if (!(client->queueFlags & BQUEUE_DROP_OLDEST)) {
            ReportLoss(client->event, text, data);
            return;
        }
        RemoveOldest(client);
    }
    // The old count is the index just behind the newest entry. Text beyond 255 characters is cut;
    // a NULL text is stored as empty and NULL data as zeros.
    _TBEventEntry& entry = client->Entry(client->count++);
    std::snprintf(entry.text, sizeof(entry.text), "%s", text ? text : "");
    entry.data = data ? *data : _TBEventData{};
}

}  // namespace

void bInitEvents() {
    g_events.next = g_events.previous = &g_events;
    g_callbackDepth = 0;
    bkCreateMutex(&g_eventMutex);
}

void bShutdownEvents() {
    g_callbackDepth = 0;
    // Must come before the mutex is deleted, because bkDeleteEvent locks it.
    bkDeleteEvent(nullptr);
    bkDeleteMutex(&g_eventMutex);
}

int bkCreateEvent(const char* name) {
    // Creating an event twice succeeds and keeps the first one with its clients.
    if (Find(name)) return 1;
    void* memory = bkHeapAllocEx(sizeof(_TBEvent), __FILE__, __LINE__, BHEAP_DATA, bHeapGroup("Event"));
    if (!memory) return 0;
    auto* event = new (memory) _TBEvent;
    std::snprintf(event->name, sizeof(event->name), "%s", name);
    // Taken from the whole name, though only 31 characters of it are stored. Lookups compare the
    // CRC alone, so long names still differ.
    event->crc = bkStringCRC(name);
    Append(event, &g_events);
    return 1;
}

void bkDeleteEvent(const char* name) {
    bkWaitMutex(&g_eventMutex);
    if (!name) {
        while (g_events.next != &g_events) Delete(g_events.next);
    } else if (_TBEvent* event = Find(name)) {
        Delete(event);
    }
    bkReleaseMutex(&g_eventMutex);
}

_TBEventClient* bkTrapEventCallback(const char* event, _TBEventCallback callback, void* context) {
    _TBEventClient* client = Trap(event, "Event Client (Callback)", 0);
    if (!client) return nullptr;
    client->callback = callback;
    client->context = context;
    return client;
}

_TBEventClient* bkTrapEventQueue(const char* event, int capacity, uint32_t queueFlags) {
    // At least one entry, since the ring's arithmetic divides by the capacity.
    _TBEventClient* client = Trap(event, "Event Client (Queue)", std::max(capacity, 1));
    if (client) client->queueFlags = queueFlags;
    return client;
}

void bkDeleteEventClient(_TBEventClient* client) {
    if (!client) return;
    bkWaitMutex(&g_eventMutex);
    DeleteClient(client, "client");
    bkReleaseMutex(&g_eventMutex);
}

void bkDeleteEventTraps(const char* name) {
    bkWaitMutex(&g_eventMutex);
    if (_TBEvent* event = Find(name)) DeleteClients(event);
    bkReleaseMutex(&g_eventMutex);
}

int bkGenerateEvent(const char* name, const char* text, const _TBEventData* data, int lock) {
    // With lock set, the mutex is held until the last callback has returned, so another thread
    // that pops or deletes waits that long.
    Lock(lock);
    _TBEvent* event = Find(name);
    if (event) {
        const _TBEventClient* end = &event->clients;
        // Lives on this stack frame and must leave the chain before the function returns.
        Raise raise = {event->clients.next, g_raises};
        g_raises = &raise;
        while (raise.next != end) {
            _TBEventClient* client = raise.next;
            // Moved on before the call, so a callback may delete its own client; nothing reads the
            // client afterwards. A client trapped by the last client's callback misses this raise,
            // while one trapped by an earlier callback still gets it.
            raise.next = client->next;
            if (client->callback) {
                // The count makes bInsideEventCallback true for nested calls, which keeps drive
                // errors from being raised again inside a callback.
                g_callbackDepth++;
                client->callback(name, text, data, client->context);
                g_callbackDepth--;
            } else {
                Queue(client, text, data);
            }
        }
        g_raises = raise.outer;
    }
    Unlock(lock);
    // An event without clients still counts as raised.
    return event != nullptr;
}

int bkPopEvent(_TBEventClient* client, char* text, _TBEventData* data) {
    bkWaitMutex(&g_eventMutex);
    int popped = client->count > 0;
    if (popped) {
        bool newest = client->queueFlags & BQUEUE_NEWEST_FIRST;
        // Entries lie from oldest to newest, so the newest is at count - 1.
        const _TBEventEntry& entry = client->Entry(newest ? client->count - 1 : 0);
        if (text) std::copy_n(entry.text, sizeof(entry.text), text);
        if (data) *data = entry.data;
        if (newest) {
            // Lowering the count is enough to drop the newest entry, as first marks only the
            // oldest.
            client->count--;
        } else {
            RemoveOldest(client);
        }
    }
    bkReleaseMutex(&g_eventMutex);
    return popped;
}

void bkFlushEventQueue(_TBEventClient* client, int lock) {
    Lock(lock);
    client->count = 0;
    Unlock(lock);
}

void bkFlushAllEventQueues(const char* name) {
    bkWaitMutex(&g_eventMutex);
    if (!name) {
        for (_TBEvent* event = g_events.next; event != &g_events; event = event->next) FlushQueues(event);
    } else if (_TBEvent* event = Find(name)) {
        FlushQueues(event);
    }
    bkReleaseMutex(&g_eventMutex);
}

_TBEvent* bFindEvent(NameCRC name) {
    for (_TBEvent* event = g_events.next; event != &g_events; event = event->next) {
        if (event->crc == name) return event;
    }
    return nullptr;
}

bool bEventHasClients(const _TBEvent* event) { return event && event->clients.next != &event->clients; }

bool bInsideEventCallback() { return g_callbackDepth > 0; }

// Short text is filled with zeros on the right, so "1F" gives 0x1F000000, not 0x1F. Characters
// that are no hex digits count as 0.
uint32_t bkHexToInt32(const char* text) {
    uint32_t value = 0;
    for (int i = 0; i < 8; i++) {
        char digit = *text ? *text++ : '0';
        uint32_t nibble = 0;
        if (digit >= '0' && digit <= '9') nibble = digit - '0';
        if (digit >= 'A' && digit <= 'F') nibble = digit - 'A' + 10;
        if (digit >= 'a' && digit <= 'f') nibble = digit - 'a' + 10;
        value = value << 4 | nibble;
    }
    return value;
}
