/*
 * Builds two windows that list the skills of a tower, one in order of unlocking and one grouped by
 * tier. Both call TowerSkillOverviewEntries::Collect each time they are about to open, so the list
 * matches the tower's loadout level at that moment. The entries then go through ShowAll into a
 * list of views, which compare the unlock level with the current level to mark locked skills. The
 * shared base class lets a button switch from one window to the other with the same tower.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/RomanNumberConverter.h"
#include "framework/economy/rewards/RarityDefinition.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/fight/towers/progression/TowerSkillTier.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/OptionalWidgets.h"

// All skills that a tower may offer in a run, and the levels that unlock them.
namespace Entities::Level {

struct TowerSkillOverviewEntry {
    Engine::Ref<ASkillDefinition> Definition;
    std::shared_ptr<ASkillInstance> SkillInstance;
    int UnlockLevel = 0;  // 0 if available from the start
};

class TowerSkillOverviewEntries {
public:
    using Entries = std::vector<TowerSkillOverviewEntry>;
    // Returns the skills sorted by level, then by rarity. Omits skills that have been replaced by others.
    static Entries Collect(ATowerDefinition& tower) {
        Entries entries;
        // Maps a skill to the loadout level at which another skill takes its place.
        std::unordered_map<const ASkillDefinition*, int> replacedFrom;
        auto add = [&](ASkillDefinition* skill, int level) {
            // Skills that are null or yield no instance for this tower are left out. Every entry
            // therefore has an instance, which the sorting below relies on.
            std::shared_ptr<ASkillInstance> card = skill ? skill->TryGenerateSkillInstance(&tower) : nullptr;
            if (card) entries.push_back({skill, std::move(card), level});
        };
        for (const auto& skill : tower.DefaultUpgradeSkills()) add(skill.Get(), 0);
        // The epic skill of each tier counts as available from the start, like the default skills,
        // so it never appears as locked.
        for (std::size_t i = 0; i < tower.SkillTiers().size(); ++i) add(tower.GetSkillTierForLevel(static_cast<int>(i))->EpicSkill(), 0);
        for (const auto& perk : tower.LoadoutLevelOverrides()) {
            for (const auto& skill : perk->SkillChoiceUnlocks) add(skill.Get(), perk->Level);
            for (const auto& [original, replacement] : perk->SkillReplacements) {
                // The replacement is listed from the beginning and shows as locked until its level
                // is reached.
                add(replacement.Get(), perk->Level);
                if (original && replacement) replacedFrom[original.Get()] = perk->Level;
            }
        }
        int current = tower.CurrentLoadoutLevel();
        // Runs after collecting, because a skill may be added before the perk that replaces it is
        // visited. If a skill is replaced at level 5, a tower at level 4 lists both skills, with
        // the new one locked, and a tower at level 5 lists only the new one.
        std::erase_if(entries, [&](const TowerSkillOverviewEntry& entry) {
            auto replaced = replacedFrom.find(entry.Definition.Get());
            return replaced != replacedFrom.end() && current >= replaced->second;
        });
        // Pairs compare the level first and the rarity second. Skills equal in both keep the order
        // in which they were added, thanks to the stable sort. A skill without a rarity sorts as
        // 0.
        std::ranges::stable_sort(entries, {}, [](const TowerSkillOverviewEntry& entry) {
            auto* rarity = entry.SkillInstance->Rarity();
            return std::pair(entry.UnlockLevel, rarity ? rarity->SortIndex() : 0);
        });
        return entries;
    }
    // Returns the index of the tier to which the skill belongs. A tier consists of several components and the epic skill that they unlock. Returns
    // nullopt if the skill belongs to no tier.
    static std::optional<int> GetTierIndex(const ATowerDefinition& tower, const TowerSkillOverviewEntry& entry) {
        // Looks for the skill among the epic skills first and among the components only if that
        // fails.
        std::optional<int> tier = tower.FindSkillTierByEpic(entry.Definition.Get());
        return tier ? tier : tower.FindSkillTierByComponent(entry.Definition.Get());
    }
};

class TowerSkillOverviewView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillOverviewView>& type) {
        type.Fields<&TowerSkillOverviewView::_skillDisplay, &TowerSkillOverviewView::_isLockedToggle,
                    &TowerSkillOverviewView::_unlockedAtLevelText>();
    }
    void Show(const TowerSkillOverviewEntry& entry, int currentLoadoutLevel) {
        if (_skillDisplay) _skillDisplay->SetSkill(entry.SkillInstance);
        // A skill with unlock level 5 is locked at level 4 and unlocked at level 5.
        SetToggle(_isLockedToggle, currentLoadoutLevel < entry.UnlockLevel);
        SetNumber(_unlockedAtLevelText, entry.UnlockLevel);
    }

private:
    Engine::Ref<SkillDisplay> _skillDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isLockedToggle;
    Engine::Ref<Engine::Text> _unlockedAtLevelText;
};

using TowerSkillOverviewList = Orvo::CustomUI::DynamicStageObjectList<TowerSkillOverviewView>;

// Sets the number of active rows before filling them, so that rows from a longer list shown
// earlier disappear.
static void ShowAll(TowerSkillOverviewList& list, const TowerSkillOverviewEntries::Entries& entries, int currentLoadoutLevel) {
    list.UpdateActiveStates(static_cast<int>(entries.size()));
    for (std::size_t i = 0; i < entries.size(); ++i) list[static_cast<int>(i)].Show(entries[i], currentLoadoutLevel);
}

// A heading with a list of skills, used for the numbered tiers and for the section of skills
// without a tier. The latter gets no SetTier call.
class TowerSkillTierSectionView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillTierSectionView>& type) {
        type.Fields<&TowerSkillTierSectionView::_tierNumberText, &TowerSkillTierSectionView::_skillsDisplay>();
    }
    void SetTier(int tierNumber) { SetText(_tierNumberText, Orvo::Utils::RomanNumberConverter::ToRoman(tierNumber)); }
    void SetSkills(const TowerSkillOverviewEntries::Entries& entries, int currentLoadoutLevel) {
        ShowAll(_skillsDisplay, entries, currentLoadoutLevel);
    }

private:
    Engine::Ref<Engine::Text> _tierNumberText;  // shows the number of the tier; null if the heading is a fixed text
    TowerSkillOverviewList _skillsDisplay;
};

// A window with all skills of a tower. A button may open another window that shows them in another order.
class ATowerSkillsOverviewWindowController : public Orvo::View::WindowController<ATowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<ATowerSkillsOverviewWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&ATowerSkillsOverviewWindowController::_otherOrderButton, &ATowerSkillsOverviewWindowController::_otherOrderWindow>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_otherOrderButton) _otherOrderButton->Clicked.AddListener({this, &ATowerSkillsOverviewWindowController::ShowInOtherOrder});
    }

private:
    void ShowInOtherOrder() {
        // Ignores clicks unless the window is fully open, for example while it is still opening or
        // already closing.
        if (!_otherOrderWindow || State() != WindowState::Opened) return;
        // The other window receives the same tower. The context is read before CloseWindow, while
        // this window is still open.
        _otherOrderWindow->OpenWindow(&CurrentContext());
        CloseWindow();
    }

    Engine::Ref<Engine::Button> _otherOrderButton;
    Engine::Ref<Orvo::View::WindowDefinition> _otherOrderWindow;
};

// Shows the skills in the order in which the tower's levels unlock them.
class TowerSkillsOverviewWindowController : public ATowerSkillsOverviewWindowController {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillsOverviewWindowController>& type) {
        type.Base<ATowerSkillsOverviewWindowController>();
        type.Field<&TowerSkillsOverviewWindowController::_towerSkillsOverviewDisplay>();
    }

protected:
    void PrepareToOpenWindow(Context& tower) override {
        ShowAll(_towerSkillsOverviewDisplay, TowerSkillOverviewEntries::Collect(tower), tower.CurrentLoadoutLevel());
    }

private:
    TowerSkillOverviewList _towerSkillsOverviewDisplay;
};

// Shows the skills grouped by tier.
class TowerSkillTiersOverviewWindowController : public ATowerSkillsOverviewWindowController {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillTiersOverviewWindowController>& type) {
        type.Base<ATowerSkillsOverviewWindowController>();
        type.Fields<&TowerSkillTiersOverviewWindowController::_commonSection, &TowerSkillTiersOverviewWindowController::_tierSectionsDisplay>();
    }

protected:
    void PrepareToOpenWindow(Context& tower) override {
        // The map is sorted by tier index, so the sections appear in ascending order. Tiers
        // without a skill get no key and thus no section.
        std::map<int, TowerSkillOverviewEntries::Entries> tiers;
        TowerSkillOverviewEntries::Entries common;
        // The entries are a temporary vector that lives until the loop ends, so they can be moved
        // out of it. The tier has to be found before the move, because it is looked up by the
        // entry. Within a group the order of Collect is kept.
        for (TowerSkillOverviewEntry& entry : TowerSkillOverviewEntries::Collect(tower)) {
            std::optional<int> tier = TowerSkillOverviewEntries::GetTierIndex(tower, entry);
            (tier ? tiers[*tier] : common).push_back(std::move(entry));
        }
        int level = tower.CurrentLoadoutLevel();
        if (_commonSection) {
            // Hides the section with its heading if every skill belongs to a tier.
            _commonSection->GetObject().SetActive(!common.empty());
            _commonSection->SetSkills(common, level);
        }
        _tierSectionsDisplay.UpdateActiveStates(static_cast<int>(tiers.size()));
        int section = 0;
        for (const auto& [tier, entries] : tiers) {
            TowerSkillTierSectionView& view = _tierSectionsDisplay[section++];
            view.SetTier(tier + 1);
            view.SetSkills(entries, level);
        }
    }

private:
    Engine::Ref<TowerSkillTierSectionView> _commonSection;
    Orvo::CustomUI::DynamicStageObjectList<TowerSkillTierSectionView> _tierSectionsDisplay;
};

}  // namespace Entities::Level
