/*
 * Fills the widgets of a skill card from a skill instance, including its bonuses, instant actions
 * and the progress of its tower's tier. SetSkill is the entry: it stores the skill, and the
 * private methods it then calls read it from _skill and rely on it being non-null. They pass
 * single values to small child displays, whose references are checked before use, so a card may
 * lack some parts. CurrentSkillsController reuses such cards for the whole run and fills them
 * again when the list of skills changes.
 */
#include "game/level/view/skills/SkillDisplay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/RomanNumberConverter.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Returns the first level from `level` on at which the bonus has an effect, or nullopt if there is none.
static std::optional<int> FirstLevelOf(const Orvo::Modifiers::ILevelableModifierTemplate& bonus, int level) {
    // Bounds the search, so that a bonus whose value stays 0 ends with nullopt instead of looping
    // forever. A start level above 1000 gives nullopt at once.
    constexpr int Highest = 1000;
    while (level <= Highest && bonus.GetLevelValue<float>(level) == 0) ++level;
    return level <= Highest ? std::optional(level) : std::nullopt;
}

// If the value is 0 at levels 1 and 2 but not at 3, first is 3 for level 1: the result is true
// with _laterText and false without it. An empty first never equals a level, so a bonus without
// any effect gives false.
bool LevelableModifierValueDisplay::CanShow(const Orvo::Modifiers::ILevelableModifierTemplate& bonus, int level) const {
    auto first = FirstLevelOf(bonus, level);
    return first == level || (first && _laterText);
}

void LevelableModifierValueDisplay::SetValue(const Orvo::Modifiers::ILevelableModifierTemplate& bonus, int level) {
    // Without _laterText the search is skipped and first stays empty. An empty optional compares
    // as less than any number, so isLater is then false and the value at this level is shown even
    // if it is 0. The same happens if no level up to 1000 has an effect.
    auto first = _laterText ? FirstLevelOf(bonus, level) : std::nullopt;
    const bool isLater = first > level;
    if (_laterText) _laterText->GetObject().SetActive(isLater);
    if (isLater) _laterText->SetParameterValue("LEVEL", *first);
    if (_totalValue) _totalValue->SetText(isLater ? "" : bonus.GetFormatedValue(level));
    if (_incrementValue) _incrementValue->SetText(bonus.GetFormatedIncrementValue(level));
    if (_nextLevelValue) _nextLevelValue->SetText(bonus.GetFormatedValue(level + 1));
    // Compares the formatted texts and not the numbers, so growth that the format hides doesn't
    // count. A bonus that begins later doesn't count either, even if the next level is its first.
    if (_growsToggle) _growsToggle->SetState(!isLater && bonus.GetFormatedValue(level + 1) != bonus.GetFormatedValue(level));
    if (_visualPresetDisplay) _visualPresetDisplay->ApplyPresets(bonus.GetVisuals());
    ShowTowerOf(bonus);
}

void SkillActionValueDisplay::SetValue(const ISkillAction& action) {
    if (_toggleHasValue) _toggleHasValue->SetState(action.HasDisplayValue());
    if (_value && action.HasDisplayValue()) _value->SetText(action.GetFormattedDisplayValue());
    if (_visualPresetDisplay) _visualPresetDisplay->ApplyPresets(action.GetVisuals());
}

void SkillDisplay::SetSkill(std::shared_ptr<ASkillInstance> skill) {
    // Stored before anything is shown, because ShowModifiers, ShowActions and
    // UpdateSkillTierProgress read it. A null skill is stored too, so Skill() returns null, but
    // the widgets keep what they showed before.
    _skill = std::move(skill);
    if (!_skill) return;
    _visual.ApplyPresets(_skill->GetVisuals());
    if (_skillVariantDisplay) _skillVariantDisplay->ApplyState(_skill->SkillVariant());
    if (_atomicDisplay) _atomicDisplay->DisplayObject(_skill);
    for (const auto& label : _paramLocalizeStrings) {
        if (label) _skill->PopulateParams(label->StringReference());
    }
    ASkillDefinition* definition = _skill->Definition();
    bool hasComplexDescription = definition && definition->HasComplexDescription();
    if (_hasComplexDescToggle) _hasComplexDescToggle->SetState(hasComplexDescription);
    if (_complexDescVisualPresetDisplay && hasComplexDescription) _complexDescVisualPresetDisplay->ApplyPresets(definition->GetComplexVisuals());
    ShowModifiers();
    ShowActions();
    if (_showTween) _showTween->Play();
    UpdateSkillTierProgress();
}

