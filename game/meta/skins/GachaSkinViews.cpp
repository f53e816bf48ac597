#include "game/meta/skins/GachaSkinViews.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/StarDisplay.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/ActiveAbilityViews.h"
#include "game/level/view/ui/BonusList.h"
#include "game/meta/skins/SkinRewards.h"

namespace Entities::Skins {

// Shards

void GachaSkinCurrencyDisplay::DisplayAmount(AGachaSkinDefinition* skin, int amount) {
    _skin = skin;
    _amount = amount;
    if (skin) _visual.ApplyPresets(skin->GetVisuals());
    int owned = skin ? skin->GachaCurrency() : 0;
    auto text = [this](int count) { return fmt::format(fmt::runtime(_amountFormat), Orvo::Utils::FormatHelper::FormatLargeNumber(count)); };
    Orvo::View::SetText(_amountText, text(amount));
    Orvo::View::SetText(_currentOwnedCurrencyText, text(owned));
    Orvo::View::SetToggle(_hasEnoughCurrencyToggle, owned >= amount);
    if (_progressBar) _progressBar->SetProgress(amount < 1 ? 1 : Orvo::View::SafeRatio(static_cast<float>(owned), static_cast<float>(amount)));
}

// Stars

void GachaSkinDisplay::OnCreate() {
    SkinAtomicDisplay::OnCreate();
    if (_unlockButton) _unlockButton->Clicked.AddListener({this, &GachaSkinDisplay::OnUnlockClicked});
    if (_directUpgradeButton) _directUpgradeButton->Clicked.AddListener({this, &GachaSkinDisplay::OnUpgradeClicked});
    if (_starUpWindowButton) _starUpWindowButton->Clicked.AddListener({this, &GachaSkinDisplay::OnStarUpClicked});
}

void GachaSkinDisplay::DisplayTargetType(const SkinDisplayData& data) {
    auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
    if (!skin) return;
    if (data.IsLive) Celebrate(*skin, data.StarLevel);
    _skin = data.IsLive ? skin : nullptr;
    int maxStars = skin->MaxStarLevel();
    if (_starLevelDisplay) _starLevelDisplay->SetLevel(data.StarLevel, maxStars);
    if (_nextStarDisplay) _nextStarDisplay->SetLevel(std::min(data.StarLevel + 1, maxStars), maxStars);
    Orvo::View::SetToggle(_isMaxLevelToggle, data.StarLevel >= maxStars);
    Orvo::View::SetToggle(_onlyEventUnlockableToggle, skin->OnlyUnlockableViaEvent());
    bool canUnlock = _skin && skin->CanUnlock(), canUpgrade = _skin && skin->CanUpgradeStarLevel();
    Orvo::View::SetToggle(_isUnlockableToggle, canUnlock);
    Orvo::View::SetToggle(_canUpgradeToggle, canUpgrade);
    Orvo::View::SetToggle(_notificationToggle, canUnlock || canUpgrade);
    Orvo::View::SetToggle(_showUnlockToggle, _skin && !skin->IsUnlocked() && (canUnlock || !skin->OnlyUnlockableViaEvent()));
    if (_skin) ShowPrices(*skin);
    else Orvo::View::SetToggle(_showUniversalToggle, false);
}

void GachaSkinDisplay::ShowPrices(AGachaSkinDefinition& skin) {
    int missing = std::max((skin.IsUnlocked() ? skin.GetNextUpgradeCost() : skin.GetUnlockCost()) - skin.GachaCurrency(), 0);
    Orvo::View::SetToggle(_showUniversalToggle, missing > 0 && !skin.IsMaxStarLevel());
    if (_upgradeCurrencyDisplay && !skin.IsMaxStarLevel()) _upgradeCurrencyDisplay->DisplayAmount(&skin, skin.GetNextUpgradeCost());
    if (_unlockCurrencyDisplay) _unlockCurrencyDisplay->DisplayAmount(&skin, skin.GetUnlockCost());
    if (auto* currency = skin.UniversalCurrencyAmount().Definition(); _universalCurrencyDisplay && currency) {
        _universalCurrencyDisplay->SetAmount(CurrencyAmount(currency, missing));
    }
}

void GachaSkinDisplay::Celebrate(AGachaSkinDefinition& skin, int stars) {
    int before = std::exchange(_shownStars, stars);
    if (_skin != &skin || stars <= before) return;
    if (const auto& animation = before > 0 ? _upgradeAnimation : _unlockAnimation) animation->Play();
    if (const auto& particles = before > 0 ? _upgradeParticles : _unlockParticles) {
        particles->Stop(true, true);
        particles->Play();
    }
}

void GachaSkinDisplay::OnUnlockClicked() {
    Engine::Ref skin = _skin;
    if (!skin || skin->IsUnlocked()) return;
    if (!skin->TryUnlockWithCurrency()) {
        if (_shardsWindow) _shardsWindow->OpenWindow(GachaSkinCurrencyData(skin, skin->GetUnlockCost()));
    } else if (_unlockedWindow) {
        _unlockedWindow->OpenWindow(skin);
    }
}

void GachaSkinDisplay::OnUpgradeClicked() {
    if (_skin) _skin->TryUpgradeStarLevel();
}

void GachaSkinDisplay::OnStarUpClicked() {
    if (_skin && _starUpWindow) _starUpWindow->OpenWindow(_skin);
}

// Bonuses

// Shows the bonuses at level. For a locked skin, these are the bonuses of its first star.
static void ShowBonuses(GachaSkinBonusDisplay::Rows& rows, const AGachaSkinDefinition::ModifierTemplates& bonuses, int level) {
    if (!rows.Template()) return;
    std::vector<const Orvo::Modifiers::ILevelableModifierTemplate*> shown;
    for (const auto& bonus : bonuses) {
        if (bonus && bonus->GetLevelValue<float>(level) != 0) shown.push_back(bonus.get());
    }
    rows.UpdateActiveStates(static_cast<int>(shown.size()));
    for (int i = 0; i < std::ssize(shown); ++i) rows[i].SetValue(*shown[i], level);
}

void GachaSkinBonusDisplay::DisplayTargetType(const SkinDisplayData& data) {
    auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
    if (!skin) return;
    int level = std::max(data.StarLevel, 1);
    ShowBonuses(_equippedBonuses, skin->EquippedModifierTemplates(), level);
    ShowBonuses(_collectionBonuses, skin->CollectionModifierTemplates(), level);
}

void SkinAbilitiesDisplay::DisplayTargetType(const SkinDisplayData& data) {
    auto* skin = Engine::As<AGachaSkinDefinition>(data.Definition.Get());
    std::vector<Level::AActiveAbilityDefinition*> abilities;
    for (const auto& ability : skin ? skin->ActiveAbilities() : ActiveAbilities()) {
        if (ability) abilities.push_back(ability.Get());
    }
    if (_abilities) _abilities->DisplayAbilities(abilities);
}

void GachaSkinCollectionBonusesController::OnShow() {
    for (const auto& module : _modules) {
        if (module) ListenWhileShown(module->SkinChangedSignal, {this, &GachaSkinCollectionBonusesController::Refresh});
    }
    Refresh();
}

void GachaSkinCollectionBonusesController::Refresh() {
    Level::BonusEntries entries;
    std::vector<AGachaSkinDefinition*> skins;
    for (const auto& module : _modules) {
        auto* gacha = Engine::As<AGachaSkinModule>(module.Get());
        for (auto* skin : gacha ? gacha->GetAllGachaSkins() : std::vector<AGachaSkinDefinition*>()) {
            if (!skin->IsUnlocked() || skin->CollectionModifierTemplates().empty()) continue;
            entries.Add(skin->CollectionModifierTemplates(), skin->StarLevel(), skin->GetVisuals());
            skins.push_back(skin);
        }
    }
    if (_bonuses) _bonuses->SetBonusEntries(entries);
    Orvo::View::SetToggle(_noBonusesToggle, skins.empty());
    if (!_skins.Template()) return;
    _skins.UpdateActiveStates(static_cast<int>(skins.size()));
    for (int i = 0; i < std::ssize(skins); ++i) _skins[i].DisplaySkin(*skins[i]);
}

void SkinCollectionBonusDisplay::DisplaySkin(const AGachaSkinDefinition& skin) {
    _skinVisuals.ApplyPresets(skin.GetVisuals());
    Level::BonusEntries entries;
    entries.Add(skin.CollectionModifierTemplates(), skin.StarLevel(), skin.GetVisuals());
    if (_bonuses) _bonuses->SetBonusEntries(entries);
}

// Windows

void GachaSkinWindowController::PrepareToOpenWindow(AGachaSkinDefinition& skin) {
    if (_skinDisplay) _skinDisplay->DisplaySkin(&skin);
}

void SkinUnlockedWindowController::OnCreate() {
    GachaSkinWindowController::OnCreate();
    if (_skipButton) _skipButton->Clicked.AddListener({this, &SkinUnlockedWindowController::OnSkipClicked});
}

void SkinUnlockedWindowController::PrepareToOpenWindow(AGachaSkinDefinition& skin) {
    GachaSkinWindowController::PrepareToOpenWindow(skin);
    if (_revealAnimation) _revealAnimation->Play();
}

void SkinUnlockedWindowController::OnSkipClicked() {
    if (_revealAnimation) _revealAnimation->Complete();
}

void StarUpWindowController::OnCreate() {
    GachaSkinWindowController::OnCreate();
    if (_confirmButton) _confirmButton->Clicked.AddListener({this, &StarUpWindowController::OnConfirmClicked});
}

void StarUpWindowController::OnConfirmClicked() {
    if (CurrentContext().TryUpgradeStarLevel()) CloseWindow();
}

// Shows the shards of a skin, with the look that its module defines for them.
static void ShowShards(const GachaSkinCurrencyData& shards, GachaSkinCurrencyDisplay* display,
                       const Orvo::VisualPresets::VisualSwitcherBundle& visuals) {
    const auto& [skin, amount] = shards;
    if (!skin) return;
    if (display) display->DisplayAmount(skin.Get(), amount);
    if (const auto* look = skin->GachaCurrencyVisuals()) visuals.ApplyPresets(look);
}

void GachaSkinCurrencyInfoWindowController::OnShow() {
    const auto& skin = CurrentContext().first;
    if (skin && skin->OwnerModule())
        ListenWhileShown(skin->OwnerModule()->SkinChangedSignal, {this, &GachaSkinCurrencyInfoWindowController::Refresh});
}

void GachaSkinCurrencyInfoWindowController::PrepareToOpenWindow(Context& shards) {
    ShowShards(shards, _display.Get(), _genericVisuals);
    if (_sources && shards.first) _sources->Display(Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(shards.first->SaveID()));
}

void GachaSkinCurrencyInfoWindowButton::OnCreate() {
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &GachaSkinCurrencyInfoWindowButton::OnClicked});
}

