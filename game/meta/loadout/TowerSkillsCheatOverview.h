/*
 * Declares a two-level overview: a window with a list of towers, whose entries each hold a list of
 * skill cards. The window passes one tower to each entry, and the entry works out its own cards
 * from that tower.
 */
#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {
// A declaration is enough here, because the header uses the type only as a template argument.
class SkillChoicePurchaseController;
}

// A tool for developers. Shows the cards of all tower skills in each rarity.
namespace Entities::Loadout {

using Level::ATowerDefinition;

class TowerSkillsCheatOverview : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillsCheatOverview>& type);
    // Replaces what the entry showed before, so it can be called again with another tower.
    void SetTower(ATowerDefinition& tower);

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::SkillChoicePurchaseController> _skills;
};

class TowersAllSkillsCheatOverview : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<TowersAllSkillsCheatOverview>& type);
    void SetTowers(const std::vector<ATowerDefinition*>& towers);

protected:
    void PrepareToOpenWindow() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<TowerSkillsCheatOverview> _towers;
};

}  // namespace Entities::Loadout
