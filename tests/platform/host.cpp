/*
 * Runs small programs under the host and checks their exit codes, their messages and the files
 * they leave. What ends the process runs in EXPECT_EXIT, in a child process, so the tests go on;
 * its last argument is a pattern for what the child wrote to stderr. The other tests call RunHost
 * or HostStart in this process and show pictures until HostClosing.
 */
#include <chrono>
#include <cstdlib>
#include <string>
#include <vector>

#include "console/os.h"
#include "runHost.h"
#include "temporaryFolder.h"

namespace {

using testing::ExitedWithCode;

TEST(Host, AWrongOptionEndsWithOneLineAndItsCode) {
    // With ^ and $ around it, a line must be all that is written. The name of 300 letters is
    // longer than file systems commonly allow, so looking it up is an error and not just a miss.
    const struct {
        std::vector<std::string> arguments;
        const char* line;
    } cases[] = {
        {{"--headles"}, "^There is no option --headles; --help lists them\n$"},
        {{"--frames"}, "^--frames needs 1 value\n$"},
        {{"--frames", "0"}, "^--frames needs a number from 1 on, not \"0\"\n$"},
        {{"--shot", "3x", "a.png"}, "^--shot needs a number from 1 on, not \"3x\"\n$"},
        {{"--disc", "/nowhere"}, "^--disc: there is no folder \"/nowhere\"\n$"},
        {{"--disc", std::string(300, 'd')}, "^--disc: there is no folder \"d+\"\n$"},
        {{"--pads", "/nowhere"}, "^--pads: the file \"/nowhere\" cannot be read\n$"},
        {{"--pads", "/"}, "^--pads: the file \"/\" cannot be read\n$"},
        {{"level", "3", "--headless"}, "^--headless must stand before the program's own arguments\n$"},
    };
    for (const auto& [arguments, line] : cases)
        EXPECT_EXIT(RunHost(arguments, [](int, char**) { return 0; }), ExitedWithCode(HOST_EXIT_OPTION), line);
}

TEST(Host, AWordThatIsNotUnderstoodIsNamed) {
    // NUMBER accepts the 3 below, while CARP and EEL, in the setting that ends with true, are
    // meant literally: CAT is refused.
    const std::vector<HostSetting> settings = {{"mode", {"swim", "walk"}, "starts there"},
                                               {"room", {"NUMBER"}, "where"},
                                               {"fish", {"CARP", "EEL"}, "who", true}};
    const struct {
        std::vector<std::string> arguments;
        int code;
        const char* line;
    } cases[] = {
        {{"swim"}, HOST_EXIT_OPTION, "^\"swim\" isn't understood; --help lists what is\n$"},
        {{"room", "3", "mode"}, HOST_EXIT_OPTION, "^mode needs a value: swim\\|walk\n$"},
        {{"mode", "fly"}, HOST_EXIT_OPTION, "^mode can't be \"fly\", only swim\\|walk\n$"},
        {{"fish", "CAT"}, HOST_EXIT_OPTION, "^fish can't be \"CAT\", only CARP\\|EEL\n$"},
        {{"--headless", "room", "3", "mode", "walk", "fish", "EEL"}, 7, "^$"},
        {{"--headless", "--help", "fly"}, 0, "^$"},
    };
    // std::exit turns a returned value into an exit code, so one check covers refusals and the 7
    // that shows the program ran.
    for (const auto& c : cases)
        EXPECT_EXIT(std::exit(RunHost(
                        c.arguments, [](int, char**) { return 7; }, settings)),
                    ExitedWithCode(c.code), c.line);
}

TEST(Host, TheProgramSeesOnlyItsOwnArguments) {
    const int result = RunHost({"--headless", "--frames", "2", "level", "3"}, [](int argc, char** argv) {
        // The name in argv[0] stays, followed by level and 3.
        EXPECT_EQ(argc, 3);
        EXPECT_STREQ(argv[1], "level");
        EXPECT_STREQ(argv[2], "3");
        EXPECT_EQ(argv[3], nullptr);
        return 7;
    });
    EXPECT_EQ(result, 7);
}

TEST(Host, ShotsAreWrittenAndClosingIsWantedAfterTheLastFrame) {
    const TemporaryFolder folder;
    const std::string file = folder / "shot.png";
    const HostProgram program = [](int, char**) {
        int pictures = 0;
        for (; !HostClosing(); pictures++) ShowPictures(1);
        return pictures == 5 ? 0 : 9;
    };
    EXPECT_EQ(RunHost({"--headless", "--frames", "5", "--shot", "5", file}, program), 0);
    std::string head(24, 0);
    // A PNG starts with 8 bytes of signature, then 4 of length and 4 of type; width and height
    // follow at 16 and 20, highest byte first: 2 * 256 + 128 = 640.
    std::ifstream(file).read(head.data(), std::ssize(head));
    EXPECT_EQ(head.substr(1, 3), "PNG");
    EXPECT_EQ(head.substr(16), std::string("\0\0\2\x80\0\0\1\xe0", 8)) << "640 x 480";

    EXPECT_EQ(RunHost({"--headless", "--frames", "5", "--shot", "6", file}, program), EXIT_FAILURE)
        << "never shown";
    EXPECT_EQ(RunHost({"--headless", "--frames", "5", "--shot", "5", "/nowhere/a.png"}, program), EXIT_FAILURE);
    // Writing to /dev/full fails as on a full disk.
    EXPECT_EQ(RunHost({"--headless", "--frames", "5", "--wav", "/dev/full"}, program), EXIT_FAILURE);
}

// Nothing sends to this queue, so just the closing host can end the wait, and the 0 it then gives
// goes to result.
void* WaitForEver(void* result) {
    OSMessage array[1], message;
    OSMessageQueue queue;
    OSInitMessageQueue(&queue, array, 1);
    *static_cast<int*>(result) = OSReceiveMessage(&queue, &message, OS_MESSAGE_BLOCK);
    return nullptr;
}

TEST(Host, ClosingEndsEveryWait) {
    HostStart({.frames = 2});
    int result = -1;
    OSThread thread;
    OSCreateThread(&thread, WaitForEver, &result, nullptr, 4096, 8, OS_THREAD_ATTR_DETACH);
    OSResumeThread(&thread);
    ShowPictures(1);
    EXPECT_FALSE(HostClosing());
    EXPECT_EQ(result, -1);
    ShowPictures(1);
    EXPECT_TRUE(HostClosing());
    EXPECT_EQ(result, 0);
    // After closing, a wait that begins only now returns too.
    WaitForEver(&result);

    OSMutex mutex;
    OSCond cond;
    OSLockMutex(&mutex);
    OSWaitCond(&cond, &mutex);
    // The wait gave the mutex back to this thread, which may lock it again.
    EXPECT_TRUE(OSTryLockMutex(&mutex));
}

TEST(Host, AProgramThatDoesNotEndIsEnded) {
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EXIT(RunHost({"--headless", "--frames", "1"},
                        [](int, char**) {
                            ShowPictures(1);
                            // volatile keeps the compiler from dropping the loop.
                            for (volatile bool forever = true; forever;) {
                            }
                            return 0;
                        }),
                ExitedWithCode(EXIT_FAILURE), "did not end in time");
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST(Host, AResetOrPanicEndsARunWithoutAWindow) {
    const auto reset = [](bool toMenu) {
        HostStart({});
        OSResetSystem(OS_RESET_HOTRESET, 0, toMenu);
    };
    EXPECT_EXIT(reset(false), ExitedWithCode(HOST_EXIT_RESET), "");
    EXPECT_EXIT(reset(true), ExitedWithCode(HOST_EXIT_MENU), "");
    EXPECT_EXIT(OSPanic("kernel", 104, "Out of %s", "discs"), ExitedWithCode(EXIT_FAILURE),
                "kernel\\(104\\): Out of discs");
}

}  // namespace
