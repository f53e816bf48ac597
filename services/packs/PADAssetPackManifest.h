#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::FetchableAssets {

// Lists the asset packs of the game and when each is delivered. It is created together with the packs.
class PADAssetPackManifest : public Core::EnhancedDataSheet {
public:
    enum class PADDeliveryType { None = 0, InstallTime = 1, FastFollow = 2, OnDemand = 3 };
    struct PADGroupEntry {
        static void Describe(Engine::TypeBuilder<PADGroupEntry>& type);
        std::string GroupName;  // name of the asset group; several groups may share a pack
        std::string PackName;
        PADDeliveryType DeliveryType = PADDeliveryType::None;
        std::string LocaleCode;  // empty for all languages
        std::int64_t EstimatedSizeBytes = 0;
    };
    static void Describe(Engine::TypeBuilder<PADAssetPackManifest>& type);

    // Returns each pack name once, in the order of the entries.
    std::vector<std::string> DistinctPacksByDelivery(PADDeliveryType deliveryType) const;
    std::vector<std::string> AllFastFollowPacks() const { return DistinctPacksByDelivery(PADDeliveryType::FastFollow); }
    // Returns the fast-follow packs that a player with this language needs. Packs that only contain other languages are left out.
    std::vector<std::string> GetFastFollowPacksForLocale(std::string_view localeCode) const;

    std::vector<PADGroupEntry> Entries;

private:
    template <class Filter>
    std::vector<std::string> Packs(Filter filter) const;
};

}  // namespace Orvo::FetchableAssets
