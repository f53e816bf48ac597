/*
 * Adds up attributes over the base set, the items and the hero, and feeds the result for the
 * hero's power into the HeroPower() stat. From that stat, the items and the equipped gems it
 * builds the list of modifiers for the modifier manager. Refresh runs when the equipment or the
 * hero changes, and OnPowerChanged covers changes of the stat itself. Both end in
 * NotifyBonusesChanged, which remembers the power that was last sent.
 */
#include "game/meta/equipment/EquipmentPower.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/units/IEquippedSkins.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

void EquipmentPower::OnCreate() {
    AServiceManager::OnCreate();
    HeroPower().ValueChanged().AddEOFListener({this, &EquipmentPower::OnPowerChanged});
    // The two services can arrive in either order. If the skins come first, Refresh returns early,
    // and the call in ListenTo later includes the hero, because TryGetTotal looks up the skins
    // itself.
    AGame::WhenService<SocketedEquipmentManager>().Then({this, &EquipmentPower::ListenTo});
    AGame::WhenService<Level::IEquippedSkins>().Then({this, &EquipmentPower::ListenToSkins});
}

void EquipmentPower::ListenTo(SocketedEquipmentManager& equipment) {
    _equipment = &equipment;
    equipment.EquipmentChangedSignal.AddListener({this, &EquipmentPower::Refresh});
    // Sets the base power before this object is added to the modifier manager, so that the manager
    // doesn't get modifiers built from an outdated power.
    Refresh();
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        modifiers->AddReceiver(*this);
        // Read after AddReceiver, since modifiers from elsewhere may change the power from then
        // on.
        _powerInModifiers = HeroPower();
        modifiers->AddAccountProvider(*this);
    }
}

void EquipmentPower::ListenToSkins(Level::IEquippedSkins& skins) {
    skins.HeroChangedSignal.AddListener({this, &EquipmentPower::Refresh});
    Refresh();
}

void EquipmentPower::OnDestroy() {
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        // The manager must not keep a reference to this object after it is destroyed, so both
        // registrations are undone.
        modifiers->RemoveProvider(this);
        modifiers->RemoveReceiver(*this);
    }
    AServiceManager::OnDestroy();
}

void EquipmentPower::Refresh() {
    if (!_equipment) return;
    HeroPower().SetBaseValue(SumPower([this](auto& item) { return _equipment->GetEquipmentByType(item).Level(); }));
    // Sent even if the power is the same, because another gem can change the modifiers without
    // changing the power.
    NotifyBonusesChanged();
}

// The requested level is ignored, since each item counts with its own level. Until the equipment
// service is known, all items count as level 1.
std::optional<EquipmentPower::AttributeValue> EquipmentPower::TryGetAttributeValue(const AttributeDefinition& attribute, std::optional<int>) const {
    return TryGetTotal(attribute, [this](auto& item) { return _equipment ? _equipment->GetEquipmentByType(item).Level() : 1; });
}

std::optional<EquipmentPower::AttributeValue> EquipmentPower::TryGetTotal(const AttributeDefinition& attribute, LevelOf levelOf) const {
    std::optional<AttributeValue> total = _baseAttributeSet.TryGetAttributeValue(attribute);
    auto add = [&](const std::optional<AttributeValue>& value) {
        // The first value is taken as it is and later ones are added to it. The total therefore
        // stays empty if nothing has the attribute, which differs from a sum of 0. For example, no
        // base value, items with 10 and 15 and a hero with 5 give 30.
        if (value) total = total ? Orvo::Attributes::Add(attribute.Type(), total, value) : value;
    };
    for (EquipmentItemTypeDefinition* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions())
        add(item->TryGetAttributeValue(attribute, levelOf(*item)));
    auto* skins = AGame::Service<Level::IEquippedSkins>();
    // The hero counts at level 1. Without the service or a hero, nothing is added.
    if (auto* hero = Engine::As<Orvo::Attributes::IAttributeSetHolder>(skins ? skins->Hero() : nullptr))
        add(hero->TryGetAttributeValue(attribute, 1));
    return total;
}

// Adds the total to the global base power. With a base of 100 and a total of 30 the result is 130.
// If the attribute is missing or has no value, only the base remains. The visit converts whichever
// number type the attribute has.
float EquipmentPower::SumPower(LevelOf levelOf) const {
    float power = Level::GameplayGlobalData::Instance() ? static_cast<float>(Level::GameplayGlobalData::Instance()->BaseHeroPower) : 0;
    auto* attribute = Level::GlobalAttributes::HeroPower();
    auto total = attribute ? TryGetTotal(*attribute, levelOf) : std::nullopt;
    return total ? power + std::visit([](auto number) { return static_cast<float>(number); }, *total) : power;
}

float EquipmentPower::GetPowerWith(LevelOf levelOf) const {
    // The other levels are tried on a copy, so the real stat keeps its base value.
    Orvo::Modifiers::FloatModifiableVariable futurePower = HeroPower();
    futurePower.SetBaseValue(SumPower(levelOf));
    return futurePower;
}

// The damage modifier is calculated from the hero's power, which other modifiers can change. Sends the modifiers again if the power has changed since
// the last time.
void EquipmentPower::OnPowerChanged() {
    if (HeroPower().CurrentValue() != _powerInModifiers) NotifyBonusesChanged();
}

// Notifies the modifier manager, so that the current modifiers are applied.
void EquipmentPower::NotifyBonusesChanged() {
    // Has to be stored before the dispatch. If the listeners change the power again, it then
    // differs from the stored value, and OnPowerChanged sends the modifiers once more.
    _powerInModifiers = HeroPower();
    _modifiersUpdated.Dispatch(*this);
}

Orvo::Modifiers::ModifierList EquipmentPower::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    if (!_equipment) return modifiers;
    if (_damageModifierTemplate) {
        auto damage = _damageModifierTemplate->GetCopy("SocketedEquipment", _damageModifierTemplate->Constraint(), this);
        // A power of 250 gives the modifier a value of 2.5. The value is set on the copy, so the
        // template stays unchanged.
        Engine::As<Orvo::Modifiers::AFloatValueModifier>(damage.get())->SetValue(HeroPower() / 100);
        modifiers.push_back(std::move(damage));
    }
    // Each modifier needs a unique ID, because a stat keeps only one modifier for each ID.
    for (EquipmentItemTypeDefinition* type : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) {
        int level = _equipment->GetEquipmentByType(*type).Level();
        for (std::size_t i = 0; i < type->Modifiers().size(); ++i) {
            // An empty entry is skipped but keeps its index, so the IDs of the modifiers after it
            // don't shift. If the first of two is empty, the second still gets an ID ending in _1.
            if (!type->Modifiers()[i]) continue;
            modifiers.push_back(type->Modifiers()[i]->GetModifier(fmt::format("Equipment_{}_{}", type->UniqueID(), i), level, nullptr, this));
        }
        for (GemInstance* gem : _equipment->GetEquippedGems(*type)) std::ranges::move(gem->GetRarityModifiers(this), std::back_inserter(modifiers));
    }
    return modifiers;
}

void EquipmentPower::Describe(Engine::TypeBuilder<EquipmentPower>& type) {
    type.Base<ABaseServiceManager>();
    // The name is given explicitly because it differs from that of the member.
    type.Field("baseAttributes", &EquipmentPower::_baseAttributeSet);
    type.Field<&EquipmentPower::_damageModifierTemplate>();
}

}  // namespace Entities::Equipment
