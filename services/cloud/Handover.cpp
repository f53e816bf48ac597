#include "services/cloud/Handover.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/input/InputGate.h"
#include "services/cloud/SyncCloudSaveManager.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::CloudSave {

void Handover::Begin(SyncCloudSaveManager& cloud) {
    _cloud = &cloud;
    _touched = DateTime::UtcNow();
    Engine::InputGate::Touched().AddListener({this, &Handover::OnTouched});
}

// The wall clock also goes on while the device sleeps, and somebody may have turned it back.
TimeSpan Handover::Rest() const {
    TimeSpan rest = DateTime::UtcNow() - _touched;
    return rest < TimeSpan() ? TimeSpan::max() : rest;
}

void Handover::OnTouched() {
    TimeSpan away = Rest();
    _touched = DateTime::UtcNow();
    if (_cloud && away >= _cloud->ShortestWayBack()) TakeUp(away);
}

// Who is in a tunnel goes on after a moment. Where he has done something before the answer came, and elsewhere as well, he chooses.
Engine::Task<> Handover::TakeUp(TimeSpan away) {
    constexpr double longestWait = 2;
    if (!_cloud || _isLooking) co_return;
    Engine::Busy looking(_isLooking);
    if (away >= LongPause) _isReachable = true;  // as far as anybody knows
    std::optional<Engine::InputGate> closed;
    if (_isReachable) closed.emplace();
    Engine::Task<bool> answer = _cloud->LookForNewerSave(away);
    double end = Engine::Time::UnscaledNow() + longestWait;
    while (!answer.IsDone() && Engine::Time::UnscaledNow() < end) {
        co_await Engine::NextFrame();
        auto* backend = Core::AGame::Service<EngineGameServices::ABackend>();
        if (backend && backend->IsRenewingSession()) end = Engine::Time::UnscaledNow() + longestWait;
    }
    if (!answer.IsDone()) {
        _isReachable = false;
        closed.reset();
    }
    _isReachable = co_await answer;
}

}  // namespace Orvo::CloudSave
