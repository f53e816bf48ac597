#include "engine/content/Preferences.h"

#include <atomic>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "engine/content/RecoverableFile.h"
#include "engine/json/Json.h"
#include "engine/tasks/Background.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view FileName = "preferences.json";

struct Store {
    fs::path folder;
    std::shared_ptr<RecoverableFile> file;
    nlohmann::json values = nlohmann::json::object();
    bool changed = false;
};

// Writes files on another thread. If a file is written again before its turn, only the last version is written.
class Writer {
public:
    void Write(std::shared_ptr<RecoverableFile> file, std::string text) {
        {
            std::scoped_lock lock(_mutex);
            _texts[std::move(file)] = std::move(text);
        }
        _work = {"Saving the preferences", [this] { return WriteAll(), true; }};
    }
    void WriteAll() {
        std::scoped_lock writing(_writing);
        while (auto next = Next()) {
            try {
                next.key()->Write(next.mapped());
            } catch (const CantBeWritten& error) {
                Log::Error(error.what());
                _hasFailed = true;
            }
        }
    }
    // Returns true if writing has failed since the last call.
    bool HasFailed() { return _hasFailed.exchange(false); }

private:
    using Texts = std::map<std::shared_ptr<RecoverableFile>, std::string>;
    Texts::node_type Next() {
        std::scoped_lock lock(_mutex);
        return _texts.empty() ? Texts::node_type() : _texts.extract(_texts.begin());
    }

    std::mutex _mutex, _writing;
    Texts _texts;  // the contents that must still be written, by file
    std::atomic<bool> _hasFailed = false;
    Background<bool> _work;
};

Writer& BackgroundWriter() {
    static auto& writer = *new Writer;  // never deleted, because the other thread may still run when static objects are destroyed
    return writer;
}

nlohmann::json Parse(const std::string& text) {
    // Rejects lists that are nested too deeply. They would overflow the stack, or be indented without limit when they are written.
    if (std::string error = JsonDocument(text).Error(); !error.empty()) throw JsonError(error);
    nlohmann::json values = nlohmann::json::parse(text);
    if (!values.is_object()) throw JsonError("The preferences aren't an object");
    return values;
}

// Returns no values if neither the file nor the previous one can be read. The game then uses its defaults.
nlohmann::json Read(RecoverableFile& file) {
    nlohmann::json values = nlohmann::json::object();
    bool isReadable = Guarded("Reading the preferences", [&] { file.Load([&](const std::string& text) { values = Parse(text); }); });
    if (!isReadable) file.BackUp();
    return values;
}

Store& Stored() {
    static Store store;
    const fs::path& folder = Paths::PersistentData();
    if (store.folder.native() == folder.native()) return store;
    BackgroundWriter().WriteAll();
    auto file = std::make_shared<RecoverableFile>(folder / FileName);
    store = {folder, file, Read(*file)};
    return store;
}

template <class T>
T Get(std::string_view key, T defaultValue, bool (nlohmann::json::*isOfKind)() const noexcept) {
    const nlohmann::json& values = Stored().values;
    auto found = values.find(key);
    return found != values.end() && ((*found).*isOfKind)() ? found->get<T>() : defaultValue;
}

void Set(std::string_view key, nlohmann::json value) {
    Store& store = Stored();
    nlohmann::json& storedValue = store.values[std::string(key)];
    if (storedValue == value && storedValue.type() == value.type()) return;
    storedValue = std::move(value);
    store.changed = true;
}

}  // namespace

int Preferences::GetInt(std::string_view key, int defaultValue) { return Get(key, defaultValue, &nlohmann::json::is_number_integer); }
float Preferences::GetFloat(std::string_view key, float defaultValue) { return Get(key, defaultValue, &nlohmann::json::is_number); }
std::string Preferences::GetString(std::string_view key, std::string defaultValue) {
    return Get(key, std::move(defaultValue), &nlohmann::json::is_string);
}

void Preferences::SetInt(std::string_view key, int value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetString(std::string_view key, std::string value) { Set(key, std::move(value)); }

bool Preferences::Has(std::string_view key) { return Stored().values.contains(key); }

void Preferences::Delete(std::string_view key) {
    if (Stored().values.erase(std::string(key)) > 0) Stored().changed = true;
}

void Preferences::DeleteAll() {
    Stored().values.clear();
    Stored().changed = true;
}

void Preferences::Save() {
    Store& store = Stored();
    if (BackgroundWriter().HasFailed()) store.changed = true;
    if (store.changed) BackgroundWriter().Write(store.file, store.values.dump(2, ' ', false, nlohmann::json::error_handler_t::replace));
    store.changed = false;
    if (!WritesInBackground) Finish();
}

void Preferences::Finish() { BackgroundWriter().WriteAll(); }

}  // namespace Engine
