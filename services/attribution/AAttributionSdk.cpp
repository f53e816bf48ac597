#include "services/attribution/AAttributionSdk.h"

#include "engine/content/Paths.h"
#include "engine/types/Type.h"

namespace Orvo::External {

// A substitute without a real service. Writes properties and events into a file in the folder of the saves, which is replaced at each start. Receipts
// are left out.
class FileAttributionSdk : public AAttributionSdk {
public:
    static void Describe(Engine::TypeBuilder<FileAttributionSdk>& type) { type.Field<&FileAttributionSdk::_link>(); }
    static std::filesystem::path FilePath() { return Engine::Paths::PersistentData() / "attribution.jsonl"; }

    bool IsInitialized() const override { return _isInitialized; }
    void Initialize(const std::string&) override {
        _file = std::ofstream(FilePath());
        _isInitialized = bool(_file);
        if (!_link.empty()) LinkResolved.Dispatch(Core::UriUtils::DecodeParameters(_link));
    }

    void SetTracking(bool isAllowed) override {
        if (isAllowed) return;
        _file.close();
        _isInitialized = false;
        std::error_code ignored;
        std::filesystem::remove(FilePath(), ignored);
    }

    void SetGlobalProperty(std::string_view name, std::string_view value) override {
        _file << Engine::Json{{"property", name}, {"value", value}}.dump() << std::endl;
    }
    void Event(std::string_view name, const Engine::Json& attributes) override {
        Engine::Json withoutSecrets = attributes;
        for (const char* secret : {"receipt", "receipt_signature"}) withoutSecrets.erase(secret);
        _file << Engine::Json{{"event", name}, {"attributes", withoutSecrets}}.dump() << std::endl;
    }

private:
    std::string _link;  // simulates the link of an advert, for tests
    std::ofstream _file;
    bool _isInitialized = false;
};

}  // namespace Orvo::External
