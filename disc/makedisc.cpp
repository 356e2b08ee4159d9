#include <cstdio>
#include <filesystem>

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: makedisc SOURCES OUTPUT\n");
        return 2;
    }
    std::filesystem::create_directories(argv[2]);
    return 0;
}
