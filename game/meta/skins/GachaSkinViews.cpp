/*
 * Shows skins, their stars, bonuses, abilities and shards, and passes clicks for unlocking and
 * upgrading on to the skin. The atomic displays get SkinDisplayData; if these aren't live,
 * GachaSkinDisplay shows the stars but offers no actions. Windows get a skin, or a skin with a
 * number of shards, as their context. Prices, rewards and bubbles share GachaSkinCurrencyDisplay
 * for shards, and the info buttons read the skin and amount back from it. The collection and shard
 * windows listen to SkinChangedSignal while shown and then rebuild their content.
 */
#include "game/meta/skins/GachaSkinViews.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/StarDisplay.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/ActiveAbilityViews.h"
#include "game/level/view/ui/BonusList.h"
#include "game/meta/skins/SkinRewards.h"

namespace Entities::Skins {

// Shows an amount of shards next to the number that the player owns. The amount can be a price or
// a reward. Without a skin, the owned number is 0 and the visuals of the previous skin stay.
void GachaSkinCurrencyDisplay::DisplayAmount(AGachaSkinDefinition* skin, int amount) {
    _skin = skin;
    _amount = amount;
    if (skin) _visual.ApplyPresets(skin->GetVisuals());
    int owned = skin ? skin->GachaCurrency() : 0;
    // The format is data of the component and unknown at compile time, which is why fmt needs
    // fmt::runtime. A malformed format fails only when the text is built.
    auto text = [this](int count) { return fmt::format(fmt::runtime(_amountFormat), Orvo::Utils::FormatHelper::FormatLargeNumber(count)); };
    Orvo::View::SetText(_amountText, text(amount));
    Orvo::View::SetText(_currentOwnedCurrencyText, text(owned));
    Orvo::View::SetToggle(_hasEnoughCurrencyToggle, owned >= amount);
    // An amount below 1 needs nothing, so the bar is full and no division by 0 is attempted.
    // Otherwise, 30 owned shards of 40 give 0.75.
    if (_progressBar) _progressBar->SetProgress(amount < 1 ? 1 : Orvo::View::SafeRatio(static_cast<float>(owned), static_cast<float>(amount)));
}

// Shows the stars of a skin and the price of the next one, and lets the player buy it.
class GachaSkinDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinDisplay>& type) {
        using Self = GachaSkinDisplay;
        type.Base<AViewBehaviour>();
        type.Fields<&Self::_starLevelDisplay, &Self::_nextStarDisplay, &Self::_isMaxLevelToggle, &Self::_notificationToggle,
                    &Self::_onlyEventUnlockableToggle, &Self::_isUnlockableToggle, &Self::_canUpgradeToggle, &Self::_showUnlockToggle,
                    &Self::_showUniversalToggle, &Self::_upgradeCurrencyDisplay, &Self::_unlockCurrencyDisplay, &Self::_universalCurrencyDisplay,
                    &Self::_unlockButton, &Self::_directUpgradeButton, &Self::_starUpWindowButton, &Self::_unlockedWindow, &Self::_shardsWindow,
                    &Self::_starUpWindow, &Self::_unlockAnimation, &Self::_upgradeAnimation, &Self::_unlockParticles, &Self::_upgradeParticles>();
    }

