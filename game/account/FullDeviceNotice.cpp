#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/saving/SavingManager.h"
#include "framework/ui/window/ErrorWindow.h"
#include "framework/ui/window/WindowDetail.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::CloudSave {

using Orvo::Core::AGame;
using Orvo::View::WindowDetail;
using Orvo::View::WindowManager;

// Warns the player if progress can't be saved because the device is full. Appears only outside of battles, and again after each run.
class FullDeviceNotice : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FullDeviceNotice>& type) { type.Fields<&FullDeviceNotice::_title, &FullDeviceNotice::_text>(); }

protected:
    void OnCreate() override {
        AGame::GlobalEventAggregator().Register<Level::RunStartedEvent>({this, &FullDeviceNotice::OnRunStarted});
        AGame::GlobalEventAggregator().Register<Level::RunEndedEvent>({this, &FullDeviceNotice::OnRunEnded});
    }
    void OnFrame() override {
        if (!Orvo::Saving::SavingManager::Instance().HasFailedSave()) {
            _isTold = false;
        } else if (!_isTold && CanNotify()) {
            _isTold = true;
            AGame::Service<WindowManager>()->OpenErrorWindow(Orvo::View::BaseErrorWindowContext{_text.ToString(), "", _title.ToString()});
        }
    }

private:
    void OnRunStarted(const Level::RunStartedEvent&) { _isNightOver = false; }
    void OnRunEnded(const Level::RunEndedEvent& event) {
        if (!event.Reward) return;  // the event has no reward if the run continues on the next floor of a challenge
        _isNightOver = true;
        _isTold = false;
    }
    // Returns true if the warning can be shown now: outside of a level, or after a run as soon as the window with its results is open.
    bool CanNotify() const {
        auto* windows = AGame::Service<WindowManager>();
        if (!AGame::IsLoaded() || !windows) return false;
        auto* levels = AGame::Service<Level::LevelManager>();
        if (!levels || !levels->IsLevelOpen()) return true;
        WindowDetail* report = _isNightOver ? windows->GetTopWindow() : nullptr;
        return report && report->State() == WindowDetail::WindowState::Opened;
    }

    Orvo::Localization::EngineLocalizedString _title, _text;
    bool _isTold = false;
    bool _isNightOver = false;
};

}  // namespace Entities::CloudSave
