#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/meta/world/StageDisplay.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/offers/ResoldOffer.h"

// Packs that are unlocked by stages of the campaign. Each can be bought once.
namespace Entities::Shop {

using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;

struct StageOfferEntry {
    static void Describe(Engine::TypeBuilder<StageOfferEntry>& type);
    int StageIndex() const { return StageNumber - 1; }

    int StageNumber = 1;
    Engine::Ref<ABaseOfferDefinitionProvider> OfferDefinitionProvider;
};
using StageOfferEntries = std::vector<StageOfferEntry>;

// Repeats a list of offers, with one offer every EveryXStages stages.
struct RotatingStageOfferConfig {
    static void Describe(Engine::TypeBuilder<RotatingStageOfferConfig>& type);
    void AddOffers(int minStageIndex, int maxStageIndex, StageOfferEntries& offers) const;

    int FromStageNumber = 1;
    int ToStageNumber = 0;  // the last stage that can have an offer; 0 means no limit
    int EveryXStages = 1;
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> RotatingOffers;
};

class StageOffersConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<StageOffersConfig>& type);
    // Returns the offers of single stages first, and then each rotating series. The offers of minStageIndex and maxStageIndex are included.
    StageOfferEntries GetOffersUpToStage(int minStageIndex, int maxStageIndex) const;

private:
    StageOfferEntries _stageSpecificOffers;                       // offers for single stages
    std::vector<RotatingStageOfferConfig> _rotatingOfferConfigs;  // offers that are repeated after a number of stages
};

class StageOffersSaveData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<StageOffersSaveData>& type);

    std::set<int> SeenStages;
    std::set<int> PurchasedStages;
};
class StageOffersSaveDataVariable : public Orvo::Saving::AReplaceableVariable<StageOffersSaveData> {};

class StageOffersManager;

// The pack of one stage. It can be bought once, after the player has reached the stage.
class StageOffer : public Orvo::UniversalOffers::AResoldOffer {
public:
    StageOffer(StageOffersManager& manager, const StageOfferEntry& entry)
        : AResoldOffer(entry.OfferDefinitionProvider.Get()), _manager(&manager), _stageIndex(entry.StageIndex()) {}
    int StageIndex() const { return _stageIndex; }
    bool IsUnlocked() const;

protected:
    bool IsOpen() const override;
    void RecordPurchase(int count) override;

private:
    Engine::Ref<StageOffersManager> _manager;
    int _stageIndex;
};

class StageOffersManager
    : public Orvo::Loader::ALoadableServiceManager<StageOffersManager, Orvo::UniversalOffers::OfferManager, WorldProgress::WorldManager> {
public:
    using Offers = std::vector<Engine::Ref<StageOffer>>;
    static void Describe(Engine::TypeBuilder<StageOffersManager>& type);

    // Returns the offers of these stages that weren't bought. Each offer keeps its object until the game is closed.
    Offers GetOffersForStage(int minStageIndex, int maxStageIndex);
    int HighestUnlockedStage() const;
    bool IsOfferPurchased(int stageIndex) const { return Data().PurchasedStages.contains(stageIndex); }
    void SetOfferPurchased(int stageIndex, bool isPurchased);
    bool HaveSeenOffer(int stageIndex) const { return Data().SeenStages.contains(stageIndex); }
    void SetHaveSeenOffer(int stageIndex);
    // Forgets which packs the player has seen and bought, so that all are sold again.
    void ResetAll();
    // Returns the name of the place of sale for analytics, such as "StageOffersTab_Stage05".
    static std::string GetStageOfferLocationId(std::string_view baseLocationId, int stageIndex);
    static std::optional<int> TryGetStageIndexFromLocationId(std::string_view locationId);

    Orvo::Utils::SafeSignal<> OnStageOffersChanged;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;

private:
    StageOffersSaveData& Data() const { return *_data->GetValue(); }
    void UpdateNotification();
    void Refresh();
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<StageOffersConfig> _stageOffersConfig;
    Engine::Ref<StageOffersSaveDataVariable> _data;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _unseenNotification;
    std::map<std::pair<int, Engine::ObjectId>, std::unique_ptr<StageOffer>> _offers;  // the keys are the stage's index and the provider's ID
    bool _wasBought = false;
};

// Shows a pack and its stage. Marks the pack as new until the player has seen it.
class StageOfferScrollCellView : public Orvo::UniversalOffers::AOfferScrollCellView, public Orvo::CustomUI::IDataCell<Engine::Ref<StageOffer>> {
public:
    static void Describe(Engine::TypeBuilder<StageOfferScrollCellView>& type);
    void SetData(const Engine::Ref<StageOffer>& offer) override;

private:
    Engine::Ref<WorldProgress::StageDisplay> _stageDisplay;
    Orvo::View::ToggleRef _notificationToggle;
    Orvo::View::ToggleRef _isUnlockedToggle;
    Engine::Ref<Orvo::UniversalOffers::OfferDisplay> _offerDisplay;
    Engine::Ref<Orvo::UniversalOffers::ResoldOfferController> _offerController;
    std::string _locationId = "StageOffersTab";
};
class StageOfferScrollerController : public Orvo::CustomUI::PagedDataCarousel<Engine::Ref<StageOffer>> {};

// Shows all packs that the player can buy, and those of the next stages.
class StageOffersTabViewController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<StageOffersTabViewController>& type);

protected:
    void OnShow() override;

private:
    void UpdateOffers();

    Engine::Ref<StageOfferScrollerController> _scrollerController;
    Orvo::View::ToggleRef _anyOfferToggle;
    int _numberOfUnavailableOffersToShow = 1;
};

}  // namespace Entities::Shop
