// What an action writes to the execution log.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

#include "bKernel/log.h"

template <typename Action>
std::string LogOf(Action action) {
    bkSetDebugStreamFlags(nullptr, BSTREAM_REPORT, BSTREAM_REPORT);
    testing::internal::CaptureStdout();
    action();
    std::string log = testing::internal::GetCapturedStdout();
    if (testing::Test::HasFailure()) std::fputs(log.c_str(), stdout);  // the failure stands there too
    return log;
}

inline bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != std::string::npos;
}
