/*
 * Queues newly discovered enemies and presents them in a single popup. OnNewEnemyDiscovered adds
 * an entry with its time and starts ShowAll if it isn't running; ShowAll then empties _queue and
 * awaits Show for each entry, so two popups never overlap. The view knows nothing of the queue: it
 * reports clicks on its close button through a signal, which the controller turns into
 * _isCloseRequested, a flag that Show checks in every frame.
 */
#include <deque>

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/meta/bestiary/BestiaryManager.h"

namespace Entities::Bestiary {

using Level::EnemyDefinition;
using Orvo::Core::AGame;

class NewEnemyPopupView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewEnemyPopupView>& type);
    void SetVisibility(bool visible, bool immediate = false) { Orvo::View::SetToggle(_visibilityToggle, visible, immediate); }
    void SetEnemy(const Level::EnemyDetailContext& context);
    Engine::Signal<> SignalCloseButtonClicked;

protected:
    void OnCreate() override;

private:
    Engine::Ref<Level::EnemyDisplay> _enemyDisplay;
    Orvo::View::ToggleRef _visibilityToggle;
    Engine::Ref<Engine::Button> _closeButton;
};

// Shows a popup for each enemy that appears for the first time, except _excludedEnemies, one after another. Waits while a tutorial is active.
// Leaves out enemies that appeared more than _latest seconds ago, because the player has seen them by then.
class NewEnemyController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NewEnemyController>& type);

protected:
    void OnCreate() override;

private:
    void OnNewEnemyDiscovered(EnemyDefinition& enemy);
    Engine::Task<> ShowAll();
    // Keeps the time of the discovery with the enemy, so that the time spent behind earlier popups
    // counts towards _latest.
    struct Discovery {
        Engine::Ref<EnemyDefinition> Enemy;
        double Time;
    };
    Engine::Task<> Show(Discovery discovery);

    Engine::Ref<NewEnemyPopupView> _popup;
    float _delayBeforeDisplaying = 1;
    float _displayDuration = 3;
    float _timeBetweenDisplays = 1;
    // With the default values, one popup takes 1 + 3 + 1 = 5 seconds. If four enemies appear at
    // once in normal time, they are checked after 1, 6, 11 and 16 seconds, so the fourth is left
    // out.
    float _latest = 15;
    std::vector<Engine::Ref<EnemyDefinition>> _excludedEnemies;

    std::deque<Discovery> _queue;
    bool _isDisplaying = false;
    bool _isCloseRequested = false;
};

void NewEnemyPopupView::OnCreate() {
    if (_closeButton) _closeButton->Clicked.AddListener({&SignalCloseButtonClicked, &Engine::Signal<>::Dispatch});
}

void NewEnemyPopupView::SetEnemy(const Level::EnemyDetailContext& context) {
    if (_enemyDisplay) _enemyDisplay->DisplayEnemy(context);
    // Comes after the new content is set. Show calls SetEnemy before its delay, so the popup is
    // still hidden at this point.
    Orvo::Render::PrerenderManager::Prepare(GetObject());
}

void NewEnemyController::OnCreate() {
    if (auto* bestiary = AGame::Service<BestiaryManager>())
        bestiary->NewEnemyDiscovered.AddListener({this, &NewEnemyController::OnNewEnemyDiscovered});
    // Hides the popup at once, before any enemy can be queued.
    _popup->SetVisibility(false, true);
    _popup->SignalCloseButtonClicked.AddListener({this, [this] { _isCloseRequested = true; }});
}

// Starts the loop without waiting for it. If the loop is already running, adding to the queue is
// enough, because ShowAll checks the queue again after each popup.
void NewEnemyController::OnNewEnemyDiscovered(EnemyDefinition& enemy) {
    if (Engine::Holds(_excludedEnemies, &enemy)) return;
    _queue.push_back({&enemy, Engine::Time::Now()});
    if (!_isDisplaying) ShowAll();
}

Engine::Task<> NewEnemyController::ShowAll() {
    Engine::Busy displaying(_isDisplaying);
    while (!_queue.empty()) {
        // Copies the entry, because pop_front destroys the element in the queue while Show still
        // needs it.
        Discovery discovery = _queue.front();
        _queue.pop_front();
        // An error with one enemy is logged here. Otherwise it would end the loop and leave the
        // rest of the queue waiting until the next discovery.
        try {
            if (discovery.Enemy) co_await Show(discovery);
        } catch (const std::exception& error) {
            Debug::LogException(error, this);
        }
    }
}

Engine::Task<> NewEnemyController::Show(Discovery discovery) {
    // Forgets a click on the previous popup, which would otherwise close this one immediately.
    _isCloseRequested = false;
    _popup->SetEnemy(Level::EnemyDetailContext::InCurrentRunBiome(discovery.Enemy.Get()));
    co_await Engine::Seconds(_delayBeforeDisplaying);
    co_await Engine::While([] {
        auto* tutorials = AGame::Service<Orvo::Tutorials::ITutorialsManager>();
        return tutorials && tutorials->IsTutorialActive();
    });
    // Checked only after both waits, because a long tutorial can make the entry too old. The popup
    // isn't visible yet, so there is nothing to hide and no pause is needed.
    if (Engine::Time::Now() - discovery.Time > _latest) co_return;
    _popup->SetVisibility(true);
    // Uses real time, because players need the same time to read it in a fast battle. Waits while the battle is paused.
    for (double remaining = _displayDuration; remaining > 0 && !_isCloseRequested; co_await Engine::NextFrame()) {
        // While the time scale is 0, the remaining time stands still, but the loop goes on, so the
        // close button also works during a pause.
        if (Engine::Time::Scale() > 0) remaining -= Engine::Time::UnscaledDelta();
    }
    _popup->SetVisibility(false);
    co_await Engine::Seconds(_timeBetweenDisplays);
}

void NewEnemyPopupView::Describe(Engine::TypeBuilder<NewEnemyPopupView>& type) {
    type.Fields<&NewEnemyPopupView::_enemyDisplay, &NewEnemyPopupView::_visibilityToggle, &NewEnemyPopupView::_closeButton>();
}
void NewEnemyController::Describe(Engine::TypeBuilder<NewEnemyController>& type) {
    using Self = NewEnemyController;
    // Needed because OnCreate and Show use the popup without checking it for null.
    type.Field<&Self::_popup>().FormerName("newEnemyPopupView").Needed();
    type.Field<&Self::_delayBeforeDisplaying>().AtLeast(0);
    type.Field<&Self::_displayDuration>().AtLeast(0);
    type.Fields<&Self::_timeBetweenDisplays, &Self::_latest, &Self::_excludedEnemies>();
}

}  // namespace Entities::Bestiary
