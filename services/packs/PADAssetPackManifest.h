#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::FetchableAssets {

// Which packs the content of the game was split into, and when each of them comes. It is made together with the packs.
class PADAssetPackManifest : public Core::EnhancedDataSheet {
public:
    enum class PADDeliveryType { None = 0, InstallTime = 1, FastFollow = 2, OnDemand = 3 };
    struct PADGroupEntry {
        static void Describe(Engine::TypeBuilder<PADGroupEntry>& type);
        std::string GroupName;  // of assets; several may share a pack
        std::string PackName;
        PADDeliveryType DeliveryType = PADDeliveryType::None;
        std::string LocaleCode;  // empty for all languages
        std::int64_t EstimatedSizeBytes = 0;
    };
    static void Describe(Engine::TypeBuilder<PADAssetPackManifest>& type);

    // Each once, in the order of the entries.
    std::vector<std::string> DistinctPacksByDelivery(PADDeliveryType deliveryType) const;
    std::vector<std::string> AllFastFollowPacks() const { return DistinctPacksByDelivery(PADDeliveryType::FastFollow); }
    // Without those of other languages.
    std::vector<std::string> GetFastFollowPacksForLocale(std::string_view localeCode) const;

    std::vector<PADGroupEntry> Entries;

private:
    template <class Filter>
    std::vector<std::string> Packs(Filter filter) const;
};

}  // namespace Orvo::FetchableAssets