protected:
    void OnCreate() override {
        SkinAtomicDisplay::OnCreate();
        // Each button is optional, so a layout can leave out the actions that it doesn't offer.
        if (_unlockButton) _unlockButton->Clicked.AddListener({this, &GachaSkinDisplay::OnUnlockClicked});
        if (_directUpgradeButton) _directUpgradeButton->Clicked.AddListener({this, &GachaSkinDisplay::OnUpgradeClicked});
        if (_starUpWindowButton) _starUpWindowButton->Clicked.AddListener({this, &GachaSkinDisplay::OnStarUpClicked});
    }
    void DisplayTargetType(const SkinDisplayData& data) override {
        auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
        if (!skin) return;
        // Has to run before _skin is assigned, because Celebrate compares the new skin with the
        // one shown until now. In the other order, switching to a skin with more stars would look
        // like an upgrade.
        if (data.IsLive) Celebrate(*skin, data.StarLevel);
        // For data that aren't live, null turns off the toggles for unlocking and upgrading below
        // and makes the click handlers do nothing.
        _skin = data.IsLive ? skin : nullptr;
        int maxStars = skin->MaxStarLevel();
        if (_starLevelDisplay) _starLevelDisplay->SetLevel(data.StarLevel, maxStars);
        // At the maximum, the next star is the current one: with 5 of 5 stars, this shows 5 and
        // not 6.
        if (_nextStarDisplay) _nextStarDisplay->SetLevel(std::min(data.StarLevel + 1, maxStars), maxStars);
        Orvo::View::SetToggle(_isMaxLevelToggle, data.StarLevel >= maxStars);
        Orvo::View::SetToggle(_onlyEventUnlockableToggle, skin->OnlyUnlockableViaEvent());
        // The skin is the player's own definition even if the data belong to someone else, so its
        // state counts only while _skin is set.
        bool canUnlock = _skin && skin->CanUnlock(), canUpgrade = _skin && skin->CanUpgradeStarLevel();
        Orvo::View::SetToggle(_isUnlockableToggle, canUnlock);
        Orvo::View::SetToggle(_canUpgradeToggle, canUpgrade);
        Orvo::View::SetToggle(_notificationToggle, canUnlock || canUpgrade);
        // A locked skin offers the unlock. If only an event can unlock it, the offer appears only
        // once the player can actually unlock it.
        Orvo::View::SetToggle(_showUnlockToggle, _skin && !skin->IsUnlocked() && (canUnlock || !skin->OnlyUnlockableViaEvent()));
        // Prices depend on the player's own shards, so they are updated only for live data.
        // Otherwise the universal currency of the previously shown skin has to be hidden.
        if (_skin) ShowPrices(*skin);
        else Orvo::View::SetToggle(_showUniversalToggle, false);
    }

private:
    // Plays the animation for a new star if the same skin had fewer stars before.
    void Celebrate(AGachaSkinDefinition& skin, int stars) {
        // Stores the stars even if no animation follows, so that the next call compares with the
        // skin shown last. For the same skin, going from 0 to 1 plays the unlock animation, and
        // from 1 to 2 the upgrade animation.
        int previousStars = std::exchange(_shownStars, stars);
        if (_skin != &skin || stars <= previousStars) return;
        if (const auto& animation = previousStars > 0 ? _upgradeAnimation : _unlockAnimation) animation->Play();
        if (const auto& particles = previousStars > 0 ? _upgradeParticles : _unlockParticles) {
            // Stopped first, so that particles still running from the previous star start over.
            particles->Stop(true, true);
            particles->Play();
        }
    }
    void ShowPrices(AGachaSkinDefinition& skin) {
        // The price is that of the next star, or of the unlock while the skin is locked. With a
        // price of 50 and 30 shards, 20 are missing; with 60 shards, the result is 0 and not -10.
        int missingShards = std::max((skin.IsUnlocked() ? skin.GetNextUpgradeCost() : skin.GetUnlockCost()) - skin.GachaCurrency(), 0);
        Orvo::View::SetToggle(_showUniversalToggle, missingShards > 0 && !skin.IsMaxStarLevel());
        // At the maximum there is no next star to pay for, so the display isn't updated.
        if (_upgradeCurrencyDisplay && !skin.IsMaxStarLevel()) _upgradeCurrencyDisplay->DisplayAmount(&skin, skin.GetNextUpgradeCost());
        if (_unlockCurrencyDisplay) _unlockCurrencyDisplay->DisplayAmount(&skin, skin.GetUnlockCost());
        if (auto* currency = skin.UniversalCurrencyAmount().Definition(); _universalCurrencyDisplay && currency) {
            // Each missing shard is shown as one unit of the universal currency.
            _universalCurrencyDisplay->SetAmount(CurrencyAmount(currency, missingShards));
        }
    }
    void OnUnlockClicked() {
        // A local reference keeps the skin for the whole method, even if unlocking makes this view
        // show something else and changes _skin.
        Engine::Ref skin = _skin;
        if (!skin || skin->IsUnlocked()) return;
        // The unlock is attempted first, and its result selects the window: on failure the one for
        // shards, with the full unlock price, and on success the one that presents the skin.
        if (!skin->TryUnlockWithCurrency()) {
            if (_shardsWindow) _shardsWindow->OpenWindow(GachaSkinCurrencyData(skin, skin->GetUnlockCost()));
        } else if (_unlockedWindow) {
            _unlockedWindow->OpenWindow(skin);
        }
    }
    void OnUpgradeClicked() {
        // The result is ignored, so unlike a failed unlock, a failed upgrade opens no window.
        if (_skin) _skin->TryUpgradeStarLevel();
    }
    void OnStarUpClicked() {
        // Only opens the window. The upgrade itself happens when the player confirms it there.
        if (_skin && _starUpWindow) _starUpWindow->OpenWindow(_skin);
    }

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
    // The stars from the last live data, the baseline for Celebrate. Data that aren't live leave
    // it unchanged.
    int _shownStars = 0;
};

