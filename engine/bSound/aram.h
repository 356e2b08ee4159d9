// The heap of auxiliary RAM, which holds all that the voices play, and the ways in and out of it.
// Data is there when an upload returns. Its owner, its memory and its event follow in bUpdateARAM, on the main
// thread.
#pragma once

#include <cstdint>

#include "bKernel/package.h"

struct _TARAMBlock {
    uint32_t address = 0;
    uint32_t size = 0;  // a multiple of 8
    bool used = false;
    uint16_t tag = 0;             // the owner's
    _TARAMBlock* next = nullptr;  // by address
    _TARAMBlock* previous = nullptr;
};

extern uint32_t aramAddrSilence;  // 256 bytes of zeros

int bARAMInitHeap();
int bARAMShutdownHeap();  // blocks still in use are reported; freeing them later is safe

_TARAMBlock* bARAMHeapAlloc(uint32_t size, uint16_t tag);  // NULL when there is no room
void bARAMHeapFree(_TARAMBlock* block);
void bARAMHeapReset();
int bkARAMHeapFreeSpace(int* largest = nullptr);

// Size 0 means the whole block. The owner's package stays until the upload is retired; the memory, a heap block, is
// freed then. 0 without a block.
int bkARAMUpload(const void* source, const _TARAMBlock* block, const char* event, uint32_t offset, uint32_t size,
                 _TBPackageIndex* owner, int priority, void* memory = nullptr);
int bkARAMDownload(void* destination, const _TARAMBlock* block, const char* event, uint32_t offset, uint32_t size);
// Exchanges the whole block with as many bytes of main memory.
int bkARAMSwap(void* memory, const _TARAMBlock* block, const char* event);

void bUpdateARAM();