void GachaSkinCurrencyInfoWindowButton::OnClicked() {
    if (_display && _display->SkinDefinition() && _window) _window->OpenWindow(GachaSkinCurrencyData(_display->SkinDefinition(), _display->Amount()));
}

Orvo::InfoBubbles::InfoBubbleDefinitionRef GachaSkinCurrencyInfoBubbleButton::TryGetBubbleDefinition() {
    Data.reset();
    if (_display && _display->SkinDefinition()) Data = {_display->SkinDefinition(), _display->Amount()};
    return BaseInfoBubbleButton::TryGetBubbleDefinition();
}

void GachaSkinCurrencyInfoBubbleController::SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<GachaSkinCurrencyData>& definition) {
    ShowShards(definition.Data(), _display.Get(), _genericVisuals);
}

// Rewards

bool GachaCurrencyRewardInstanceDisplay::CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const {
    return Engine::Is<const GachaCurrencyRewardInstance>(&reward);
}
void GachaCurrencyRewardInstanceDisplay::DisplayRewardInstance(const Orvo::Rewards::Reward& reward) {
    auto* shards = Engine::As<GachaCurrencyRewardInstance>(reward.get());
    if (shards && _gachaDisplay) _gachaDisplay->DisplayAmount(shards->GachaSkin(), shards->Amount());
}

