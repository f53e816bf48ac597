#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Entities::Equipment {

// An equipment set contains the hero, the relics, the gems in the hero's items and the equipped towers. The player has several sets, of which one is
// active.
class EquipmentSetDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetDefinition>& type);
    // If true, only VIP members can activate the set. If the membership ends, the set stays active until the player chooses another one.
    bool RequireVIP() const { return _requireVIP; }
    bool IsLocked() const;  // true if the set requires VIP and the player is no VIP member
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    bool _requireVIP = false;                         // only VIP members can activate the set
    Orvo::VisualPresets::VisualPresetBundle _visual;  // name and icon
};

class EquipmentSetDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<EquipmentSetDefinition, EquipmentSetDefinitionsTranslator> {};

class EquipmentSetsData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetsData>& type);
    EquipmentSetDefinition* ActiveEquipmentSet() const { return _activeEquipmentSet.Get(); }
    void SetActiveEquipmentSet(EquipmentSetDefinition& set);

private:
    Engine::Ref<EquipmentSetDefinition> _activeEquipmentSet;
};

class EquipmentSetsDataVariable : public Orvo::Saving::APersistentVariableDirty<EquipmentSetsData> {};

// Stores which equipment set is active. There is always one.
class EquipmentSetsManager : public Orvo::Loader::ALoadableServiceManager<EquipmentSetsManager> {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetsManager>& type);
    EquipmentSetDefinition& ActiveEquipmentSet() const;
    // Activates the set. Does nothing if set is null.
    void SetActiveEquipmentSet(EquipmentSetDefinition* set);

    Orvo::Utils::SafeSignal<> ActiveEquipmentSetChangedSignal;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    Engine::Ref<EquipmentSetsDataVariable> _save;
    Engine::Ref<EquipmentSetDefinition> _defaultEquipmentSet;
};

}  // namespace Entities::Equipment
