/*
 * Shows the health and shield of units as bars and numbers. A bar is bound to a unit by
 * Initialize, which subscribes to its signals; each change of health then reads the unit's values
 * again and moves the fill. With several bars, the total health is split into equal parts, and
 * crossing a border empties the old bar before the next one appears. The variants add a shield, a
 * position that follows the unit and hides in crowds, or a boss bar that switches itself off when
 * its unit is gone.
 */
#include "game/level/view/feedback/HealthBars.h"

#include "engine/objects/StageObject.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/widgets/progress/AProgressDisplay.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/view/feedback/WorldUIComponent.h"
#include "game/level/view/feedback/WorldUIController.h"

namespace Entities::Level {

using Orvo::CustomUI::AProgressDisplay;

namespace {

// Rounds down, so 99.9 is shown as 99 and a living unit with 0.4 health as 0.
std::string Whole(float value) { return fmt::format("{}", static_cast<long long>(std::floor(value))); }
void Set(const Engine::Ref<Engine::Text>& text, std::string value) {
    if (text) text->SetText(std::move(value));
}

}  // namespace

void BaseHealthBarDisplay::Initialize(IDamageable& target) {
    UnsubscribeFromTarget();
    _target = &target;
    // Back to a single bar, so SetMultiBarConfig must be called after this method, not before.
    _barCount = 1;
    _lastBar = -1;
    _isChangingBar = false;
    // Stops a bar change that is still waiting for the previous unit; otherwise its delayed call
    // would refill the bar of the new one.
    Engine::Tweens::KillTarget(this);
    // Saved only once, because later the image may already have the colour of one of several bars.
    if (_fillImage && !_defaultFillColor) _defaultFillColor = _fillImage->GetColor();
    _subscriptions.Listen(target.HealthChangedSignal(), {this, &BaseHealthBarDisplay::OnHealthChanged});
    _subscriptions.Listen(target.DiedSignal(), {this, &BaseHealthBarDisplay::OnTargetGone});
    _subscriptions.Listen(target.TerminatedSignal(), {this, &BaseHealthBarDisplay::OnTargetGone});
    UpdateHealth(false);
}

void BaseHealthBarDisplay::SetMultiBarConfig(int barCount) {
    // Counts below 1 are treated as a single bar, which also keeps the division by the count
    // valid.
    _barCount = std::max(barCount, 1);
    if (_multiBarToggle) _multiBarToggle->SetState(_barCount > 1, true);
    if (_barCount > 1) return UpdateHealth(false);
    // A bar that is used again may still have the colour of an earlier unit with several bars.
    if (_fillImage && _defaultFillColor) _fillImage->SetColor(*_defaultFillColor);
    if (_nextBarFillImage) _nextBarFillImage->SetEnabled(true);
}

void BaseHealthBarDisplay::OnHealthChanged(float, float now) {
    if (now >= 0) UpdateHealth(true);
}

float BaseHealthBarDisplay::VisibleFill(float fill) const {
    if (!_minFillAmount.IsToggled || fill <= 0) return fill;
    return _minFillAmount.Field + std::clamp(fill, 0.0f, 1.0f) * (1 - _minFillAmount.Field);
}

// At the border between two bars, returns the lower bar as full instead of the upper one as empty.
BaseHealthBarDisplay::Bar BaseHealthBarDisplay::CurrentBar(float health, float maxHealth) const {
    // An index equal to the bar count means that all bars are gone. With 3 bars and a maximum of
    // 300, each holds 100: health 250 gives index 0 with fill 0.5, and health 200 gives index 1
    // with fill 1.
    if (health <= 0 || maxHealth <= 0) return {_barCount, 0};
    float perBar = maxHealth / static_cast<float>(_barCount);
    int fullBelow = health >= maxHealth ? _barCount - 1 : std::clamp(static_cast<int>(health / perBar), 0, _barCount - 1);
    float fill = std::clamp((health - static_cast<float>(fullBelow) * perBar) / perBar, 0.0f, 1.0f);
    if (fill == 0 && fullBelow > 0) return {_barCount - fullBelow, 1};
    return {_barCount - 1 - fullBelow, fill};
}

void BaseHealthBarDisplay::UpdateHealth(bool animate) {
    IDamageable* target = Target();
    if (!target) return;
    float health = target->CurrentHealth(), maxHealth = target->MaxHealth();
    Set(_healthText, Whole(health));
    Set(_maxHealthText, Whole(maxHealth));
    if (_barCount < 2) return ShowFill(VisibleFill(maxHealth > 0 ? health / maxHealth : 0), animate);

    Bar bar = CurrentBar(health, maxHealth);
    float fill = VisibleFill(bar.fill);
    // Updated even while a bar is being emptied. The call that ends the change then finds no
    // further border to cross and goes straight to the latest bar, even if several were lost
    // meanwhile.
    int previousBar = std::exchange(_lastBar, bar.index);
    if (_isChangingBar) return;
    // Shown directly if there is no earlier bar to empty, if the bar is the same, or if no health
    // is left and no next bar would follow.
    if (!animate || !_animateHealthChange || previousBar < 0 || previousBar == bar.index || health <= 0) {
        ShowFill(fill, animate);
        return ShowBar(bar.index);
    }
    // Empties the old bar first. Later changes are shown after that.
    _isChangingBar = true;
    ShowFill(0, true);
    // Waits as long as the emptying takes, then starts the new bar full, so that it drains from
    // there to its real fill. The target lets Initialize cancel the call.
    Engine::DelayedCall(_animationDuration, {this,
                                             [this] {
                                                 _isChangingBar = false;
                                                 ShowFill(1, false);
                                                 UpdateHealth(true);
                                             }})
        .SetUnscaled()
        .SetTarget(this);
}

void BaseHealthBarDisplay::Animate(Engine::Slider& bar, float value, bool animate) const {
    // An older animation would go on writing its own values over the new one.
    Engine::Tweens::KillTarget(&bar);
    if (animate && _animateHealthChange)
        Engine::Animate(bar, &Engine::Slider::Value, &Engine::Slider::SetValue, value, _animationDuration).SetUnscaled();
    else bar.SetValue(value);
}

void BaseHealthBarDisplay::ShowFill(float fill, bool animate) {
    if (_healthBar) Animate(*_healthBar, fill, animate);
    AProgressDisplay* progress = _healthProgressBar.Get();
    if (!progress) return;
    Engine::Tweens::KillTarget(progress);
    if (animate && _animateHealthChange)
        Engine::Animate(*progress, &AProgressDisplay::Progress, &AProgressDisplay::SetProgress, fill, _animationDuration).SetUnscaled();
    else progress->SetProgress(fill);
}

// With 3 bars, index 0 shows "x3" and 0 destroyed, and index 3 shows "x0" and 3 destroyed. In the
// last case the colours stay as they are, because there is no bar left to paint.
void BaseHealthBarDisplay::ShowBar(int index) {
    Set(_remainingBarCountText, fmt::format("x{}", _barCount - index));
    Set(_barsDestroyedText, fmt::format("{}", index));
    if (_barColors.empty() || index >= _barCount) return;
    // Colours repeat if there are more bars than colours: with 6 colours, index 7 gets the second
    // one.
    if (_fillImage) _fillImage->SetColor(_barColors[index % _barColors.size()]);
    if (!_nextBarFillImage) return;
    // The image behind the fill previews the next bar; the last bar has none behind it.
    _nextBarFillImage->SetEnabled(index + 1 < _barCount);
    _nextBarFillImage->SetColor(_barColors[(index + 1) % _barColors.size()]);
}

void PlayerHealthBarDisplay::Initialize(IDamageable& target) {
    // Must come first, because it ends all subscriptions, including one to the shield made before
    // it.
    BaseHealthBarDisplay::Initialize(target);
    _player = Engine::As<PlayerController>(&target);
    // Without a player there is no shield subscription either, so ShowShield isn't called with a
    // null player.
    if (!_player) return;
    _subscriptions.Listen(_player->ShieldChangedSignal(), {this, &PlayerHealthBarDisplay::OnShieldChanged});
    ShowShield(_player->Shield(), false);
}

void PlayerHealthBarDisplay::ShowShield(float shield, bool animate) {
    float maxShield = _player->MaxShield();
    if (_shieldBar) Animate(*_shieldBar, maxShield > 0 ? shield / maxShield : 0, animate);
}

void ShieldDisplay::Initialize(PlayerController& player) {
    // Ends the subscription to an earlier hero, whose shield would otherwise still change the
    // number.
    _subscriptions.End();
    _subscriptions.Listen(player.ShieldChangedSignal(), {this, &ShieldDisplay::UpdateShield});
    UpdateShield(0, player.Shield());
}

void ShieldDisplay::UpdateShield(float, float now) {
    Set(_shieldText, Whole(now));
    // Matches the rounded number: a shield of 0.6 is shown as 0 and counts as no shield.
    if (_hasShieldToggle) _hasShieldToggle->SetState(now >= 1);
}

// Stops following the unit, because both the bar and the unit return to their pools and may be reused.
void WorldUIHealthBarDisplay::OnTargetGone() {
    // Comes before the signal, because a listener may reuse the bar at once, and unsubscribing
    // afterwards would cut off its new unit.
    UnsubscribeFromTarget();
    _destroySignal.Dispatch();
}

void WorldUIHealthBarDisplay::SetTransformToFollow(Engine::Transform& place, float scale) {
    _anchor = &place;
    GetTransform().SetLocalScale(Engine::Vector3(scale));
    // Places the bar at once instead of leaving it at its old position until the next late frame.
    OnLateFrame();
}

void WorldUIHealthBarDisplay::UpdateHealth(bool animate) {
    BaseHealthBarDisplay::UpdateHealth(animate);
    IDamageable* target = Target();
    if (!target || !_canvasGroup) return;
    // Whether the bar was following must be read before SetEnabled changes it. A bar that returns
    // has missed its late frames, so it is moved to the unit right away.
    bool isSeen = !ShouldHide(*target), wasFollowing = IsEnabled();
    _canvasGroup->SetAlpha(isSeen ? 1 : 0);
    SetEnabled(isSeen);  // a hidden bar doesn't need to follow its unit
    if (isSeen && !wasFollowing && _anchor) WorldUIComponent::MoveTo(GetObject(), *_anchor);
}

bool WorldUIHealthBarDisplay::ShouldHide(IDamageable& target) const {
    return target.HealthbarBehaviour() == HealthbarBehaviour::VisibleIfDamaged && (target.CurrentHealth() >= target.MaxHealth() || IsCrowd());
}

// Hidden bars only return below 80% of the crowd's size, so that they don't flash when single enemies die and appear. They stay hidden if no enemy is
// left, because the list is also cleared after a defeat, when the enemies are still visible.
bool WorldUIHealthBarDisplay::IsCrowd() const {
    if (_crowdSize <= 0) return false;
    const Battlefield* field = CurrentLevel::Battlefield();
    auto* bars = Orvo::Core::AGame::Service<WorldUIController>();
    int count = field ? field->Enemies().Count() : 0;
    // With a crowd size of 20, bars hide from 20 enemies on. While the controller reports a crowd,
    // they stay hidden down to 16 and return at 15.
    return count >= _crowdSize || (bars && bars->IsCrowded() && (count == 0 || count >= _crowdSize * 4 / 5));
}

void WorldUIHealthBarDisplay::OnLateFrame() {
    // With nothing left to follow, the bar asks its owner to take it back.
    if (!_anchor) return _destroySignal.Dispatch();
    WorldUIComponent::MoveTo(GetObject(), *_anchor);
}

void ScreenBossHealthBarDisplay::Show(IDamageable& target, int barCount) {
    GetObject().SetActive(true);
    // Initialize resets the bar to a single one, so the number of bars has to follow it.
    Initialize(target);
    SetMultiBarConfig(barCount);
}

void ScreenBossHealthBarDisplay::OnTargetGone() {
    UnsubscribeFromTarget();
    // Switched off before the signal, so listeners already find the bar inactive and may show the
    // next boss in it.
    GetObject().SetActive(false);
    _bossDefeated.Dispatch();
}

void BaseHealthBarDisplay::Describe(Engine::TypeBuilder<BaseHealthBarDisplay>& type) {
    using Self = BaseHealthBarDisplay;
    type.Fields<&Self::_healthBar, &Self::_healthProgressBar, &Self::_healthText, &Self::_maxHealthText, &Self::_minFillAmount,
                &Self::_animateHealthChange, &Self::_animationDuration>();
    type.Field<&Self::_remainingBarCountText>().FormerName("barCountText");
    type.Fields<&Self::_barsDestroyedText, &Self::_fillImage, &Self::_nextBarFillImage, &Self::_multiBarToggle, &Self::_barColors>();
}
void PlayerHealthBarDisplay::Describe(Engine::TypeBuilder<PlayerHealthBarDisplay>& type) {
    type.Base<BaseHealthBarDisplay>();
    type.Field<&PlayerHealthBarDisplay::_shieldBar>();
}
void ShieldDisplay::Describe(Engine::TypeBuilder<ShieldDisplay>& type) {
    type.Fields<&ShieldDisplay::_shieldText, &ShieldDisplay::_hasShieldToggle>();
}
void WorldUIHealthBarDisplay::Describe(Engine::TypeBuilder<WorldUIHealthBarDisplay>& type) {
    type.Base<BaseHealthBarDisplay>();
    type.Fields<&WorldUIHealthBarDisplay::_canvasGroup, &WorldUIHealthBarDisplay::_crowdSize>();
}
// The boss bar has no Describe of its own, so the name refers to the one inherited from the base
// class.
static const Engine::Described<ScreenBossHealthBarDisplay> described;

}  // namespace Entities::Level
