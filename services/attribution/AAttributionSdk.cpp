#include "services/attribution/AAttributionSdk.h"

#include "engine/content/Paths.h"
#include "engine/types/Type.h"

namespace Orvo::External {

std::filesystem::path FileAttributionSdk::FilePath() { return Engine::Paths::PersistentData() / "attribution.jsonl"; }

void FileAttributionSdk::Initialize(const std::string&) {
    _file = std::ofstream(FilePath());
    _isInitialized = bool(_file);
    if (!_link.empty()) LinkResolved.Dispatch(Core::UriUtils::DecodeParameters(_link));
}

void FileAttributionSdk::SetTracking(bool isAllowed) {
    if (isAllowed) return;
    _file.close();
    _isInitialized = false;
    std::error_code ignored;
    std::filesystem::remove(FilePath(), ignored);
}

void FileAttributionSdk::SetGlobalProperty(std::string_view name, std::string_view value) {
    _file << Engine::Json{{"property", name}, {"value", value}}.dump() << std::endl;
}

void FileAttributionSdk::Event(std::string_view name, const Engine::Json& attributes) {
    Engine::Json withoutSecrets = attributes;
    for (const char* secret : {"receipt", "receipt_signature"}) withoutSecrets.erase(secret);
    _file << Engine::Json{{"event", name}, {"attributes", withoutSecrets}}.dump() << std::endl;
}

void FileAttributionSdk::Describe(Engine::TypeBuilder<FileAttributionSdk>& type) { type.Field<&FileAttributionSdk::_link>(); }

}  // namespace Orvo::External
