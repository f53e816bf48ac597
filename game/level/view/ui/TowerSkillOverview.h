#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Engine {
class Button;
class Text;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

// Every skill that a tower may offer in a run, and the level that unlocks it.
namespace Entities::Level {

class SkillDisplay;

struct TowerSkillOverviewEntry {
    Engine::Ref<ASkillDefinition> Definition;
    std::shared_ptr<ASkillInstance> SkillInstance;
    int UnlockLevel = 0;  // 0 for those that are there from the start
};

class TowerSkillOverviewEntries {
public:
    using Entries = std::vector<TowerSkillOverviewEntry>;
    // By level, then by rarity. A skill whose place another has taken is left out.
    static Entries Collect(ATowerDefinition& tower);
    // That of the epic skill, or of the component. None for what belongs to no tier.
    static std::optional<int> GetTierIndex(const ATowerDefinition& tower, const TowerSkillOverviewEntry& entry);
};

class TowerSkillOverviewView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillOverviewView>& type);
    void Show(const TowerSkillOverviewEntry& entry, int currentLoadoutLevel);

private:
    Engine::Ref<SkillDisplay> _skillDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isLockedToggle;
    Engine::Ref<Engine::Text> _unlockedAtLevelText;
};
using TowerSkillOverviewList = Orvo::CustomUI::DynamicStageObjectList<TowerSkillOverviewView>;

class TowerSkillTierSectionView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillTierSectionView>& type);
    void SetTier(int tierNumber);
    void SetSkills(const TowerSkillOverviewEntries::Entries& entries, int currentLoadoutLevel);

private:
    Engine::Ref<Engine::Text> _tierNumberText;  // none where the heading is always the same
    TowerSkillOverviewList _skillsDisplay;
};

// A window with all of them. A button may lead to another one, which has them in another order.
class ATowerSkillsOverviewWindowController : public Orvo::View::WindowController<ATowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<ATowerSkillsOverviewWindowController>& type);

protected:
    void OnCreate() override;

private:
    void ShowInOtherOrder();

    Engine::Ref<Engine::Button> _otherOrderButton;
    Engine::Ref<Orvo::View::WindowDefinition> _otherOrderWindow;
};

// As the tower's levels unlock them.
class TowerSkillsOverviewWindowController : public ATowerSkillsOverviewWindowController {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillsOverviewWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& tower) override;

private:
    TowerSkillOverviewList _towerSkillsOverviewDisplay;
};

// Tier by tier.
class TowerSkillTiersOverviewWindowController : public ATowerSkillsOverviewWindowController {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillTiersOverviewWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& tower) override;

private:
    Engine::Ref<TowerSkillTierSectionView> _commonSection;
    Orvo::CustomUI::DynamicStageObjectList<TowerSkillTierSectionView> _tierSectionsDisplay;
};

}  // namespace Entities::Level
