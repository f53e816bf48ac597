/*
 * Declares a popup view that shows one enemy at a time and a controller that keeps further enemies
 * waiting for it. The view offers its visibility, its enemy and a signal for the close button, so
 * the controller doesn't touch the widgets themselves.
 */
#pragma once

#include <deque>

#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/view/ui/EnemyDetails.h"

namespace Entities::Bestiary {

using Level::EnemyDefinition;

class NewEnemyPopupView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewEnemyPopupView>& type);
    void SetVisibility(bool visible, bool immediate = false) { Orvo::View::SetToggle(_visibilityToggle, visible, immediate); }
    void SetEnemy(const Level::EnemyDetailContext& context);
    // Lets the controller react to the close button, which stays private to the view.
    Engine::Signal<> SignalCloseButtonClicked;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Level::EnemyDisplay> _enemyDisplay;
    Orvo::View::ToggleRef _visibilityToggle;
    Engine::Ref<Engine::Button> _closeButton;
};

// Shows a popup for each enemy that appears for the first time, one after another. Waits while a tutorial is active.
class NewEnemyController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewEnemyController>& type);

protected:
    void OnCreate() override;

private:
    void OnNewEnemyDiscovered(EnemyDefinition& enemy);
    Engine::Task<> ShowAll();
    // The task keeps only a reference while it is suspended, so the enemy must exist until the
    // task ends.
    Engine::Task<> Show(EnemyDefinition& enemy);

    Engine::Ref<NewEnemyPopupView> _popup;
    float _delayBeforeDisplaying = 1;
    float _displayDuration = 3;
    float _timeBetweenDisplays = 1;
    std::vector<Engine::Ref<EnemyDefinition>> _excludedEnemies;

    std::deque<Engine::Ref<EnemyDefinition>> _waiting;
    bool _isDisplaying = false;
    bool _isCloseRequested = false;
};

}  // namespace Entities::Bestiary