void SkillDisplay::ShowModifiers() {
    std::vector<const Orvo::Modifiers::ILevelableModifierTemplate*> bonuses;
    for (const auto& bonus : _skill->GetModifierTemplates()) {
        // Only bonuses with at least one visual preset get a row.
        if (std::ranges::any_of(bonus->GetVisuals(), [](const auto* look) { return look && !look->EnumeratePresets().empty(); }))
            bonuses.push_back(bonus.get());
    }
    // The rarity serves as the level of the bonuses. The first bonus can appear twice, in the icon
    // and in the list.
    int level = _skill->RarityNumber();
    if (_iconModifierDisplay && !bonuses.empty()) _iconModifierDisplay->SetValue(*bonuses.front(), level);
    if (!_modifierValueDisplays.Template()) return;
    _modifierValueDisplays.UpdateActiveStates(static_cast<int>(bonuses.size()));
    for (int i = 0; i < std::ssize(bonuses); ++i) _modifierValueDisplays[i].SetValue(*bonuses[i], level);
}

void SkillDisplay::ShowActions() {
    if (!_skillActionValueDisplays.Template()) return;
    auto* instant = Engine::As<InstantActionSkillDefinition>(_skill->Definition());
    int count = 0;
    // The conditional yields a vector by value, which the loop keeps alive until it ends. For
    // other kinds of skills it is empty, so count stays 0.
    for (const auto& action : instant ? instant->Actions() : std::vector<std::shared_ptr<ISkillAction>>()) {
        // Null actions take no display: if the second of three is null, displays 0 and 1 are
        // filled and count ends at 2. The number of active displays is therefore known only after
        // the loop.
        if (action) _skillActionValueDisplays[count++].SetValue(*action);
    }
    _skillActionValueDisplays.UpdateActiveStates(count);
}

// Shows the progress only if this card would be the next component of the tower's current tier.
void SkillDisplay::UpdateSkillTierProgress() {
    if (!_skillTierProgressView) return;
    // Cleared first, so that each early return below leaves the view empty instead of showing the
    // progress of an earlier skill.
    _skillTierProgressView->ShowNothing();
    ATowerDefinition* tower = _skill->Tower();
    bool isUpgrade = tower && _skill->Definition()->Type() == SkillDefinitionType::UpgradeTower;
    std::optional<int> tier = isUpgrade ? tower->FindSkillTierByComponent(_skill->Definition()) : std::nullopt;
    auto* skills = tier ? AGame::Service<SkillManager>() : nullptr;
    if (!skills) return;
    std::optional<SkillTierProgress> progress = tower->TryGetSkillTierProgress(*tier, tower->GetTowerSkills(skills->CurrentSkills()));
    if (!progress || !progress->IsActiveTier || progress->ThresholdMet()) return;
    // The tier index starts at 0, the displayed number at 1. With 2 of 3 components, points 0 and
    // 1 are unlocked and point 2 is pending, as the one this card would add.
    _skillTierProgressView->SetTier(*tier + 1, static_cast<int>(tower->SkillTiers().size()));
    _skillTierProgressView->SetPoints(progress->CurrentComponents, progress->Tier->RequiredComponents(), true, false);
}

void SkillTierPointView::SetState(State state) {
    if (_multiStateBehaviour) _multiStateBehaviour->ApplyState(state);
}
void SkillTierPointView::AnimateNewPointAdded() {
    if (_newPointAdded) _newPointAdded->Play();
}

void SkillTierProgressView::SetAllTiersComplete(bool complete) {
    if (_allTiersComplete) _allTiersComplete->SetState(complete);
}

void SkillTierProgressView::SetTier(int tierNumber, int tierCount) {
    // The number is hidden if the tower has a single tier, and for tier 0, which ShowNothing
    // passes. Tier 0 also leaves _tierVisual in its last state.
    if (_tierNumberToggle) _tierNumberToggle->SetState(tierCount > 1 && tierNumber > 0);
    if (_tierNumber) _tierNumber->SetText(Orvo::Utils::RomanNumberConverter::ToRoman(tierNumber));
    if (_tierVisual && tierNumber > 0) _tierVisual->ApplyState(std::to_string(tierNumber));
}

void SkillTierProgressView::SetPoints(int unlockedPoints, int totalPoints, bool isPendingUnlock, bool animate) {
    if (_isVisibleToggle) _isVisibleToggle->SetState(totalPoints > 0);
    int count = std::min(unlockedPoints, totalPoints);
    if (count <= 0 && !_showEmptyPoints) count = totalPoints = 0;
    _points.UpdateActiveStates(totalPoints);
    for (int i = 0; i < totalPoints; ++i) {
        SkillTierPointView& point = _points[i];
        if (i < count) {
            // With _shownPoints at 1 and 3 of 4 points unlocked, points 1 and 2 are animated and
            // point 0 isn't. After ResetAnimationState or ShowNothing it is -1 or 0, so all
            // unlocked points are animated.
            if (animate && i >= _shownPoints) point.AnimateNewPointAdded();
            point.SetState(SkillTierPointView::State::Unlocked);
        } else {
            point.SetState(i == count && isPendingUnlock ? SkillTierPointView::State::PendingUnlock : SkillTierPointView::State::Locked);
        }
    }
    _shownPoints = count;
}

