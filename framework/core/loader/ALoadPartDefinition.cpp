/*
 * Keeps one load in two members: _loaded, a completion that several parts can wait on, and
 * _running, the task that fulfils it. Prepare must come before Load and WhenLoaded, which throw
 * otherwise, and Terminate undoes it.
 */
#include "framework/core/loader/ALoadPartDefinition.h"

#include <fmt/format.h>

namespace Orvo::Loader {

bool ALoadPartDefinition::Prepare() {
    // Done but not loaded means that the last load failed or was cancelled.
    bool hasFailed = _loaded && _loaded->IsDone() && !IsLoaded();
    if (_loaded && !hasFailed) return false;
    _loaded = std::make_shared<Engine::Completion<>>();
    _running = {};
    return true;
}

void ALoadPartDefinition::Terminate() {
    _loaded = nullptr;
    std::exchange(_running, {}).Cancel();
}

Engine::Task<> ALoadPartDefinition::WhenLoaded() const {
    if (!_loaded) throw std::logic_error(fmt::format("'{}' isn't part of this boot", Name()));
    return _loaded->GetTask();
}

Engine::Task<> ALoadPartDefinition::Load() {
    // Fetched first, so that an unprepared part throws before Run starts.
    Engine::Task<> loaded = WhenLoaded();
    if (!_running) _running = RunToEnd();
    return loaded;
}

Engine::Task<> ALoadPartDefinition::RunToEnd() {
    std::shared_ptr<Engine::Completion<>> loaded = _loaded;  // copied, since the next boot replaces the member
    try {
        co_await Run();
        loaded->Set();
    } catch (const Engine::Cancelled&) {
        loaded->Cancel();
    } catch (...) {
        loaded->Fail(std::current_exception());
    }
}

}  // namespace Orvo::Loader