bool GachaCurrencyRewardPresetDisplay::CanDisplayReward(const Orvo::Rewards::ARewardPreset& preset) const {
    return Engine::Is<const IGachaCurrencyRewardPreset>(&preset);
}
void GachaCurrencyRewardPresetDisplay::DisplayReward(const std::shared_ptr<Orvo::Rewards::ARewardPreset>& preset,
                                                     const Orvo::Rewards::GeneratorContext* context) {
    auto* shards = Engine::As<IGachaCurrencyRewardPreset>(preset.get());
    if (!shards) return ReportInvalidPreset(*preset);
    double amount = shards->GenerateAmount(context);
    auto* modified = Engine::As<Orvo::Rewards::AModifiedRewardPreset>(preset.get());
    if (modified) amount = modified->ShownAmount(amount, context);
    auto* ofOne = Engine::As<GachaCurrencyRewardPreset>(preset.get());
    Orvo::View::SetToggle(_isSpecificSkinToggle, ofOne);
    if (ofOne && _gachaCurrencyDisplay) _gachaCurrencyDisplay->DisplayAmount(ofOne->GachaSkin(), Engine::Truncate<int>(amount));
    Orvo::View::SetText(_randomAmountText, Orvo::Localization::FormatNumber(amount, _numberFormatter.Get()));
    std::vector<AGachaSkinDefinition*> skins = shards->Skins();
    const auto* visuals = skins.empty() ? nullptr : skins.front()->GachaCurrencyVisuals();
    if (visuals) _anyShardsVisual.ApplyPresets(visuals);
    auto needsNone = [](const AGachaSkinDefinition* skin) { return skin->GetRemainingCurrencyCapacity() < 1; };
    Orvo::View::SetToggle(_mayBeReplacedToggle, std::ranges::any_of(skins, needsNone));
    Orvo::View::SetToggle(_isReplacedToggle, !skins.empty() && std::ranges::all_of(skins, needsNone));
}

