#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/screen/BaseScreenController.h"
#include "game/common/NavigationDestinations.h"

namespace Entities::Loadout {

enum class LoadoutTab { Turrets = 0, Wall = 1, Talents = 2 };

// A parameter for opening the screen with a certain tab.
class LoadoutScreenContext : public Global::AScreenParameter {
public:
    static void Describe(Engine::TypeBuilder<LoadoutScreenContext>& type);
    explicit LoadoutScreenContext(LoadoutTab tab = LoadoutTab::Turrets) : _tab(tab) {}
    LoadoutTab Tab() const { return _tab; }

private:
    LoadoutTab _tab;  // the tab to open
};

// The screen for the player's defences, with tabs for towers, the wall and talents.
class LoadoutScreenController : public Orvo::View::BaseScreenController {
public:
    static void Describe(Engine::TypeBuilder<LoadoutScreenController>& type);
    LoadoutTab SelectedTab() const { return _selectedTab; }
    void ApplyTab(LoadoutTab tab);

protected:
    void PrepareScreen(const Orvo::Core::Params& params) override;

private:
    Engine::Ref<Orvo::CustomUI::TabGroupController> _tabGroup;
    Engine::Ref<Orvo::CustomUI::TabController> _turretsTab;
    Engine::Ref<Orvo::CustomUI::TabController> _wallTab;
    Engine::Ref<Orvo::CustomUI::TabController> _talentsTab;
    LoadoutTab _selectedTab = LoadoutTab::Turrets;
};

}  // namespace Entities::Loadout
