/*
 * Creates, merges and claims rewards that consist of tower cards. A random preset passes its total
 * to Generate, which draws eligible towers, gives each a share as its own
 * TowerMaterialRewardInstance, applies the modifier and corrects the sum. The claimer later hands
 * each instance to LoadoutManager, without which random presets return null and claims fail.
 * Instances share an unchangeable amount object with their copies, so a setter replaces the object
 * and leaves the copies as they were.
 */
#include "game/meta/loadout/TowerMaterialRewards.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/LuckyShares.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/stats/ScalingValueDefinition.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

using namespace Orvo::Rewards;
using Orvo::Core::AGame;

// Compares the shared pointers, not the numbers. Two rewards of 5 cards for the same tower that
// were created separately are different, and a copy stops being equal once SetTower or SetAmount
// gives it a new object.
bool TowerMaterialRewardInstance::RewardEquals(const IRewardInstance& other) const {
    auto* cards = Engine::As<const TowerMaterialRewardInstance>(&other);
    return cards && cards->_amount == _amount;
}

// Cards for the first levels are always useful, because new players may not upgrade their towers in the first nights.
int TowerMaterialRewardInstance::UsefulAmount(int upgrades) const {
    constexpr int FirstLevels = 6;
    const auto* pricing = Tower() ? Tower()->UpgradePricing() : nullptr;
    // Without a tower or pricing the need can't be calculated, so the whole amount counts as
    // useful.
    if (!pricing) return Amount();
    // Starts below zero by the cards the player owns, so these pay for the next levels first. The
    // sum has 64 bits because it can cover the prices of many levels.
    std::int64_t needed = -std::int64_t{Tower()->MaterialCount()};
    int first = Tower()->CurrentLoadoutLevel();
    // Looks ahead by `upgrades` levels, or up to FirstLevels if that is further, but not past the
    // maximum. With 2 upgrades, level 1 looks ahead to level 6, and level 8 to level 10. The
    // number of levels is limited before `first` is added, because the default for `upgrades` is
    // the largest int and the sum would overflow.
    int last = first + std::min(std::max(upgrades, FirstLevels - first), Tower()->MaxLoadoutLevel() - first);
    for (int level = first; level < last; ++level) needed += pricing->GetMaterialPrice(level);
    // With 30 cards owned and prices of 20 and 25, 15 are needed, so 15 of a reward of 40 are
    // useful. The inner max keeps the upper bound from falling below 0, which std::clamp requires.
    return static_cast<int>(std::clamp<std::int64_t>(needed, 0, std::max(Amount(), 0)));
}

void TowerMaterialRewardInstance::PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const {
    if (Tower()) list.push_back({Tower()->AnalyticsID(), Amount()});
}

bool TowerMaterialRewardClaimer::Claim(TowerMaterialRewardInstance& reward, ClaimResultContext&) {
    auto* loadout = AGame::Service<LoadoutManager>();
    // The tower is checked first because the last message uses it. That message is also logged if
    // there is no LoadoutManager.
    if (!reward.Tower()) Debug::LogError("Missing tower definition for material reward");
    else if (loadout && loadout->AddMaterials(*reward.Tower(), reward.Amount())) return true;
    else Debug::LogError(fmt::format("Trying to add material rewards to uninitialized tower {}", reward.Tower()->ToString()));
    return false;
}

// For example, 3 cards for A, money, 2 cards for B and 4 cards for A become 7 for A, 2 for B and
// the money. A null reward gives an empty list.
RewardList TowerMaterialRewardsExtensionMethods::FlattenAndSimplifyTowerMaterialsToList(const Reward& reward) {
    RewardList cards, otherRewards;
    for (const Reward& part : reward ? RewardUtils::FlattenRewardInstanceToList(reward) : RewardList()) {
        auto* materials = Engine::As<TowerMaterialRewardInstance>(part.get());
        if (!materials) {
            otherRewards.push_back(part);
            continue;
        }
        // Parts without cards are dropped, even if they have no tower.
        if (materials->Amount() < 1) continue;
        auto isSameTower = [&](const Reward& reward) { return Engine::As<TowerMaterialRewardInstance>(reward.get())->Tower() == materials->Tower(); };
        auto same = materials->Tower() ? std::ranges::find_if(cards, isSameTower) : cards.end();
        // Cards without a tower can't be merged and stay among the other rewards. The first part
        // of each tower is added as a copy, so that the summing below doesn't change the reward
        // that was passed in.
        if (!materials->Tower()) otherRewards.push_back(part);
        else if (same == cards.end()) cards.push_back(part->GetCopy());
        else {
            auto& sum = *Engine::As<TowerMaterialRewardInstance>(same->get());
            sum.SetAmount(sum.Amount() + materials->Amount());
        }
    }
    std::ranges::copy(otherRewards, std::back_inserter(cards));
    return cards;
}

