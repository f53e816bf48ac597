/*
 * Turns a list of modifier templates into modifiers whose values follow the level of the building.
 * Both the current and the next-level getter go through GetModifiersForLevel and differ only in
 * the level they pass. A change of the level makes OnLevelChanged dispatch _modifiersUpdated with
 * this provider as its argument.
 */
#pragma once

#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

// Adds modifiers to every battle. Their values depend on the level of the building.
class ModifierBuildingModule : public ABuildingModule, public IModifierOwnerModule, public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<ModifierBuildingModule>& type);
    std::string UniqueID() const override { return "ModifierBuildingModule"; }
    ModuleTypes GetOptionalDependencies() const override;
    void Initialize(BuildingDefinition& building) override;

    int CurrentLevel() const;  // 1 for a building without levels
    Modifiers GetCurrentModifiers() override { return GetModifiersForLevel(CurrentLevel()); }
    // Doesn't look for a maximum level: at level 5 the templates are evaluated for level 6, even
    // if 5 is the last.
    Modifiers GetNextLevelModifiers() override { return GetModifiersForLevel(CurrentLevel() + 1); }
    Templates ModifierTemplates() const override { return _modifiers; }
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

private:
    Modifiers GetModifiersForLevel(int level);
    void OnLevelChanged() { _modifiersUpdated.Dispatch(*this); }

    Templates _modifiers;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Buildings
