// What the disc writer and drawmodel say to each other, over a socket: a shot and its package, then the result and,
// when that is good, four bytes for each pixel, red first.
#pragma once

#include <sys/socket.h>

#include <cstddef>
#include <cstdint>

#include "bKernel/crc.h"

constexpr int kMaxShotWidth = 512, kMaxShotHeight = 448;
constexpr char kShotModel[] = "model";  // its name in the package

struct ModelShot {
    int32_t width = 0, height = 0;
    uint32_t packageBytes = 0;
    NameCRC node{};  // this and what hangs on it fills the frame; none: the whole model
    NameCRC pose{};  // an animation, and the moment in it from 0 to 1; none: the rest pose
    float time = 0;
    float turn = 0;                                  // about the model, in radians
    float left = -1, right = 1, low = -1, high = 1;  // the frame, in halves of the picture from its centre
};

enum ModelShotResult : int32_t { SHOT_GOOD, SHOT_NO_MODEL, SHOT_NO_NODE, SHOT_NO_POSE };

// False when the other side has gone.
inline bool Send(int socket, const void* data, size_t size) {
    const auto* next = static_cast<const char*>(data);
    for (ssize_t sent; size > 0; next += sent, size -= size_t(sent)) {
        if ((sent = send(socket, next, size, MSG_NOSIGNAL)) <= 0) return false;
    }
    return true;
}
inline bool Receive(int socket, void* data, size_t size) {
    return size == 0 || recv(socket, data, size, MSG_WAITALL) == ssize_t(size);
}
