#include "services/cloud/Handover.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/input/InputGate.h"
#include "framework/ui/view/ScreenRevealAnimations.h"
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

// In a tunnel the player continues after a moment, and chooses later if there is progress on both devices. If the server was reached, its answer is
// worth a longer wait: otherwise a slow connection would end in that question each time.
Engine::Task<> Handover::TakeUp(TimeSpan away) {
    constexpr double longestWait = 2, longestAnswer = 12, unnoticed = 1;
    if (!_cloud || _isLooking) co_return;
    Engine::Busy looking(_isLooking);
    if (away >= LongPause) _isReachable = true;  // as far as anybody knows
    std::optional<Engine::InputGate> closed;
    if (_isReachable) closed.emplace();
    Engine::Task<bool> answer = _cloud->LookForNewerSave(away);
    double begun = Engine::Time::UnscaledNow(), end = begun + longestWait;
    std::optional<Entities::Utils::MenuCover> cover;
    for (double now = begun; !answer.IsDone() && now < end; now = Engine::Time::UnscaledNow()) {
        if (closed && now >= begun + unnoticed && !cover) cover.emplace();
        co_await Engine::NextFrame();
        auto* backend = Core::AGame::Service<EngineGameServices::ABackend>();
        bool isAnswering = backend && (backend->IsRenewingSession() || backend->IsAnswering());
        if (isAnswering) end = std::min(Engine::Time::UnscaledNow() + longestWait, begun + longestAnswer);
    }
    cover.reset();
    if (!answer.IsDone()) {
        _isReachable = false;
        closed.reset();
    }
    _isReachable = co_await answer;
}

}  // namespace Orvo::CloudSave
