#include "game/level/view/ui/TowerSkillOverview.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/RomanNumberConverter.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/fight/towers/progression/TowerSkillTier.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

TowerSkillOverviewEntries::Entries TowerSkillOverviewEntries::Collect(ATowerDefinition& tower) {
    Entries entries;
    std::unordered_map<const ASkillDefinition*, int> replacedFrom;
    auto add = [&](ASkillDefinition* skill, int level) {
        std::shared_ptr<ASkillInstance> card = skill ? skill->TryGenerateSkillInstance(&tower) : nullptr;
        if (card) entries.push_back({skill, std::move(card), level});
    };
    for (const auto& skill : tower.DefaultUpgradeSkills()) add(skill.Get(), 0);
    for (std::size_t i = 0; i < tower.SkillTiers().size(); ++i) add(tower.GetSkillTierForLevel(static_cast<int>(i))->EpicSkill(), 0);
    for (const auto& perk : tower.LoadoutLevelOverrides()) {
        for (const auto& skill : perk->SkillChoiceUnlocks) add(skill.Get(), perk->Level);
        for (const auto& [original, replacement] : perk->SkillReplacements) {
            add(replacement.Get(), perk->Level);
            if (original && replacement) replacedFrom[original.Get()] = perk->Level;
        }
    }
    int current = tower.CurrentLoadoutLevel();
    std::erase_if(entries, [&](const TowerSkillOverviewEntry& entry) {
        auto replaced = replacedFrom.find(entry.Definition.Get());
        return replaced != replacedFrom.end() && current >= replaced->second;
    });
    std::ranges::stable_sort(entries, {}, [](const TowerSkillOverviewEntry& entry) {
        auto* rarity = entry.SkillInstance->Rarity();
        return std::pair(entry.UnlockLevel, rarity ? rarity->SortIndex() : 0);
    });
    return entries;
}

std::optional<int> TowerSkillOverviewEntries::GetTierIndex(const ATowerDefinition& tower, const TowerSkillOverviewEntry& entry) {
    std::optional<int> tier = tower.FindSkillTierByEpic(entry.Definition.Get());
    return tier ? tier : tower.FindSkillTierByComponent(entry.Definition.Get());
}

void TowerSkillOverviewView::Show(const TowerSkillOverviewEntry& entry, int currentLoadoutLevel) {
    if (_skillDisplay) _skillDisplay->SetSkill(entry.SkillInstance);
    SetToggle(_isLockedToggle, currentLoadoutLevel < entry.UnlockLevel);
    SetNumber(_unlockedAtLevelText, entry.UnlockLevel);
}

static void ShowAll(TowerSkillOverviewList& list, const TowerSkillOverviewEntries::Entries& entries, int currentLoadoutLevel) {
    list.TryFindAndIncludeExistingObjects();
    list.UpdateActiveStates(static_cast<int>(entries.size()));
    for (std::size_t i = 0; i < entries.size(); ++i) list[static_cast<int>(i)].Show(entries[i], currentLoadoutLevel);
}

void TowerSkillTierSectionView::SetTier(int tierNumber) {
    SetText(_tierNumberText, Orvo::Utils::RomanNumberConverter::ToRoman(tierNumber));
}
void TowerSkillTierSectionView::SetSkills(const TowerSkillOverviewEntries::Entries& entries, int currentLoadoutLevel) {
    ShowAll(_skillsDisplay, entries, currentLoadoutLevel);
}

void ATowerSkillsOverviewWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_otherOrderButton) _otherOrderButton->Clicked.AddListener({this, &ATowerSkillsOverviewWindowController::ShowInOtherOrder});
}

void ATowerSkillsOverviewWindowController::ShowInOtherOrder() {
    if (!_otherOrderWindow || State() != WindowState::Opened) return;
    _otherOrderWindow->OpenWindow(&CurrentContext());
    CloseWindow();
}

void TowerSkillsOverviewWindowController::PrepareToOpenWindow(Context& tower) {
    ShowAll(_towerSkillsOverviewDisplay, TowerSkillOverviewEntries::Collect(tower), tower.CurrentLoadoutLevel());
}

void TowerSkillTiersOverviewWindowController::PrepareToOpenWindow(Context& tower) {
    std::map<int, TowerSkillOverviewEntries::Entries> tiers;
    TowerSkillOverviewEntries::Entries common;
    for (TowerSkillOverviewEntry& entry : TowerSkillOverviewEntries::Collect(tower)) {
        std::optional<int> tier = TowerSkillOverviewEntries::GetTierIndex(tower, entry);
        (tier ? tiers[*tier] : common).push_back(std::move(entry));
    }
    int level = tower.CurrentLoadoutLevel();
    if (_commonSection) {
        _commonSection->GetObject().SetActive(!common.empty());
        _commonSection->SetSkills(common, level);
    }
    _tierSectionsDisplay.TryFindAndIncludeExistingObjects();
    _tierSectionsDisplay.UpdateActiveStates(static_cast<int>(tiers.size()));
    int section = 0;
    for (const auto& [tier, entries] : tiers) {
        TowerSkillTierSectionView& view = _tierSectionsDisplay[section++];
        view.SetTier(tier + 1);
        view.SetSkills(entries, level);
    }
}

void TowerSkillOverviewView::Describe(Engine::TypeBuilder<TowerSkillOverviewView>& type) {
    type.Fields<&TowerSkillOverviewView::_skillDisplay, &TowerSkillOverviewView::_isLockedToggle, &TowerSkillOverviewView::_unlockedAtLevelText>();
}
void TowerSkillTierSectionView::Describe(Engine::TypeBuilder<TowerSkillTierSectionView>& type) {
    type.Fields<&TowerSkillTierSectionView::_tierNumberText, &TowerSkillTierSectionView::_skillsDisplay>();
}
void ATowerSkillsOverviewWindowController::Describe(Engine::TypeBuilder<ATowerSkillsOverviewWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&ATowerSkillsOverviewWindowController::_otherOrderButton, &ATowerSkillsOverviewWindowController::_otherOrderWindow>();
}
void TowerSkillsOverviewWindowController::Describe(Engine::TypeBuilder<TowerSkillsOverviewWindowController>& type) {
    type.Base<ATowerSkillsOverviewWindowController>();
    type.Field<&TowerSkillsOverviewWindowController::_towerSkillsOverviewDisplay>();
}
void TowerSkillTiersOverviewWindowController::Describe(Engine::TypeBuilder<TowerSkillTiersOverviewWindowController>& type) {
    type.Base<ATowerSkillsOverviewWindowController>();
    type.Fields<&TowerSkillTiersOverviewWindowController::_commonSection, &TowerSkillTiersOverviewWindowController::_tierSectionsDisplay>();
}
static const Engine::Described<TowerSkillOverviewView> view;
static const Engine::Described<TowerSkillTierSectionView> section;
static const Engine::Described<TowerSkillsOverviewWindowController> window;
static const Engine::Described<TowerSkillTiersOverviewWindowController> tiersWindow;

}  // namespace Entities::Level
