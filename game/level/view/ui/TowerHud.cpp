/*
 * Keeps a card in step with the tower in its grid cell, and sizes the column of cards. LinkTower
 * stores the controller, whose weapon OnFrame polls, and the instance, whose skill upgrades arrive
 * by signal. _linkedInstance is the tower in the cell, while _displayedInstance is the one whose
 * card has a place, so they differ while a new card waits. The wait ends in AppearWhenUncovered,
 * or earlier when ReserveSlotForCard takes the place and RevealReservedSlot shows the card later.
 * Both ways pass through ShowSlot, whose signal makes TowerHudPanel measure the column again.
 */
#include "game/level/view/ui/TowerHud.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/tween/Sequence.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/towers/progression/TowerLevelVisualDefinitions.h"
#include "game/level/fight/towers/progression/TowerSkillTier.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/ChargeBars.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// Calls the base last, because the base may show the view immediately.
void TowerHUD::OnCreate() {
    SetToggle(_toggleActive, false, true);
    if (_layoutElement) _layoutElement->SetIgnoreLayout(true);
    if (_towerRangeButton) {
        _towerRangeButton->Clicked.AddListener({this, &TowerHUD::OnRangeClicked});
        _towerRangeButton->GetObject().SetActive(false);
    }
    AViewBehaviour::OnCreate();
}

// Towers that exist when the level begins are shown without an animation.
void TowerHUD::OnShow() {
    _gridController = CurrentLevel::Get<GridController>();
    if (!_gridController) return;
    _linkedCell = _gridController->TryGetSlotCell(_towerSlotIndex);
    if (_linkedCell) {
        ListenWhileShown(_linkedCell->SignalOccupiedTowerChanged(), {this, &TowerHUD::OnOccupiedTowerChanged});
        LinkTower(_linkedCell->OccupiedTower(), _wasShown);
    }
    // Not reached without a grid, so the first link after the grid exists still happens without an
    // animation.
    _wasShown = true;
}

// Leaves _displayedInstance as it is. If the same tower is still in the cell at the next OnShow,
// its card returns at once instead of waiting to appear.
void TowerHUD::OnHide() {
    UnlinkTower();
    _linkedCell = nullptr;
}

void TowerHUD::OnOccupiedTowerChanged() { LinkTower(_linkedCell ? _linkedCell->OccupiedTower() : nullptr, true); }

// Connects the card with the controller of its tower. An upgraded tower has a new controller, but the same instance, so its card remains.
void TowerHUD::LinkTower(TowerController* tower, bool animate) {
    // Must come first, because it ends the subscriptions and the pending appearance of the
    // previous tower. For an empty cell, this is all that happens.
    UnlinkTower();
    if (!tower || !tower->Instance()) return;
    _linkedTower = tower;
    _linkedInstance = tower->Instance();
    // Until the wait ends, _displayedInstance keeps its old value, so IsTowerDisplayed returns
    // false and the panel reserves no height for the card.
    if (animate && _linkedInstance != _displayedInstance) {
        _appearance = AppearWhenUncovered(_linkedInstance);
    } else {
        _displayedInstance = _linkedInstance;
        Show(false);
    }
    AAttachmentController* weapon = tower->Attachment();
    // Each reference stays null if the weapon lacks that ability. The meter, the ammo and the
    // range button check for this.
    _weaponWithMagazine = Engine::As<IWeaponWithMagazine>(weapon);
    _weaponWithCooldown = Engine::As<IWeaponWithCooldown>(weapon);
    _weaponWithRange = Engine::As<IWeaponWithRangeVisualizer>(weapon);
    bool hasInfoButton = _infoBubbleButton && _infoBubbleButton->GetObject().IsActive();
    if (_towerRangeButton) _towerRangeButton->GetObject().SetActive(_weaponWithRange && !hasInfoButton);

    // Forces the next UpdateAmmo to refresh the widgets, even if the new weapon has the same ammo
    // as the previous one.
    _displayedAmmo.reset();
    _towerVisuals.ApplyPresets(_linkedInstance->Definition()->GetVisuals(_linkedInstance->Tier()));
    if (_levelVisuals) _towerVisuals.ApplyPresets(_levelVisuals->GetForLevel(_linkedInstance->Definition()->CurrentLoadoutLevel()));
    _towerSubscriptions.Listen(_linkedInstance->SignalNumActiveSkillUpgradesChanged(), {this, &TowerHUD::OnSkillUpgradesChanged});
    UpdateLevel();
    if (_chargeBehaviourController) _chargeBehaviourController->LinkTower(tower);
    // No tier has the index -1, so the progress view resets its animation state for the new tower.
    _shownSkillTier = -1;
    UpdateSkillTierProgress(false);
}

