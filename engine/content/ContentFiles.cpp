#include "engine/content/ContentFiles.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <future>
#include <map>
#include <mutex>
#include <thread>

#include "engine/Log.h"
#include "engine/content/Files.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

// A file that is mapped into memory. The operating system loads the parts that are read, and can drop them again.
class MappedFile {
public:
    explicit MappedFile(const fs::path& path) {
        int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
        struct stat status{};
        if (file >= 0 && ::fstat(file, &status) == 0 && status.st_size > 0) {
            auto size = static_cast<std::size_t>(status.st_size);
            void* data = ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
            if (data != MAP_FAILED) _content = {static_cast<const char*>(data), size};
        }
        if (file >= 0) ::close(file);
        if (_content.empty()) throw std::runtime_error(fmt::format("{} can't be read", path.string()));
    }
    ~MappedFile() { ::munmap(const_cast<char*>(_content.data()), _content.size()); }
    MappedFile(const MappedFile&) = delete;

    std::string_view Content() const { return _content; }

private:
    std::string_view _content;
};

// The files in memory, by their path below content/.
struct Loaded {
    bool isAll = false;  // true if the files come from the package of a released game, so that no others exist
    std::unique_ptr<MappedFile> package;
    std::vector<std::string> texts;
    std::map<std::string, std::string_view, std::less<>> files;
};

std::mutex filesMutex;
fs::path contentFolder;
std::shared_ptr<const Loaded> loaded;
std::shared_future<std::shared_ptr<const Loaded>> reading;

std::shared_ptr<const Loaded> InMemory() {
    std::scoped_lock lock(filesMutex);
    return loaded;
}

std::shared_future<std::shared_ptr<const Loaded>> Reading() {
    std::scoped_lock lock(filesMutex);
    return reading;
}

constexpr std::size_t Block = 512;  // the size of a block in a .tar file

std::string_view ReadField(std::string_view block, std::size_t at, std::size_t length) {
    std::string_view field = block.substr(at, length);
    return field.substr(0, field.find('\0'));
}

std::shared_ptr<const Loaded> Unpack(const fs::path& file) {
    auto result = std::make_shared<Loaded>();
    result->isAll = true;
    result->package = std::make_unique<MappedFile>(file);
    std::string_view rest = result->package->Content();
    while (rest.size() >= Block && rest.front() != '\0') {
        std::string_view head = rest.substr(0, Block), folder = ReadField(head, 345, 155);
        std::size_t size = std::strtoull(std::string(ReadField(head, 124, 12)).c_str(), nullptr, 8);
        std::size_t blocks = 1 + size / Block + (size % Block > 0);
        if (blocks > rest.size() / Block) throw std::runtime_error(fmt::format("{} is cut short", file.string()));
        fs::path name = file / folder / ReadField(head, 0, 100);
        if (head[156] == '0') result->files.emplace(name.lexically_normal().string(), rest.substr(Block, size));
        rest.remove_prefix(blocks * Block);
    }
    if (rest.empty() || rest.front() != '\0') throw std::runtime_error(fmt::format("{} has no end", file.string()));
    return result;
}

std::vector<fs::path> OnDisk(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code ignored;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, ignored)) {
        if (entry.is_regular_file(ignored)) files.push_back(entry.path());
    }
    return files;
}

// Reads the .json and .png files with several threads, because opening a file can take long on some disks, and these waits then overlap.
std::shared_ptr<const Loaded> ReadAll(const fs::path& folder) {
    constexpr std::size_t Readers = 8;
    std::vector<fs::path> files = OnDisk(folder);
    std::erase_if(files, [](const fs::path& file) { return file.extension() != ".json" && file.extension() != ".png"; });
    auto result = std::make_shared<Loaded>();
    std::vector<std::optional<std::string>> texts(files.size());
    std::atomic<std::size_t> next = 0;
    auto read = [&] {
        for (std::size_t i = next++; i < files.size(); i = next++) {
            Guarded("Reading ahead", [&] { texts[i] = ReadFile(files[i]); });  // a file that failed is read again when it is used
        }
    };
    {
        std::vector<std::jthread> readers;
        try {
            while (readers.size() < Readers - 1) readers.emplace_back(read);
        } catch (const std::system_error&) {  // the device can't start more threads
        }
        read();
    }
    result->texts.reserve(files.size());
    for (std::size_t i = 0; i < files.size(); ++i) {
        if (texts[i]) result->files.emplace(files[i].string(), result->texts.emplace_back(std::move(*texts[i])));
    }
    return result;
}

}  // namespace

void ContentFiles::Open(const fs::path& root) {
    std::shared_ptr<const Loaded> package = fs::is_regular_file(root) ? Unpack(root) : nullptr;
    std::scoped_lock lock(filesMutex);
    contentFolder = root;
    loaded = package;
    reading = {};
}

void ContentFiles::ReadAhead() {
    std::scoped_lock lock(filesMutex);
    if (loaded) return;
    try {
        reading = std::async(std::launch::async, ReadAll, contentFolder);
    } catch (const std::system_error&) {  // the device can't start another thread, so each file is read when it is needed
    }
}

bool ContentFiles::IsReadingAhead() {
    auto started = Reading();
    return started.valid() && started.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

void ContentFiles::FinishReading() {
    auto started = Reading();
    if (!started.valid()) return;
    std::shared_ptr<const Loaded> files = started.get();
    std::scoped_lock lock(filesMutex);
    if (reading.valid()) loaded = files;  // if Open was called meanwhile, it has reset `reading`, and these files belong to the previous folder
}

std::optional<std::string> ContentFiles::Read(const fs::path& file) {
    std::shared_ptr<const Loaded> content = InMemory();
    if (!content) return ReadFile(file);
    auto found = content->files.find(file.native());
    if (found != content->files.end()) return std::string(found->second);
    return content->isAll ? std::nullopt : ReadFile(file);
}

std::shared_ptr<const std::string> ContentFiles::ReadPacked(const fs::path& file) {
    std::shared_ptr<const Loaded> content = InMemory();
    if (!content || !content->isAll) return nullptr;
    auto found = content->files.find(file.native());
    return found != content->files.end() ? std::make_shared<std::string>(found->second) : nullptr;
}

bool ContentFiles::Exists(const fs::path& file) {
    std::shared_ptr<const Loaded> content = InMemory();
    if (content && content->files.contains(file.native())) return true;
    return !(content && content->isAll) && fs::exists(file);
}

std::vector<fs::path> ContentFiles::In(const fs::path& folder) {
    std::shared_ptr<const Loaded> content = InMemory();
    if (!content || !content->isAll) return OnDisk(folder);
    std::vector<fs::path> files;
    std::string prefix = (folder / "").string();
    for (auto file = content->files.lower_bound(prefix); file != content->files.end() && file->first.starts_with(prefix); ++file) {
        files.emplace_back(file->first);
    }
    return files;
}

}  // namespace Engine
