#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinViews.h"

namespace Engine {
class ParticleSystem;
}
namespace Entities::Level {
class ActiveAbilityListDisplay;
class AggregatedBonusListDisplay;
class LevelableModifierValueDisplay;
}  // namespace Entities::Level
namespace Entities::Utils {
class StarLevelDisplay;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::CustomUI {
class AProgressBarController;
}
namespace Orvo::Rewards {
class ResourceSourceController;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}
namespace Orvo::View {
class WindowDefinition;
}

// What skins that are collected in shards have besides: shards, stars and bonuses.
namespace Entities::Skins {

using SkinAtomicDisplay = Orvo::CustomUI::AChildAtomicDisplay<SkinDisplayData>;

// So many shards of a skin, beside those that the player has.
class GachaSkinCurrencyDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyDisplay>& type);
    void DisplayAmount(AGachaSkinDefinition* skin, int amount);
    AGachaSkinDefinition* SkinDefinition() const { return _skin.Get(); }
    int Amount() const { return _amount; }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::TextRef _amountText, _currentOwnedCurrencyText;
    Orvo::View::ToggleRef _hasEnoughCurrencyToggle;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _progressBar;
    Engine::Ref<AGachaSkinDefinition> _skin;
    int _amount = 0;
};

// The stars of a skin, what the next one costs, and the buttons that buy it.
class GachaSkinDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinDisplay>& type);

protected:
    void OnCreate() override;
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    // When the skin that was seen has more stars than a moment ago.
    void Celebrate(AGachaSkinDefinition& skin, int stars);
    void ShowPrices(AGachaSkinDefinition& skin);
    void OnUnlockClicked();
    void OnUpgradeClicked();
    void OnStarUpClicked();

    Engine::Ref<Utils::StarLevelDisplay> _starLevelDisplay, _nextStarDisplay;
    Orvo::View::ToggleRef _isMaxLevelToggle, _notificationToggle, _onlyEventUnlockableToggle, _isUnlockableToggle, _canUpgradeToggle, _showUnlockToggle,
        _showUniversalToggle;
    Engine::Ref<GachaSkinCurrencyDisplay> _upgradeCurrencyDisplay, _unlockCurrencyDisplay;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _universalCurrencyDisplay;  // what has to stand in for missing shards
    Engine::Ref<Engine::Button> _unlockButton, _directUpgradeButton, _starUpWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _unlockedWindow, _starUpWindow;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _unlockAnimation, _upgradeAnimation;
    Engine::Ref<Engine::ParticleSystem> _unlockParticles, _upgradeParticles;
    Engine::Ref<AGachaSkinDefinition> _skin;  // the player's own
    int _shownStars = 0;
};

// What a skin brings to who wears it, and to everybody who has it.
class GachaSkinBonusDisplay : public SkinAtomicDisplay {
public:
    using Rows = Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay>;
    static void Describe(Engine::TypeBuilder<GachaSkinBonusDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Rows _equippedBonuses, _collectionBonuses;
};

// What the player can do in a battle while he wears it.
class SkinAbilitiesDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinAbilitiesDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Engine::Ref<Level::ActiveAbilityListDisplay> _abilities;
};

// What a skin brings to everybody who has it, at the stars that it has.
class SkinCollectionBonusDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkinCollectionBonusDisplay>& type);
    void DisplaySkin(const AGachaSkinDefinition& skin);

private:
    Orvo::VisualPresets::VisualSwitcherBundle _skinVisuals;
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
};

// What all skins that the player has bring him together, and each of them.
class GachaSkinCollectionBonusesController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCollectionBonusesController>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
    std::vector<Engine::Ref<ASkinModuleDefinition>> _modules;
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
    Orvo::CustomUI::DynamicStageObjectList<SkinCollectionBonusDisplay> _skins;
    Orvo::View::ToggleRef _noBonusesToggle;
};

// Windows, each opened with a skin

class GachaSkinWindowController : public Orvo::View::WindowController<AGachaSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinWindowController>& type);

protected:
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override;

private:
    Engine::Ref<SkinDisplayController> _skinDisplay;
};

// Somebody new is there.
class SkinUnlockedWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<SkinUnlockedWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override;

private:
    void OnSkipClicked();
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _revealAnimation;
    Engine::Ref<Engine::Button> _skipButton;
};

// What the next star brings. It closes when that is bought.
class StarUpWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<StarUpWindowController>& type);

protected:
    void OnCreate() override;

private:
    void OnConfirmClicked();
    Engine::Ref<Engine::Button> _confirmButton;
};

// Where there are more shards of it.
class GachaSkinCurrencyInfoWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowController>& type);

protected:
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override;

private:
    Engine::Ref<Orvo::Rewards::ResourceSourceController> _sources;
};
class GachaSkinCurrencyInfoWindowButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowButton>& type);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// Touched, shards tell whose they are and how many the player has.
using GachaSkinCurrencyData = std::pair<Engine::Ref<AGachaSkinDefinition>, int>;

class GachaSkinCurrencyInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<GachaSkinCurrencyData> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleButton>& type);

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
};
class GachaSkinCurrencyInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<GachaSkinCurrencyData>> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleController>& type);

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<GachaSkinCurrencyData>& definition) override;

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Orvo::VisualPresets::VisualSwitcherBundle _genericVisuals;
};

// Among rewards

class GachaCurrencyRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardInstanceDisplay>& type);
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override;

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _gachaDisplay;
};
class GachaCurrencyRewardPresetDisplay : public Orvo::Rewards::ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardPresetDisplay>& type);
    bool CanDisplayReward(const Orvo::Rewards::ARewardPreset& preset) const override;
    void DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset, const Orvo::Rewards::GeneratorContext* context) override;

private:
    Orvo::View::ToggleRef _isSpecificSkinToggle;
    Engine::Ref<GachaSkinCurrencyDisplay> _gachaCurrencyDisplay;
    Orvo::View::TextRef _randomAmountText;
};
class SkinRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardInstanceDisplay>& type);
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override;

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Skins
