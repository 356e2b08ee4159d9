// Reads a stored image, which is big-endian, into native values.
// A read past the end gives 0 and leaves the reader failed for good: read a whole record, then ask Failed() once.
// Ask Fits() before allocating room for a stored count.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>

#include "bKernel/crc.h"

class Reader {
  public:
    explicit Reader(std::span<const uint8_t> image) : m_image(image) {}
    Reader(const void* image, size_t size) : m_image(static_cast<const uint8_t*>(image), size) {}

    uint8_t U8() { return Read<uint8_t>(); }
    uint16_t U16() { return Read<uint16_t>(); }
    uint32_t U32() { return Read<uint32_t>(); }
    int8_t I8() { return Read<int8_t>(); }
    int16_t I16() { return Read<int16_t>(); }
    int32_t I32() { return Read<int32_t>(); }
    float F32() { return std::bit_cast<float>(Read<uint32_t>()); }
    NameCRC CRC() { return NameCRC{Read<uint32_t>()}; }

    // Bytes as they lie in the image, or an empty span when there are fewer.
    std::span<const uint8_t> Bytes(size_t count) {
        if (!Claim(count)) return {};
        return m_image.subspan(m_position - count, count);
    }

    void Skip(size_t count) { Claim(count); }
    void Seek(size_t offset) {
        if (offset > m_image.size())
            m_failed = true;
        else
            m_position = offset;
    }

    // A second reader of the same image, for data that an offset points to.
    Reader At(size_t offset) const {
        Reader there(m_image);
        there.m_failed = m_failed;
        there.Seek(offset);
        return there;
    }

    // The 8-bit text at an offset of the image, or NULL when it doesn't end inside the image.
    const char* TextAt(size_t offset) const {
        if (offset >= m_image.size()) return nullptr;
        const uint8_t* text = m_image.data() + offset;
        return std::memchr(text, 0, m_image.size() - offset) ? reinterpret_cast<const char*>(text) : nullptr;
    }

    // Whether that many entries of that size lie from here to the end. A negative count never fits.
    bool Fits(int64_t count, size_t entryBytes) const {
        return !m_failed && count >= 0 && uint64_t(count) <= Remaining() / entryBytes;
    }

    size_t Position() const { return m_position; }
    size_t Remaining() const { return m_image.size() - m_position; }
    size_t Size() const { return m_image.size(); }
    bool Failed() const { return m_failed; }

  private:
    bool Claim(size_t count) {
        if (m_failed || count > Remaining()) {
            m_failed = true;
            return false;
        }
        m_position += count;
        return true;
    }

    template <class T>
    T Read() {
        if (!Claim(sizeof(T))) return 0;
        std::make_unsigned_t<T> value = 0;
        for (size_t i = m_position - sizeof(T); i < m_position; ++i) value = (uint64_t(value) << 8) | m_image[i];
        return T(value);
    }

    std::span<const uint8_t> m_image;
    size_t m_position = 0;
    bool m_failed = false;
};
