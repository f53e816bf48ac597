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

// All skills that a tower may offer in a run, and the levels that unlock them.
namespace Entities::Level {

class SkillDisplay;

struct TowerSkillOverviewEntry {
    Engine::Ref<ASkillDefinition> Definition;
    std::shared_ptr<ASkillInstance> SkillInstance;
    int UnlockLevel = 0;  // 0 if available from the start
};

class TowerSkillOverviewEntries {
public:
    using Entries = std::vector<TowerSkillOverviewEntry>;
    // Returns the skills sorted by level, then by rarity. Omits skills that have been replaced by others.
    static Entries Collect(ATowerDefinition& tower);
    // Returns the tier of the epic skill or of the component. Returns nullopt if the skill belongs to no tier.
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
    Engine::Ref<Engine::Text> _tierNumberText;  // null if the heading is fixed
    TowerSkillOverviewList _skillsDisplay;
};

// A window with all skills of a tower. A button may open another window that shows them in another order.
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

// Shows the skills in the order in which the tower's levels unlock them.
class TowerSkillsOverviewWindowController : public ATowerSkillsOverviewWindowController {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillsOverviewWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& tower) override;

private:
    TowerSkillOverviewList _towerSkillsOverviewDisplay;
};

// Shows the skills grouped by tier.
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