// Shows the bonuses at level. For a locked skin, these are the bonuses of its first star.
static void ShowBonuses(GachaSkinBonusDisplay::Rows& rows, const AGachaSkinDefinition::ModifierTemplates& bonuses, int level) {
    // Without a template, the layout doesn't show this kind of bonus, and no rows can be filled.
    if (!rows.Template()) return;
    std::vector<const Orvo::Modifiers::ILevelableModifierTemplate*> shown;
    for (const auto& bonus : bonuses) {
        // Bonuses that are 0 at this level get no row. If one of three bonuses is 0, two rows are
        // shown.
        if (bonus && bonus->GetLevelValue<float>(level) != 0) shown.push_back(bonus.get());
    }
    // Sets the number of rows before they are filled, so that there is a row for each index of the
    // loop and surplus rows of the previous skin disappear.
    rows.UpdateActiveStates(static_cast<int>(shown.size()));
    for (int i = 0; i < std::ssize(shown); ++i) rows[i].SetValue(*shown[i], level);
}

void GachaSkinBonusDisplay::DisplayTargetType(const SkinDisplayData& data) {
    auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
    if (!skin) return;
    // Turns the 0 stars of a locked skin into 1, while 3 stars stay 3.
    int level = std::max(data.StarLevel, 1);
    ShowBonuses(_equippedBonuses, skin->EquippedModifierTemplates(), level);
    ShowBonuses(_collectionBonuses, skin->CollectionModifierTemplates(), level);
}

// Shows the active abilities of a skin.
class SkinAbilitiesDisplay : public SkinAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinAbilitiesDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&SkinAbilitiesDisplay::_abilities>().Needed();
    }

protected:
    void DisplayTargetType(const SkinDisplayData& data) override {
        auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
        std::vector<Level::AActiveAbilityDefinition*> abilities;
        // A skin of another kind yields an empty list and doesn't return early, so that the
        // abilities of the previous skin disappear.
        for (const auto& ability : skin ? skin->ActiveAbilities() : ActiveAbilities()) {
            if (ability) abilities.push_back(ability.Get());
        }
        if (_abilities) _abilities->DisplayAbilities(abilities);
    }

private:
    Engine::Ref<Level::ActiveAbilityListDisplay> _abilities;
};

// Shows the collection bonuses of one skin at its current stars.
class SkinCollectionBonusDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkinCollectionBonusDisplay>& type) {
        type.Fields<&SkinCollectionBonusDisplay::_skinVisuals, &SkinCollectionBonusDisplay::_bonuses>();
    }
    // Fills one row of GachaSkinCollectionBonusesController. The level is the skin's own current
    // star level, so the row has to be filled again after an upgrade.
    void DisplaySkin(const AGachaSkinDefinition& skin) {
        _skinVisuals.ApplyPresets(skin.GetVisuals());
        Level::BonusEntries entries;
        entries.Add(skin.CollectionModifierTemplates(), skin.StarLevel(), skin.GetVisuals());
        if (_bonuses) _bonuses->SetBonusEntries(entries);
    }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _skinVisuals;
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
};

