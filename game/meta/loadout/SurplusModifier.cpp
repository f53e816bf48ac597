#include <cmath>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/PayScale.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/TowerMaterialRewards.h"

namespace Entities::Loadout {

using namespace Orvo::Rewards;
using Equipment::EquipmentItemTypeDefinition;
using Equipment::SocketedEquipmentManager;
using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;

// Replaces tower cards and blueprints that the player won't need soon. Grants cards or blueprints for the tower or item that needs the most of them,
// or money if none needs any. Also replaces a currency with money if the player already has enough of it.
class SurplusModifier : public ARewardModifier {
public:
    static void Describe(Engine::TypeBuilder<SurplusModifier>& type) {
        type.Field<&SurplusModifier::_upgradesAhead>().AtLeast(1);
        type.Field<&SurplusModifier::_nightsForACard>().AtLeast(0);
        type.Field<&SurplusModifier::_nightsForABlueprint>().AtLeast(0);
        type.Field<&SurplusModifier::_enough>();
        type.Field<&SurplusModifier::_nightsForMore>().AtLeast(0);
        type.Field<&SurplusModifier::_reportKey>();
    }

    void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const override {
        Kept kept;
        Surplus surplus;
        auto* multiReward = Engine::As<MultiRewardInstance>(reward.get());
        if (!multiReward) {
            auto* currency = Engine::As<CurrencyIntRewardInstance>(reward.get());
            if (reward && !IsUseful(*reward, kept, surplus, false) && currency) currency->SetCurrencyAmount(Pay(surplus));
            return;
        }
        RemoveSurplus(*multiReward, kept, surplus);
        if (CurrencyAmount pay = Pay(surplus); pay.Value() > 0) CurrencyRewardsExtensionMethods::AddOrSumUpCurrencyReward(*multiReward, pay);
        if (Engine::Is<const Level::RunRewardContext>(context)) Report(Pay({.Cards = surplus.Cards}).Value());
    }

    // If the reward only consists of cards that no tower needs, grants money instead.
    Reward Replace(Reward reward, const IRewardGeneratorContext* context) const override {
        ModifyReward(reward, context);
        auto* cards = Engine::As<TowerMaterialRewardInstance>(reward.get());
        bool isUseless = cards && cards->UsefulAmount(_upgradesAhead) < 1;
        return isUseless && _nightsForACard > 0 ? std::make_shared<CurrencyIntRewardInstance>(Pay({.Cards = cards->Amount()})) : reward;
    }

private:
    struct Surplus {
        int Cards = 0, Blueprints = 0, Currency = 0;
    };
    // The cards and blueprints that stay in the reward, because several of its parts can be for the same tower or item.
    struct Kept {
        std::map<ATowerDefinition*, int> Cards;
        std::map<ATowerDefinition*, TowerMaterialRewardInstance*> Parts;
        std::map<EquipmentItemTypeDefinition*, int> Blueprints;
    };

    CurrencyAmount Pay(const Surplus& surplus) const {
        CurrencyAmount night = PayScale::PayOfNight();
        // Each piece has a whole price, because the sum must not depend on how the pieces are divided among towers or items.
        auto priceOf = [&](float nights) { return nights > 0 ? std::max(std::round(night.ExactValue() * nights), 1.0) : 0; };
        return night.CopyWithValue(surplus.Cards * priceOf(_nightsForACard) + surplus.Blueprints * priceOf(_nightsForABlueprint) +
                                   surplus.Currency * priceOf(_nightsForMore));
    }
    // Stores the money for replaced cards, which the window after the run shows. The reward is also generated during the run to show it, so each call
    // overwrites the last amount.
    void Report(int money) const {
        auto* run = Level::CurrentLevel::Run();
        if (!run) return;
        if (money > 0) run->AfterLevelData().Set(_reportKey.Get(), money);
        else run->AfterLevelData().Remove(_reportKey.Get());
    }

