#pragma once

#include "framework/ui/Fwd.h"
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

}  // namespace Entities::Loadout
