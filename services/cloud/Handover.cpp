#include "services/cloud/Handover.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/input/InputGate.h"
#include "framework/ui/view/ScreenRevealAnimations.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::CloudSave {

void Handover::Start(SyncCloudSaveManager& cloud) {
    _cloud = &cloud;
    _lastTouch = DateTime::UtcNow();
    Engine::InputGate::Touched().AddListener({this, &Handover::OnTouched});
}

// The time is measured with the device's clock, because other timers stop while the device sleeps. If the clock was set back, the real time is
// unknown, and the longest possible one is returned.
TimeSpan Handover::TimeSinceTouch() const {
    TimeSpan sinceTouch = DateTime::UtcNow() - _lastTouch;
    return sinceTouch < TimeSpan() ? TimeSpan::max() : sinceTouch;
}

void Handover::OnTouched() {
    TimeSpan timeAway = TimeSinceTouch();
    _lastTouch = DateTime::UtcNow();
    if (_cloud && timeAway >= _cloud->ShortestTimeAway()) CheckCloudAfterPause(timeAway);
}

// Checks whether the cloud has a newer save, and blocks input in the meantime: for up to longestWait seconds without a response of the server, and for up
// to longestAnswer seconds if it responds slowly. After that, the player can continue on this device, but may have to choose between two saves later.
// Input isn't blocked during a battle, because the battle doesn't stop, and without a valid session, because a message about it may need an answer.
Engine::Task<> Handover::CheckCloudAfterPause(TimeSpan timeAway) {
    constexpr double longestWait = 2, longestAnswer = 12, secondsBeforeCover = 1;
    if (!_cloud || _isCheckingCloud) co_return;
    Engine::Busy checking(_isCheckingCloud);
    if (timeAway >= LongPause) _isReachable = true;  // assumes that the server can be reached again
    std::optional<Engine::InputGate> inputBlock;
    Engine::Ref<EngineGameServices::ABackend> backend = Core::AGame::Service<EngineGameServices::ABackend>();
    if (_isReachable && backend && backend->IsAuthorized() && _cloud->IsAtRest()) inputBlock.emplace();
    Engine::Task<bool> answer = _cloud->CheckForNewerSave(timeAway);
    double startTime = Engine::Time::UnscaledNow(), end = startTime + longestWait;
    std::optional<Entities::Utils::MenuCover> cover;
    for (double now = startTime; !answer.IsDone() && now < end; now = Engine::Time::UnscaledNow()) {
        if (inputBlock && now >= startTime + secondsBeforeCover && !cover) cover.emplace();
        co_await Engine::NextFrame();
        bool isAnswering = backend && (backend->IsRenewingSession() || backend->IsAnswering());
        if (isAnswering) end = std::min(Engine::Time::UnscaledNow() + longestWait, startTime + longestAnswer);
    }
    cover.reset();
    if (!answer.IsDone()) {
        _isReachable = false;
        inputBlock.reset();
    }
    _isReachable = co_await answer;
}

}  // namespace Orvo::CloudSave
