#pragma once

#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/Fwd.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinViews.h"

// Displays of skins that the player collects in shards, with their stars and bonuses.
namespace Entities::Skins {

using SkinAtomicDisplay = Orvo::CustomUI::AChildAtomicDisplay<SkinDisplayData>;

// Shows an amount of a skin's shards and how many the player has.
class GachaSkinCurrencyDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyDisplay>& type);
    void DisplayAmount(AGachaSkinDefinition* skin, int amount);
    AGachaSkinDefinition* SkinDefinition() const { return _skin.Get(); }
    int Amount() const { return _amount; }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::TextRef _amountText, _currentOwnedCurrencyText;
    std::string _amountFormat = "{0}";  // of both texts
    Orvo::View::ToggleRef _hasEnoughCurrencyToggle;
    Engine::Ref<Orvo::CustomUI::AProgressBarController> _progressBar;
    Engine::Ref<AGachaSkinDefinition> _skin;
    int _amount = 0;
};

// Shows the stars of a skin and the price of the next one, and lets the player buy it.
class GachaSkinDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinDisplay>& type);

protected:
    void OnCreate() override;
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    // Plays the animation for a new star if the same skin had fewer stars before.
    void Celebrate(AGachaSkinDefinition& skin, int stars);
    void ShowPrices(AGachaSkinDefinition& skin);
    void OnUnlockClicked();
    void OnUpgradeClicked();
    void OnStarUpClicked();

    Engine::Ref<Utils::StarLevelDisplay> _starLevelDisplay, _nextStarDisplay;
    Orvo::View::ToggleRef _isMaxLevelToggle, _notificationToggle, _onlyEventUnlockableToggle, _isUnlockableToggle, _canUpgradeToggle,
        _showUnlockToggle, _showUniversalToggle;
    Engine::Ref<GachaSkinCurrencyDisplay> _upgradeCurrencyDisplay, _unlockCurrencyDisplay;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _universalCurrencyDisplay;  // the universal currency that replaces missing shards
    Engine::Ref<Engine::Button> _unlockButton, _directUpgradeButton, _starUpWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _unlockedWindow, _starUpWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _shardsWindow;  // opens if the player wants to unlock a skin and has too few shards
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _unlockAnimation, _upgradeAnimation;
    Engine::Ref<Engine::ParticleSystem> _unlockParticles, _upgradeParticles;
    Engine::Ref<AGachaSkinDefinition> _skin;  // the shown skin; null if it belongs to another player
    int _shownStars = 0;
};

// Shows the modifiers that a skin adds while it is equipped, and those that it always adds to the player who owns it.
class GachaSkinBonusDisplay : public SkinAtomicDisplay {
public:
    using Rows = Orvo::CustomUI::DynamicStageObjectList<Level::LevelableModifierValueDisplay>;
    static void Describe(Engine::TypeBuilder<GachaSkinBonusDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Rows _equippedBonuses, _collectionBonuses;
};

// Shows the active abilities of a skin.
class SkinAbilitiesDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinAbilitiesDisplay>& type);

protected:
    void DisplayTargetType(const SkinDisplayData& data) override;

private:
    Engine::Ref<Level::ActiveAbilityListDisplay> _abilities;
};

// Shows the collection bonuses of one skin at its current stars.
class SkinCollectionBonusDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkinCollectionBonusDisplay>& type);
    void DisplaySkin(const AGachaSkinDefinition& skin);

private:
    Orvo::VisualPresets::VisualSwitcherBundle _skinVisuals;
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
};

// Shows the combined collection bonuses of all unlocked skins, and those of each skin.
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

// Windows that are opened with a skin

class GachaSkinWindowController : public Orvo::View::WindowController<AGachaSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinWindowController>& type);

protected:
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override;

private:
    Engine::Ref<SkinDisplayController> _skinDisplay;
};

// Shows a skin that was just unlocked.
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

// Shows what the next star improves. Closes when the player has bought it.
class StarUpWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<StarUpWindowController>& type);

protected:
    void OnCreate() override;

private:
    void OnConfirmClicked();
    Engine::Ref<Engine::Button> _confirmButton;
};

// A skin and a number of its shards, such as a price or a reward.
using GachaSkinCurrencyData = std::pair<Engine::Ref<AGachaSkinDefinition>, int>;

// Shows a number of shards, and where the player can get more of them.
class GachaSkinCurrencyInfoWindowController : public Orvo::View::WindowController<GachaSkinCurrencyData> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowController>& type);

protected:
    void OnShow() override;
    void PrepareToOpenWindow(Context& shards) override;

private:
    void Refresh() { PrepareToOpenWindow(CurrentContext()); }

    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Orvo::VisualPresets::VisualSwitcherBundle _genericVisuals;  // shows the module's visuals for shards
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

// Displays of rewards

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
    Orvo::VisualPresets::VisualSwitcherBundle _anyShardsVisual;  // shows the module's visuals for shards, because the skin is random
    Orvo::View::TextRef _randomAmountText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;  // the format of _randomAmountText
    // On if some or all of the skins need no more shards, so that the player may get, or gets, universal currency instead.
    Orvo::View::ToggleRef _mayBeReplacedToggle, _isReplacedToggle;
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
