#pragma once

#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// A text file that can be restored if it is damaged. Keeps the previous text in ".old", and a copy of the first text that couldn't be read in ".bkp".
class RecoverableFile {
public:
    explicit RecoverableFile(std::filesystem::path path) : _path(std::move(path)) {}
    const std::filesystem::path& Path() const { return _path; }

    enum class State { Missing, Whole, Restored, Lost };
    // Passes the text to `parse`, which throws if the text is damaged. Then, or if the file is missing, passes the previous text. Returns Lost if the
    // file is damaged and the previous text can't be parsed either. Throws if the disk can't read the file.
    State Load(const std::function<void(const std::string&)>& parse);

    // Returns nullopt if the file doesn't exist. Throws if it can't be read.
    std::optional<std::string> Read();
    // Returns the text before the one that Read has returned, even if Write was called several times since. Returns nullopt if there is none.
    // Thread-safe.
    std::optional<std::string> ReadPrevious();
    // Replaces the text atomically. Throws CantBeWritten if that fails, and keeps the last text.
    void Write(std::string_view text);
    // Keeps a copy of a damaged text. If there is already a copy, it isn't overwritten. The damaged text won't become the previous one.
    void BackUp();
    bool HasBackup() const;
    std::filesystem::path BackupPath() const { return Beside(".bkp"); }
    void Delete();
    void DeletePrevious();

private:
    std::filesystem::path Beside(const char* extension) const { return std::filesystem::path(_path).replace_extension(extension); }
    void KeepPrevious();

    std::filesystem::path _path;
    std::mutex _mutex;  // protects the next two members
    std::optional<std::string> _previous;
    bool _isPreviousKept = false;  // _previous is valid, because ".old" was overwritten since the last Read
    bool _isDamaged = false;       // the current file is damaged and mustn't become the previous one
};

}  // namespace Engine
