/*
 * Creates rewards with skin shards or whole skins and grants them when they are claimed. A shard
 * preset chooses its skins and amounts, and GenerateReward() turns each amount into shards up to
 * the skin's remaining capacity and the rest into universal currency, if there is one. Generating
 * only reads the skins; the claimers change them. As the capacity can shrink between these two
 * moments, the shard claimer works out the surplus again. SkinOwnedRequirement grants nothing: it
 * listens to the signals of the modules and checks whether a skin is unlocked.
 */
#include "game/meta/skins/SkinRewards.h"

#include "engine/content/FieldRules.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/LuckyShares.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"

namespace Entities::Skins {

using namespace Orvo::Rewards;
using Orvo::Core::AGame;

void GachaCurrencyRewardInstance::PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const {
    // Amount() turns negative amounts into 0, so no negative number is reported. Without a skin,
    // there is no entry.
    if (_gachaSkin) list.push_back({_gachaSkin->UniqueID(), Amount()});
}

bool GachaCurrencyRewardClaimer::Claim(GachaCurrencyRewardInstance& reward, ClaimResultContext&) {
    if (!CanClaim(reward)) return false;
    AGachaSkinDefinition& skin = *reward.GachaSkin();
    // Another reward may have filled the skin after this one was created, for example if both are in the same chest.
    int surplus = skin.UniversalCurrencyAmount().IsDefined() ? std::max(reward.Amount() - skin.GetRemainingCurrencyCapacity(), 0) : 0;
    // The surplus must be known before this call, which uses up capacity. With 50 shards and room
    // for 30, the surplus is 20: the skin gets 30 and its module gets 20 as universal currency. If
    // no universal currency is defined, the surplus is 0 and all 50 are passed to the skin.
    skin.AddGachaCurrency(reward.Amount() - surplus);
    if (surplus > 0) Engine::As<IUniversalCurrencyProvider>(skin.OwnerModule())->AddUniversalCurrency(skin.Rarity(), surplus);
    return true;
}

// Splits an amount by the room that the skin has now, without reserving it. Two rewards generated
// for the same skin can therefore both count on the same room. Only the definition of the
// substitute is used, not its own amount: one shard is replaced by one unit.
Reward GachaCurrencyRewardPreset::GenerateReward(AGachaSkinDefinition& skin, int amount) {
    CurrencyAmount substitute = skin.UniversalCurrencyAmount();
    int capacity = skin.GetRemainingCurrencyCapacity();
    auto shards = [&](int count) { return std::make_shared<GachaCurrencyRewardInstance>(&skin, count); };
    auto universalShards = [&](int count) { return std::make_shared<CurrencyIntRewardInstance>(substitute.Definition(), count); };
    // A full skin gives only universal currency, or an empty reward if there is none.
    if (capacity < 1) return substitute.Definition() ? Reward(universalShards(amount)) : std::make_shared<EmptyRewardInstance>();
    // Without a substitute, the shards stay in one reward even if they exceed the capacity.
    if (capacity >= amount || !substitute.Definition()) return shards(amount);
    // For 50 shards and a capacity of 20, this gives 20 shards and 30 units of universal currency.
    return std::make_shared<MultiRewardInstance>(RewardList{shards(capacity), universalShards(amount - capacity)});
}

std::vector<AGachaSkinDefinition*> GachaCurrencyRewardPreset::Skins() const {
    return _gachaSkin ? std::vector{_gachaSkin.Get()} : std::vector<AGachaSkinDefinition*>();
}

// Returns null if no skin is set. This differs from the empty reward that GenerateReward() returns
// for a full skin without a substitute.
Reward GachaCurrencyRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    return _gachaSkin ? Finish(GenerateReward(*_gachaSkin, _amount), context) : nullptr;
}

// Both filters must accept the skin. With no damage types and one rarity listed, the rarity alone
// decides.
bool GachaCurrencyRandomRewardPreset::IsValidSkin(const AGachaSkinDefinition& skin) const {
    return (_allowedDamageTypes.empty() || Engine::Holds(_allowedDamageTypes, skin.DamageType())) &&
           (_allowedRarities.empty() || Engine::Holds(_allowedRarities, skin.Rarity()));
}

