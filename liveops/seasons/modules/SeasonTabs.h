#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "liveops/seasons/SeasonInstance.h"

namespace UI {
class AutoScroller;
}

// Tabs of a window about seasons.
namespace Orvo::Seasonality {

class SeasonController;

// Switches between tabs that each belong to a module. Shows the season that currently has the module.
class SeasonTabGroupController : public View::AViewBehaviour {
public:
    class SeasonTabRecord {
    public:
        static void Describe(Engine::TypeBuilder<SeasonTabRecord>& type);
        SeasonModuleID* ModuleID() const { return _moduleID.Get(); }
        CustomUI::TabController* Tab() const { return _tab.Get(); }

    private:
        Engine::Ref<SeasonModuleID> _moduleID;  // null for a tab about the season itself
        Engine::Ref<CustomUI::TabController> _tab;
    };
    static void Describe(Engine::TypeBuilder<SeasonTabGroupController>& type);

    // Opens the tab of record and closes the others. If record is null, closes all tabs. If immediate is true, skips the animations.
    void SelectTab(const SeasonTabRecord* record, bool immediate = false);
    // Selects the default tab when the view is shown the next time.
    void ResetTab() { _currentTab = nullptr; }
    bool TrySelectByModuleID(const SeasonModuleID* id);
    const SeasonTabRecord* FindRecordByTab(const CustomUI::TabController* tab) const;
    const SeasonTabRecord* FindRecordByModuleID(const SeasonModuleID* id) const;
    // Sent when the player selects a tab.
    Utils::SafeSignal<> OnTabChanged;

protected:
    void OnShow() override;

private:
    void OnClick(CustomUI::TabController* tab);

    Engine::Ref<SeasonController> _seasonController;
    std::vector<SeasonTabRecord> _tabs;
    Engine::Ref<CustomUI::TabController> _defaultTab;
    Engine::Ref<CustomUI::TabController> _currentTab;
};

// Scrolls to the top when the tab changes.
class ScrollResetOnTabChanged : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ScrollResetOnTabChanged>& type);

protected:
    void OnCreate() override;

private:
    void ResetScroll();

    Engine::Ref<SeasonTabGroupController> _tabGroupController;
    Engine::Ref<UI::AutoScroller> _autoScroller;
};

}  // namespace Orvo::Seasonality
