#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/equipment/ModifierTemplateListDisplay.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Engine {
class Button;
}

namespace Entities::Equipment {

// A gem, or an empty socket, wherever one is shown. Designers leave out what a place has no room for.
class GemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemDisplay>& type);
    // None for an empty one.
    void SetGem(GemInstance* gem);
    void SetSelected(bool isSelected) { Orvo::View::SetToggle(_toggleSelected, isSelected, true); }
    void SetInteractable(bool isInteractable) { Orvo::View::SetToggle(_toggleInteractable, isInteractable, true); }
    void SetPicked(bool isPicked) { Orvo::View::SetToggle(_togglePicked, isPicked, true); }
    GemInstance* Gem() const { return _gem.Get(); }
    Engine::Signal<GemDisplay&> Clicked;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Clicked.Dispatch(*this); }

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _toggleEmpty;
    Orvo::View::ToggleRef _toggleSelected;
    Orvo::View::ToggleRef _toggleInteractable;
    Orvo::View::ToggleRef _togglePicked;  // for a merge
    Orvo::View::ToggleRef _toggleIsNew;
    Orvo::View::ToggleRef _toggleIsRecommendedForEquip;
    Orvo::View::ToggleRef _toggleEquippedInAnotherSet;
    Orvo::View::ToggleRef _toggleLockedForMerge;
    ModifierTemplateListDisplay _modifierDisplays;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<GemInstance> _gem;
};

class GemRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemRowDisplay>& type) { type.Field<&GemRowDisplay::Displays>(); }
    std::vector<Engine::Ref<GemDisplay>> Displays;
};

// Any number of gems in rows, one of which may be selected.
class GemScrollerDisplay : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource {
public:
    using Gems = SocketedEquipmentManager::Gems;
    static void Describe(Engine::TypeBuilder<GemScrollerDisplay>& type);

    // The player stays where he is in the list.
    void FillData(const Gems& gems);
    void SetSelectedGem(GemInstance* gem);
    GemInstance* SelectedGem() const { return _selectedGem.Get(); }
    Engine::Signal<GemDisplay&> SignalGemClicked;  // never an empty place

    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnShow() override;
    void ResetRevealStates();
    virtual void ShowCell(GemDisplay& cell) { cell.SetSelected(cell.Gem() && cell.Gem() == SelectedGem()); }

private:
    void OnCellClicked(GemDisplay& cell);

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Orvo::View::ToggleRef _toggleEmpty;
    int _minDisplayedRows = 0;  // if any, there is always an empty place behind the last gem
    std::vector<Engine::Ref<GemInstance>> _gems;
    Engine::Ref<GemInstance> _selectedGem;
};

}  // namespace Entities::Equipment
