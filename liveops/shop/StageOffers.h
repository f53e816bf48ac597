#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/meta/world/StageDisplay.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferScroller.h"
#include "liveops/offers/ResoldOffer.h"

// Packs that come with the stages of the campaign, and are sold once for each.
namespace Entities::Shop {

using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;

struct StageOfferEntry {
    static void Describe(Engine::TypeBuilder<StageOfferEntry>& type);
    int StageIndex() const { return StageNumber - 1; }

    int StageNumber = 1;
    Engine::Ref<ABaseOfferDefinitionProvider> OfferDefinitionProvider;
};
using StageOfferEntries = std::vector<StageOfferEntry>;

// The same offers in turn: for every so many stages.
struct RotatingStageOfferConfig {
    static void Describe(Engine::TypeBuilder<RotatingStageOfferConfig>& type);
    void AddOffers(int minStageIndex, int maxStageIndex, StageOfferEntries& offers) const;

    int FromStageNumber = 1;
    int ToStageNumber = 0;  // 0 is without end
    int EveryXStages = 1;
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> RotatingOffers;
};

class StageOffersConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<StageOffersConfig>& type);
    // First those that belong to one stage, then each series; both ends are included.
    StageOfferEntries GetOffersUpToStage(int minStageIndex, int maxStageIndex) const;

private:
    StageOfferEntries _stageSpecificOffers;
    std::vector<RotatingStageOfferConfig> _rotatingOfferConfigs;
};

class StageOffersSaveData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<StageOffersSaveData>& type);

    std::set<int> SeenStages;
    std::set<int> PurchasedStages;
};
class StageOffersSaveDataVariable : public Orvo::Saving::AReplaceableVariable<StageOffersSaveData> {};

class StageOffersManager;

// The pack of one stage. It can be bought once, when the player has come so far.
class StageOffer : public Orvo::UniversalOffers::AResoldOffer {
public:
    StageOffer(StageOffersManager& manager, const StageOfferEntry& entry)
        : AResoldOffer(entry.OfferDefinitionProvider.Get()), _manager(&manager), _stageIndex(entry.StageIndex()) {}
    int StageIndex() const { return _stageIndex; }
    bool IsUnlocked() const;

protected:
    bool IsOpen() const override;
    void Remember(int by) override;

private:
    Engine::Ref<StageOffersManager> _manager;
    int _stageIndex;
};

class StageOffersManager : public Orvo::Loader::ALoadableServiceManager<StageOffersManager> {
public:
    using Offers = std::vector<Engine::Ref<StageOffer>>;
    static void Describe(Engine::TypeBuilder<StageOffersManager>& type);

    // Those that weren't bought. Each is the same object as long as the game runs.
    Offers GetOffersForStage(int minStageIndex, int maxStageIndex);
    int HighestUnlockedStage() const;
    bool IsOfferPurchased(int stageIndex) const { return Data().PurchasedStages.contains(stageIndex); }
    void SetOfferPurchased(int stageIndex, bool isPurchased);
    bool HaveSeenOffer(int stageIndex) const { return Data().SeenStages.contains(stageIndex); }
    void SetHaveSeenOffer(int stageIndex);
    // What analytics call the place where it is sold: "shop_Stage05".
    static std::string GetStageOfferLocationId(std::string_view baseLocationId, int stageIndex);
    static std::optional<int> TryGetStageIndexFromLocationId(std::string_view locationId);

    Orvo::Utils::SafeSignal<> OnStageOffersChanged;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    StageOffersSaveData& Data() const { return *_data->GetValue(); }
    void UpdateNotification();
    void Refresh();
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<StageOffersConfig> _stageOffersConfig;
    Engine::Ref<StageOffersSaveDataVariable> _data;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _unseenNotification;
    std::map<std::pair<int, Engine::ObjectId>, std::unique_ptr<StageOffer>> _offers;  // by their stages and what they sell
    bool _wasBought = false;
};

// A pack with its stage. It is marked as new the first time.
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
    std::string _locationId = "stageOffers";
};
class StageOfferScrollerController : public Orvo::CustomUI::PagedDataCarousel<Engine::Ref<StageOffer>> {};

// All packs that the player can buy, and what the next stages will bring.
class StageOffersTabViewController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<StageOffersTabViewController>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void UpdateOffers();

    Engine::Ref<StageOfferScrollerController> _scrollerController;
    Orvo::View::ToggleRef _anyOfferToggle;
    int _numberOfUnavailableOffersToShow = 1;
};

}  // namespace Entities::Shop