Reward TowerMaterialRewardsExtensionMethods::FlattenAndSimplifyTowerMaterials(const Reward& reward) {
    return RewardUtils::FromList(FlattenAndSimplifyTowerMaterialsToList(reward));
}

Reward TowerMaterialRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    return _tower ? Finish(std::make_shared<TowerMaterialRewardInstance>(_tower.Get(), _amount), context) : nullptr;
}

bool ATowerMaterialRandomRewardPreset::IsEligible(const ATowerDefinition& tower) const {
    auto* categories = Level::TowerCategoryDefinitionTranslator::Instance();
    if (!tower.IsUnlocked() || (categories && tower.Category() == categories->HeroTower())) return false;
    // An empty list allows all categories, and so does a list with only unset entries.
    bool isAnyAllowed = std::ranges::none_of(_allowedTowerCategories, [](const auto& category) { return static_cast<bool>(category); });
    return isAnyAllowed || Engine::Holds(_allowedTowerCategories, tower.Category());
}

// Adds or removes single cards so that all towers together get `total` cards. A modifier rounds the cards of each tower separately, so their sum can
// differ from the number that was displayed before. A larger difference isn't caused by rounding and is kept.
static void CorrectRounding(const MultiRewardInstance& cards, int total) {
    std::vector<TowerMaterialRewardInstance*> parts;
    int missing = total;
    for (const Reward& part : cards.Rewards()) {
        auto* tower = parts.emplace_back(Engine::As<TowerMaterialRewardInstance>(part.get()));
        missing -= tower->Amount();
    }
    // For a total of 10, parts of 3, 3 and 3 lack one card and become 4, 3 and 3, but with a total
    // of 13 they stay unchanged. This also returns if there are no parts and the total isn't 0, so
    // the loops below always find an element.
    if (std::abs(missing) > std::ssize(parts)) return;
    for (; missing > 0; --missing) {
        // Searches again for each card, so several cards go to different towers when their amounts
        // are equal.
        auto* smallest = *std::ranges::min_element(parts, {}, &TowerMaterialRewardInstance::Amount);
        smallest->SetAmount(smallest->Amount() + 1);
    }
    for (; missing < 0; ++missing) {
        auto* largest = *std::ranges::max_element(parts, {}, &TowerMaterialRewardInstance::Amount);
        largest->SetAmount(largest->Amount() - 1);
    }
}

Reward ATowerMaterialRandomRewardPreset::Generate(int total, const IRewardGeneratorContext* context) const {
    std::vector<ATowerDefinition*> towers = LoadoutManager::AllTowers();
    std::erase_if(towers, [this](const ATowerDefinition* tower) { return !IsEligible(*tower); });
    towers = LuckyShares::Draw(std::move(towers), _maxTowers);
    // Uses the limit even if fewer towers are eligible: with a limit of 3 and two towers,
    // evenParts is 3. Without a limit it is the number of towers. It is at least 1 because
    // PlainShare may divide by it.
    int count = static_cast<int>(towers.size()), evenParts = std::max(1, _maxTowers < 1 ? count : _maxTowers);
    std::vector<int> shares = LuckyShares::Share(total, count, evenParts, PlainShare(total, evenParts));
    auto cards = std::make_shared<MultiRewardInstance>();
    for (int i = 0; i < count; ++i) {
        if (shares[i] > 0) cards->AddReward(std::make_shared<TowerMaterialRewardInstance>(towers[i], shares[i]));
    }
    ModifyReward(cards, context);
    double shown = total;
    // Applies the modifier to the plain total to get the number that displays show. If that gives
    // 15 and the modified parts are 5, 5 and 6, one card is taken from the 6. This must follow
    // ModifyReward, which changes the parts.
    if (Modifier() && Modifier()->TryModifyDisplayValue(shown, context)) CorrectRounding(*cards, static_cast<int>(shown));
    // Comes last, because the modifier or the correction can reduce a part to 0.
    return LuckyShares::WithoutEmptyParts(std::move(cards));
}

bool TowerMaterialRandomRewardPreset::IsEligible(const ATowerDefinition& tower) const {
    // Narrows the rule of the base class, so locked towers stay excluded whatever their element
    // is.
    return ATowerMaterialRandomRewardPreset::IsEligible(tower) &&
           (_allowedTowerElements.empty() || Engine::Holds(_allowedTowerElements, tower.DamageType()));
}

