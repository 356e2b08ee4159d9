/*
 * Draws a picture of a disc model by leaving the drawing to a separate process and reading the
 * pixels back over a socket. DrawModel fills in a ModelShot, packs the model together with its
 * textures in memory, and has Studio send both and wait for the answer. Each thread has a Studio
 * of its own, started with its first picture and kept for the later ones, so that the shots of two
 * threads don't mix on one socket. Whatever goes wrong on the way comes out as an exception.
 */
#include "models/modelPicture.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <numbers>
#include <set>
#include <stdexcept>

#include "models/modelShot.h"
#include "packing/package.h"
#include "packing/results.h"

// It lies beside the folder of this program.
static std::string DrawingProgram() {
    // From /a/build/tools/writer the first parent_path gives /a/build/tools and the second
    // /a/build. The result is then made relative to the current directory, so it holds as long as
    // that stays the same.
    const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path();
    return std::filesystem::relative(build / "disc/drawmodel");
}

namespace {

// A copy of the drawing program, which waits for shots.
class Studio {
  public:
    Studio() {
        int ends[2];
        // SOCK_CLOEXEC closes both ends in the new process, which keeps just the copy that dup2
        // puts on its standard input. If it held our end too, it wouldn't see the stream end when
        // we close ours.
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends))
            throw std::runtime_error("there is no socket");
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
        posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
        std::string program = DrawingProgram();
        char* arguments[] = {program.data(), nullptr};
        const int error = posix_spawn(&m_process, program.c_str(), &actions, nullptr, arguments, environ);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        m_socket = ends[0];
        // After a failed start the process id means nothing, and 0 keeps the destructor from
        // waiting for it. The failure shows in Take: the other end is closed by then, so Send
        // gives false.
        if (error) m_process = 0;
    }
    ~Studio() {
        // Closing comes first, because the end of the stream is what tells a program waiting for
        // shots that there are no more. Waiting first could block both sides.
        close(m_socket);
        if (m_process) waitpid(m_process, nullptr, 0);
    }
    Studio(const Studio&) = delete;
    Studio& operator=(const Studio&) = delete;

    ModelShotResult Take(const ModelShot& shot, const std::vector<uint8_t>& package, std::vector<uint8_t>& pixels) {
        ModelShotResult result = SHOT_GOOD;
        pixels.resize(size_t(shot.width) * size_t(shot.height) * 4);
        // The package's length goes ahead in shot.packageBytes. Pixels follow a good result alone,
        // so reading them after another one would block.
        if (!Send(m_socket, &shot, sizeof shot) || !Send(m_socket, package.data(), package.size()) ||
            !Receive(m_socket, &result, sizeof result) ||
            (result == SHOT_GOOD && !Receive(m_socket, pixels.data(), pixels.size())))
            throw std::runtime_error("the program that draws models has ended");
        return result;
    }

  private:
    int m_socket = -1;
    pid_t m_process = 0;
};

// With the pictures on it, which lie in its package.
std::vector<uint8_t> PackModel(const std::string& path) {
    const DiscResult model = OtherFile(path);
    std::vector<DiscFile> files = {{kShotModel, "ACTR", model.data.bytes}};
    std::set<std::string> pictures;  // a model names some again and again
    for (const DiscName& name : model.names) {
        if (name.name.ends_with(".bmp") || name.name.ends_with(".tga")) pictures.insert(name.name);
    }
    // Sorted and without duplicates, so each picture is packed once.
    for (const std::string& picture : pictures)
        files.push_back({picture, "TEXR", OtherFile(PackageOf(path) + '\\' + picture).data.bytes});
    return WritePackage(2, files);
}

Picture ToPicture(int width, int height, const std::vector<uint8_t>& pixels) {
    Picture picture(width, height);
    for (size_t i = 0; i < picture.pixels.size(); ++i) {
        const auto part = [&](size_t number) { return float(pixels[i * 4 + number]) / 255; };
        picture.pixels[i] = {part(0), part(1), part(2), part(3)};
    }
    return picture;
}

}  // namespace

Picture DrawModel(int width, int height, const ModelView& view) {
    if (width > kMaxShotWidth || height > kMaxShotHeight)
        throw std::runtime_error("a picture with a model is 512 pixels wide and 448 high at most");
    static thread_local Studio studio;
    NoteFile(DrawingProgram());
    // The turn goes from degrees to radians, 90 to about 1.571. The sign of y changes: y = 0.25
    // with a halfHeight of 0.5 gives low = -0.75 and high = 0.25.
    ModelShot shot = {.width = width,
                      .height = height,
                      .node = bkStringCRC(view.node.c_str()),
                      .pose = bkStringCRC(view.pose.c_str()),
                      .time = view.time,
                      .turn = view.turn * std::numbers::pi_v<float> / 180,
                      .left = view.x - view.halfWidth,
                      .right = view.x + view.halfWidth,
                      .low = -view.y - view.halfHeight,
                      .high = -view.y + view.halfHeight};
    const std::vector<uint8_t> package = PackModel(view.model);
    // Must be set before Take, which sends the shot ahead of the package.
    shot.packageBytes = uint32_t(package.size());
    std::vector<uint8_t> pixels;
    switch (studio.Take(shot, package, pixels)) {
        case SHOT_GOOD: return ToPicture(width, height, pixels);
        case SHOT_NO_MODEL: throw std::runtime_error("'" + view.model + "' can't be drawn");
        case SHOT_NO_NODE: throw std::runtime_error("'" + view.model + "' has no node '" + view.node + "'");
        case SHOT_NO_POSE: throw std::runtime_error("'" + view.model + "' has no animation '" + view.pose + "'");
    }
    // Reached when the number from the socket is none of the enum's values.
    throw std::runtime_error("the program that draws models isn't understood");
}
