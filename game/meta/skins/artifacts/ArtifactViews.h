#pragma once

#include "framework/ui/window/WindowReturnData.h"
#include "game/level/draft/Fwd.h"
#include "game/meta/skins/GachaSkinViews.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

// Displays of artifacts, which players know as relics: the slots, the collection and the bonuses.
namespace Entities::Skins {

class VisualBonusDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<VisualBonusDisplay>& type);
    void SetVisualBonus(const VisualBonus& bonus);

private:
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
};

// Shows one slot for a relic.
class ArtifactSlotDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotDisplay>& type);
    void Display(const ArtifactSlotDefinition* slot, ArtifactDefinition* artifact);  // artifact is null if the slot is empty
    void SetEquipAvailable(bool available) { Orvo::View::SetToggle(_equipAvailableToggle, available); }
    Engine::Signal<ArtifactSlotDisplay&> ClickedSignal;
    Engine::Signal<ArtifactSlotDisplay&> UnequipClickedSignal;
    Engine::Signal<ArtifactSlotDisplay&> DetailClickedSignal;

protected:
    void OnCreate() override;

private:
    Engine::Ref<SkinDisplayController> _artifactDisplay;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _acceptedText;  // the rarities that fit into the slot
    Orvo::View::ToggleRef _emptyToggle, _equipAvailableToggle;
    Engine::Ref<Engine::Button> _button, _unequipButton, _detailButton;
};

// Base class of the controllers for relics of the active equipment set.
class AArtifactController : public ASkinModuleController {
protected:
    ArtifactSkinModule* Artifacts() const { return Engine::As<ArtifactSkinModule>(Module()); }
};

// Shows the slots. A tap on a slot lists the relics that fit into it, even if the slot isn't empty.
class ArtifactSlotsController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotsController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;

private:
    int IndexOf(const ArtifactSlotDisplay& display) const;
    void OnSlotClicked(ArtifactSlotDisplay& display);
    void OnArtifactChosen(int slot, const Orvo::View::WindowReturnData& answer);
    void OnUnequipClicked(ArtifactSlotDisplay& display);
    void OnDetailClicked(ArtifactSlotDisplay& display);

    Orvo::CustomUI::DynamicStageObjectList<ArtifactSlotDisplay> _slotDisplays;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _equipSoundEffect;
    Engine::Ref<Orvo::View::WindowDefinition> _selectionWindow, _detailWindow;
};

// Shows all relics, or those of one rarity. A tap opens the details of one.
class ArtifactSelectorController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSelectorController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void Refresh() override;

private:
    void OnSkinSelected(ABaseSkinDefinition* skin);

    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Engine::Ref<RarityFilterView> _rarityFilter;
    Engine::Ref<Orvo::View::WindowDefinition> _detailWindow;
};

// Shows the combined bonuses of all equipped relics.
class ArtifactEquippedBonusesController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactEquippedBonusesController>& type);

protected:
    void Refresh() override;

private:
    Engine::Ref<Level::AggregatedBonusListDisplay> _aggregatedBonusListDisplay;
    Orvo::CustomUI::DynamicStageObjectList<Level::ModBehaviourDisplay> _modBehaviourDisplays;
    Orvo::CustomUI::DynamicStageObjectList<VisualBonusDisplay> _visualBonusDisplays;
    Orvo::View::ToggleRef _emptyToggle;
};

// Shows the effects of one relic in addition to its modifiers.
class ArtifactSkinBonusDisplay : public GachaSkinBonusDisplay {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSkinBonusDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Engine::Ref<Level::ModBehaviourDisplay> _modBehaviourDisplay;
    Orvo::View::ToggleRef _modBehaviourToggle, _visualBonusToggle;
    Orvo::CustomUI::DynamicStageObjectList<VisualBonusDisplay> _visualBonusDisplays;
};

}  // namespace Entities::Skins