// Shows the combined collection bonuses of all unlocked skins, and those of each skin.
class GachaSkinCollectionBonusesController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCollectionBonusesController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&GachaSkinCollectionBonusesController::_modules>().Needed("Module is not assigned. Set modules, such as [\"data/skins/heroes\"].");
        type.Fields<&GachaSkinCollectionBonusesController::_bonuses, &GachaSkinCollectionBonusesController::_skins,
                    &GachaSkinCollectionBonusesController::_noBonusesToggle>();
    }

protected:
    void OnShow() override {
        for (const auto& module : _modules) {
            // These subscriptions last only while the view is shown, so they are added again each
            // time it opens.
            if (module) ListenWhileShown(module->SkinChangedSignal, {this, &GachaSkinCollectionBonusesController::Refresh});
        }
        // Also picks up changes that happened while the view was hidden and not listening.
        Refresh();
    }

private:
    // Rebuilds the sums, the rows and the toggle from one pass over the modules, so that they
    // agree with each other.
    void Refresh() {
        Level::BonusEntries entries;
        std::vector<AGachaSkinDefinition*> skins;
        for (const auto& module : _modules) {
            // Modules of other kinds of skins contribute nothing, because the loop below then gets
            // an empty list.
            auto* gacha = Engine::As<AGachaSkinModule>(module.Get());
            for (auto* skin : gacha ? gacha->GetAllGachaSkins() : std::vector<AGachaSkinDefinition*>()) {
                // Skins without collection bonuses are left out too, since their rows would be
                // empty. If only such skins are unlocked, the toggle for no bonuses is on.
                if (!skin->IsUnlocked() || skin->CollectionModifierTemplates().empty()) continue;
                entries.Add(skin->CollectionModifierTemplates(), skin->StarLevel(), skin->GetVisuals());
                skins.push_back(skin);
            }
        }
        if (_bonuses) _bonuses->SetBonusEntries(entries);
        Orvo::View::SetToggle(_noBonusesToggle, skins.empty());
        // The rows are optional. The sums and the toggle were already updated, so a layout without
        // a row template still works.
        if (!_skins.Template()) return;
        _skins.UpdateActiveStates(static_cast<int>(skins.size()));
        // Rows follow the order of the modules and of the skins within them.
        for (int i = 0; i < std::ssize(skins); ++i) _skins[i].DisplaySkin(*skins[i]);
    }
    std::vector<Engine::Ref<ASkinModuleDefinition>> _modules;
    Engine::Ref<Level::AggregatedBonusListDisplay> _bonuses;
    Orvo::CustomUI::DynamicStageObjectList<SkinCollectionBonusDisplay> _skins;
    Orvo::View::ToggleRef _noBonusesToggle;
};

// Base for windows whose context is one skin. It passes the skin to the display controller before
// the window opens; derived windows add their own buttons and animations.
class GachaSkinWindowController : public Orvo::View::WindowController<AGachaSkinDefinition> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&GachaSkinWindowController::_skinDisplay>().Needed();
    }

protected:
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override {
        if (_skinDisplay) _skinDisplay->DisplaySkin(&skin);
    }

private:
    Engine::Ref<SkinDisplayController> _skinDisplay;
};

// Shows a skin that was just unlocked.
class SkinUnlockedWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<SkinUnlockedWindowController>& type) {
        type.Base<GachaSkinWindowController>();
        type.Fields<&SkinUnlockedWindowController::_revealAnimation, &SkinUnlockedWindowController::_skipButton>();
    }

