/*
 * Keeps pools of fixed-size records and runs their creators' callbacks over them. The systems hang
 * in a ring, and each is one heap block with its own data, its extras and two tables. An extra
 * stays in its slot for life, so its address holds until it is deleted, while the table of
 * pointers is kept dense and in order of age for update and render. Placement calls only set a
 * flag; the matrix follows at the next update, so update comes before render.
 */
#include "bActor/extra.h"

#include <algorithm>
#include <cstring>

#include "bActor/instance.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bMaths/quaternion.h"

// An empty ring is the head linked to itself, so linking and unlinking need no test for null. The
// head is no system, and walks stop at it.
static _TBExtraSystem bExtraSystemList = {.next = &bExtraSystemList, .prev = &bExtraSystemList};  // the ring's head

template <typename Apply>
static void ForEachSystem(_TBExtraSystem* only, const Apply& apply) {
    if (only) return apply(only);
    for (_TBExtraSystem *system = bExtraSystemList.next, *next; system != &bExtraSystemList; system = next) {
        // Read before the call, because apply may free the system. A callback must not delete the
        // one that follows.
        next = system->next;
        apply(system);
    }
}

// ---- Systems

static void CalculateSystemXForm(_TBExtraSystem* system) {
    system->flags &= ~BEXTRA_MOVED;
    const float* const at = system->position;
    float rotation[4][4];
    bmQuatToMatrix(rotation, system->orientation);
    bmMatTransOr(system->matrix, at[0], at[1], at[2], rotation);
    // The system's own placement applies first, then the node's matrix, which is relative to the
    // instance, then the instance's.
    if (system->node) bmMatMultiply(system->matrix, system->node->world, system->matrix);
    if (system->instance) bmMatMultiply(system->matrix, system->instance->world, system->matrix);
}

static constexpr int32_t RoundUp(int32_t value, int32_t step) { return (value + step - 1) / step * step; }

// Record, system data and extras share a block. `model` has the name, the flags, the callbacks and the sizes.
static _TBExtraSystem* Create(const _TBExtraSystem& model, int32_t maxExtras) {
    constexpr int kAlignment = 16;
    // With 8-byte pointers an even count makes the pointer table a multiple of 16 bytes, which
    // keeps the extras behind it aligned. 5 extras of 20 bytes become 6 of 32.
    const size_t capacity = RoundUp(maxExtras, 2);
    const size_t extraSize = RoundUp(std::max(model.extraSize, 1), kAlignment);  // each has a place of its own
    const size_t recordSize = RoundUp(sizeof(_TBExtraSystem), kAlignment);
    const size_t dataSize = RoundUp(model.systemDataSize, kAlignment);
    const size_t size = recordSize + dataSize + capacity * (sizeof(uint8_t*) + extraSize + sizeof(uint32_t));
    // The heap takes a 32-bit size, so a larger sum must fail here and not be cut short. The slot
    // table relies on the zeroed memory: 0 means free.
    void* const memory = size > UINT32_MAX ? nullptr : bkHeapCalloc(uint32_t(size), 0, BHEAP_DATA);
    if (!memory) return nullptr;

    auto* const system = new (memory) _TBExtraSystem(model);
    uint8_t* room = static_cast<uint8_t*>(memory) + recordSize;
    system->systemData = room;
    system->extras = reinterpret_cast<uint8_t**>(room += dataSize);
    system->extraData = room += capacity * sizeof(uint8_t*);
    system->slotUsed = reinterpret_cast<uint32_t*>(room += capacity * extraSize);
    system->capacity = int32_t(capacity);
    system->extraSize = int32_t(extraSize);
    system->systemDataSize = int32_t(dataSize);
    bRow(system->position) = bRow(bIdentityVector);
    bRow(system->orientation) = bRow(bIdentityQuaternion);

    system->next = &bExtraSystemList;
    system->prev = bExtraSystemList.prev;
    system->prev->next = bExtraSystemList.prev = system;
    // The system is linked already, so the callback can find it by name. The matrix is worked out
    // afterwards and takes in a placement the callback sets.
    if (system->callback) system->callback(system, BEXTRASYSTEM_CREATED);
    CalculateSystemXForm(system);
    return system;
}

_TBExtraSystem* baCreateExtraSystem(const char* name, _TBExtraInit init, _TBExtraUpdate update,
                                    _TBExtraDelete remove, _TBExtraRender render, _TBExtraSystemCallback callback,
                                    int32_t extraSize, int32_t maxExtras, uint32_t flags, int32_t systemDataSize) {
    return Create({.name = bkStringCRC(name),
                   .flags = flags,
                   .extraSize = extraSize,
                   .init = init,
                   .update = update,
                   .remove = remove,
                   .render = render,
                   .callback = callback,
                   .systemDataSize = systemDataSize},
                  maxExtras);
}

void baSetExtraSystemLimit(_TBExtraSystem* system, int maxExtras) {
    if (!system) return;
    // Copied first, since deleting frees the record. The extras, the contents of the system data,
    // the placement and the attachment are lost, and both callbacks run. If the new block can't be
    // had, the system is gone. The sizes are rounded already, and rounding them again changes
    // nothing.
    const _TBExtraSystem model = {.name = system->name,
                                  .flags = system->flags,
                                  .extraSize = system->extraSize,
                                  .init = system->init,
                                  .update = system->update,
                                  .remove = system->remove,
                                  .render = system->render,
                                  .callback = system->callback,
                                  .systemDataSize = system->systemDataSize};
    baDeleteExtraSystem(system);
    Create(model, maxExtras);
}

