#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/equipment/ModifierTemplateListDisplay.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

// Shows a gem or an empty socket. All widgets are optional.
class GemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemDisplay>& type);
    // Shows an empty socket if gem is null.
    void SetGem(GemInstance* gem);
    void SetSelected(bool isSelected) { Orvo::View::SetToggle(_toggleSelected, isSelected, true); }
    void SetInteractable(bool isInteractable) { Orvo::View::SetToggle(_toggleInteractable, isInteractable, true); }
    void SetPicked(bool isPicked) { Orvo::View::SetToggle(_togglePicked, isPicked, true); }
    GemInstance* Gem() const { return _gem.Get(); }
    Engine::Signal<GemDisplay&> Clicked;
    Engine::Signal<GemDisplay&> UnequipClicked;

protected:
    void OnCreate() override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _toggleEmpty;
    Orvo::View::ToggleRef _toggleSelected;
    Orvo::View::ToggleRef _toggleInteractable;
    Orvo::View::ToggleRef _togglePicked;  // on if the player has selected the gem for merging
    Orvo::View::ToggleRef _toggleIsNew;
    Orvo::View::ToggleRef _toggleIsRecommendedForEquip;
    Orvo::View::ToggleRef _toggleEquippedInAnotherSet;
    Orvo::View::ToggleRef _toggleLockedForMerge;
    ModifierTemplateListDisplay _modifierDisplays;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Engine::Button> _unequipButton;  // removes the gem from its socket
    Engine::Ref<GemInstance> _gem;
};

class GemRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemRowDisplay>& type) { type.Field<&GemRowDisplay::Displays>(); }
    std::vector<Engine::Ref<GemDisplay>> Displays;
};

// A scrolling list of gems in rows. One gem can be selected.
class GemScrollerDisplay : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource {
public:
    using Gems = SocketedEquipmentManager::Gems;
    static void Describe(Engine::TypeBuilder<GemScrollerDisplay>& type);

    // Replaces the gems and keeps the scroll position.
    void FillData(const Gems& gems);
    void SetSelectedGem(GemInstance* gem);
    GemInstance* SelectedGem() const { return _selectedGem.Get(); }
    Engine::Signal<GemDisplay&> SignalGemClicked;  // sent when the player taps a gem, but not for empty cells

    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnShow() override { _scroller->SetSource(this); }
    void ResetRevealStates();
    virtual void ShowCell(GemDisplay& cell) { cell.SetSelected(cell.Gem() && cell.Gem() == SelectedGem()); }

private:
    void OnCellClicked(GemDisplay& cell);

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Orvo::View::ToggleRef _toggleEmpty;
    // Minimum number of rows if there are any gems, filled with empty cells; if above 0, at least one empty cell follows the last gem.
    int _minDisplayedRows = 0;
    std::vector<Engine::Ref<GemInstance>> _gems;
    Engine::Ref<GemInstance> _selectedGem;
};

}  // namespace Entities::Equipment
