#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/widgets/lists/DynamicButtonList.h"
#include "game/meta/buildings/BuildingDisplays.h"
#include "game/meta/buildings/TalentModule.h"

namespace Entities::Buildings {

struct TalentViewData {
    Engine::Ref<ASkinTalentDefinition> Talent;
    int BuildingLevelToUnlock = 1;
    bool IsUnlocked = true;
    int CurrentLevel = 1;
    int MaxLevel = 1;
    bool HasEnoughCurrency = false;
};

// Shows a talent at one of its levels. All widgets are optional.
class TalentDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TalentDisplay>& type);
    void DisplayTalent(const TalentViewData& data);

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
    TextRef _levelText;
    TextRef _unlockedAtLevelText;
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _paramLocalizeStrings;
    ToggleRef _isUnlockedToggle;
    ToggleRef _isUpgradeAvailableToggle;
    ToggleRef _hasEnoughCurrencyToggle;
};

class TalentButtonController : public Engine::Component, public Orvo::CustomUI::IClickableComponent {
public:
    static void Describe(Engine::TypeBuilder<TalentButtonController>& type);
    void SetData(TalentViewData data);
    ASkinTalentDefinition* Talent() const { return _data.Talent.Get(); }
    Engine::Signal<IClickableComponent&>& OnClicked() override { return _clicked; }

protected:
    void OnCreate() override;

private:
    void OnUpgradeClicked();

    Engine::Ref<TalentDisplay> _talentDisplay;
    Engine::Ref<Engine::Button> _upgradeTalentButton;
    TalentViewData _data;
    Engine::Signal<IClickableComponent&> _clicked;
};

struct TalentUpgradeWindowContext {
    Engine::Ref<ASkinTalentDefinition> CurrentTalent;
    Engine::Ref<Buildings::TalentModule> TalentModule;
};

}  // namespace Entities::Buildings