protected:
    void OnCreate() override {
        GachaSkinWindowController::OnCreate();
        if (_skipButton) _skipButton->Clicked.AddListener({this, &SkinUnlockedWindowController::OnSkipClicked});
    }
    void PrepareToOpenWindow(AGachaSkinDefinition& skin) override {
        // The skin is displayed before the animation starts, so that the animation doesn't reveal
        // the content of the previous skin.
        GachaSkinWindowController::PrepareToOpenWindow(skin);
        if (_revealAnimation) _revealAnimation->Play();
    }

private:
    void OnSkipClicked() {
        // Skips only the animation. The window stays open with the skin.
        if (_revealAnimation) _revealAnimation->Complete();
    }
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _revealAnimation;
    Engine::Ref<Engine::Button> _skipButton;
};

// Shows what the next star improves. Closes when the player has bought it.
class StarUpWindowController : public GachaSkinWindowController {
public:
    static void Describe(Engine::TypeBuilder<StarUpWindowController>& type) {
        type.Base<GachaSkinWindowController>();
        type.Field<&StarUpWindowController::_confirmButton>();
    }

protected:
    void OnCreate() override {
        GachaSkinWindowController::OnCreate();
        if (_confirmButton) _confirmButton->Clicked.AddListener({this, &StarUpWindowController::OnConfirmClicked});
    }

private:
    void OnConfirmClicked() {
        // If the upgrade fails, for example for lack of shards, the window stays open.
        if (CurrentContext().TryUpgradeStarLevel()) CloseWindow();
    }
    Engine::Ref<Engine::Button> _confirmButton;
};

// Shows the shards of a skin, with the look that its module defines for them.
static void ShowShards(const GachaSkinCurrencyData& shards, GachaSkinCurrencyDisplay* display,
                       const Orvo::VisualPresets::VisualSwitcherBundle& visuals) {
    // Shared by the info window and the info bubble, so that both show shards alike. Without a
    // skin, nothing is changed.
    const auto& [skin, amount] = shards;
    if (!skin) return;
    if (display) display->DisplayAmount(skin.Get(), amount);
    // A skin without visuals for its shards keeps whatever the switcher showed before.
    if (const auto* presets = skin->GachaCurrencyVisuals()) visuals.ApplyPresets(presets);
}

// Shows a number of shards, and where the player can get more of them.
class GachaSkinCurrencyInfoWindowController : public Orvo::View::WindowController<GachaSkinCurrencyData> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&GachaSkinCurrencyInfoWindowController::_display, &GachaSkinCurrencyInfoWindowController::_genericVisuals,
                    &GachaSkinCurrencyInfoWindowController::_sources>();
    }

protected:
    void OnShow() override {
        const auto& skin = CurrentContext().first;
        // The number of owned shards can change while the window is open, so the content is
        // refreshed with the module's signal.
        if (skin && skin->OwnerModule())
            ListenWhileShown(skin->OwnerModule()->SkinChangedSignal, {this, &GachaSkinCurrencyInfoWindowController::Refresh});
    }
    // Refresh calls this again while the window is open, so it must stay repeatable and must not
    // do anything that belongs only to opening.
    void PrepareToOpenWindow(Context& shards) override {
        ShowShards(shards, _display.Get(), _genericVisuals);
        const auto* skin = shards.first.Get();
        // The sources are looked up by ID, which needs the module. Without one, the list isn't
        // updated, but the shards above are already shown.
        if (!_sources || !skin || !skin->OwnerModule()) return;
        // Skins of a kind have the same sources, except those of events.
        const std::string& id = skin->OnlyUnlockableViaEvent() ? skin->SaveID() : skin->OwnerModule()->SaveID();
        _sources->Display(Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(id));
    }

private:
    void Refresh() { PrepareToOpenWindow(CurrentContext()); }

    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Orvo::VisualPresets::VisualSwitcherBundle _genericVisuals;  // shows the module's visuals for shards
    Engine::Ref<Orvo::Rewards::ResourceSourceController> _sources;
};

