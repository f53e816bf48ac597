#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/DefinitionsTranslator.h"

// Adverts inside the game world, for example on a wall.
namespace Orvo::Adverts::AdInMoAds {

// A place for an advert in the world.
class AdInMoPlacementReference : public Saving::SavedDefinition {};
class AdInMoPlacementReferenceTranslator : public Saving::DefinitionsTranslator<AdInMoPlacementReference, AdInMoPlacementReferenceTranslator> {};

// Maps places to their keys in the advertising network.
class AdInMoPlacementsDictionary {
public:
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        Engine::Ref<AdInMoPlacementReference> Placement;
        std::string PlacementKey;
    };
    static void Describe(Engine::TypeBuilder<AdInMoPlacementsDictionary>& type);

    // Returns the key of the first entry for this place, or null.
    std::optional<std::string> TryGetPlacementKey(const AdInMoPlacementReference* placement) const;
    // Replaces all entries with those of `other`. Removes all entries if it is null.
    void OverrideFrom(const AdInMoPlacementsDictionary* other);

private:
    std::vector<std::shared_ptr<Entry>> _entries;
};

class AdInMoAdsGlobalData : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AdInMoAdsGlobalData>& type);
    std::string GameKey;
    AdInMoPlacementsDictionary PlacementsDictionary;
};

// Mutes the game while an advert in the world plays sound.
class AdInMoManagerLoader : public Loader::ALoadableServiceManager<AdInMoManagerLoader> {
public:
    static void Describe(Engine::TypeBuilder<AdInMoManagerLoader>& type);
    const AdInMoAdsGlobalData* Data() const { return _data.Get(); }
    virtual void CallbackPauseGame();
    virtual void CallbackResumeGame();

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }

private:
    Engine::Ref<AdInMoAdsGlobalData> _data;
};

}  // namespace Orvo::Adverts::AdInMoAds
