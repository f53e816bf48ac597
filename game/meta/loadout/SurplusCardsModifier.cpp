#include "engine/types/Type.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Loadout {

using namespace Orvo::Rewards;

// Replaces tower cards that no upgrade needs any more with money. Only changes rewards with several parts, such as the reward of a run or cards of
// random towers.
class SurplusCardsModifier : public ARewardModifier {
public:
    static void Describe(Engine::TypeBuilder<SurplusCardsModifier>& type) {
        type.Fields<&SurplusCardsModifier::_moneyForACard, &SurplusCardsModifier::_reportKey>();
    }

    void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const override {
        auto* several = Engine::As<MultiRewardInstance>(reward.get());
        std::map<ATowerDefinition*, int> kept;
        int surplus = several ? TakeSurplus(*several, kept) : 0;
        if (surplus > 0) CurrencyRewardsExtensionMethods::AddOrSumUpCurrencyReward(*several, _moneyForACard.Multiply(surplus));
        if (Engine::Is<const Level::RunRewardContext>(context)) Report(surplus);
    }

private:
    // Stores the number of replaced cards, which the window after the run shows. The reward is also generated during the run to show it, so each call
    // overwrites the last number.
    void Report(int surplus) const {
        auto* run = Level::CurrentLevel::Run();
        if (!run) return;
        if (surplus > 0) run->AfterLevelData().Set(_reportKey.Get(), surplus);
        else run->AfterLevelData().Remove(_reportKey.Get());
    }
    // Removes surplus cards and returns their number. `kept` counts the cards that stay, because several parts of the reward can contain cards of one
    // tower.
    static int TakeSurplus(MultiRewardInstance& several, std::map<ATowerDefinition*, int>& kept) {
        int surplus = 0;
        std::erase_if(several.Rewards(), [&](const Reward& part) {
            if (auto* inner = Engine::As<MultiRewardInstance>(part.get())) surplus += TakeSurplus(*inner, kept);
            auto* cards = Engine::As<TowerMaterialRewardInstance>(part.get());
            if (!cards) return false;
            int& before = kept[cards->Tower()];
            int useful = TowerMaterialRewardInstance(cards->Tower(), before + cards->Amount()).UsefulAmount() - before;
            before += useful;
            surplus += cards->Amount() - useful;
            if (useful < cards->Amount()) cards->SetAmount(useful);
            return useful == 0;
        });
        return surplus;
    }

    Orvo::Currencies::CurrencyAmount _moneyForACard;   // coins for each card that no tower needs
    Engine::Ref<Level::AfterLevelDataKey> _reportKey;  // the key under which the number of replaced cards is stored for the window after the run
};

}  // namespace Entities::Loadout