// Opens the window for the shards that a display shows. Skin and amount are read at the click and
// not in advance, so the window matches what the display shows at that moment.
class GachaSkinCurrencyInfoWindowButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowButton>& type) {
        type.Field<&GachaSkinCurrencyInfoWindowButton::_display>().Needed();
        type.Field<&GachaSkinCurrencyInfoWindowButton::_window>().Needed();
    }

protected:
    void OnCreate() override {
        // The button is expected on the same object. Without it, the component does nothing.
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &GachaSkinCurrencyInfoWindowButton::OnClicked});
    }

private:
    void OnClicked() {
        if (_display && _display->SkinDefinition() && _window)
            _window->OpenWindow(GachaSkinCurrencyData(_display->SkinDefinition(), _display->Amount()));
    }
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// Offers the same information as a bubble. Its data are taken from the display each time a bubble
// is requested.
class GachaSkinCurrencyInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<GachaSkinCurrencyData> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Field<&GachaSkinCurrencyInfoBubbleButton::_display>().Needed();
    }

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        // Cleared first, so that a display that has no skin any more doesn't open the bubble of
        // its previous skin.
        Data.reset();
        if (_display && _display->SkinDefinition()) Data = {_display->SkinDefinition(), _display->Amount()};
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
};

// Shows the data that GachaSkinCurrencyInfoBubbleButton collected, through the same ShowShards as
// the window.
class GachaSkinCurrencyInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<GachaSkinCurrencyData>> {
public:
    static void Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        type.Fields<&GachaSkinCurrencyInfoBubbleController::_display, &GachaSkinCurrencyInfoBubbleController::_genericVisuals>();
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<GachaSkinCurrencyData>& definition) override {
        ShowShards(definition.Data(), _display.Get(), _genericVisuals);
    }

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _display;
    Orvo::VisualPresets::VisualSwitcherBundle _genericVisuals;
};

// Shows shards that are granted as a concrete reward, with a known skin and amount.
// GachaCurrencyRewardPresetDisplay handles presets, where the skin can still be open.
class GachaCurrencyRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Field<&GachaCurrencyRewardInstanceDisplay::_gachaDisplay>().Needed();
    }
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const GachaCurrencyRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override {
        auto* shards = Engine::As<GachaCurrencyRewardInstance>(reward.get());
        if (shards && _gachaDisplay) _gachaDisplay->DisplayAmount(shards->GachaSkin(), shards->Amount());
    }

private:
    Engine::Ref<GachaSkinCurrencyDisplay> _gachaDisplay;
};

