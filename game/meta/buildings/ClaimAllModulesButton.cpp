/*
 * Lets the player collect from a configured list of buildings with one click. While shown, the
 * button listens to its requirement and to the notification modules of the buildings, and turns
 * two toggles on or off to match. A click claims silently from the generator, offline earnings and
 * bestiary modules, gathers everything in one shared reward and result, and then opens a single
 * window for them.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/BuildingNotificationModules.h"
#include "game/meta/buildings/CurrencyGeneratorModule.h"
#include "game/meta/buildings/OfflineEarningsModule.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;
using Orvo::Rewards::IGlobalRewardClaimer;

// Claims the rewards of several buildings together and shows them in one window.
class ClaimAllModulesButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ClaimAllModulesButton>& type) {
        using Self = ClaimAllModulesButton;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_claimAllButton, &Self::_isUnlockedToggle, &Self::_hasRewardsToggle, &Self::_requirement>();
        type.Field("buildings", &Self::_claimAllBuildingDefinitions).FormerName("claimAllBuildingDefinitions");
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_claimAllButton) _claimAllButton->Clicked.AddListener({this, &ClaimAllModulesButton::OnClicked});
    }
    void OnShow() override {
        if (_requirement) ListenWhileShown(*_requirement, {this, &ClaimAllModulesButton::UpdateUnlocked});
        for (const auto& building : _claimAllBuildingDefinitions) {
            // An empty reference gives an empty vector, so the loop is skipped for it.
            for (auto* module : building ? building->GetModulesOfType<INotificationProviderModule>() : std::vector<INotificationProviderModule*>())
                ListenWhileShown(module->NotificationStateChanged, {this, &ClaimAllModulesButton::UpdateRewards});
        }
        // The listeners report later changes alone, so both toggles need a first value here.
        UpdateUnlocked();
        UpdateRewards();
    }

private:
    bool IsUnlocked() const { return !_requirement || _requirement->Evaluate(); }
    void UpdateUnlocked() { Orvo::View::SetToggle(_isUnlockedToggle, IsUnlocked()); }
    void UpdateRewards() {
        // One claimable module in one building is enough. Empty references and missing modules
        // count as having nothing.
        Orvo::View::SetToggle(_hasRewardsToggle, std::ranges::any_of(_claimAllBuildingDefinitions, [](const auto& building) {
                                  auto* generator = building ? building->template TryGetBuildingModule<CurrencyGeneratorModule>() : nullptr;
                                  auto* earnings = building ? building->template TryGetBuildingModule<OfflineEarningsModule>() : nullptr;
                                  auto* bestiary = building ? building->template TryGetBuildingModule<BestiaryModule>() : nullptr;
                                  return (generator && generator->CanClaimReward()) || (earnings && earnings->IsClaimable()) ||
                                         (bestiary && bestiary->IsNotificationEnabled());
                              }));
    }
    void OnClicked() {
        auto* claimer = AGame::Service<IGlobalRewardClaimer>();
        // Checked again on the click, because the toggle only displays the state and doesn't block
        // the button by itself.
        if (!IsUnlocked() || !claimer) return;
        auto rewards = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
        auto results = std::make_shared<Orvo::Rewards::ClaimResultContext>();
        // Generic, so that it accepts all three module types. A missing module or a failed claim
        // adds nothing. A successful claim may come without a result, and its reward is still
        // added.
        auto claim = [&](auto* module) {
            IGlobalRewardClaimer::Result result;
            Orvo::Rewards::Reward reward;
            if (!module || !module->ClaimAllRewardsSilent(result, reward)) return;
            if (result) results->Merge(*result);
            rewards->AddReward(reward);
        };
        // One pass for each module type keeps rewards of the same kind together. With buildings A
        // and B the order is generator A, generator B, earnings A, earnings B, bestiary A,
        // bestiary B.
        for (const auto& building : _claimAllBuildingDefinitions) {
            if (building) claim(building->TryGetBuildingModule<CurrencyGeneratorModule>());
        }
        for (const auto& building : _claimAllBuildingDefinitions) {
            if (building) claim(building->TryGetBuildingModule<OfflineEarningsModule>());
        }
        for (const auto& building : _claimAllBuildingDefinitions) {
            if (building) claim(building->TryGetBuildingModule<BestiaryModule>());
        }
        // The modules have already been claimed at this point, and the window presents the sum. If
        // no claim succeeded, no window opens.
        if (!rewards->IsEmpty()) claimer->OpenClaimWindow({rewards, results, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>()});
    }

    Engine::Ref<Engine::Button> _claimAllButton;
    ToggleRef _isUnlockedToggle;
    ToggleRef _hasRewardsToggle;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _requirement;
    std::vector<Engine::Ref<BuildingDefinition>> _claimAllBuildingDefinitions;
};

}  // namespace Entities::Buildings