void baResetExtraSystem(_TBExtraSystem* only) {
    ForEachSystem(only, [](_TBExtraSystem* system) {
        // Newest first. A refusal doesn't count here: the slots are freed whatever remove returns.
        for (int i = system->count; system->remove && i > 0; --i) system->remove(system, system->extras[i - 1]);
        std::fill_n(system->slotUsed, system->capacity, 0);
        system->count = system->cursor = 0;
    });
}

void baDeleteExtraSystem(_TBExtraSystem* only) {
    ForEachSystem(only, [](_TBExtraSystem* system) {
        // The extras go first, while their system and its data are still whole for the remove
        // callbacks.
        baResetExtraSystem(system);
        if (system->callback) system->callback(system, BEXTRASYSTEM_DELETED);
        system->prev->next = system->next;
        system->next->prev = system->prev;
        bkHeapFree(system, "eSystem");
    });
}

_TBExtraSystem* baFindExtraSystem(const char* name) {
    // Only the CRCs are compared. Of several systems with the same one the oldest is found, as new
    // ones join at the end.
    const NameCRC wanted = bkStringCRC(name);
    _TBExtraSystem* system = bExtraSystemList.next;
    while (system != &bExtraSystemList && system->name != wanted) system = system->next;
    return system == &bExtraSystemList ? nullptr : system;
}

int bInitExtras() { return 1; }
void bShutdownExtras() { baDeleteExtraSystem(nullptr); }

// ---- Extras

static bool MakeRoom(_TBExtraSystem* system) {
    if (system->count < system->capacity) return true;
    if (!(system->flags & BEXTRA_RECYCLE)) return false;
    // Starts at the oldest and stops at the first that goes. When all refuse, no extra is created.
    for (int i = 0; i < system->count; ++i) {
        if (baDeleteExtraInstance(system, i)) return true;
    }
    return false;
}

static uint8_t* TakeSlot(_TBExtraSystem* system) {
    // Without a free slot the search below would never end. It goes round from the last place
    // taken: with 4 slots, the cursor at 3 and slots 3 and 0 in use, it takes slot 1.
    if (!MakeRoom(system)) return nullptr;
    while (system->slotUsed[system->cursor]) system->cursor = (system->cursor + 1) % system->capacity;
    system->slotUsed[system->cursor] = 1;
    uint8_t* const extra = system->extraData + size_t(system->cursor) * system->extraSize;
    system->cursor = (system->cursor + 1) % system->capacity;
    system->extras[system->count++] = extra;
    system->peak = std::max(system->peak, system->count);
    return extra;
}

void* baCreateExtra(_TBExtraSystem* system, ...) {
    uint8_t* const extra = TakeSlot(system);
    // A reused slot still holds the bytes of its last extra, so init must set whatever it needs.
    if (!extra || !system->init) return extra;
    va_list arguments;
    va_start(arguments, system);
    system->init(system, extra, arguments);
    va_end(arguments);
    return extra;
}

void* baCloneExtra(_TBExtraSystem* system, const void* source) {
    uint8_t* const extra = TakeSlot(system);
    if (!extra) return nullptr;
    // Copies the rounded size, so the source must have that many bytes. If the source was just
    // recycled, its slot is the only free one, and source and extra are the same address.
    std::memmove(extra, source, system->extraSize);  // the source may have made room
    // A clone has no arguments: init gets null and must not read from it.
    if (system->init) system->init(system, extra, nullptr);
    return extra;
}

int baDeleteExtraInstance(_TBExtraSystem* system, int index) {
    uint8_t* const extra = system->extras[index];
    if (system->remove && !system->remove(system, extra)) return 0;
    // The slot follows from the address: 96 bytes in, with extras of 32, is slot 3.
    system->slotUsed[(extra - system->extraData) / system->extraSize] = 0;
    // Closing the gap keeps the order of age, but moves later extras down by one index.
    std::copy(system->extras + index + 1, system->extras + system->count, system->extras + index);
    --system->count;
    return 1;
}

void baUpdateExtraSystem(_TBExtraSystem* only, float time) {
    ForEachSystem(only, [&](_TBExtraSystem* system) {
        // An instance can move without notice, so an attached system is worked out at every
        // update.
        if (system->flags & BEXTRA_MOVED || system->instance) CalculateSystemXForm(system);
        if (system->update && system->count) system->update(system, system->count, system->extras, time);
    });
}

void baRenderExtraSystem(_TBExtraSystem* only, void* context) {
    ForEachSystem(only, [&](_TBExtraSystem* system) {
        if (!system->render || !system->count) return;
        bdSetObjectMatrix(system->flags & BEXTRA_WORLDSPACE ? bIdentityMatrix : system->matrix);
        system->render(system, system->count, system->extras, context);
    });
}

// ---- Placement

void baSetExtraSystemPosition(_TBExtraSystem* system, float x, float y, float z) {
    bRow(system->position) = bmRow{x, y, z, 1};
    system->flags |= BEXTRA_MOVED;
}

void baSetExtraSystemOrientation(_TBExtraSystem* system, const float* quaternion) {
    bRow(system->orientation) = bRow(quaternion);
    system->flags |= BEXTRA_MOVED;
}

void baSetExtraSystemAttachment(_TBExtraSystem* system, _TBActorInstance* instance, _TBActorNodeInstance* node) {
    // Only the pointers are kept and read at later updates, so detach the system before the
    // instance or node is freed.
    system->instance = instance;
    system->node = node;
    system->flags |= BEXTRA_MOVED;  // also when it was taken off
}
