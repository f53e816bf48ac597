#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/DefinitionsTranslator.h"

// Adverts that stand in the world of the game, as on a wall beside the road.
namespace Orvo::Adverts::AdInMoAds {

// One such wall.
class AdInMoPlacementReference : public Saving::SavedDefinition {};
class AdInMoPlacementReferenceTranslator : public Saving::DefinitionsTranslator<AdInMoPlacementReference, AdInMoPlacementReferenceTranslator> {};

// What their network calls each of them.
class AdInMoPlacementsDictionary {
public:
    struct Entry {
        static void Describe(Engine::TypeBuilder<Entry>& type);
        Engine::Ref<AdInMoPlacementReference> Placement;
        std::string PlacementKey;
    };
    static void Describe(Engine::TypeBuilder<AdInMoPlacementsDictionary>& type);

    // That of the first entry for it.
    std::optional<std::string> TryGetPlacementKey(const AdInMoPlacementReference* placement) const;
    // Takes all from there in place of its own; nothing from none.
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

// The game is silent while one of them plays.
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
