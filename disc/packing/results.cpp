/*
 * Answers requests for files of the disc from a folder of stored results, and makes and stores
 * those that are new or stale. Get hashes the words of a line into a file name, lets Load compare
 * the sums noted there with the present ones, and calls the kind's maker when one differs. Makers
 * reach other files through OtherFile, which finds the living Results by g_results, so one Get can
 * run inside another.
 */
#include "packing/results.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iomanip>
#include <sstream>
#include <stdexcept>

using Clock = std::filesystem::file_time_type::clock;
constexpr auto kKept = std::chrono::hours(24);
constexpr std::string_view kOther = "file ";  // notes of lines that others are made from

static Results* g_results = nullptr;

// The package, name and place of the line are left out, so a file that is only renamed or moved in
// its list still finds its result, and lines with the same words share one.
static std::string WordsOf(const FileLine& line) {
    std::string words = std::string(line.kind->name) + ' ' + line.source.item;
    for (const std::string& word : line.source.words) words += ' ' + word;
    return words;
}

static const FileLine* FindLine(const std::vector<FileLine>& lines, const std::string& path) {
    const auto line = std::ranges::find_if(
        lines, [&](const FileLine& other) { return path == other.package + '\\' + other.name; });
    return line == lines.end() ? nullptr : &*line;
}

// ---- Stored results: a line for each note, then the bytes

std::optional<DiscResult> Results::Load(const std::filesystem::path& file, SourceNotes& notes) {
    std::ifstream in(file, std::ios::binary);
    DiscResult result;
    for (std::string what; in >> what;) {
        if (what == "used") {
            size_t sum = 0;
            std::string name;
            in >> sum >> std::quoted(name);
            if (SumNow(name) != sum) return {};
            notes.used[name] = sum;
        } else if (what == "name") {
            DiscName name;
            in >> std::quoted(name.name) >> std::quoted(name.place);
            result.names.insert(name);
        } else {
            size_t bytes = 0, tail = 0;
            in >> bytes >> tail >> result.data.tailWord;
            // Skips just the line break: the bytes follow at once and may themselves begin with a
            // blank. A file that is cut short fails in the reads below and counts as not stored.
            in.get();
            result.data.bytes.resize(bytes);
            result.data.tail.resize(tail);
            in.read(reinterpret_cast<char*>(result.data.bytes.data()), std::streamsize(bytes));
            in.read(reinterpret_cast<char*>(result.data.tail.data()), std::streamsize(tail));
            return in ? std::optional(std::move(result)) : std::nullopt;
        }
    }
    return {};
}

// A file gets its name when it is whole. One that can't be kept is made again.
static void Store(const std::filesystem::path& file, const DiscResult& result, const SourceNotes& notes) {
    const auto now = std::chrono::steady_clock::now().time_since_epoch().count();
    const std::filesystem::path part = file.string() + "." + std::to_string(now);
    std::ofstream out(part, std::ios::binary);
    for (const auto& [name, sum] : notes.used) out << "used " << sum << ' ' << std::quoted(name) << '\n';
    for (const DiscName& name : result.names) {
        out << "name " << std::quoted(name.name) << ' ' << std::quoted(name.place) << '\n';
    }
    const DiscData& data = result.data;
    out << "data " << data.bytes.size() << ' ' << data.tail.size() << ' ' << data.tailWord << '\n';
    out.write(reinterpret_cast<const char*>(data.bytes.data()), std::streamsize(data.bytes.size()));
    out.write(reinterpret_cast<const char*>(data.tail.data()), std::streamsize(data.tail.size()));
    out.close();
    std::error_code error;
    if (out) std::filesystem::rename(part, file, error);
    if (!out || error) std::filesystem::remove(part, error);
}

// ---- All of them

size_t Results::SumNow(const std::string& name) {
    if (name.starts_with(kOther)) {
        const FileLine* const line = FindLine(m_lines, name.substr(kOther.size()));
        return line ? SumOf(WordsOf(*line)) : 0;
    }
    // The lock is held while the sum is worked out, so threads that want the same source wait and
    // it is summed once. A source that changes later is still judged by this first sum.
    const std::lock_guard lock(m_guard);
    const auto [known, isNew] = m_sums.try_emplace(name, 0);
    if (isNew) known->second = SumOfUsed(name);
    return known->second;
}

// The writer is the sum of the running program itself, so a program with other bytes makes
// everything again. The lines are kept by reference and must outlive this.
Results::Results(const std::filesystem::path& folder, const std::vector<FileLine>& lines)
    : m_folder(folder), m_lines(lines), m_writer(SumOfUsed(std::filesystem::read_symlink("/proc/self/exe"))) {
    std::filesystem::create_directories(folder);
    g_results = this;
}

Results::~Results() { g_results = nullptr; }

DiscResult Results::Get(const FileLine& line) {
    std::ostringstream name;
    name << std::hex << SumOf(WordsOf(line) + '\n' + std::to_string(m_writer));
    const std::filesystem::path file = m_folder / name.str();
    SourceNotes notes;
    // On a hit the stored sums are in the notes too, and their destructor hands them to an outer
    // Get, whose result then depends on the same sources.
    if (std::optional<DiscResult> known = Load(file, notes)) {
        std::error_code error;
        // RemoveOld goes by this time, so a result in use stays however long ago it was made.
        std::filesystem::last_write_time(file, Clock::now(), error);
        return std::move(*known);
    }
    // Load may have noted sums before it met one that differed. Kept, they would tie the new
    // result to sources it no longer uses.
    notes.used.clear();
    DiscResult result = {line.kind->make(line.source), {}};
    result.names = notes.names;
    Store(file, result, notes);
    return result;
}

const FileLine& Results::FindOther(const std::string& path) const {
    const FileLine* const line = FindLine(m_lines, path);
    if (!line) throw std::runtime_error("the disc has no '" + path + "'");
    return *line;
}

DiscResult Results::GetOther(const std::string& path) {
    const FileLine& line = FindOther(path);
    // Noted for the file that asks, which must be made again when the other's line changes its
    // words. What the other was made from comes with the notes of Get.
    NoteUsed(std::string(kOther) + path, SumOf(WordsOf(line)));
    return Get(line);
}

static Results& CurrentResults(const std::string& path) {
    if (!g_results) throw std::runtime_error("there is no disc with '" + path + "'");
    return *g_results;
}

DiscResult OtherFile(const std::string& path) { return CurrentResults(path).GetOther(path); }
std::string PackageOf(const std::string& path) { return CurrentResults(path).FindOther(path).package; }

void Results::RemoveOld() const {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder)) {
        if (entry.last_write_time(error) < Clock::now() - kKept) std::filesystem::remove(entry.path(), error);
    }
}
