// An engine with a disc that the test fills before it starts. What a test leaves behind on the heap or among the
// resources fails it.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "bKernel/kernel.h"
#include "console/host.h"
#include "logOf.h"
#include "packing/package.h"
#include "packing/texts.h"
#include "temporaryFolder.h"

inline std::vector<uint8_t> BytesOf(const std::string& text) { return {text.begin(), text.end()}; }

class DiscTest : public testing::Test {
  protected:
    ~DiscTest() override {
        if (m_started) {
            const std::string log = LogOf(bkShutdown);
            EXPECT_TRUE(Contains(log, "Resource list is clean\n") && Contains(log, "Heap is clean")) << log;
            HostStop();
        }
    }

    void Put(const std::string& name, const std::vector<uint8_t>& bytes) {
        m_folder.Write(name, {bytes.begin(), bytes.end()});
    }

    // A source of the disc's with that text.
    DiscSource Source(const std::string& text) {
        Put("source", BytesOf(text));
        return {m_folder.Path(), {"source"}};
    }

    // A stored string table of lines as the disc's sources have them.
    std::vector<uint8_t> Texts(const std::string& lines) { return MakeStringTable(Source(lines)).bytes; }

    void Start(const char* pads = "", std::vector<int16_t>* sound = nullptr) {
        HostStart({.disc = m_folder.Path(), .pads = pads, .sound = sound});
        LogOf([] { ASSERT_TRUE(bkInit(0, 0, BINIT_WHOLE_ARENA)); });
        m_started = true;
    }

  private:
    TemporaryFolder m_folder;
    bool m_started = false;
};