void TowerHUD::UnlinkTower() {
    // Stops a card that is still waiting, which would otherwise appear after its tower has left
    // the cell.
    std::exchange(_appearance, {}).Cancel();
    if (!_linkedInstance) return;
    // A RevealReservedSlot that comes after this does nothing, so a card without a tower stays
    // hidden.
    _slotReserved = false;
    _towerSubscriptions.End();
    _linkedInstance = nullptr;
    _linkedTower = nullptr;
    // The visualizer must be switched off before the reference is dropped, because the card can't
    // reach it afterwards.
    if (_weaponWithRange) _weaponWithRange->SetRangeVisualizerActive(false);
    _weaponWithRange = nullptr;
    _weaponWithMagazine = nullptr;
    _weaponWithCooldown = nullptr;
    if (_towerRangeButton) _towerRangeButton->GetObject().SetActive(false);
    SetToggle(_toggleActive, false);
    if (_layoutElement) _layoutElement->SetIgnoreLayout(true);
    if (_chargeBehaviourController) _chargeBehaviourController->UnlinkTower();
}

// Returns whether a window covers the level or a skill choice is in progress. The choice counts because the skill card of a new tower flies to its
// place before the choice ends.
static bool IsCovered() {
    auto* skills = AGame::Service<SkillManager>();
    if (skills && skills->IsSkillChoiceInProgress()) return true;
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    return windows && std::ranges::any_of(windows->OpenedWindows(), [](const Orvo::View::WindowDetail* window) {
               // Windows without a controller, and those that never occlude the view, don't delay
               // a card.
               const auto* controller = window->GetWindowController();
               return controller && controller->WindowOccludesView() != Orvo::View::WindowOccludingView::Never;
           });
}

// Checks again each frame. The instance is passed by value, so it stays alive during the wait, and
// it counts as displayed only once the card really gets its place.
Engine::Task<> TowerHUD::AppearWhenUncovered(std::shared_ptr<TowerInstance> instance) {
    while (IsCovered()) co_await Engine::NextFrame();
    _displayedInstance = std::move(instance);
    Show(true);
}

void TowerHUD::Show(bool animate) {
    _slotReserved = false;
    ShowSlot(animate);
    SetToggle(_toggleActive, true, !animate);
}

// Callers set _displayedInstance first, because the signal makes the panel count the cards whose
// tower is displayed.
void TowerHUD::ShowSlot(bool animate) {
    if (_layoutElement) _layoutElement->SetIgnoreLayout(false);
    _signalTowerShown.Dispatch(animate);
}

bool TowerHUD::IsTowerDisplayed() const { return _linkedInstance && _linkedInstance == _displayedInstance; }
ATowerDefinition* TowerHUD::TowerDefinition() const { return _linkedInstance ? _linkedInstance->Definition() : nullptr; }

// Gives the card its place in the column, but leaves _toggleActive off, so the space stays empty
// until RevealReservedSlot.
bool TowerHUD::ReserveSlotForCard() {
    if (!_linkedInstance || IsTowerDisplayed()) return false;
    // Otherwise the waiting task could show the card before the skill card arrives.
    std::exchange(_appearance, {}).Cancel();
    _displayedInstance = _linkedInstance;
    _slotReserved = true;
    ShowSlot(true);
    return true;
}

void TowerHUD::RevealReservedSlot() {
    // The exchange clears the reservation, so a second call has no effect. The same is true if
    // Show or UnlinkTower has already cleared it.
    if (std::exchange(_slotReserved, false) && IsTowerDisplayed()) SetToggle(_toggleActive, true);
}

void TowerHUD::OnSkillUpgradesChanged() {
    UpdateLevel();
    UpdateSkillTierProgress(true);
    PlayTowerUpgradedTween();
}

void TowerHUD::PlayTowerUpgradedTween() {
    // Skips the tween while the card is still invisible in its reserved slot, and doesn't restart
    // one that is playing. The next check also skips it while the card's own appearance is
    // animating.
    if (!_towerUpgradedTween || _slotReserved || _towerUpgradedTween->IsPlaying()) return;
    auto* appearance = Engine::As<Orvo::StateControls::TweenToggleState>(_toggleActive);
    if (!appearance || !appearance->IsAnimating()) _towerUpgradedTween->Play();
}

void TowerHUD::UpdateLevel() {
    // Needs a linked tower. Both callers run only while one is linked.
    int level = _linkedInstance->NumActiveSkillUpgrades();
    SetToggle(_toggleShowLevel, level > 0);
    SetNumber(_towerLevelDisplay, level);
}

