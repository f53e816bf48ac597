#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Finds the files of content/ by their "$guid" or "$labels" instead of their ID. It is built at the first request, because every file has to
// be read for it.
class AssetCatalogue {
public:
    static const AssetCatalogue& Current();
    // Builds the catalogue on another thread.
    static void Prepare();
    static void Forget();

    std::string IdOfGuid(std::string_view guid) const;  // empty if the GUID is unknown
    std::string IdOf(std::string_view key) const;       // accepts an ID or a GUID
    std::vector<std::string> IdsWithLabel(std::string_view label) const;
    std::vector<std::string> Labels() const;

private:
    explicit AssetCatalogue(const std::filesystem::path& root);
    void AddAsset(const std::string& id, std::string_view text);

    std::map<std::string, std::string, std::less<>> _idOfGuid;
    std::map<std::string, std::vector<std::string>, std::less<>> _idsOfLabel;
};

}  // namespace Engine
