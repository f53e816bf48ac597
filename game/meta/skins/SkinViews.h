#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/skins/SkinManager.h"

// Displays of all types of skins. All widgets are optional.
namespace Entities::Skins {

// The displayed state of a skin, either of the local player or of another one.
struct SkinDisplayData {
    Engine::Ref<ABaseSkinDefinition> Definition;
    int StarLevel = 0;  // 0 for skins without stars
    bool IsEquipped = false;
    bool IsUnlocked = false;
    bool IsNew = false;
    bool CanEquip = false;
    bool IsLive = false;  // true for the local player: the display updates, and its buttons are active
    static SkinDisplayData FromLive(ABaseSkinDefinition& skin);
};

// Shows one skin. Passes SkinDisplayData to its child displays.
class SkinDisplayController : public Orvo::CustomUI::ParentAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinDisplayController>& type);
    // Shows the skin. If skin is null, the previous one stays visible.
    void DisplaySkin(ABaseSkinDefinition* skin);
    void DisplayData(const SkinDisplayData& data);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override { _skinSubscriptions.End(); }

private:
    void SetSkin(ABaseSkinDefinition* skin);
    void Listen();
    void Refresh() { DisplaySkin(_skin.Get()); }
    void OnEquipClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
    Engine::Ref<Engine::Button> _equipButton;
    Orvo::View::ToggleRef _isEquippedToggle, _isUnlockedToggle, _hasSelectionNotificationToggle;
    Orvo::View::ToggleRef _isBlockedToggle;    // on if the player owns the skin, but no slot can take it
    Engine::Ref<ABaseSkinDefinition> _skin;    // the shown skin; null if it belongs to another player
    Engine::Subscriptions _skinSubscriptions;  // subscriptions to changes of the skin while the view is shown
};

class SkinSelectorEntryView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SkinSelectorEntryView>& type);
    // Shows an empty cell if skin is null.
    void DisplaySkin(ABaseSkinDefinition* skin);
    void DisplayData(const SkinDisplayData& data);
    void SetSelected(bool isSelected) { Orvo::View::SetToggle(_selectedToggle, isSelected, true); }
    Engine::Signal<ABaseSkinDefinition*> SkinSelectedSignal;

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<SkinDisplayController> _entryDisplay;
    Orvo::View::ToggleRef _selectedToggle, _isEmpty;
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<ABaseSkinDefinition> _skin;
};

class SkinSelectorView : public Engine::Component {
public:
    using Skins = std::vector<ABaseSkinDefinition*>;
    static void Describe(Engine::TypeBuilder<SkinSelectorView>& type);
    void DisplaySkins(const Skins& skins, const ABaseSkinDefinition* selected = nullptr);
    void SetNavigationState(bool canPrev, bool canNext);
    Engine::Signal<ABaseSkinDefinition*> SkinSelectedSignal;
    Engine::Signal<int> SkinNavigateSignal;  // sent when the player taps an arrow: -1 for the previous skin, 1 for the next one

protected:
    void OnCreate() override;

private:
    void OnSkinSelected(ABaseSkinDefinition* skin) { SkinSelectedSignal.Dispatch(skin); }

    Orvo::CustomUI::DynamicStageObjectList<SkinSelectorEntryView> _entries;
    Engine::Ref<Engine::Button> _prevButton, _nextButton;
};

// Base class of views that show one type of skins. Calls Refresh when this view is shown and when the skins change.
class ASkinModuleController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ASkinModuleController>& type);

protected:
    void OnShow() override;
    virtual void Refresh() = 0;
    ASkinModuleDefinition* Module() const { return _module.Get(); }

private:
    Engine::Ref<ASkinModuleDefinition> _module;
};

// Shows all skins of the module, and a preview of the selected one, in which the player can equip it. When the view is shown, selects a skin with a
// badge: if possible the one that was selected before, or the equipped one.
class SkinPreviewSelectorController : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<SkinPreviewSelectorController>& type);
    // Selects the equipped skin if skin is null. A skin that is selected while the view is hidden stays selected when the view is shown.
    void SelectSkin(ABaseSkinDefinition* skin);
    Engine::Signal<ABaseSkinDefinition*> SkinSelectedSignal;  // sent by SelectSkin, also if the view selects a skin with a badge

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;

private:
    void SelectMarkedSkin();
    void OnNavigate(int direction);

    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Engine::Ref<SkinDisplayController> _selectedSkinDisplay;
    Engine::Ref<ABaseSkinDefinition> _selected;
    bool _isRequested = false;  // true if other code has selected the skin for the next time when the view is shown
};

struct SkinSelectionWindowContext {
    std::vector<Engine::Ref<ABaseSkinDefinition>> Candidates;
};

// A row of buttons that filter by rarity.
class RarityFilterView : public Engine::Component {
public:
    struct RarityFilterButton {
        static void Describe(Engine::TypeBuilder<RarityFilterButton>& type);
        Engine::Ref<Engine::Button> Button;
        Engine::Ref<Orvo::Rewards::RarityDefinition> Rarity;  // null: all rarities
        Orvo::View::ToggleRef SelectedToggle;
    };
    static void Describe(Engine::TypeBuilder<RarityFilterView>& type);
    Orvo::Rewards::RarityDefinition* ActiveRarity() const { return _activeRarity.Get(); }
    void Select(Orvo::Rewards::RarityDefinition* rarity);
    // Selects all rarities without sending FilterChangedSignal.
    void ResetToAll();
    Engine::Signal<Orvo::Rewards::RarityDefinition*> FilterChangedSignal;

protected:
    void OnCreate() override;

private:
    void UpdateToggles();
    std::vector<RarityFilterButton> _filters;
    Engine::Ref<Orvo::Rewards::RarityDefinition> _activeRarity;
};

}  // namespace Entities::Skins
