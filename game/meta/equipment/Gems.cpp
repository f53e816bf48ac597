/*
 * Decides who can get a gem's bonus, carries gems into and out of their saved form, and turns them
 * into modifiers. PileUp folds gems that differ only in their ID into one gem with a list of IDs,
 * and SpreadOut unfolds that list again; both build the additional gems with GetTwin. Changes to
 * the bonus or the flags mark the gem dirty, so they need to go through the setters.
 */
#include "game/meta/equipment/Gems.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

bool GemBonusDefinition::Supports(const EquipmentItemTypeDefinition& item) const {
    return _supportedEquipmentItemTypes.empty() || Engine::Holds(_supportedEquipmentItemTypes, &item);
}

// A missing requirement counts as fulfilled. One template for a locked tower is enough to lock the
// whole bonus, while empty templates and those without a tower constraint don't matter.
bool GemBonusDefinition::IsUnlocked() const {
    if (_unlockRequirement && !_unlockRequirement->Evaluate()) return false;
    return std::ranges::none_of(_rarityModifierTemplates, [](const auto& bonus) {
        auto* constraint = Engine::As<const Level::ITowerModifierConstraint>(bonus ? bonus->Constraint().get() : nullptr);
        return constraint && constraint->TowerDefinition() && !constraint->TowerDefinition()->IsUnlocked();
    });
}

// Leaves out the lock and the pile as well as the ID, so the copy starts with ID 0 and can be
// merged.
std::shared_ptr<GemInstance> GemInstance::GetCopy() const {
    auto copy = std::make_shared<GemInstance>();
    copy->_bonusDefinition = _bonusDefinition;
    copy->_itemType = _itemType;
    copy->_rarity = _rarity;
    copy->_isNew = _isNew;
    return copy;
}

std::shared_ptr<GemInstance> GemInstance::GetTwin(int instanceID) const {
    std::shared_ptr<GemInstance> twin = GetCopy();
    twin->_isLockedForMerge = _isLockedForMerge;
    // The IDs in a pile have no range in Describe, unlike the gem's own ID, so they are limited
    // here: -5 becomes 0.
    twin->_instanceID = std::clamp(instanceID, 0, HighestID);
    Orvo::Saving::SaveSerializer::CopyUnknownMembers(*this, *twin);
    return twin;
}

// Gems with the IDs 3, 5 and 9 that are otherwise equal become one gem with ID 3 and the others 5
// and 9. The entries must not be null.
GemInstance::Gems GemInstance::PileUp(const Gems& gems) {
    std::map<std::tuple<const void*, const void*, const void*, bool, bool, std::string>, GemInstance*> pileByKind;
    Gems piles;
    for (const auto& gem : gems) {
        // The reference points into the map. It is null for the first gem of a kind, and assigning
        // it below registers the new pile.
        GemInstance*& pile = pileByKind[{gem->BonusDefinition(), gem->ItemType(), gem->Rarity(), gem->_isNew, gem->_isLockedForMerge,
                                         Orvo::Saving::SaveSerializer::UnknownMembersOf(*gem)}];
        if (!pile) {
            // A twin is used so that the list of IDs never ends up in the player's own gem. The
            // raw pointer stays valid when piles grows, because only the shared pointers move.
            pile = piles.emplace_back(gem->GetTwin(gem->_instanceID)).get();
            continue;
        }
        if (!pile->_othersInPile) pile->_othersInPile.emplace();
        pile->_othersInPile->push_back(gem->_instanceID);
    }
    return piles;
}

GemInstance::Gems GemInstance::SpreadOut(const Gems& piles) {
    Gems gems;
    for (const auto& pile : piles) {
        if (!pile) continue;
        gems.push_back(pile);
        // Takes the list out of the pile, which becomes a single gem itself. Spreading it out
        // again then adds no second set of twins.
        auto otherIDs = std::exchange(pile->_othersInPile, {});
        for (int other : otherIDs.value_or(std::vector<int>())) gems.push_back(pile->GetTwin(other));
    }
    // A pile 3 with 5 and 9, followed by gem 4, gives 3, 5, 9, 4 before sorting and 3, 4, 5, 9
    // after it.
    std::ranges::stable_sort(gems, {}, &GemInstance::_instanceID);
    return gems;
}

bool GemInstance::IsValid() const {
    return _bonusDefinition && _bonusDefinition->IsValid() && _itemType && _itemType->IsValid() && _rarity && _rarity->IsValid();
}

std::string GemInstance::AnalyticsID() const {
    return fmt::format("g{}{}", _itemType ? _itemType->AnalyticsID() : "?", _rarity ? _rarity->AnalyticsID() : "?");
}

void GemInstance::SetBonusDefinition(GemBonusDefinition& bonus) {
    _bonusDefinition = &bonus;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void GemInstance::Set(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Returns the visuals of the item, the bonus and the rarity. If several define the same visual, the last one is used.
std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GemInstance::GetVisuals() const {
    // Needs a gem for which IsValid is true, because none of the three definitions is checked
    // here.
    return {&_itemType->Visual(), &_bonusDefinition->Visual(), &_rarity->GetVisuals()};
}

// Adds the ID of the gem to the IDs of its modifiers, so that equal gems add up instead of replacing each other.
Orvo::Modifiers::ModifierList GemInstance::GetRarityModifiers(Orvo::Modifiers::IModifierProvider* provider) const {
    Orvo::Modifiers::ModifierList modifiers;
    for (const auto& bonus : _bonusDefinition->RarityModifierTemplates()) {
        if (!bonus) continue;
        // Counts the modifiers added so far, so empty templates leave no gap: for gem 7, the IDs
        // end in _7_0 and _7_1 even if an empty template lies between the two.
        std::string id = fmt::format("{}_{}_{}", _bonusDefinition->UniqueID(), _instanceID, modifiers.size());
        modifiers.push_back(bonus->GetModifier(std::move(id), _rarity->RarityNumber(), nullptr, provider));
    }
    return modifiers;
}

void GemBonusDefinition::Describe(Engine::TypeBuilder<GemBonusDefinition>& type) {
    using Self = GemBonusDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_visual, &Self::_supportedEquipmentItemTypes, &Self::_startingRarity, &Self::_unlockRequirement>();
    type.Field<&Self::_rarityModifierTemplates>().Needed(
        "The gem has no effect. Set rarityModifierTemplates, such as a FloatLevelableModifierTemplate<MaxHealthModifier>.");
    type.Saved("RarityMin", &Self::_startingRarity);
    type.Saved("UnlReq", &Self::_unlockRequirement);
}
static const Engine::Reviewed<GemBonusDefinition> reviewedBonus([](const GemBonusDefinition& bonus, Engine::AssetReview& review) {
    // Empty entries count too, so two templates and an empty one are reported.
    if (bonus.RarityModifierTemplates().size() > 2)
        review.Report("A rune has all of these bonuses, but its displays only have room for two.", "rarityModifierTemplates");
});

void GemInstance::Describe(Engine::TypeBuilder<GemInstance>& type) {
    using Self = GemInstance;
    type.Saved("Id", &Self::_instanceID).Between(0, HighestID);
    type.Saved("Ids", &Self::_othersInPile).SkipNone();
    type.Saved("Def", &Self::_bonusDefinition);
    type.Saved("Typ", &Self::_itemType);
    type.Saved("Rrt", &Self::_rarity);
    type.Saved("New", &Self::_isNew);
    type.Saved("Lck", &Self::_isLockedForMerge);
}
static const Engine::Described<GemDefinitionsTranslator> described;

}  // namespace Entities::Equipment
