#include "game/meta/loadout/LoadoutScreen.h"

#include "engine/types/Type.h"
#include "framework/core/collections/Params.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Entities::Loadout {

void LoadoutScreenController::PrepareScreen(const Orvo::Core::Params& params) {
    auto* context = Orvo::Core::ParamsExtensions::TryGetParam<LoadoutScreenContext>(params);
    ApplyTab(context ? context->Tab() : LoadoutTab::Turrets);
}

void LoadoutScreenController::ApplyTab(LoadoutTab tab) {
    _selectedTab = tab;
    auto* chosen = tab == LoadoutTab::Wall ? _wallTab.Get() : tab == LoadoutTab::Talents ? _talentsTab.Get() : _turretsTab.Get();
    if (!_tabGroup || !chosen) return;
    _tabGroup->SetInitialTab(chosen);
    _tabGroup->SelectTab(chosen, true);
}

void LoadoutScreenContext::Describe(Engine::TypeBuilder<LoadoutScreenContext>& type) { type.Both<&LoadoutScreenContext::_tab>(); }

void LoadoutScreenController::Describe(Engine::TypeBuilder<LoadoutScreenController>& type) {
    type.Base<BaseScreenController>();
    type.Field("tabs", &LoadoutScreenController::_tabGroup);
    type.Fields<&LoadoutScreenController::_turretsTab, &LoadoutScreenController::_wallTab, &LoadoutScreenController::_talentsTab>();
}

}  // namespace Entities::Loadout
