// Arrays of vertices with the flip count of their last draw. Index buffers hold no data on this console.
#pragma once

#include <cstdint>

// Where some vertices lie that follow one another, with the others of their triangles.
struct _TBVertexRun {
    float least[3], most[3];
};

struct _TBVertexBuffer {
    void* data = nullptr;
    int32_t count = 0;
    int32_t vertexSize = 0;
    uint32_t flags = 0;  // the creator's
    uint32_t type = 0;   // EBVertexType
    _TBVertexBuffer* next = nullptr;
    _TBVertexBuffer* prev = nullptr;
    uint32_t flipStamp = 0;
    _TBVertexRun* runs = nullptr;  // of vertices that stay where they are: those out of sight needn't be drawn
};

struct _TBIndexBuffer {
    int32_t count = 0;
    int32_t indexWidth = 0;
    _TBIndexBuffer* next = nullptr;
    _TBIndexBuffer* prev = nullptr;
};

extern _TBVertexBuffer bVertexBufferList;  // the head of the ring of buffers, oldest first
extern _TBIndexBuffer bIndexBufferList;

// 1, or 0 when the display is not open or there is no memory.
int bdVertexBufferCreate(_TBVertexBuffer** out, int count, uint32_t type, uint32_t flags, int unused = 1);
// The vertices stay the caller's, who keeps them as long as the buffer, and where they are.
int bVertexBufferCreateCopy(_TBVertexBuffer** out, int count, uint32_t type, uint32_t flags, void* data,
                            int unused = 1);
void bdVertexBufferDestroy(_TBVertexBuffer* vb);
void* bdVertexBufferLock(_TBVertexBuffer* vb, uint32_t flags = 0);
void bdVertexBufferUnlock(_TBVertexBuffer* vb);
int bdVertexBufferGetSize(const _TBVertexBuffer* vb);

// Each draws `count` vertices from `first` on, or nothing when the buffer holds fewer.
using _TBVertexBufferDraw = void (*)(uint32_t kind, _TBVertexBuffer* vb, int first, int count);
void bdDrawPrimitiveVB(uint32_t kind, _TBVertexBuffer* vb, int first, int count);
void bDrawPrimitiveVBNormalVector(uint32_t kind, _TBVertexBuffer* vb, int first, int count);
void bDrawPrimitiveVBLineDraw(uint32_t kind, _TBVertexBuffer* vb, int first, int count);
void bDrawPrimitiveVBShaderScaled(uint32_t kind, _TBVertexBuffer* vb, int first, int count);
void bDrawPrimitiveVBIndexed(uint32_t kind, _TBVertexBuffer* vb, int first, int count);  // read from memory
void bdDrawPointSpriteVB(_TBVertexBuffer* vb, int first, int count, float size);
void bSetVertexShader(int shader, _TBVertexBuffer* vb);

int bdIndexBufferCreate(_TBIndexBuffer** out, int count, uint32_t flags);
void bdIndexBufferDestroy(_TBIndexBuffer* ib);
void* bdIndexBufferLock(_TBIndexBuffer* ib, uint32_t flags);
void bdIndexBufferUnlock(_TBIndexBuffer* ib);
int bdIndexBufferGetSize(const _TBIndexBuffer* ib);