// Shows the progress towards the active tier. With 3 tiers, index 1 is shown as tier 2 of 3, while
// index 3 is past the end, gives no progress and counts as complete.
void TowerHUD::UpdateSkillTierProgress(bool animate) {
    auto* skills = AGame::Service<SkillManager>();
    if (!_skillTierProgressView || !skills) return;
    const ATowerDefinition& tower = *_linkedInstance->Definition();
    SkillInstances towerSkills = tower.GetTowerSkills(skills->CurrentSkills());
    int count = static_cast<int>(tower.SkillTiers().size());
    int index = tower.GetActiveSkillTierIndex(towerSkills);
    std::optional<SkillTierProgress> progress = index < count ? tower.TryGetSkillTierProgress(index, towerSkills) : std::nullopt;
    // A tower that has no tiers at all is not marked as complete.
    _skillTierProgressView->SetAllTiersComplete(!progress && count > 0);
    if (!progress) {
        _skillTierProgressView->SetTier(0, 0);
        _skillTierProgressView->SetPoints(0, 0, false, false);
    } else if (index == 0 && progress->CurrentComponents == 0) {
        // Before the first component, the tier is shown without any points. _shownSkillTier isn't
        // updated here, so the first component after a new link still resets the animation state.
        _skillTierProgressView->SetTier(1, count);
        _skillTierProgressView->SetPoints(0, 0, false, false);
    } else {
        // The exchange stores the new index while comparing it with the old one, so the reset
        // happens once per change of tier.
        if (index != std::exchange(_shownSkillTier, index)) _skillTierProgressView->ResetAnimationState();
        _skillTierProgressView->SetTier(index + 1, count);
        _skillTierProgressView->SetPoints(progress->CurrentComponents, progress->Tier->RequiredComponents(), false, animate);
    }
}

void TowerHUD::OnFrame() {
    if (!_linkedTower) return;
    UpdateCooldown();
    UpdateAmmo();
}

// Updates the meter, which fills up until the tower is ready to attack.
void TowerHUD::UpdateCooldown() {
    if (!_cooldownMeterFill) return;
    // Reloading takes precedence over the cooldown between shots. With 0.5 of 2 seconds left, wait
    // is 0.25 and the meter is filled to 0.75. A weapon with neither shows a full meter.
    bool isReloading = _weaponWithMagazine && _weaponWithMagazine->IsReloading();
    float wait = 0;
    if (isReloading) wait = SafeRatio(_weaponWithMagazine->GetCurrentReloadTime(), _weaponWithMagazine->GetReloadTime());
    else if (_weaponWithCooldown) wait = SafeRatio(_weaponWithCooldown->GetCurrentCooldown(), _weaponWithCooldown->GetCooldown());
    _cooldownMeterFill->SetFillAmount(1 - wait);
    if (_cooldownMeterUnderlay) _cooldownMeterUnderlay->SetColor(isReloading ? _reloadColor : _fireCooldownColor);
}

void TowerHUD::UpdateAmmo() {
    if (!_ammoDisplay && !_toggleShowAmmo && !_toggleUnlimitedAmmo) return;
    // The default size of 0 stands for a weapon without a magazine.
    Ammo ammo;
    if (_weaponWithMagazine)
        ammo = {_weaponWithMagazine->GetCurrentAmmo(), _weaponWithMagazine->GetMagazineSize(), _weaponWithMagazine->HasUnlimitedAmmo()};
    // Runs every frame, so the widgets are touched only after a change. An empty _displayedAmmo
    // equals nothing, which lets the first update through.
    if (_displayedAmmo == ammo) return;
    bool hasMagazine = ammo.size > 0;
    // Compares with the previous ammo, so it must run before _displayedAmmo is overwritten. Firing
    // a shot doesn't set the toggle again.
    if (!_displayedAmmo || (_displayedAmmo->size > 0) != hasMagazine) SetToggle(_toggleShowAmmo, hasMagazine);
    _displayedAmmo = ammo;
    bool isUnlimited = hasMagazine && ammo.isUnlimited;
    if (_toggleUnlimitedAmmo && _toggleUnlimitedAmmo->State() != isUnlimited) _toggleUnlimitedAmmo->SetState(isUnlimited);
    // Without a magazine the old text remains, but _toggleShowAmmo is off by then.
    if (hasMagazine) SetText(_ammoDisplay, ammo.isUnlimited ? UNLIMITED_AMMO_TEXT : fmt::format("{}/{}", ammo.count, ammo.size));
}

// Shows the range of only one tower at a time.
void TowerHUD::OnRangeClicked() {
    if (!_weaponWithRange) return;
    bool show = !_weaponWithRange->IsRangeVisualizerActive();
    // Passes its own weapon as the exception, then switches that one separately. A second click
    // hides the range again.
    if (show && _gridController) _gridController->HideRangeVisualizers(_weaponWithRange.Get());
    _weaponWithRange->SetRangeVisualizerActive(show);
}