void SkillTierProgressView::ShowNothing() {
    SetAllTiersComplete(false);
    SetTier(0, 0);
    SetPoints(0, 0, false, false);
}

// Shows all skills of the current run.
class CurrentSkillsController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentSkillsController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&CurrentSkillsController::_displayRoot>().Needed();
        type.Field<&CurrentSkillsController::_skillDisplayPrefab>().Needed();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        for (SkillDisplay* display : _displayRoot->GetObject().GetComponentsInChildren<SkillDisplay>()) _displays.emplace_back(display);
    }
    void OnShow() override {
        // The signal reports only later changes, so the current list has to be shown first.
        Refresh();
        if (auto* skills = AGame::Service<SkillManager>())
            ListenWhileShown(skills->CurrentSkillsChanged(), {this, &CurrentSkillsController::Refresh});
    }

private:
    void Refresh() {
        for (const auto& display : _displays) display->GetObject().SetActive(false);
        auto* skills = AGame::Service<SkillManager>();
        if (!skills) return;
        for (std::size_t i = 0; i < skills->CurrentSkills().size(); ++i) {
            // Cards are hidden and reused, not destroyed. Since i grows by one and a card is added
            // when i reaches the size, the index below is valid: with 2 cards and 4 skills, cards
            // are made for i = 2 and i = 3.
            if (i == _displays.size()) _displays.emplace_back(&Engine::Instantiate(*_skillDisplayPrefab, &_displayRoot->GetObject()));
            _displays[i]->GetObject().SetActive(true);
            _displays[i]->SetSkill(skills->CurrentSkills()[i]);
        }
    }

    Engine::Ref<Engine::Transform> _displayRoot;
    Engine::Ref<SkillDisplay> _skillDisplayPrefab;
    std::vector<Engine::Ref<SkillDisplay>> _displays;
};

void LevelableModifierValueDisplay::Describe(Engine::TypeBuilder<LevelableModifierValueDisplay>& type) {
    // The placeholder must have the same name as the parameter that SetValue sets.
    type.Field<&LevelableModifierValueDisplay::_laterText>().Placeholders({"LEVEL"});
    type.Fields<&LevelableModifierValueDisplay::_totalValue, &LevelableModifierValueDisplay::_incrementValue,
                &LevelableModifierValueDisplay::_nextLevelValue, &LevelableModifierValueDisplay::_growsToggle,
                &LevelableModifierValueDisplay::_visualPresetDisplay>();
    DescribeTower(type);
}
void SkillActionValueDisplay::Describe(Engine::TypeBuilder<SkillActionValueDisplay>& type) {
    type.Fields<&SkillActionValueDisplay::_value, &SkillActionValueDisplay::_visualPresetDisplay, &SkillActionValueDisplay::_toggleHasValue>();
}
void SkillDisplay::Describe(Engine::TypeBuilder<SkillDisplay>& type) {
    using Self = SkillDisplay;
    type.Fields<&Self::_visual, &Self::_paramLocalizeStrings, &Self::_iconModifierDisplay, &Self::_hasComplexDescToggle,
                &Self::_complexDescVisualPresetDisplay, &Self::_modifierValueDisplays, &Self::_skillActionValueDisplays, &Self::_showTween,
                &Self::_skillTierProgressView, &Self::_atomicDisplay>();
    type.Field<&Self::_skillVariantDisplay>().Shows<SkillVariant>();
}
void SkillTierPointView::Describe(Engine::TypeBuilder<SkillTierPointView>& type) {
    type.Fields<&SkillTierPointView::_newPointAdded>();
    type.Field<&SkillTierPointView::_multiStateBehaviour>().Shows<SkillTierPointView::State>();
}
void SkillTierProgressView::Describe(Engine::TypeBuilder<SkillTierProgressView>& type) {
    using Self = SkillTierProgressView;
    type.Fields<&Self::_points, &Self::_isVisibleToggle, &Self::_allTiersComplete, &Self::_tierNumberToggle, &Self::_tierNumber, &Self::_tierVisual,
                &Self::_showEmptyPoints>();
}

}  // namespace Entities::Level
