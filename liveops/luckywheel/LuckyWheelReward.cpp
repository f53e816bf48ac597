/*
 * Turns a spin of the wheel into granted rewards and a window that shows them. The preset creates
 * a LuckyWheelReward; when it is claimed, Claim draws the rewards of the wheel, grants the won
 * ones and adds a WheelToSpin to the claim result. The window therefore only plays out an outcome
 * that is already fixed. After it closes, the global claimer shows the stored claim result.
 */
#include "liveops/luckywheel/LuckyWheelReward.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::LuckyWheel {

using Orvo::Rewards::IGlobalRewardClaimer;
using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardList;

namespace {

// Opens the wheel's window. After it is closed, shows the rewards arriving at the counters.
class WheelToSpin : public Orvo::Rewards::AClaimResultContextPart {
public:
    WheelToSpin(LuckyWheelContext wheel, IGlobalRewardClaimer::Result content) : _wheel(std::move(wheel)), _content(std::move(content)) {}
    // Never merges, so each spin keeps its own window.
    bool TryMerge(AClaimResultContextPart&) override { return false; }
    void PerformInstantClaim() override { _content->PerformInstantClaim(); }
    bool OpensWindow() const override { return true; }

    void PerformVisualClaim(const Orvo::Rewards::VisualSourcePosition&) override {
        // Captures a copy of the claim result instead of this, so the callback doesn't depend on
        // this part still existing when the window closes.
        auto showRewards = [content = _content](Orvo::View::WindowReturnData) {
            if (auto* claimer = Orvo::Core::AGame::Service<IGlobalRewardClaimer>()) claimer->PerformClaimVisuals(content);
        };
        auto* window = _wheel.Definition ? _wheel.Definition->Window() : nullptr;
        // If there is no window or it doesn't open, the claim result is finished at once.
        if (!window || !window->OpenWindow(_wheel, showRewards)) PerformInstantClaim();
    }

private:
    LuckyWheelContext _wheel;
    IGlobalRewardClaimer::Result _content;
};

}  // namespace

bool LuckyWheelRewardClaimer::Claim(LuckyWheelReward& reward, Orvo::Rewards::ClaimResultContext& result) {
    LuckyWheelContext wheel{reward.Wheel(), reward.CountType(), reward.Wheel()->GenerateRewards(reward.CountType())};
    // An empty or too short list ends the claim before anything is granted. The check also keeps
    // the iterator range below within the list.
    if (std::ssize(wheel.Rewards) < reward.Amount()) return false;
    // The list is in random order, so taking its first Amount() entries is the draw. They are
    // wrapped in one reward, so that a single call grants them all.
    auto wonRewards =
        std::make_shared<Orvo::Rewards::MultiRewardInstance>(RewardList(wheel.Rewards.begin(), wheel.Rewards.begin() + reward.Amount()));
    auto content = reward.Wheel()->HandleRewardClaim(wonRewards);
    if (!content) return false;
    auto currencies = Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(wonRewards);
    // With two or more currencies there is no single number to count up, so CurrencyReward keeps
    // its default.
    if (currencies.size() == 1) wheel.CurrencyReward = currencies.front();
    result.AddContextPart(std::make_shared<WheelToSpin>(std::move(wheel), std::move(content)));
    return true;
}

void LuckyWheelReward::PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const {
    // The entry names the wheel and the number of wins, not the rewards that were won.
    if (_wheel) list.push_back({_wheel->UniqueID(), Amount()});
}

Reward LuckyWheelRewardPreset::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const {
    return _wheel ? std::make_shared<LuckyWheelReward>(_wheel.Get(), _countType) : nullptr;
}

void LuckyWheelRewardDisplay::DisplayRewardInstance(const Reward& reward) {
    if (auto* wheel = Engine::As<LuckyWheelReward>(reward.get())) Orvo::View::SetNumber(_amountText, wheel->Amount());
}

void LuckyWheelReward::Describe(Engine::TypeBuilder<LuckyWheelReward>& type) {
    type.SaveName("LuckyWheelRew").Base<ARewardInstance>();
    type.Saved("Wheel", &LuckyWheelReward::_wheel);
    type.Saved("Cnt", &LuckyWheelReward::_countType);
}
void LuckyWheelRewardPreset::Describe(Engine::TypeBuilder<LuckyWheelRewardPreset>& type) {
    type.SaveName("LuckyWheelRewPres");
    type.BothCapitalized<&LuckyWheelRewardPreset::_wheel>().field.Needed();
    type.Field("wins", &LuckyWheelRewardPreset::_countType);
    type.Saved("Cnt", &LuckyWheelRewardPreset::_countType);
}
void LuckyWheelRewardDisplay::Describe(Engine::TypeBuilder<LuckyWheelRewardDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&LuckyWheelRewardDisplay::_amountText>();
}
static const Engine::Described<LuckyWheelRewardClaimer> claimer;

}  // namespace Entities::LuckyWheel