static void SetHeight(Engine::RectTransform& target, float height) { target.SetSizeAlong(Engine::Axis::Vertical, height); }

void TowerHudPanel::OnCreate() {
    GetObject().ForEachInChildren<TowerHUD>(true, [this](TowerHUD& hud) {
        _huds.emplace_back(&hud);
        // The value of the signal becomes the animated argument of UpdateHeight.
        hud.SignalTowerShown().AddListener({this, &TowerHudPanel::UpdateHeight});
    });
    UpdateHeight(false);
}

void TowerHudPanel::OnDestroy() {
    // The sequence changes the size of this panel and its background, so it must not outlive them.
    if (_growth) _growth->Kill();
}

// Finds a card by its linked tower, even if that card is still waiting to appear, so a slot can be
// reserved on it.
TowerHUD* TowerHudPanel::TryGetHud(const ATowerDefinition& tower) const {
    auto found = std::ranges::find_if(_huds, [&](const auto& hud) { return hud && hud->TowerDefinition() == &tower; });
    return found == _huds.end() ? nullptr : found->Get();
}

float TowerHudPanel::GetStackHeight() const {
    auto* layout = GetComponent<Engine::LinearLayoutGroup>();
    auto count = static_cast<float>(std::ranges::count_if(_huds, [](const auto& hud) { return hud && hud->IsTowerDisplayed(); }));
    // Three cards with a spacing of 10 have two gaps, so 20. The limit keeps an empty column from
    // getting a negative gap.
    float gaps = layout ? layout->Spacing() * std::max(count - 1, 0.0f) : 0;
    return _recordHeight * count + gaps + (layout ? layout->GetPadding().Along(Engine::Axis::Vertical) : 0);
}

void TowerHudPanel::UpdateHeight(bool animated) {
    // Two sequences must not change the same heights at once. The new one reads the current size,
    // so growth that was interrupted continues from where it stopped.
    if (_growth) _growth->Kill();
    auto& panel = *Engine::As<Engine::RectTransform>(&GetTransform());
    float height = GetStackHeight();
    if (!animated) {
        SetHeight(panel, height);
        // The belt is always taller than the stack by _beltPadding: with the default 517, a stack
        // of 130 gives 647.
        if (_background) SetHeight(*_background, height + _beltPadding);
        return;
    }
    auto grow = [this](Engine::RectTransform& target, float to) -> Engine::Tween& {
        return Engine::Animate(
                   target, [](const Engine::RectTransform& rect) { return rect.Size().y; }, SetHeight, to, _growDuration)
            .SetEase({_growEase, _growOvershoot});
    };
    Engine::Sequence& growth = Engine::NewSequence();
    // The delay comes first, then the panel grows. Join lets the background grow together with it
    // instead of after it.
    growth.AppendInterval(_growDelay).Append(grow(panel, height));
    if (_background) growth.Join(grow(*_background, height + _beltPadding));
    // Lets the column grow even while the game's time is slowed or stopped.
    growth.SetUnscaled();
    _growth = &growth;
}

void TowerHUD::Describe(Engine::TypeBuilder<TowerHUD>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&TowerHUD::_towerSlotIndex, &TowerHUD::_toggleActive, &TowerHUD::_layoutElement, &TowerHUD::_toggleShowLevel,
                &TowerHUD::_cooldownMeterFill, &TowerHUD::_cooldownMeterUnderlay, &TowerHUD::_fireCooldownColor, &TowerHUD::_reloadColor,
                &TowerHUD::_towerRangeButton, &TowerHUD::_infoBubbleButton, &TowerHUD::_towerLevelDisplay, &TowerHUD::_toggleShowAmmo,
                &TowerHUD::_ammoDisplay, &TowerHUD::_toggleUnlimitedAmmo, &TowerHUD::_towerVisuals, &TowerHUD::_levelVisuals,
                &TowerHUD::_chargeBehaviourController, &TowerHUD::_towerUpgradedTween>();
    // The former names let data saved under them still reach this field.
    type.Field<&TowerHUD::_skillTierProgressView>().FormerName("specialSkillUnlockPointsView").FormerName("specialSkillUnlockPointsDisplay");
}

void TowerHudPanel::Describe(Engine::TypeBuilder<TowerHudPanel>& type) {
    using Self = TowerHudPanel;
    type.Fields<&Self::_background, &Self::_beltPadding, &Self::_growDelay, &Self::_growDuration, &Self::_growEase, &Self::_growOvershoot>();
    // The misspelling is deliberate: a former name must match the saved data letter for letter.
    type.Field<&Self::_recordHeight>().FormerName("recordHeigt");
}

}  // namespace Entities::Level
