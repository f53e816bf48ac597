/*
 * Finds the network's key for a place in the world, and turns the sound of the game off and on
 * around adverts shown there. The keys are a list of entries that can be searched or replaced as a
 * whole. The pause and resume callbacks pass the request on to the ads manager, and do nothing if
 * there is none.
 */
#include "services/ads/inworld/AdInMoPlacements.h"

#include "engine/types/Type.h"
#include "services/ads/BaseAdsManager.h"

namespace Orvo::Adverts::AdInMoAds {

std::optional<std::string> AdInMoPlacementsDictionary::TryGetPlacementKey(const AdInMoPlacementReference* placement) const {
    // Null entries are skipped, and a null place matches nothing, not even an entry whose
    // Placement is empty.
    auto found = std::ranges::find_if(_entries, [&](const auto& entry) { return entry && placement && entry->Placement == placement; });
    return found == _entries.end() ? std::nullopt : std::optional((*found)->PlacementKey);
}

void AdInMoPlacementsDictionary::OverrideFrom(const AdInMoPlacementsDictionary* other) {
    // Copies the pointers, not the entries. Both dictionaries then share each Entry, so a change
    // to one is seen in both.
    _entries = other ? other->_entries : std::vector<std::shared_ptr<Entry>>();
}

// Returns null if the ads service is absent or isn't a BaseAdsManager, so callers must check the
// result.
static BaseAdsManager* Ads() { return Engine::As<BaseAdsManager>(Core::AGame::Service<IAds>()); }

void AdInMoManagerLoader::CallbackPauseGame() {
    if (auto* ads = Ads()) ads->MuteSoundsAndMusic();
}
void AdInMoManagerLoader::CallbackResumeGame() {
    if (auto* ads = Ads()) ads->UnmuteSoundsAndMusic();
}

void AdInMoPlacementsDictionary::Entry::Describe(Engine::TypeBuilder<Entry>& type) {
    type.BothCapitalized<&Entry::Placement, &Entry::PlacementKey>();
}
void AdInMoPlacementsDictionary::Describe(Engine::TypeBuilder<AdInMoPlacementsDictionary>& type) {
    type.BothCapitalized<&AdInMoPlacementsDictionary::_entries>().saved.Replace();
}
void AdInMoAdsGlobalData::Describe(Engine::TypeBuilder<AdInMoAdsGlobalData>& type) {
    type.BothCapitalized<&AdInMoAdsGlobalData::GameKey>();
    type.Field("placements", &AdInMoAdsGlobalData::PlacementsDictionary);
    type.Saved("PlacementKeys", &AdInMoAdsGlobalData::PlacementsDictionary);
}
void AdInMoManagerLoader::Describe(Engine::TypeBuilder<AdInMoManagerLoader>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&AdInMoManagerLoader::_data>();
}
static const Engine::Described<AdInMoPlacementReference, AdInMoPlacementReferenceTranslator> described;

}  // namespace Orvo::Adverts::AdInMoAds
