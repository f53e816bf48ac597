/*
 * Opens the loadout screen on the tab that the caller asks for. PrepareScreen looks for a
 * LoadoutScreenContext among the parameters and passes its tab to ApplyTab, which maps the enum
 * value to one of three tab widgets and selects it in the tab group. Describe names the widget
 * fields to the engine's type builder.
 */
#include "game/meta/loadout/LoadoutScreen.h"

#include "engine/types/Type.h"
#include "framework/core/collections/Params.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "framework/ui/widgets/tabs/TabGroup.h"

namespace Entities::Loadout {

// The screen for the player's defences, with tabs for towers, the wall and talents.
class LoadoutScreenController : public Orvo::View::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<LoadoutScreenController>& type) {
        type.Base<BaseScreenController>();
        type.Field("tabs", &LoadoutScreenController::_tabGroup);
        type.Fields<&LoadoutScreenController::_turretsTab, &LoadoutScreenController::_wallTab, &LoadoutScreenController::_talentsTab>();
    }
    LoadoutTab SelectedTab() const { return _selectedTab; }
    void ApplyTab(LoadoutTab tab) {
        // Stored before the widgets are checked, so SelectedTab() returns the requested tab even
        // if its widget or the tab group is missing.
        _selectedTab = tab;
        auto* chosen = tab == LoadoutTab::Wall ? _wallTab.Get() : tab == LoadoutTab::Talents ? _talentsTab.Get() : _turretsTab.Get();
        if (!_tabGroup || !chosen) return;
        _tabGroup->SetInitialTab(chosen);
        _tabGroup->SelectTab(chosen, true);
    }

protected:
    void PrepareScreen(const Orvo::Core::Params& params) override {
        // Without a context among the parameters, the screen opens on the turrets tab.
        auto* context = Orvo::Core::ParamsExtensions::TryGetParam<LoadoutScreenContext>(params);
        ApplyTab(context ? context->Tab() : LoadoutTab::Turrets);
    }

private:
    Engine::Ref<Orvo::CustomUI::TabGroupController> _tabGroup;
    Engine::Ref<Orvo::CustomUI::TabController> _turretsTab;
    Engine::Ref<Orvo::CustomUI::TabController> _wallTab;
    Engine::Ref<Orvo::CustomUI::TabController> _talentsTab;
    LoadoutTab _selectedTab = LoadoutTab::Turrets;
};

void LoadoutScreenContext::Describe(Engine::TypeBuilder<LoadoutScreenContext>& type) { type.Both<&LoadoutScreenContext::_tab>(); }

}  // namespace Entities::Loadout
