/*
 * Keeps one tab of a season window open and shows the season that belongs to it. Clicks, the view
 * being shown and TrySelectByModuleID all end in SelectTab, which stores the tab in _currentTab,
 * updates the state of the tabs and passes the season on. Of these, only a click also sends
 * OnTabChanged, and ScrollResetOnTabChanged answers that signal by scrolling back to the top.
 */
#include "liveops/seasons/modules/SeasonTabs.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/scrolling/AutoScroller.h"
#include "framework/ui/widgets/tabs/TabGroup.h"
#include "liveops/seasons/SeasonController.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::Seasonality {

using CustomUI::TabController;

void SeasonTabGroupController::SelectTab(const SeasonTabRecord* record, bool immediate) {
    _currentTab = record ? record->Tab() : nullptr;
    for (const SeasonTabRecord& tabRecord : _tabs) {
        // Compares addresses, so record must point into _tabs; a copy of a record would close all
        // tabs.
        if (tabRecord.Tab()) tabRecord.Tab()->SetState(&tabRecord == record, immediate);
    }
    auto* module = record ? SeasonalityManager::FindActive<UniqueSeasonModule>(record->ModuleID()) : nullptr;
    // If no active module is found, the controller keeps the season it had.
    if (module && _seasonController) _seasonController->SetSeason(module->ParentSeason());
}

// A null id matches the first tab without a module, the one about the season itself.
bool SeasonTabGroupController::TrySelectByModuleID(const SeasonModuleID* id) {
    const SeasonTabRecord* record = FindRecordByModuleID(id);
    if (record) SelectTab(record);
    return record;
}

const SeasonTabGroupController::SeasonTabRecord* SeasonTabGroupController::FindRecordByTab(const TabController* tab) const {
    auto found = std::ranges::find(_tabs, tab, &SeasonTabRecord::Tab);
    return found == _tabs.end() ? nullptr : &*found;
}

const SeasonTabGroupController::SeasonTabRecord* SeasonTabGroupController::FindRecordByModuleID(const SeasonModuleID* id) const {
    auto found = std::ranges::find(_tabs, id, &SeasonTabRecord::ModuleID);
    return found == _tabs.end() ? nullptr : &*found;
}

void SeasonTabGroupController::OnShow() {
    AViewBehaviour::OnShow();
    for (const SeasonTabRecord& record : _tabs) {
        if (!record.Tab()) continue;
        for (const auto& button : record.Tab()->Buttons()) {
            if (button) ListenWhileShown(button->Clicked, {this, [this, tab = Engine::Ref(record.Tab())] { OnClick(tab.Get()); }});
        }
    }
    // _currentTab is kept while the view is hidden, so the window reopens on the last tab unless
    // ResetTab has cleared it. Selecting it again also looks up the season anew, which may have
    // changed since.
    const TabController* tab = _currentTab ? _currentTab.Get() : _defaultTab.Get();
    if (const SeasonTabRecord* record = tab ? FindRecordByTab(tab) : nullptr) SelectTab(record);
}

void SeasonTabGroupController::OnClick(TabController* tab) {
    if (!tab || _currentTab == tab) return;
    SelectTab(FindRecordByTab(tab));
    OnTabChanged.Dispatch();
}

void ScrollResetOnTabChanged::OnCreate() {
    if (_tabGroupController) _tabGroupController->OnTabChanged.AddListener({this, &ScrollResetOnTabChanged::ResetScroll});
}

void ScrollResetOnTabChanged::ResetScroll() {
    // The listener is added once in OnCreate, so the signal can also arrive while this component
    // is disabled.
    if (_autoScroller && IsActiveAndEnabled()) _autoScroller->ScrollToTop({.immediate = true});
}

void SeasonTabGroupController::SeasonTabRecord::Describe(Engine::TypeBuilder<SeasonTabRecord>& type) {
    type.Field<&SeasonTabRecord::_moduleID>();
    type.Field<&SeasonTabRecord::_tab>().Needed();
}
void SeasonTabGroupController::Describe(Engine::TypeBuilder<SeasonTabGroupController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&SeasonTabGroupController::_seasonController>();
    type.Field<&SeasonTabGroupController::_tabs>().Needed();
    type.Field<&SeasonTabGroupController::_defaultTab>();
}
void ScrollResetOnTabChanged::Describe(Engine::TypeBuilder<ScrollResetOnTabChanged>& type) {
    type.Field("tabGroup", &ScrollResetOnTabChanged::_tabGroupController).Needed();
    type.Field("scroller", &ScrollResetOnTabChanged::_autoScroller).Needed();
}

}  // namespace Orvo::Seasonality
