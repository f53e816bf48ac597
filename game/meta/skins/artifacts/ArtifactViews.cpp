/*
 * Turns the state of the relic module into screens for the active equipment set: the slots, the
 * collection, the combined bonuses and the details of one relic. Controllers read from the module
 * in Refresh and push the results into small display components, which keep no game state of their
 * own. Input goes the other way: a display sends a signal with itself as the argument, and the
 * slots controller turns it into a slot index and calls the module or opens a window. A relic
 * chosen in the selection window comes back through a callback, which changes the module.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/sound/SoundEffectDefinition.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowReturnData.h"
#include "game/level/draft/Fwd.h"
#include "game/level/draft/mod_behaviours/ModBehaviourDisplay.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/BonusList.h"
#include "game/meta/skins/GachaSkinViews.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

namespace Entities::Skins {

// Base class of the controllers for relics of the active equipment set.
class AArtifactController : public ASkinModuleController {
protected:
    // Null if there is no module or if it is of another type, so callers test the result before
    // they use it.
    ArtifactSkinModule* Artifacts() const { return Engine::As<ArtifactSkinModule>(Module()); }
};

class VisualBonusDisplay : public Engine::Component {
public:
    // The preset display isn't marked as needed, so SetVisualBonus has to cope without one.
    static void Describe(Engine::TypeBuilder<VisualBonusDisplay>& type) { type.Field<&VisualBonusDisplay::_visualPresetDisplay>(); }
    void SetVisualBonus(const VisualBonus& bonus) {
        if (_visualPresetDisplay) _visualPresetDisplay->ApplyPresets(&bonus.Visual);
    }

private:
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
};

// Returns null both for a relic without a rule and for one whose rule has nothing to show. This
// only filters what the player sees. The combined list and the details of a single relic both use
// it, so they agree on which rules are visible.
static const Level::IModBehaviourTemplate* ShownRule(const ArtifactDefinition& artifact) {
    const auto* rule = artifact.BehaviourTemplate();
    return rule && Level::HasVisual(rule->GetVisuals()) ? rule : nullptr;
}

// Fills one display per bonus and does nothing if the list has no template to create displays
// from. The number of displays has to be set before they are indexed: for two bonuses,
// UpdateActiveStates gets 2, then displays 0 and 1 are filled. An empty vector passes 0, so
// bonuses of an earlier relic don't stay active.
template <class List>
static void ShowBonuses(List& displays, const std::vector<const VisualBonus*>& bonuses) {
    if (!displays.Template()) return;
    displays.UpdateActiveStates(static_cast<int>(bonuses.size()));
    for (int i = 0; i < std::ssize(bonuses); ++i) displays[i].SetVisualBonus(*bonuses[i]);
}

// Shows one slot for a relic.
class ArtifactSlotDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotDisplay>& type) {
        using Self = ArtifactSlotDisplay;
        // None of these fields is needed. A layout can leave out parts, and the methods below skip
        // what is missing.
        type.Fields<&Self::_artifactDisplay, &Self::_acceptedText, &Self::_emptyToggle, &Self::_equipAvailableToggle, &Self::_button,
                    &Self::_unequipButton, &Self::_detailButton>();
    }
    // artifact is null if the slot is empty
    void Display(const ArtifactSlotDefinition* slot, ArtifactDefinition* artifact) {
        // Without a slot definition, the previous text stays.
        if (_acceptedText && slot) _acceptedText->SetTerm(slot->AcceptedText());
        // Set before the early return, so that the empty state also works in a layout without a
        // relic display.
        Orvo::View::SetToggle(_emptyToggle, !artifact);
        if (!_artifactDisplay) return;
        _artifactDisplay->GetObject().SetActive(artifact);
        // Also runs for an empty slot, with null, after the object was deactivated.
        _artifactDisplay->DisplaySkin(artifact);
    }
    void SetEquipAvailable(bool available) { Orvo::View::SetToggle(_equipAvailableToggle, available); }
    // The signals carry the display because it doesn't know its slot number.
    // ArtifactSlotsController finds the number with IndexOf.
    Engine::Signal<ArtifactSlotDisplay&> ClickedSignal;
    Engine::Signal<ArtifactSlotDisplay&> UnequipClickedSignal;
    Engine::Signal<ArtifactSlotDisplay&> DetailClickedSignal;

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, [this] { ClickedSignal.Dispatch(*this); }});
        if (_unequipButton) _unequipButton->Clicked.AddListener({this, [this] { UnequipClickedSignal.Dispatch(*this); }});
        if (_detailButton) _detailButton->Clicked.AddListener({this, [this] { DetailClickedSignal.Dispatch(*this); }});
    }

private:
    Engine::Ref<SkinDisplayController> _artifactDisplay;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _acceptedText;  // the rarities that fit into the slot
    Orvo::View::ToggleRef _emptyToggle, _equipAvailableToggle;
    Engine::Ref<Engine::Button> _button, _unequipButton, _detailButton;
};

// Shows the slots. A tap on a slot lists the relics that fit into it, even if the slot isn't empty.
class ArtifactSlotsController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSlotsController>& type) {
        type.Base<AArtifactController>();
        type.Field("slots", &ArtifactSlotsController::_slotDisplays);
        type.Field("equipSound", &ArtifactSlotsController::_equipSoundEffect);
        type.Field<&ArtifactSlotsController::_selectionWindow>().Needed();
        type.Field<&ArtifactSlotsController::_detailWindow>().Needed();
    }

protected:
    // Creates the displays early, because views must exist before their parent is shown.
    void OnCreate() override {
        AArtifactController::OnCreate();
        if (Artifacts()) Refresh();
    }
    void OnShow() override {
        AArtifactController::OnShow();
        // Only displays that exist by now get listeners, so the list has to be filled before this
        // loop.
        for (ArtifactSlotDisplay& display : _slotDisplays.Items()) {
            ListenWhileShown(display.ClickedSignal, {this, &ArtifactSlotsController::OnSlotClicked});
            ListenWhileShown(display.UnequipClickedSignal, {this, &ArtifactSlotsController::OnUnequipClicked});
            ListenWhileShown(display.DetailClickedSignal, {this, &ArtifactSlotsController::OnDetailClicked});
        }
    }
    void Refresh() override {
        if (!Artifacts()) return;
        // The count is 0 if the module has no config. Then no slot is shown and the loop doesn't
        // run.
        _slotDisplays.UpdateActiveStates(Artifacts()->SlotCount());
        for (int slot = 0; slot < Artifacts()->SlotCount(); ++slot) {
            // The position of a display in the list is the slot number in the module. IndexOf
            // relies on this, so the displays must not be sorted or filtered.
            _slotDisplays[slot].Display(Artifacts()->GetSlot(slot), Artifacts()->GetEquippedInSlot(slot));
            _slotDisplays[slot].SetEquipAvailable(Artifacts()->CanEquipIntoSlot(slot));
        }
    }

private:
    // Compares addresses, not contents, because two empty slots can look the same. For the third
    // display, the counter was raised twice, so the result is 2. Returns -1 for a display that
    // isn't in the list.
    int IndexOf(const ArtifactSlotDisplay& display) const {
        int slot = 0;
        for (const ArtifactSlotDisplay& other : _slotDisplays.Items()) {
            if (&other == &display) return slot;
            ++slot;
        }
        return -1;
    }
    void OnSlotClicked(ArtifactSlotDisplay& display) {
        int slot = IndexOf(display);
        if (slot < 0 || !_selectionWindow) return;
        SkinSelectionWindowContext context;
        for (auto* artifact : Artifacts()->GetCandidatesForSlot(Artifacts()->GetSlot(slot))) context.Candidates.emplace_back(artifact);
        // The slot number is captured by value because the answer can arrive after this function
        // has returned.
        _selectionWindow->OpenWindow(context, {this, [this, slot](const Orvo::View::WindowReturnData& answer) { OnArtifactChosen(slot, answer); }});
    }
    void OnArtifactChosen(int slot, const Orvo::View::WindowReturnData& answer) {
        // If the answer holds no relic, the function ends before anything is unequipped, so the
        // slot keeps its current relic.
        auto* artifact = Engine::As<ArtifactDefinition>(answer.TryCastResult<ABaseSkinDefinition>());
        if (!artifact || !Artifacts()) return;
        // The module accepts a relic only in an empty slot, so the old one has to leave first. To
        // replace relic A in slot 1 with B, slot 1 is emptied and then B is put in.
        Artifacts()->UnequipFromSlot(slot);
        if (Artifacts()->TryEquipToSlot(*artifact, slot) && _equipSoundEffect) Orvo::Audio::ISoundManager::Play(_equipSoundEffect.Get());
    }
    void OnUnequipClicked(ArtifactSlotDisplay& display) {
        if (Artifacts()) Artifacts()->UnequipFromSlot(IndexOf(display));
    }
    void OnDetailClicked(ArtifactSlotDisplay& display) {
        auto* artifact = Artifacts() ? Artifacts()->GetEquippedInSlot(IndexOf(display)) : nullptr;
        // The cast gives the window the same pointer type that ArtifactSelectorController passes
        // to its detail window. ArtifactDefinition has more than one base class, so the type
        // matters.
        if (artifact && _detailWindow) _detailWindow->OpenWindow(static_cast<ABaseSkinDefinition*>(artifact));
    }

    Orvo::CustomUI::DynamicStageObjectList<ArtifactSlotDisplay> _slotDisplays;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _equipSoundEffect;
    Engine::Ref<Orvo::View::WindowDefinition> _selectionWindow, _detailWindow;
};

// Shows all relics, or those of one rarity. A tap opens the details of one.
class ArtifactSelectorController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSelectorController>& type) {
        type.Base<AArtifactController>();
        type.Field<&ArtifactSelectorController::_skinSelectorView>().Needed();
        type.Field<&ArtifactSelectorController::_detailWindow>().Needed();
        type.Field<&ArtifactSelectorController::_rarityFilter>();
    }

protected:
    // Creates the entries early, because views must exist before their parent is shown.
    void OnCreate() override {
        AArtifactController::OnCreate();
        if (Module() && _skinSelectorView) Refresh();
    }
    void OnShow() override {
        if (_rarityFilter) {
            // Reset before the listener is added, so that the reset doesn't cause a Refresh
            // through it.
            _rarityFilter->ResetToAll();
            ListenWhileShown(_rarityFilter->FilterChangedSignal, {this, &ArtifactSelectorController::Refresh});
        }
        if (_skinSelectorView) ListenWhileShown(_skinSelectorView->SkinSelectedSignal, {this, &ArtifactSelectorController::OnSkinSelected});
        // Comes last, so that anything the base class shows already uses the reset filter.
        AArtifactController::OnShow();
    }
    void Refresh() override {
        if (!Artifacts() || !_skinSelectorView) return;
        SkinSelectorView::Skins skins;
        RarityDefinition* rarity = _rarityFilter ? _rarityFilter->ActiveRarity() : nullptr;
        // Ownership isn't tested here. Without an active rarity, each available relic is listed.
        for (auto* artifact : Artifacts()->AvailableTypedSkins()) {
            if (!rarity || artifact->Rarity() == rarity) skins.push_back(artifact);
        }
        _skinSelectorView->DisplaySkins(skins);
    }

private:
    void OnSkinSelected(ABaseSkinDefinition* skin) {
        // Opening the details counts as having seen the relic, so its "new" mark is removed first.
        skin->SetNew(false);
        if (_detailWindow) _detailWindow->OpenWindow(skin);
    }

    Engine::Ref<SkinSelectorView> _skinSelectorView;
    Engine::Ref<RarityFilterView> _rarityFilter;
    Engine::Ref<Orvo::View::WindowDefinition> _detailWindow;
};

// Shows the combined bonuses of all equipped relics.
class ArtifactEquippedBonusesController : public AArtifactController {
public:
    static void Describe(Engine::TypeBuilder<ArtifactEquippedBonusesController>& type) {
        type.Base<AArtifactController>();
        type.Field("bonuses", &ArtifactEquippedBonusesController::_aggregatedBonusListDisplay).Needed();
        type.Field("rules", &ArtifactEquippedBonusesController::_modBehaviourDisplays);
        type.Field("visualBonuses", &ArtifactEquippedBonusesController::_visualBonusDisplays);
        type.Field<&ArtifactEquippedBonusesController::_emptyToggle>();
    }

protected:
    // Collects the effects of all equipped relics first and then fills the three lists. Rules and
    // visual bonuses are listed per relic, without merging equal ones.
    void Refresh() override {
        if (!Artifacts()) return;
        Level::BonusEntries entries;
        std::vector<const Level::IModBehaviourTemplate*> rules;
        std::vector<const VisualBonus*> bonuses;
        for (const auto* artifact : Artifacts()->EquippedArtifacts()) {
            // A star level below 1 counts as 1, so a relic with level 0 still shows its bonuses,
            // while level 3 stays 3.
            entries.Add(artifact->EquippedModifierTemplates(), std::max(1, artifact->StarLevel()));
            if (const auto* rule = ShownRule(*artifact)) rules.push_back(rule);
            // Has to be a reference: the stored pointer refers to the bonus inside the relic
            // definition, and a copy would be gone after the iteration.
            for (const VisualBonus& bonus : artifact->VisualBonuses()) bonuses.push_back(&bonus);
        }
        if (_aggregatedBonusListDisplay) _aggregatedBonusListDisplay->SetBonusEntries(entries);
        if (_modBehaviourDisplays.Template()) {
            _modBehaviourDisplays.UpdateActiveStates(static_cast<int>(rules.size()));
            for (int i = 0; i < std::ssize(rules); ++i) _modBehaviourDisplays[i].SetModBehaviourTemplate(*rules[i]);
        }
        ShowBonuses(_visualBonusDisplays, bonuses);
        // Only on if all three lists are empty. A rule that ShownRule leaves out doesn't count as
        // an entry.
        Orvo::View::SetToggle(_emptyToggle, entries.All().empty() && rules.empty() && bonuses.empty());
    }

private:
    Engine::Ref<Level::AggregatedBonusListDisplay> _aggregatedBonusListDisplay;
    Orvo::CustomUI::DynamicStageObjectList<Level::ModBehaviourDisplay> _modBehaviourDisplays;
    Orvo::CustomUI::DynamicStageObjectList<VisualBonusDisplay> _visualBonusDisplays;
    Orvo::View::ToggleRef _emptyToggle;
};

// Shows the effects of one relic in addition to its modifiers.
class ArtifactSkinBonusDisplay : public GachaSkinBonusDisplay {
public:
    static void Describe(Engine::TypeBuilder<ArtifactSkinBonusDisplay>& type) {
        type.Base<GachaSkinBonusDisplay>();
        type.Field("rule", &ArtifactSkinBonusDisplay::_modBehaviourDisplay);
        type.Field("ruleToggle", &ArtifactSkinBonusDisplay::_modBehaviourToggle);
        type.Field<&ArtifactSkinBonusDisplay::_visualBonusToggle>();
        type.Field("visualBonuses", &ArtifactSkinBonusDisplay::_visualBonusDisplays);
    }

protected:
    // Runs for whatever skin the data holds. For one that isn't a relic, artifact is null, and the
    // rule and visual bonuses are switched off, so that nothing remains from a relic shown before.
    void DisplayTargetType(const SkinDisplayData& data) override {
        GachaSkinBonusDisplay::DisplayTargetType(data);
        auto* artifact = Engine::As<ArtifactDefinition>(data.Definition.Get());
        const auto* rule = artifact ? ShownRule(*artifact) : nullptr;
        Orvo::View::SetToggle(_modBehaviourToggle, rule);
        if (_modBehaviourDisplay) {
            // Without a rule the display is only hidden, because SetModBehaviourTemplate takes a
            // reference and can't be given null.
            _modBehaviourDisplay->GetObject().SetActive(rule);
            if (rule) _modBehaviourDisplay->SetModBehaviourTemplate(*rule);
        }
        std::vector<const VisualBonus*> bonuses;
        if (artifact) {
            for (const VisualBonus& bonus : artifact->VisualBonuses()) bonuses.push_back(&bonus);
        }
        Orvo::View::SetToggle(_visualBonusToggle, !bonuses.empty());
        ShowBonuses(_visualBonusDisplays, bonuses);
    }

private:
    Engine::Ref<Level::ModBehaviourDisplay> _modBehaviourDisplay;
    Orvo::View::ToggleRef _modBehaviourToggle, _visualBonusToggle;
    Orvo::CustomUI::DynamicStageObjectList<VisualBonusDisplay> _visualBonusDisplays;
};

}  // namespace Entities::Skins
