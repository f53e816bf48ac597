#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/equipment/GemInventory.h"
#include "game/meta/equipment/GemMergeManager.h"

namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Orvo::View {
class ConfirmationWindowSetup;
}  // namespace Orvo::View

namespace Entities::Equipment {

// Shows all gems that can be merged, and a button that merges them.
class GemMergeWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<GemMergeWindowController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnMergeClicked();

    Engine::Ref<Engine::Button> _mergeButton;
    Engine::Ref<GemScrollerDisplay> _gemsDisplay;
    bool _isDone = false;  // true after the merge, until the window is opened again
};

// Shows which gems can be merged with the chosen ones.
class GemManualMergeScrollerDisplay : public GemScrollerDisplay {
public:
    void SetPicked(const std::vector<Engine::Ref<GemInstance>>& picked);

protected:
    void ShowCell(GemDisplay& cell) override;

private:
    std::vector<Engine::Ref<GemInstance>> _picked;
};

// Lets the player choose which gems to merge. More gems raise the chance of success.
class GemManualMergeDisplayController : public Orvo::View::AViewBehaviour, public IFilteredByItem {
public:
    enum class SelectedGemState { CannotBeMerged = 0, SelectableForMerge = 1, SelectedForMerge = 2 };
    static void Describe(Engine::TypeBuilder<GemManualMergeDisplayController>& type);
    void SetEquipmentItemTypeFilter(EquipmentItemTypeDefinition* item) override;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void ResetData();
    void RefreshDisplays();
    GemMergeManager::Gems Picked() const;
    void OnGemClicked(GemDisplay& display);
    void OnAddToMergeClicked();
    void OnRemoveFromMergeClicked();
    void OnCombineClicked();
    void OnConfirmed(Orvo::View::WindowReturnData answer);
    void Merge();

    Engine::Ref<GemManualMergeScrollerDisplay> _scroller;
    Orvo::View::TextRef _currentSuccessChanceText;
    Engine::Ref<Engine::Button> _combineButton;
    Engine::Ref<GemDisplay> _selectedGemDisplay;
    Engine::Ref<Engine::Button> _addToMergeButton;
    Engine::Ref<Engine::Button> _removeFromMergeButton;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _selectedGemState;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _cannotMergeReasonState;
    Orvo::View::ToggleRef _isGemSelectedToggle;
    Orvo::View::ToggleRef _isReadyToMergeToggle;
    std::vector<Engine::Ref<GemDisplay>> _gemsToMergeDisplays;  // show the chosen gems
    Engine::Ref<Orvo::View::WindowDefinition> _confirmationWindow;
    Engine::Ref<Orvo::View::ConfirmationWindowSetup> _confirmationWindowSetup;
    Orvo::Localization::EngineLocalizedString _mergeFailedText;

    Engine::Ref<EquipmentItemTypeDefinition> _item;
    std::vector<Engine::Ref<GemInstance>> _picked;
};

}  // namespace Entities::Equipment