// Full skins stay in the list, so they can be drawn; GenerateReward() then replaces their share.
// Without a module or the SkinManager service, the list is empty and no reward is generated.
std::vector<AGachaSkinDefinition*> GachaCurrencyRandomRewardPreset::Skins() const {
    std::vector<AGachaSkinDefinition*> skins;
    if (!_module || !AGame::Service<SkinManager>()) return skins;
    for (const auto& skin : _module->AvailableSkins()) {
        auto* gacha = Engine::As<AGachaSkinDefinition>(skin.Get());
        if (gacha && IsValidSkin(*gacha)) skins.push_back(gacha);
    }
    return skins;
}

Reward GachaCurrencyRandomRewardPreset::TryGenerateReward(bool, const IRewardGeneratorContext* context) const {
    std::vector<AGachaSkinDefinition*> skins = Skins();
    if (skins.empty()) return nullptr;
    skins = LuckyShares::Draw(std::move(skins), _maxNumberOfItemsInReward);
    // Keeps the divisor below at 1 or more, because _maxNumberOfItemsInReward may be 0 or
    // negative. For 100 shards and a maximum of 3, the last argument is 33; for a maximum of 0, it
    // is 100.
    int evenParts = std::max(1, _maxNumberOfItemsInReward);
    std::vector<int> shares = LuckyShares::Share(_amount, static_cast<int>(skins.size()), evenParts, _amount / evenParts);
    auto reward = std::make_shared<MultiRewardInstance>();
    for (std::size_t i = 0; i < skins.size(); ++i) {
        // shares[i] belongs to skins[i], so neither list may be reordered in between. A share of 0
        // is skipped, as it would otherwise become a reward with 0 shards.
        if (shares[i] > 0) reward->AddReward(GachaCurrencyRewardPreset::GenerateReward(*skins[i], shares[i]));
    }
    ModifyReward(reward, context);
    // GenerateReward() can return an empty reward for a full skin, so such parts may still be in
    // the list here.
    return LuckyShares::WithoutEmptyParts(std::move(reward));
}

bool SkinRewardClaimer::Claim(SkinRewardInstance& reward, ClaimResultContext&) {
    if (!CanClaim(reward)) return false;
    auto* gacha = Engine::As<AGachaSkinDefinition>(reward.Skin());
    auto* module = gacha ? Engine::As<AGachaSkinModule>(gacha->OwnerModule()) : nullptr;
    // A gacha skin is unlocked by its module if that is an AGachaSkinModule. Other skins are
    // unlocked directly. CanClaim() has already ruled out a null skin and one without a record.
    if (module) module->UnlockGachaSkin(*gacha);
    else reward.Skin()->SetUnlocked(true);
    return true;
}

// The cast gives null for skins of other classes, so for them only the unlocked state counts. A
// reward without a skin isn't owned.
bool SkinRewardInstance::IsOwned() const {
    auto* gacha = Engine::As<AGachaSkinDefinition>(Skin());
    return Skin() && (Skin()->IsUnlocked() || (gacha && gacha->CanUnlock()));
}

// Grants one fixed skin as a whole. It doesn't check whether the player has it already; the
// created reward tells that through IsOwned().
class SkinRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardPreset>& type) {
        type.SaveName("SkinRewPres");
        type.Both<&SkinRewardPreset::_skin>().field.Needed();
    }
    Reward TryGenerateReward(bool, const IRewardGeneratorContext*) const override {
        return _skin ? std::make_shared<SkinRewardInstance>(_skin.Get()) : nullptr;
    }

private:
    Engine::Ref<ABaseSkinDefinition> _skin;  // the skin to grant
};

// Met if the player owns the skin.
class SkinOwnedRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<SkinOwnedRequirement>& type) {
        type.FormerName("HeroOwnedRequirement").FormerName("BuildingSkinOwnedRequirement").Base<ABoolRequirement>();
        type.Field("skin", &SkinOwnedRequirement::_skinDefinition).FormerName("skinDefinition").FormerName("heroDefinition").Needed();
    }
    void RegisterListeners() override {
        WhenService<SkinManager>([this](SkinManager& skins) {
            for (const auto& module : skins.SkinModules()) {
                // Listens to all modules instead of looking for the one with the skin. The signal
                // is also sent when a skin is equipped, so it doesn't always mean that the result
                // has changed.
                if (module) ListenTo(module->SkinChangedSignal);
            }
        });
    }

