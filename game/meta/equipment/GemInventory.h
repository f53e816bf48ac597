#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/equipment/GemDisplays.h"

namespace Entities::Equipment {

// A list of gems that can be filtered by item. Null shows the gems of all items.
class IFilteredByItem {
public:
    virtual ~IFilteredByItem() = default;
    virtual void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) = 0;
};

// Shows the gems that aren't equipped in the active set.
class GemsInventoryScrollerDisplay : public GemScrollerDisplay, public IFilteredByItem {
public:
    void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) override;

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;
    void ShowCell(GemDisplay& cell) override;

private:
    void RefreshData();
    void MarkAsSeen();
    Engine::Ref<EquipmentItemTypeDefinition> _item;
    std::set<Engine::Ref<GemInstance>> _newOnes;  // the new gems that are visible to the player
    double _seenSince = 0;
};

// An entry of the filter: one item, or all items.
class TypeFilterDropdownEntry : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TypeFilterDropdownEntry>& type);
    void SetEquipmentType(EquipmentItemTypeDefinition* item, const Orvo::VisualPresets::VisualPresetBundle& visual);
    void SetSelected(bool isSelected) { Orvo::View::SetToggle(_toggleSelected, isSelected, true); }
    EquipmentItemTypeDefinition* EquipmentItemType() const { return _item.Get(); }
    Engine::Signal<TypeFilterDropdownEntry&> SignalButtonClicked;

protected:
    void OnCreate() override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _toggleSelected;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<EquipmentItemTypeDefinition> _item;
};

// A dropdown list of items that filters gems by the selected one.
class TypeFilterDropdownController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<TypeFilterDropdownController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnDropdownClicked() { SetOpened(!_isOpened); }
    void OnEntryClicked(TypeFilterDropdownEntry& entry) { Select(entry.EquipmentItemType()); }
    void SetOpened(bool isOpened);
    void Select(EquipmentItemTypeDefinition* item);
    const Orvo::VisualPresets::VisualPresetBundle& VisualOf(const EquipmentItemTypeDefinition* item) const;

    Engine::Ref<IFilteredByItem> _gemsDisplay;
    Engine::Ref<Engine::Button> _dropdownButton;
    Orvo::View::ToggleRef _toggleDropdownOpened;
    Orvo::VisualPresets::VisualSwitcherBundle _currentVisual;
    Orvo::CustomUI::DynamicStageObjectList<TypeFilterDropdownEntry> _entries;
    Orvo::VisualPresets::VisualPresetBundle _allTypesVisual;
    Engine::Ref<EquipmentItemTypeDefinition> _item;  // the selected item; null for all items
    bool _isOpened = false;
};

// Shows the player's gems that aren't equipped in the active set. A tap on one opens the window of its item.
class GemInventoryController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GemInventoryController>& type);

protected:
    void OnCreate() override;

private:
    void OnGemClicked(GemDisplay& display);

    Engine::Ref<GemsInventoryScrollerDisplay> _gems;
    Engine::Ref<Orvo::View::WindowDefinition> _detailsWindow;
};

}  // namespace Entities::Equipment
