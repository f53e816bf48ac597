#pragma once

#include "engine/math/Color.h"
#include "engine/tween/Ease.h"
#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Level {

class ATowerDefinition;
class CellController;
class ChargeBehaviourController;
class GridController;
class IWeaponWithCooldown;
class IWeaponWithMagazine;
class IWeaponWithRangeVisualizer;
class SkillTierProgressView;
class TowerController;
class TowerInstance;
class TowerLevelVisualDefinitions;

// The card of one place on the build grid. Shows the tower, its cooldown and its progress. A card without a tower takes no space. A new card appears
// when no window covers the level, or when the skill card that flies to it arrives.
class TowerHUD : public Orvo::View::AViewBehaviour {
public:
    static constexpr const char* UNLIMITED_AMMO_TEXT = "∞";
    static void Describe(Engine::TypeBuilder<TowerHUD>& type);

    bool IsTowerDisplayed() const;
    ATowerDefinition* TowerDefinition() const;
    // Makes room for a skill card that flies to this place. Returns false if there is no tower, or if it is shown already.
    bool ReserveSlotForCard();
    void RevealReservedSlot();
    void PlayTowerUpgradedTween();
    // Sent when the tower's card gets its place in the column. The card itself may appear later, when the skill card that flies to it arrives. The
    // value is true if the column changes its height with an animation.
    Engine::Signal<bool>& SignalTowerShown() { return _signalTowerShown; }

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void OnOccupiedTowerChanged();
    void LinkTower(TowerController* tower, bool animate);
    void UnlinkTower();
    Engine::Task<> AppearWhenUncovered(std::shared_ptr<TowerInstance> instance);
    void Show(bool animate);
    void ShowSlot(bool animate);

    void OnSkillUpgradesChanged();
    void OnRangeClicked();
    void UpdateLevel();
    void UpdateSkillTierProgress(bool animate);
    void UpdateCooldown();
    void UpdateAmmo();

    // Set by designers.
    int _towerSlotIndex = 0;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleActive;
    Engine::Ref<Engine::LayoutElement> _layoutElement;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleShowLevel;
    Engine::Ref<Engine::Image> _cooldownMeterFill;
    Engine::Ref<Engine::Image> _cooldownMeterUnderlay;
    Engine::Color _fireCooldownColor{0.6f, 0.6f, 0.6f, 1};
    Engine::Color _reloadColor{0.37f, 0.37f, 0.37f, 1};
    Engine::Ref<Engine::Button> _towerRangeButton;  // shows the tower's range; only visible if there is no info button
    Engine::Ref<Engine::Button> _infoBubbleButton;
    Engine::Ref<Engine::Text> _towerLevelDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleShowAmmo;
    Engine::Ref<Engine::Text> _ammoDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleUnlimitedAmmo;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisuals;
    Engine::Ref<TowerLevelVisualDefinitions> _levelVisuals;
    Engine::Ref<ChargeBehaviourController> _chargeBehaviourController;
    Engine::Ref<SkillTierProgressView> _skillTierProgressView;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _towerUpgradedTween;

    Engine::Ref<GridController> _gridController;
    Engine::Ref<CellController> _linkedCell;
    Engine::Ref<TowerController> _linkedTower;
    std::shared_ptr<TowerInstance> _linkedInstance;
    Engine::Subscriptions _towerSubscriptions;
    Engine::Ref<IWeaponWithRangeVisualizer> _weaponWithRange;
    Engine::Ref<IWeaponWithMagazine> _weaponWithMagazine;
    Engine::Ref<IWeaponWithCooldown> _weaponWithCooldown;
    std::shared_ptr<TowerInstance> _displayedInstance;
    Engine::Task<> _appearance;
    struct Ammo {
        int count = 0, size = 0;
        bool isUnlimited = false;
        bool operator==(const Ammo&) const = default;
    };
    std::optional<Ammo> _displayedAmmo;
    int _shownSkillTier = -1;
    bool _wasShown = false;
    bool _slotReserved = false;
    Engine::Signal<bool> _signalTowerShown;
};

// The column of cards, and the belt behind it. The height of the belt depends on the number of cards.
class TowerHudPanel : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerHudPanel>& type);
    TowerHUD* TryGetHud(const ATowerDefinition& tower) const;
    float GetStackHeight() const;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void UpdateHeight(bool animated);

    Engine::Ref<Engine::RectTransform> _background;
    float _beltPadding = 517;
    float _recordHeight = 130;
    float _growDelay = 0.25f;
    float _growDuration = 0.3f;
    Engine::Ease _growEase = Engine::Ease::OutQuad;
    float _growOvershoot = 2;
    std::vector<Engine::Ref<TowerHUD>> _huds;
    Engine::Ref<Engine::Sequence> _growth;
};

}  // namespace Entities::Level