protected:
    bool GetValue() const override {
        auto* skins = AGame::Service<SkinManager>();
        // An unlocked skin counts only if a module still accepts it. A skin that was taken out of
        // all lists doesn't meet the requirement, even if its record says that it is unlocked.
        return skins && _skinDefinition && _skinDefinition->IsUnlocked() &&
               std::ranges::any_of(skins->SkinModules(), [this](const auto& module) { return module && module->IsValidSkin(_skinDefinition.Get()); });
    }

private:
    Engine::Ref<ABaseSkinDefinition> _skinDefinition;
};

// Each member is registered both as a field and as a saved value with its own key, such as "skin"
// and "Skin". A new member needs both entries to be covered in the same way.
void GachaCurrencyRewardInstance::Describe(Engine::TypeBuilder<GachaCurrencyRewardInstance>& type) {
    type.SaveName("GachaCurRew").Base<ARewardInstance>();
    type.Field("skin", &GachaCurrencyRewardInstance::_gachaSkin);
    type.Field<&GachaCurrencyRewardInstance::_amount>().AtLeast(0);
    type.Saved("Skin", &GachaCurrencyRewardInstance::_gachaSkin);
    type.Saved("Amt", &GachaCurrencyRewardInstance::_amount);
}
void GachaCurrencyRewardPreset::Describe(Engine::TypeBuilder<GachaCurrencyRewardPreset>& type) {
    type.SaveName("GachaCurRewPres").Base<AModifiedRewardPreset>();
    type.Field("skin", &GachaCurrencyRewardPreset::_gachaSkin).Needed();
    type.Field<&GachaCurrencyRewardPreset::_amount>().AtLeast(0);
    type.Saved("Skin", &GachaCurrencyRewardPreset::_gachaSkin);
    type.Saved("Amt", &GachaCurrencyRewardPreset::_amount);
}
void GachaCurrencyRandomRewardPreset::Describe(Engine::TypeBuilder<GachaCurrencyRandomRewardPreset>& type) {
    using Self = GachaCurrencyRandomRewardPreset;
    type.SaveName("GachaCurRandRewPres").Base<AModifiedRewardPreset>();
    type.Field<&Self::_amount>().AtLeast(0);
    // Has no lower limit, unlike the amount, because values below 1 are allowed and mean that the
    // number of skins isn't limited.
    type.Field("maxSkins", &Self::_maxNumberOfItemsInReward);
    type.Field("damageTypes", &Self::_allowedDamageTypes);
    type.Field("rarities", &Self::_allowedRarities);
    type.Field<&Self::_module>();
    type.Saved("Amt", &Self::_amount);
    type.Saved("maxItems", &Self::_maxNumberOfItemsInReward);
    type.Saved("elems", &Self::_allowedDamageTypes).Replace();
    type.Saved("rars", &Self::_allowedRarities).Replace();
    type.Saved("ModuleID", &Self::_module);
}
void SkinRewardInstance::Describe(Engine::TypeBuilder<SkinRewardInstance>& type) {
    type.FormerName("BuildingSkinRewardInstance").Base<ARewardInstance>();
    type.Field<&SkinRewardInstance::_skin>();
    type.Saved<&SkinRewardInstance::_skin>();
}
// Stricter than AtLeast(0) in Describe(), which accepts 0: a preset must have a positive amount.
// The string has to match the name of the field.
static const Engine::RulesOf<GachaCurrencyRewardPreset> gachaCurrencyRewardPresetRules({.positive = {"amount"}});
static const Engine::RulesOf<GachaCurrencyRandomRewardPreset> randomPresetRules({.positive = {"amount"}});

// Nothing reads this object. It takes effect by being constructed during static initialization.
static const Engine::Described<GachaCurrencyRewardClaimer, SkinRewardClaimer> described;
}  // namespace Entities::Skins
