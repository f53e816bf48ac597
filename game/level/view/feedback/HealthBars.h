#pragma once

#include "engine/math/Color.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/definitions/ToggleableField.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

class PlayerController;

// Shows the health of one unit. A unit with much health has several bars on top of each other, each in its own colour.
class BaseHealthBarDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BaseHealthBarDisplay>& type);

    virtual void Initialize(IDamageable& target);
    void SetMultiBarConfig(int barCount);
    virtual void UpdateHealth(bool animate);
    void UnsubscribeFromTarget() {
        _subscriptions.End();
        _target = nullptr;
    }
    IDamageable* Target() const { return _target.Get() ? static_cast<IDamageable*>(_target.Get()) : nullptr; }

protected:
    // Called when the unit has died or has left the level; does nothing in this class, because the hero may be revived and keeps the same bar.
    virtual void OnTargetGone() {}
    void Animate(Engine::Slider& bar, float value, bool animate) const;

    Engine::Subscriptions _subscriptions;  // subscriptions to the unit; they end when the bar shows another unit

private:
    // The bar that is being emptied, counted from the first, and its fill (0 to 1).
    struct Bar {
        int index = 0;
        float fill = 0;
    };
    Bar CurrentBar(float health, float maxHealth) const;
    float VisibleFill(float fill) const;
    void OnHealthChanged(float before, float now);
    void ShowBar(int index);
    void ShowFill(float fill, bool animate);

    Engine::Ref<Engine::Slider> _healthBar;
    Engine::Ref<Orvo::CustomUI::AProgressDisplay> _healthProgressBar;
    Engine::Ref<Engine::Text> _healthText;
    Engine::Ref<Engine::Text> _maxHealthText;
    Orvo::Utils::ToggleableField<float> _minFillAmount{0.05f, true};  // least fill of the bar, so that a unit with little health doesn't look dead
    bool _animateHealthChange = false;
    float _animationDuration = 0.3f;
    Engine::Ref<Engine::Text> _remainingBarCountText;
    Engine::Ref<Engine::Text> _barsDestroyedText;
    Engine::Ref<Engine::Image> _fillImage;
    Engine::Ref<Engine::Image> _nextBarFillImage;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _multiBarToggle;
    std::vector<Engine::Color> _barColors{{0.9f, 0.15f, 0.15f, 1}, {0.9f, 0.85f, 0.1f, 1}, {0.2f, 0.8f, 0.2f, 1},
                                          {0.2f, 0.5f, 0.9f, 1},   {1, 0.55f, 0, 1},       {0.6f, 0.2f, 0.8f, 1}};

    UnitRef _target;
    int _barCount = 1;
    int _lastBar = -1;
    bool _isChangingBar = false;
    std::optional<Engine::Color> _defaultFillColor;
};

// The hero's health bar, with the shield on top.
class PlayerHealthBarDisplay : public BaseHealthBarDisplay {
public:
    static void Describe(Engine::TypeBuilder<PlayerHealthBarDisplay>& type);
    void Initialize(IDamageable& target) override;

private:
    void OnShieldChanged(float, float now) { ShowShield(now, true); }
    void ShowShield(float shield, bool animate);
    Engine::Ref<Engine::Slider> _shieldBar;
    Engine::Ref<PlayerController> _player;
};

// Shows the shield as a number.
class ShieldDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShieldDisplay>& type);
    void Initialize(PlayerController& player);

private:
    void UpdateShield(float before, float now);
    Engine::Ref<Engine::Text> _shieldText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasShieldToggle;
    Engine::Subscriptions _subscriptions;
};

// A health bar that follows a unit on the screen.
class WorldUIHealthBarDisplay : public BaseHealthBarDisplay {
public:
    static void Describe(Engine::TypeBuilder<WorldUIHealthBarDisplay>& type);
    void SetTransformToFollow(Engine::Transform& place, float scale);
    void UpdateHealth(bool animate) override;
    // Returns whether there are too many enemies to show the bars of those that are damaged.
    bool IsCrowd() const;
    // Sent when the unit is gone. The owner then returns the bar to its pool.
    Engine::Signal<>& DestroySignal() { return _destroySignal; }

protected:
    void OnLateFrame() override;
    void OnTargetGone() override;

private:
    bool ShouldHide(IDamageable& target) const;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    int _crowdSize = 0;  // from this number of enemies on, bars of the type VisibleIfDamaged are hidden; 0 for no limit
    Engine::Ref<Engine::Transform> _anchor;
    Engine::Signal<> _destroySignal;
};

// The large bar of a boss.
class ScreenBossHealthBarDisplay : public BaseHealthBarDisplay {
public:
    void Show(IDamageable& target, int barCount);
    bool IsActive() const { return Target() && GetObject().IsActive(); }
    Engine::Signal<>& BossDefeated() { return _bossDefeated; }

private:
    void OnTargetGone() override;
    Engine::Signal<> _bossDefeated;
};

}  // namespace Entities::Level
