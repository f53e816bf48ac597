/*
 * Picks pack names out of the manifest's entries: each public query passes its own condition to
 * one shared template, which skips entries without a pack name and removes repeats.
 */
#include "services/packs/PADAssetPackManifest.h"

#include "engine/types/Type.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::FetchableAssets {

// A pack shared by several groups is returned as soon as one of its entries passes the filter,
// even if its other entries don't.
template <class Filter>
std::vector<std::string> PADAssetPackManifest::Packs(Filter filter) const {
    std::vector<std::string> packs;
    for (const PADGroupEntry& entry : Entries) {
        if (!entry.PackName.empty() && filter(entry) && std::ranges::find(packs, entry.PackName) == packs.end()) packs.push_back(entry.PackName);
    }
    return packs;
}

std::vector<std::string> PADAssetPackManifest::DistinctPacksByDelivery(PADDeliveryType deliveryType) const {
    return Packs([&](const PADGroupEntry& entry) { return entry.DeliveryType == deliveryType; });
}

std::vector<std::string> PADAssetPackManifest::GetFastFollowPacksForLocale(std::string_view localeCode) const {
    auto matchesLanguage = [&](const std::string& code) {
        // Equal length plus containment means equality regardless of case: "pt-BR" matches
        // "pt-br", but "pt" doesn't match "pt-BR". An empty localeCode leaves just the entries for
        // all languages.
        bool isSame =
            code.size() == localeCode.size() && Core::StringExtensions::Contains(code, localeCode, Core::StringComparison::OrdinalIgnoreCase);
        return code.empty() || isSame;
    };
    return Packs([&](const PADGroupEntry& entry) { return entry.DeliveryType == PADDeliveryType::FastFollow && matchesLanguage(entry.LocaleCode); });
}

void PADAssetPackManifest::PADGroupEntry::Describe(Engine::TypeBuilder<PADGroupEntry>& type) {
    using Self = PADGroupEntry;
    type.Fields<&Self::GroupName, &Self::PackName, &Self::DeliveryType, &Self::LocaleCode, &Self::EstimatedSizeBytes>();
}
void PADAssetPackManifest::Describe(Engine::TypeBuilder<PADAssetPackManifest>& type) { type.Field<&PADAssetPackManifest::Entries>(); }

}  // namespace Orvo::FetchableAssets