Reward TowerMaterialRandomRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    return AGame::Service<LoadoutManager>() ? Generate(_amount, context) : nullptr;
}

// Distributes cards among random towers. The number of cards depends on the tier of the reward's context, such as a stage number.
class ScalingTowerMaterialRandomRewardPreset : public ATowerMaterialRandomRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScalingTowerMaterialRandomRewardPreset>& type) {
        type.SaveName("ScalTowMatRandRewPres").Base<ATowerMaterialRandomRewardPreset>();
        type.BothCapitalized<&ScalingTowerMaterialRandomRewardPreset::_valueScaling>().field.Needed();
        type.Saved("MaxSameTowers", &ScalingTowerMaterialRandomRewardPreset::_maxTowers);
    }
    ScalingTowerMaterialRandomRewardPreset() : ATowerMaterialRandomRewardPreset(2) {}
    Reward TryGenerateReward(bool, const IRewardGeneratorContext* context) const override {
        auto amount = RewardUtils::AmountForTier(_valueScaling.Get(), context);
        // Without an amount for the tier there is no reward, whereas GenerateAmount then returns
        // 1.
        return amount && AGame::Service<LoadoutManager>() ? Generate(*amount, context) : nullptr;
    }
    int GenerateAmount(const IRewardGeneratorContext* context) const override {
        return RewardUtils::AmountForTier(_valueScaling.Get(), context).value_or(1);
    }

protected:
    // Lets a single tower get all cards by chance: for 12 cards this returns 12, while
    // TowerMaterialRandomRewardPreset returns 4 with three towers.
    int PlainShare(int total, int) const override { return total; }

private:
    Engine::Ref<Orvo::Utils::ScalingValueDefinition> _valueScaling;  // the number of cards for each tier of the reward's context
};

void TowerMaterialAmount::Describe(Engine::TypeBuilder<TowerMaterialAmount>& type) {
    type.SaveName("TowMatAmt");
    type.BothCapitalized<&TowerMaterialAmount::_tower>();
    type.Field<&TowerMaterialAmount::_value>();  // can be negative, because an action may remove cards
    type.Saved("Val", &TowerMaterialAmount::_value).AtLeast(0);
}
void TowerMaterialRewardInstance::Describe(Engine::TypeBuilder<TowerMaterialRewardInstance>& type) {
    type.SaveName("TowMatRew").Base<ARewardInstance>();
    type.Field<&TowerMaterialRewardInstance::_amount>().AtLeast(0);
    type.Saved("Amt", &TowerMaterialRewardInstance::_amount);
}
void TowerMaterialRewardPreset::Describe(Engine::TypeBuilder<TowerMaterialRewardPreset>& type) {
    type.SaveName("TowMatRewPres").Base<AModifiedRewardPreset>();
    type.BothCapitalized<&TowerMaterialRewardPreset::_tower>().field.Needed();
    type.Field<&TowerMaterialRewardPreset::_amount>().AtLeast(0);
    type.Saved("Amt", &TowerMaterialRewardPreset::_amount);
}
void ATowerMaterialRandomRewardPreset::Describe(Engine::TypeBuilder<ATowerMaterialRandomRewardPreset>& type) {
    type.Base<AModifiedRewardPreset>();
    // Gets no saved key here, because the subclasses save it differently, one of them as
    // "MaxSameTowers".
    type.Field<&ATowerMaterialRandomRewardPreset::_maxTowers>();
    type.Field("categories", &ATowerMaterialRandomRewardPreset::_allowedTowerCategories);
    type.Saved("categories", &ATowerMaterialRandomRewardPreset::_allowedTowerCategories).Replace();
}
void TowerMaterialRandomRewardPreset::Describe(Engine::TypeBuilder<TowerMaterialRandomRewardPreset>& type) {
    using Self = TowerMaterialRandomRewardPreset;
    type.SaveName("TowMatRandRewPres").Base<ATowerMaterialRandomRewardPreset>();
    type.Field<&Self::_amount>().AtLeast(0);
    type.Field("elements", &Self::_allowedTowerElements);
    type.Saved("Amt", &Self::_amount);
    type.Saved<&Self::_maxTowers>();
    type.Saved("elems", &Self::_allowedTowerElements).Replace();
}
// Stricter than the AtLeast(0) in Describe: a preset needs a positive amount. The name in the
// string has to match the described field.
static const Engine::RulesOf<TowerMaterialRewardPreset> rules({.positive = {"amount"}});
static const Engine::RulesOf<TowerMaterialRandomRewardPreset> randomRules({.positive = {"amount"}});

static const Engine::Described<TowerMaterialRewardClaimer> described;
}  // namespace Entities::Loadout