// Previews shards before the reward is generated. A preset for one skin uses the shard display,
// while the text and the generic visuals also suit presets that choose among several skins. Two
// toggles tell whether universal currency can take the place of the shards.
class GachaCurrencyRewardPresetDisplay : public Orvo::Rewards::ABaseRewardPresetDisplay {
public:
    static void Describe(Engine::TypeBuilder<GachaCurrencyRewardPresetDisplay>& type) {
        type.Base<ABaseRewardPresetDisplay>();
        type.Fields<&GachaCurrencyRewardPresetDisplay::_isSpecificSkinToggle, &GachaCurrencyRewardPresetDisplay::_gachaCurrencyDisplay,
                    &GachaCurrencyRewardPresetDisplay::_anyShardsVisual, &GachaCurrencyRewardPresetDisplay::_randomAmountText,
                    &GachaCurrencyRewardPresetDisplay::_numberFormatter, &GachaCurrencyRewardPresetDisplay::_mayBeReplacedToggle,
                    &GachaCurrencyRewardPresetDisplay::_isReplacedToggle>();
    }
    bool CanDisplayReward(const Orvo::Rewards::ARewardPreset& preset) const override { return Engine::Is<const IGachaCurrencyRewardPreset>(&preset); }
    void DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset, const Orvo::Rewards::GeneratorContext* context) override {
        auto* shards = Engine::As<IGachaCurrencyRewardPreset>(preset.get());
        // CanDisplayReward accepts only presets with this interface, so others are reported
        // instead of shown.
        if (!shards) return ReportInvalidPreset(*preset);
        double amount = shards->GenerateAmount(context);
        auto* modified = Engine::As<Orvo::Rewards::AModifiedRewardPreset>(preset.get());
        // A modified preset adjusts the amount for display. This has to come before both outputs
        // below, so that they use the same amount.
        if (modified) amount = modified->ShownAmount(amount, context);
        auto* shardsOfOneSkin = Engine::As<GachaCurrencyRewardPreset>(preset.get());
        Orvo::View::SetToggle(_isSpecificSkinToggle, shardsOfOneSkin);
        // The shard display takes whole numbers, so the generated amount is truncated. The text
        // below formats the amount as it is.
        if (shardsOfOneSkin && _gachaCurrencyDisplay)
            _gachaCurrencyDisplay->DisplayAmount(shardsOfOneSkin->GachaSkin(), Engine::Truncate<int>(amount));
        Orvo::View::SetText(_randomAmountText, Orvo::Localization::FormatNumber(amount, _numberFormatter.Get()));
        std::vector<AGachaSkinDefinition*> skins = shards->Skins();
        // The first skin stands for all of them, because only one set of visuals can be shown.
        const auto* visuals = skins.empty() ? nullptr : skins.front()->GachaCurrencyVisuals();
        if (visuals) _anyShardsVisual.ApplyPresets(visuals);
        // Less than 1 shard of remaining capacity means that the skin can't take any more.
        auto isComplete = [](const AGachaSkinDefinition* skin) { return skin->GetRemainingCurrencyCapacity() < 1; };
        Orvo::View::SetToggle(_mayBeReplacedToggle, std::ranges::any_of(skins, isComplete));
        // all_of is true for an empty list, so without the check a preset without skins would
        // count as replaced. If one of three skins is complete, only the toggle above is on; if
        // all three are, both are on.
        Orvo::View::SetToggle(_isReplacedToggle, !skins.empty() && std::ranges::all_of(skins, isComplete));
    }

private:
    Orvo::View::ToggleRef _isSpecificSkinToggle;
    Engine::Ref<GachaSkinCurrencyDisplay> _gachaCurrencyDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _anyShardsVisual;  // shows the module's visuals for shards, because the skin is random
    Orvo::View::TextRef _randomAmountText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;  // the format of _randomAmountText
    // If a skin needs no more shards, the player gets universal currency instead.
    Orvo::View::ToggleRef _mayBeReplacedToggle;  // on if some of the skins need no more shards
    Orvo::View::ToggleRef _isReplacedToggle;     // on if none of the skins needs more shards
};

// Shows a whole skin as a reward, in contrast to the displays for shards above.
class SkinRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<SkinRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Field<&SkinRewardInstanceDisplay::_visual>();
    }
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const SkinRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override {
        auto* skin = Engine::As<SkinRewardInstance>(reward.get());
        // A reward without a skin leaves the visuals as they are.
        if (!skin || !skin->Skin()) return;
        _visual.ApplyPresets(skin->Skin()->GetVisuals());
        // Passes the same visuals to the info bubble of this object, so that the bubble shows the
        // skin of the reward.
        Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), skin->Skin()->GetVisuals());
    }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

void GachaSkinCurrencyDisplay::Describe(Engine::TypeBuilder<GachaSkinCurrencyDisplay>& type) {
    using Self = GachaSkinCurrencyDisplay;
    type.Fields<&Self::_visual, &Self::_amountText, &Self::_currentOwnedCurrencyText, &Self::_hasEnoughCurrencyToggle, &Self::_progressBar>();
    // DisplayAmount passes one argument, the formatted number, so 0 is the only placeholder that
    // the format may use.
    type.Field<&Self::_amountFormat>().Placeholders({"0"});
}
void GachaSkinBonusDisplay::Describe(Engine::TypeBuilder<GachaSkinBonusDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&GachaSkinBonusDisplay::_equippedBonuses, &GachaSkinBonusDisplay::_collectionBonuses>();
}

}  // namespace Entities::Skins
