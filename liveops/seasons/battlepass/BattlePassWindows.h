#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/widgets/tabs/TabGroup.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/offers/OfferDisplay.h"
#include "liveops/seasons/battlepass/BattlePassViews.h"

// Windows that sell tracks and tiers.
namespace Orvo::Seasonality {

struct BattlePassWindowContext {
    Engine::Ref<SeasonModuleID> BattlePassID;
};
struct BattlePassTrackContext {
    Engine::Ref<SeasonModuleID> BattlePassID;
    Engine::Ref<BattlePassTrackDefinition> TrackDefinition;
};

// Has a tab for each active pass. The context of the window defines which tab is open at first.
class BattlePassWindow : public View::WindowController<BattlePassWindowContext> {
public:
    struct BattlePassTabRecord {
        static void Describe(Engine::TypeBuilder<BattlePassTabRecord>& type);
        Engine::Ref<SeasonModuleID> ID;
        Engine::Ref<CustomUI::TabController> TabController;
    };
    static void Describe(Engine::TypeBuilder<BattlePassWindow>& type);

protected:
    Core::Param DefaultContext() const override { return BattlePassWindowContext(); }
    void PrepareToOpenWindow(const BattlePassWindowContext& context) override;

private:
    Engine::Ref<CustomUI::TabGroupController> _tabGroupController;
    std::vector<BattlePassTabRecord> _passTabsRecords;
};

// Shows whether a track is unlocked, and a button to unlock it.
class BattlePassTrackController : public ABattlePassView {
public:
    static void Describe(Engine::TypeBuilder<BattlePassTrackController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;

private:
    void OnClicked();

    Engine::Ref<BattlePassTrackDefinition> _track;
    Engine::Ref<Engine::Button> _openUnlockWindowButton;
    Engine::Ref<View::WindowDefinition> _unlockWindow;
    ToggleRef _unlockedToggle;
    ToggleRef _offerAvailableToggle;
    Engine::Ref<UniversalOffers::OfferDisplay> _offerDisplay;  // shows the offer that unlocks the track, with its price
    VisualPresets::VisualSwitcherBundle _visual;               // images and colours of the track
};

// Shows the price of a track, and its rewards: those that can be claimed at once and those of all tiers. Closes when the track is unlocked.
class BattlePassUnlockWindow : public View::WindowController<BattlePassTrackContext> {
public:
    static void Describe(Engine::TypeBuilder<BattlePassUnlockWindow>& type);

protected:
    void PrepareToOpenWindow(const BattlePassTrackContext& context) override;

private:
    void OnPassChanged();
    void Refresh();

    Engine::Ref<UniversalOffers::OfferDisplay> _offerDisplay;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _unlockableRewardDisplay;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _claimableRewardDisplay;
    Engine::Ref<BattlePassBonusBankDisplay> _bonusBank;
    Engine::Ref<Timer::SimpleTimerView> _timeLeft;  // shows when the season ends
    ToggleRef _togglePurchaseAll;                   // on if the season has several passes and the player has bought no track of any pass
    VisualPresets::VisualSwitcherBundle _visual;
    ActiveBattlePass _pass;
    std::string _season;  // ID of the season whose rewards are shown
};

// Opens the window that sells the next tier. Hidden if no tier can be bought.
class BattlePassSkipTierButton : public ABattlePassView {
public:
    static void Describe(Engine::TypeBuilder<BattlePassSkipTierButton>& type);

protected:
    void OnCreate() override;
    void Refresh() override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Currencies::CurrencyDisplay> _cost;
    Engine::Ref<View::WindowDefinition> _skipTierWindow;
};

class BattlePassSkipTierWindow : public View::WindowController<BattlePassWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<BattlePassSkipTierWindow>& type);

protected:
    void PrepareToOpenWindow(const BattlePassWindowContext& context) override;

private:
    void OnPassChanged();
    void OnPaid();

    Engine::Ref<Currencies::PurchaseWithCurrencyButton> _purchaseButton;
    Engine::Ref<Rewards::RewardInstanceDisplayController> _tierRewards;
    TextRef _tierText;
    ActiveBattlePass _pass;
    std::string _season;
    int _tier = 0;
};

}  // namespace Orvo::Seasonality
