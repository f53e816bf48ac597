#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Entities::Equipment {

// What the hero and his towers have on, chosen together. The player keeps several sets and plays with one.
class EquipmentSetDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetDefinition>& type);
    // Only for members of either circle, who keep it on when they leave, until they choose another.
    bool RequireVIP() const { return _requireVIP; }
    bool IsClosed() const;
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    bool _requireVIP = false;
    Orvo::VisualPresets::VisualPresetBundle _visual;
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

// Knows which set the player plays with. There always is one.
class EquipmentSetsManager : public Orvo::Loader::ALoadableServiceManager<EquipmentSetsManager> {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetsManager>& type);
    EquipmentSetDefinition& ActiveEquipmentSet() const;
    // None changes nothing.
    void SetActiveEquipmentSet(EquipmentSetDefinition* set);

    Orvo::Utils::SafeSignal<> ActiveEquipmentSetChangedSignal;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    Engine::Ref<EquipmentSetsDataVariable> _save;
    Engine::Ref<EquipmentSetDefinition> _defaultEquipmentSet;
};

}  // namespace Entities::Equipment
