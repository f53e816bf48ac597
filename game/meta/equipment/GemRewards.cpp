/*
 * Makes gems available as rewards, from the preset to the inventory. GemRewardPreset generates one
 * gem and wraps it with an amount in a GemRewardInstance, and GemRewardClaimer later adds that
 * many copies to the SocketedEquipmentManager. The gem in the instance is thus only a model and
 * doesn't enter the inventory itself. One display shows such a finished reward, the other shows
 * what a preset can give before a gem exists.
 */
#include "game/meta/equipment/GemRewards.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/meta/equipment/GemDisplays.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Rewards::Reward;

// The order matters: the gem must exist before it can be asked whether it is valid.
bool GemRewardClaimer::CanClaim(const GemRewardInstance& reward) const {
    return reward.Gem() && reward.Gem()->IsValid() && AGame::Service<SocketedEquipmentManager>();
}

bool GemRewardClaimer::Claim(GemRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) {
    // The comma operator logs the error and then returns false. Checking again here means that
    // callers needn't have called CanClaim.
    if (!CanClaim(reward)) return Debug::LogError("[GemRewardClaimer] The gem is invalid, or there is no SocketedEquipmentManager"), false;
    // An amount of 3 adds three separate copies, so the inventory shares no gem with the reward.
    // An amount of 0 adds nothing and still counts as claimed.
    for (int i = 0; i < reward.Amount(); ++i) AGame::Service<SocketedEquipmentManager>()->AddGem(reward.Gem()->GetCopy());
    return true;
}

// Generates a single gem whatever the amount is, so an amount of 3 gives three equal gems, not
// three different results. Returns null if no gem fits the limits.
Reward GemRewardPreset::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext* context) const {
    // Fields that aren't set are passed on as null.
    auto gem = GemGenerator{_minRarity.Get(), _maxRarity.Get(), _specificEquipmentItemType.Get(), _specificBonusDefinition.Get()}.TryGenerate();
    return gem ? Finish(std::make_shared<GemRewardInstance>(std::move(gem), _amount), context) : nullptr;
}

class GemRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<GemRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Field<&GemRewardInstanceDisplay::_gemDisplay>().Needed();
        type.Fields<&GemRewardInstanceDisplay::_amountText, &GemRewardInstanceDisplay::_amountTextPrefix>();
    }
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const GemRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Reward& reward) override {
        auto* gems = Engine::As<GemRewardInstance>(reward.get());
        if (!gems) return;
        if (_gemDisplay) _gemDisplay->SetGem(gems->Gem());
        // With the default prefix, an amount of 3 is shown as +3.
        Orvo::View::SetText(_amountText, fmt::format("{}{}", _amountTextPrefix, gems->Amount()));
    }

private:
    Engine::Ref<GemDisplay> _gemDisplay;
    Orvo::View::TextRef _amountText;
    std::string _amountTextPrefix = "+";
};

// MinRarity takes the first entry and MaxRarity the last, so both depend on GetDefinitions
// returning the lowest rarity first.
static std::vector<Orvo::Rewards::RarityDefinition*> AllRarities() {
    auto* rarities = Orvo::Rewards::RarityDefinitionsTranslator::Instance();
    return rarities ? rarities->GetDefinitions([](const auto&) { return true; }) : std::vector<Orvo::Rewards::RarityDefinition*>();
}
// The preset's own limit counts if it is set, otherwise the lowest rarity of the game. Null means
// that there are no rarities at all.
Orvo::Rewards::RarityDefinition* GemRewardPreset::MinRarity() const {
    auto rarities = _minRarity ? std::vector{_minRarity.Get()} : AllRarities();
    return rarities.empty() ? nullptr : rarities.front();
}
Orvo::Rewards::RarityDefinition* GemRewardPreset::MaxRarity() const {
    auto rarities = _maxRarity ? std::vector{_maxRarity.Get()} : AllRarities();
    return rarities.empty() ? nullptr : rarities.back();
}

void GemRewardPresetDisplay::DisplayRewardInternal(const GemRewardPreset& preset, const Orvo::Rewards::GeneratorContext* context) {
    Orvo::View::SetNumber(_amountText, preset.ShownAmount(preset.Amount(), context));
    auto *lowest = preset.MinRarity(), *highest = preset.MaxRarity();
    if (lowest) _minRarityDisplay.ApplyPresets(&lowest->GetVisuals());
    if (highest) _maxRarityDisplay.ApplyPresets(&highest->GetVisuals());
    // If neither limit is set, this compares the lowest and the highest rarity of the game, so it
    // is on as soon as there are two.
    Orvo::View::SetToggle(_severalRaritiesToggle, lowest != highest);
    Orvo::View::SetToggle(_isSpecificGemToggle, preset.IsSpecificGem());
    // The rest needs a specific bonus, which only such a preset has.
    if (!preset.IsSpecificGem()) return;
    _bonusDisplay.ApplyPresets(&preset.SpecificBonusDefinition()->Visual());
    // Shows the modifiers for the lowest rarity that the preset allows.
    _modifierDisplays.DisplayModifiers(preset.SpecificBonusDefinition()->RarityModifierTemplates(), lowest->RarityNumber());
}

void GemRewardInstance::Describe(Engine::TypeBuilder<GemRewardInstance>& type) {
    // Saves refer to the type by this name, so it has to stay the same even if the class is
    // renamed.
    type.SaveName("RewInst_Gem").Base<ARewardInstance>();
    type.Saved<&GemRewardInstance::_gem>();
    type.Saved<&GemRewardInstance::_amount>().AtLeast(0);
}
void GemRewardPreset::Describe(Engine::TypeBuilder<GemRewardPreset>& type) {
    using Self = GemRewardPreset;
    type.SaveName("RewPres_Gem").Base<AModifiedRewardPreset>();
    type.Field<&Self::_amount>().AtLeast(0);
    type.Fields<&Self::_minRarity, &Self::_maxRarity, &Self::_specificEquipmentItemType, &Self::_specificBonusDefinition>();
    // The short names are the ones in use now. FormerName keeps the longer ones known, so data
    // that was written with them can still be read.
    type.Saved("amt", &Self::_amount).FormerName("amount");
    type.Saved("minRar", &Self::_minRarity).FormerName("minRarity");
    type.Saved("maxRar", &Self::_maxRarity).FormerName("maxRarity");
    type.Saved("equipType", &Self::_specificEquipmentItemType).FormerName("specificEquipmentItemType");
    type.Saved("bonusDef", &Self::_specificBonusDefinition).FormerName("specificBonusDefinition");
    type.Check([](const Self& preset) {
        // Only two limits that are both set can be reversed. Equal ones are fine and allow exactly
        // one rarity.
        bool isReversed = preset._minRarity && preset._maxRarity && preset._minRarity->SortIndex() > preset._maxRarity->SortIndex();
        return isReversed ? "minRarity is above maxRarity, so players get no rune. Swap them." : "";
    });
}
void GemRewardPresetDisplay::Describe(Engine::TypeBuilder<GemRewardPresetDisplay>& type) {
    using Self = GemRewardPresetDisplay;
    type.Base<ABaseRewardPresetDisplay>();
    type.Field<&Self::_amountText>();
    type.Field("minRarity", &Self::_minRarityDisplay);
    type.Field("maxRarity", &Self::_maxRarityDisplay);
    type.Field("bonus", &Self::_bonusDisplay);
    type.Field("modifiers", &Self::_modifierDisplays);
    type.Fields<&Self::_isSpecificGemToggle, &Self::_severalRaritiesToggle>();
}
static const Engine::Described<GemRewardClaimer> described;

}  // namespace Entities::Equipment