bool SkinRewardInstanceDisplay::CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const {
    return Engine::Is<const SkinRewardInstance>(&reward);
}
void SkinRewardInstanceDisplay::DisplayRewardInstance(const Orvo::Rewards::Reward& reward) {
    auto* skin = Engine::As<SkinRewardInstance>(reward.get());
    if (!skin || !skin->Skin()) return;
    _visual.ApplyPresets(skin->Skin()->GetVisuals());
    Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), skin->Skin()->GetVisuals());
}

void GachaSkinCurrencyDisplay::Describe(Engine::TypeBuilder<GachaSkinCurrencyDisplay>& type) {
    using Self = GachaSkinCurrencyDisplay;
    type.Fields<&Self::_visual, &Self::_amountText, &Self::_currentOwnedCurrencyText, &Self::_hasEnoughCurrencyToggle, &Self::_progressBar>();
    type.Field<&Self::_amountFormat>().Placeholders({"0"});
}
void GachaSkinDisplay::Describe(Engine::TypeBuilder<GachaSkinDisplay>& type) {
    using Self = GachaSkinDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_starLevelDisplay, &Self::_nextStarDisplay, &Self::_isMaxLevelToggle, &Self::_notificationToggle,
                &Self::_onlyEventUnlockableToggle, &Self::_isUnlockableToggle, &Self::_canUpgradeToggle, &Self::_showUnlockToggle,
                &Self::_showUniversalToggle, &Self::_upgradeCurrencyDisplay, &Self::_unlockCurrencyDisplay, &Self::_universalCurrencyDisplay,
                &Self::_unlockButton, &Self::_directUpgradeButton, &Self::_starUpWindowButton, &Self::_unlockedWindow, &Self::_shardsWindow,
                &Self::_starUpWindow, &Self::_unlockAnimation, &Self::_upgradeAnimation, &Self::_unlockParticles, &Self::_upgradeParticles>();
}
void GachaSkinBonusDisplay::Describe(Engine::TypeBuilder<GachaSkinBonusDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&GachaSkinBonusDisplay::_equippedBonuses, &GachaSkinBonusDisplay::_collectionBonuses>();
}
void SkinAbilitiesDisplay::Describe(Engine::TypeBuilder<SkinAbilitiesDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&SkinAbilitiesDisplay::_abilities>().Needed();
}
void GachaSkinCollectionBonusesController::Describe(Engine::TypeBuilder<GachaSkinCollectionBonusesController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&GachaSkinCollectionBonusesController::_modules>().Needed("Module is not assigned. Set modules, such as [\"data/skins/heroes\"].");
    type.Fields<&GachaSkinCollectionBonusesController::_bonuses, &GachaSkinCollectionBonusesController::_skins,
                &GachaSkinCollectionBonusesController::_noBonusesToggle>();
}
void SkinCollectionBonusDisplay::Describe(Engine::TypeBuilder<SkinCollectionBonusDisplay>& type) {
    type.Fields<&SkinCollectionBonusDisplay::_skinVisuals, &SkinCollectionBonusDisplay::_bonuses>();
}
void GachaSkinWindowController::Describe(Engine::TypeBuilder<GachaSkinWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&GachaSkinWindowController::_skinDisplay>().Needed();
}
void SkinUnlockedWindowController::Describe(Engine::TypeBuilder<SkinUnlockedWindowController>& type) {
    type.Base<GachaSkinWindowController>();
    type.Fields<&SkinUnlockedWindowController::_revealAnimation, &SkinUnlockedWindowController::_skipButton>();
}
void StarUpWindowController::Describe(Engine::TypeBuilder<StarUpWindowController>& type) {
    type.Base<GachaSkinWindowController>();
    type.Field<&StarUpWindowController::_confirmButton>();
}
void GachaSkinCurrencyInfoWindowController::Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&GachaSkinCurrencyInfoWindowController::_display, &GachaSkinCurrencyInfoWindowController::_genericVisuals,
                &GachaSkinCurrencyInfoWindowController::_sources>();
}
void GachaSkinCurrencyInfoWindowButton::Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoWindowButton>& type) {
    type.Field<&GachaSkinCurrencyInfoWindowButton::_display>().Needed();
    type.Field<&GachaSkinCurrencyInfoWindowButton::_window>().Needed();
}
void GachaSkinCurrencyInfoBubbleButton::Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleButton>& type) {
    BaseInfoBubbleButton::Describe(type);
    type.Field<&GachaSkinCurrencyInfoBubbleButton::_display>().Needed();
}
void GachaSkinCurrencyInfoBubbleController::Describe(Engine::TypeBuilder<GachaSkinCurrencyInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Fields<&GachaSkinCurrencyInfoBubbleController::_display, &GachaSkinCurrencyInfoBubbleController::_genericVisuals>();
}
void GachaCurrencyRewardInstanceDisplay::Describe(Engine::TypeBuilder<GachaCurrencyRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&GachaCurrencyRewardInstanceDisplay::_gachaDisplay>().Needed();
}
void GachaCurrencyRewardPresetDisplay::Describe(Engine::TypeBuilder<GachaCurrencyRewardPresetDisplay>& type) {
    type.Base<ABaseRewardPresetDisplay>();
    type.Fields<&GachaCurrencyRewardPresetDisplay::_isSpecificSkinToggle, &GachaCurrencyRewardPresetDisplay::_gachaCurrencyDisplay,
                &GachaCurrencyRewardPresetDisplay::_anyShardsVisual, &GachaCurrencyRewardPresetDisplay::_randomAmountText,
                &GachaCurrencyRewardPresetDisplay::_numberFormatter, &GachaCurrencyRewardPresetDisplay::_mayBeReplacedToggle,
                &GachaCurrencyRewardPresetDisplay::_isReplacedToggle>();
}
void SkinRewardInstanceDisplay::Describe(Engine::TypeBuilder<SkinRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&SkinRewardInstanceDisplay::_visual>();
}

}  // namespace Entities::Skins
