/*
 * Fills a window with one entry per tower, and each entry with skill cards. Opening the window
 * passes the full tower list to SetTowers, which hands each tower to its own entry through
 * SetTower. That entry builds a skill instance for each rarity its upgrade skills support and
 * gives every instance to one card. Both levels set the size of their list first and then fill it
 * by index.
 */
#include "engine/types/Type.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/view/skills/SkillCards.h"
#include "game/meta/loadout/LoadoutManager.h"

// A tool for developers. Shows the cards of all tower skills in each rarity.
namespace Entities::Loadout {

using Level::ATowerDefinition;

class TowerSkillsCheatOverview : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillsCheatOverview>& type) { type.Field<&TowerSkillsCheatOverview::_skills>(); }
    void SetTower(ATowerDefinition& tower) {
        Level::SkillInstances cards;
        // Skills that aren't upgrade skills get no card. The others get one per supported rarity,
        // so two upgrade skills with three rarities each give six cards.
        for (Level::ASkillDefinition* skill : tower.AllUpgradeSkills()) {
            auto* upgrade = Engine::As<Level::UpgradeTowerSkillDefinition>(skill);
            if (!upgrade) continue;
            for (const auto& rarity : upgrade->SupportedRarities()) {
                cards.push_back(std::make_shared<Level::UpgradeTowerSkillInstance>(upgrade, rarity.Get(), &tower));
            }
        }
        // Has to run before the loop, which indexes one list entry per card.
        _skills.UpdateActiveStates(static_cast<int>(cards.size()));
        for (int i = 0; i < std::ssize(cards); ++i) _skills[i].SetSkill(cards[i]);
    }

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::SkillChoicePurchaseController> _skills;
};

class TowersAllSkillsCheatOverview : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<TowersAllSkillsCheatOverview>& type) {
        type.Base<BaseWindowController>().Field("towers", &TowersAllSkillsCheatOverview::_towers);
    }
    void SetTowers(const std::vector<ATowerDefinition*>& towers) {
        _towers.UpdateActiveStates(static_cast<int>(towers.size()));
        // Dereferences each pointer, so the vector must not contain null.
        for (int i = 0; i < std::ssize(towers); ++i) _towers[i].SetTower(*towers[i]);
    }

protected:
    void PrepareToOpenWindow() override { SetTowers(LoadoutManager::AllTowers()); }

private:
    Orvo::CustomUI::DynamicStageObjectList<TowerSkillsCheatOverview> _towers;
};

}  // namespace Entities::Loadout
