#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

#include "packageList.h"

static void Write(const std::filesystem::path& file, const std::vector<uint8_t>& bytes) {
    std::ofstream out(file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    out.close();
    if (!out) throw std::runtime_error("could not write " + file.string());
}

int main(int argc, char** argv) {
    if (argc != 3) {
        std::fprintf(stderr, "usage: makedisc SOURCES OUTPUT\n");
        return 2;
    }
    try {
        const std::filesystem::path output = argv[2];
        std::filesystem::create_directories(output);
        for (const DiscImage& image : MakeDisc(argv[1])) Write(output / image.name, image.bytes);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "makedisc: %s\n", error.what());
        return 1;
    }
    return 0;
}
