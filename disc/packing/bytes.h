// Stored formats are big-endian.
#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

inline void SetU32(std::vector<uint8_t>& data, size_t at, uint32_t value) {
    // Goes from the last byte to the first, as the lowest byte is stored last: 0x0102 becomes 00
    // 00 01 02. The four bytes must exist already.
    for (int i = 3; i >= 0; --i, value >>= 8) data[at + i] = uint8_t(value);
}

class Bytes {
  public:
    void U8(uint32_t value) { m_data.push_back(uint8_t(value)); }
    void U16(uint32_t value) { U8(value >> 8), U8(value); }
    void U32(uint32_t value) { U16(value >> 16), U16(value); }
    void F32(float value) { U32(std::bit_cast<uint32_t>(value)); }
    void Data(std::span<const uint8_t> data) { m_data.insert(m_data.end(), data.begin(), data.end()); }
    void Text(std::string_view text) { m_data.insert(m_data.end(), text.begin(), text.end()), U8(0); }
    void Zeros(size_t count) { m_data.resize(m_data.size() + count); }
    // Rounds up with zeros: for 2048, a size of 2049 becomes 4096 and 2048 stays. The alignment
    // must not be 0.
    void PadTo(size_t alignment) { m_data.resize((m_data.size() + alignment - 1) / alignment * alignment); }

    // For offsets that are known later: write 0, note Size(), set it afterwards.
    void SetU32(size_t at, uint32_t value) { ::SetU32(m_data, at, value); }

    size_t Size() const { return m_data.size(); }
    // Leaves nothing behind, so Size() must be read before it.
    std::vector<uint8_t> Take() { return std::move(m_data); }

  private:
    std::vector<uint8_t> m_data;
};
