#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/skins/SkinManager.h"

namespace Engine {
class Button;
}
namespace Orvo::Rewards {
class RarityDefinition;
}

// How skins are shown, of whatever kind. Designers leave out what a place has no room for.
namespace Entities::Skins {

// A skin as it is: the player's own, or one that somebody else has.
struct SkinDisplayData {
    Engine::Ref<ABaseSkinDefinition> Definition;
    int StarLevel = 0;  // of those that have stars
    bool IsEquipped = false;
    bool IsUnlocked = false;
    bool IsNew = false;
    bool IsLive = false;  // the player's own: its display follows it, and its buttons work
    static SkinDisplayData FromLive(ABaseSkinDefinition& skin);
};

// One skin. Its child displays show what they can of it, as SkinDisplayData.
class SkinDisplayController : public Orvo::CustomUI::ParentAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinDisplayController>& type);
    // None leaves what was shown.
    void DisplaySkin(ABaseSkinDefinition* skin);
    void DisplayData(const SkinDisplayData& data);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Follow(ABaseSkinDefinition* skin);
    void Listen(bool listen);
    void Refresh() { DisplaySkin(_skin.Get()); }
    void OnEquipClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
    Engine::Ref<Engine::Button> _equipButton;
    Orvo::View::ToggleRef _isEquippedToggle, _isUnlockedToggle, _hasSelectionNotificationToggle;
    Engine::Ref<ABaseSkinDefinition> _skin;  // the player's own
};

// Lists of skins

class SkinSelectorEntryView : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SkinSelectorEntryView>& type);
    // None for an empty place.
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
    Engine::Signal<int> SkinNavigateSignal;  // -1 or 1

protected:
    void OnCreate() override;

private:
    void OnSkinSelected(ABaseSkinDefinition* skin) { SkinSelectedSignal.Dispatch(skin); }
    void OnPrev() { SkinNavigateSignal.Dispatch(-1); }
    void OnNext() { SkinNavigateSignal.Dispatch(1); }

    Orvo::CustomUI::DynamicStageObjectList<SkinSelectorEntryView> _entries;
    Engine::Ref<Engine::Button> _prevButton, _nextButton;
};

// Shows something of one kind of skins, and follows it.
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

// What the player wears of it.
class CurrentSelectedSkinController : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<CurrentSelectedSkinController>& type);

protected:
    void Refresh() override;

private:
    Engine::Ref<SkinDisplayController> _currentSkinDisplay;
};

// All of it. A touch shows one in full, where he may put it on.
class SkinPreviewSelectorController : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<SkinPreviewSelectorController>& type);
    // None for the one that he wears.
    void SelectSkin(ABaseSkinDefinition* skin);

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;

private:
    void OnNavigate(int direction);

    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Engine::Ref<SkinDisplayController> _selectedSkinDisplay;
    Engine::Ref<ABaseSkinDefinition> _selected;
};

class SkinUnlockedCounterDisplay : public ASkinModuleController {
public:
    static void Describe(Engine::TypeBuilder<SkinUnlockedCounterDisplay>& type);

protected:
    void Refresh() override;

private:
    Orvo::View::TextRef _unlockedCountText, _totalCountText;
};

// Windows

// Shows one skin, and leads on to the others of its kind. Opened with it.
class SkinWindowController : public Orvo::View::WindowController<ABaseSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SkinWindowController>& type);
    void ShowSkin(ABaseSkinDefinition& skin);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(ABaseSkinDefinition& skin) override { ShowSkin(skin); }

private:
    SkinSelectorView::Skins Neighbours() const;
    void Step(int direction);
    void OnPrev() { Step(-1); }
    void OnNext() { Step(1); }

    Engine::Ref<SkinDisplayController> _skinDisplay;
    Engine::Ref<Engine::Button> _prevButton, _nextButton;
    bool _unlockedOnly = true;
    bool _wrap = true;  // from the last back to the first
    Engine::Ref<ABaseSkinDefinition> _skin;
};

struct SkinSelectionWindowContext {
    std::vector<Engine::Ref<ABaseSkinDefinition>> Candidates;
};
// Lets the player choose one. Whoever opened it gets that as the window's result, as an ABaseSkinDefinition.
class SkinSelectionWindowController : public Orvo::View::WindowController<SkinSelectionWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SkinSelectionWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const SkinSelectionWindowContext& context) override;

private:
    void OnSkinSelected(ABaseSkinDefinition* skin) { CloseWindow(skin); }
    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Orvo::View::ToggleRef _emptyToggle;
};

// A row of buttons, one for each rarity and one for all.
class RarityFilterView : public Engine::Component {
public:
    struct RarityFilterButton {
        static void Describe(Engine::TypeBuilder<RarityFilterButton>& type);
        Engine::Ref<Engine::Button> Button;
        Engine::Ref<Orvo::Rewards::RarityDefinition> Rarity;  // none for all
        Orvo::View::ToggleRef SelectedToggle;
    };
    static void Describe(Engine::TypeBuilder<RarityFilterView>& type);
    Orvo::Rewards::RarityDefinition* ActiveRarity() const { return _activeRarity.Get(); }
    void Select(Orvo::Rewards::RarityDefinition* rarity);
    // Nobody hears of it.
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