    // The Needs functions return what the player lacks for the next upgrades.
    int Needs(ATowerDefinition& tower) const {
        constexpr int manyCards = std::numeric_limits<int>::max();
        return TowerMaterialRewardInstance(&tower, manyCards).UsefulAmount(_upgradesAhead);
    }
    int Needs(EquipmentItemTypeDefinition& item) const {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        int needed = -AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(item.BlueprintUpgradeCurrency())->Value();
        for (int i = 0, level = equipment->GetEquipmentByType(item).Level(); i < _upgradesAhead; ++i) {
            for (const CurrencyAmount& price : equipment->GetLevelUpPricing(item, level + i)) {
                if (price.Definition() == item.BlueprintUpgradeCurrency()) needed += price.Value();
            }
        }
        return std::max(needed, 0);
    }
    bool HasEnough(const Orvo::Currencies::ABaseCurrencyDefinition* currency) const {
        auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
        return currencies && _enough.IsDefined() && currency == _enough.Definition() &&
               currencies->GetCurrencyPocket(_enough.Definition())->Value() >= _enough.Value();
    }
    // If `target` doesn't need the whole amount, changes it to the one of `candidates` that lacks most. Returns the part of the amount that is needed.
    template <class T>
    int Redirect(T*& target, int amount, const std::vector<T*>& candidates, std::map<T*, int>& kept) const {
        auto missingAmount = [&](T* candidate) { return Needs(*candidate) - kept[candidate]; };
        if (missingAmount(target) < amount) {
            auto neediest = std::ranges::max_element(candidates, {}, missingAmount);
            if (neediest != candidates.end() && missingAmount(*neediest) > missingAmount(target)) target = *neediest;
        }
        int useful = std::clamp(missingAmount(target), 0, amount);
        kept[target] += useful;
        return useful;
    }

    // Adds the surplus of the reward to `surplus`. With `removesPart`, also removes it from the reward, and adds the rest to an earlier part with cards
    // of the same tower. Returns false if the reward isn't needed any more.
    bool IsUseful(IRewardInstance& reward, Kept& kept, Surplus& surplus, bool removesPart) const {
        auto* loadout = AGame::Service<LoadoutManager>();
        if (auto* cards = Engine::As<TowerMaterialRewardInstance>(&reward); cards && cards->Tower() && loadout) {
            ATowerDefinition* tower = cards->Tower();
            int useful = Redirect(tower, cards->Amount(), loadout->AllUnlockedTowers(), kept.Cards);
            if (tower != cards->Tower()) cards->SetTower(*tower);
            surplus.Cards += cards->Amount() - useful;
            if (useful < 1 || !removesPart) return useful > 0;
            auto [part, isFirst] = kept.Parts.emplace(tower, cards);
            part->second->SetAmount(isFirst ? useful : part->second->Amount() + useful);
            return isFirst;
        }
        auto* blueprints = Engine::As<CurrencyIntRewardInstance>(&reward);
        if (blueprints && HasEnough(blueprints->CurrencyDefinition())) {
            surplus.Currency += blueprints->Amount();
            return false;
        }
        if (!blueprints || !AGame::Service<SocketedEquipmentManager>()) return true;
        auto items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
        std::erase_if(items, [](const auto* item) { return !item->BlueprintUpgradeCurrency(); });
        auto found = std::ranges::find(items, blueprints->CurrencyDefinition(), &EquipmentItemTypeDefinition::BlueprintUpgradeCurrency);
        if (found == items.end()) return true;
        EquipmentItemTypeDefinition* item = *found;
        int useful = Redirect(item, blueprints->Amount(), items, kept.Blueprints);
        surplus.Blueprints += blueprints->Amount() - useful;
        if (useful > 0) blueprints->SetCurrencyAmount(CurrencyAmount(item->BlueprintUpgradeCurrency(), removesPart ? useful : blueprints->Amount()));
        return useful > 0;
    }
    void RemoveSurplus(MultiRewardInstance& multiReward, Kept& kept, Surplus& surplus) const {
        std::erase_if(multiReward.Rewards(), [&](const Reward& part) {
            if (auto* inner = Engine::As<MultiRewardInstance>(part.get())) RemoveSurplus(*inner, kept, surplus);
            return !IsUseful(*part, kept, surplus, true);
        });
    }

    int _upgradesAhead = UsualUpgradesAhead;           // the number of upgrades for which the player gets cards and blueprints in advance
    float _nightsForACard = 0;                         // the money for a surplus card, as a part of the pay for a night
    float _nightsForABlueprint = 0;                    // the money for a surplus blueprint, as a part of the pay for a night
    CurrencyAmount _enough;                            // if the player has this amount, rewards of the same currency are replaced
    float _nightsForMore = 0;                          // the money for one unit of that currency, as a part of the pay for a night
    Engine::Ref<Level::AfterLevelDataKey> _reportKey;  // the key under which the money for replaced cards is stored for the window after the run
};

}  // namespace Entities::Loadout
