/*
 * Runs one item of the loading process and reports its progress. Initialize sets the item to
 * Pending; Run then waits for the dependencies, loads the content and ends in Completed. Meanwhile
 * _currentLoadProgress is fed from two sources, the reports of LoadContent and an optional
 * animation that simulates progress. The remaining methods describe the state as text and supply
 * the dependencies and comparisons for sorting.
 */
#include "framework/core/loader/ALoadItemDefinition.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Files.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/loader/LoadGroupDefinition.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/RichText.h"

namespace Orvo::Loader {

using Core::RichText;

void ALoadItemDefinition::Initialize() {
    // If Prepare returns false, progress and state stay as they were.
    if (!Prepare()) return;
    if (_fakeProgress) _fakeProgress->Kill();
    _currentLoadProgress = 0;
    _currentState = LoadItemState::Pending;
}

void ALoadItemDefinition::AddDependency(ALoadItemDefinition& item) {
    if (!Engine::Holds(_dependencies, &item)) _dependencies.emplace_back(&item);
}

Engine::Task<> ALoadItemDefinition::Run() {
    std::vector<Engine::Task<>> dependencies;
    for (const auto& dependency : _dependencies) {
        // Dependencies that are gone or invalid aren't waited for, so they can't hold up this
        // item.
        if (dependency && dependency->IsValid()) dependencies.push_back(dependency->WhenLoaded());
    }
    co_await Engine::WhenAll(std::move(dependencies));

    // Taken after the wait, so _loadTime covers only this item's own load, in milliseconds.
    double start = Engine::Time::RealSinceStart();
    LoadStartedSignal.Dispatch(*this);
    _currentState = LoadItemState::Loading;
    _fakeProgressEndsAt = Engine::Time::Now() + _fakeLoadingTimeDuration;
    if (_fakeLoadingTime) StartFakeProgress();
    // An invalid item is logged and still reaches Completed. If the load throws, the exception
    // leaves Run here: the state stays Loading and LoadCompletedSignal isn't dispatched.
    if (IsValid()) co_await LoadValidContent();
    else Debug::LogError(fmt::format("Load item '{}' isn't valid!", Name()), this);
    if (_fakeProgress) _fakeProgress->Kill();
    LoadCompletedSignal.Dispatch(*this);
    _currentState = LoadItemState::Completed;
    _loadTime = static_cast<float>((Engine::Time::RealSinceStart() - start) * 1000);
}

Engine::Task<> ALoadItemDefinition::LoadValidContent() {
    try {
        // The callback holds a Ref and checks it, because a progress report may arrive after the
        // item is gone.
        co_await LoadContent([self = Engine::Ref(this)](float progress) {
            if (self) self->OnProgressUpdated(progress);
        });
    } catch (const Engine::Cancelled&) {
        // An item that doesn't take part passes the cancellation on unchanged.
        if (!TakesPart()) throw;
        // The boot continues and needs this item, so a cancelled load is an error.
        throw std::runtime_error(fmt::format("The load of '{}' was cancelled", Name()));
    } catch (const std::exception& error) {
        std::string reason = fmt::format("The load of '{}' failed. {}", Name(), Engine::Log::Describe(error));
        // Keeps the exception's type, so that callers can still tell this failure from others
        // after the item's name is added.
        if (dynamic_cast<const Engine::CantBeWritten*>(&error)) throw Engine::CantBeWritten(reason);
        throw std::runtime_error(reason);
    }
}

void ALoadItemDefinition::StartFakeProgress() {
    // The end time is fixed in Run, so a restarted animation only gets the rest. With a duration
    // of 2 seconds and a restart after 0.5, it covers the remaining distance to MAX_FAKE_PROGRESS
    // in 1.5 seconds.
    auto secondsLeft = static_cast<float>(std::max(_fakeProgressEndsAt - Engine::Time::Now(), 0.0));
    auto set = [this](float progress) { _currentLoadProgress = progress; };
    _fakeProgress = &Engine::Animate(_currentLoadProgress, MAX_FAKE_PROGRESS, secondsLeft, set).SetTarget(this);
}

void ALoadItemDefinition::OnProgressUpdated(float progress) {
    // A report below the current value doesn't lower it: at a simulated 0.6, a reported 0.4 leaves
    // 0.6.
    _currentLoadProgress = std::max(_currentLoadProgress, progress);
    if (!_fakeProgress || progress >= MAX_FAKE_PROGRESS) return;
    // The running animation would overwrite the reported value with its own, so it is replaced by
    // one that starts from the new value.
    _fakeProgress->Kill();
    StartFakeProgress();
}

// Stays at 0.99 at most until the item is loaded, even if LoadContent has already reported 1, so 1
// reliably means loaded.
float ALoadItemDefinition::GetLoadingProgress() const { return IsLoaded() ? 1 : std::clamp(_currentLoadProgress, 0.0f, 0.99f); }

static RichText ShortState(LoadItemState state) {
    switch (state) {
        case LoadItemState::Undefined: return RichText::BLUE("U");
        case LoadItemState::Pending: return RichText::RED("P");
        case LoadItemState::Loading: return RichText::YELLOW("L");
        case LoadItemState::Completed: return RichText::LIME("C");
    }
    return "X";
}

std::string ALoadItemDefinition::GetLoadingDetail() const {
    std::string id = RichText::YELLOW(UniqueID()).ToString();
    if (!IsValid()) return fmt::format("{} - {}", RichText::RED("Invalid").ToString(), id);
    // Pads to two digits: 0.05 becomes "05%".
    std::string percentage = fmt::format("{:02.0f}%", GetLoadingProgress() * 100);
    if (IsLoaded()) percentage = RichText::LIME(percentage).ToString();
    return fmt::format("{} {} - {}", ShortState(_currentState).ToString(), percentage, id);
}

// Returns the item's own dependencies and the items of all groups that its group depends on.
// Without a prepared group, it logs an error and returns only the former. An item can occur twice.
ALoadItemDefinition::Items ALoadItemDefinition::GetSortingDependencies() const {
    Items items = _dependencies;
    if (!_sortingPreparedGroup) {
        Debug::LogError(fmt::format("Load item '{} has no prepared sorting group, is it assigned to a group?']", Name()), this);
        return items;
    }
    for (const auto& group : _sortingPreparedGroup->Dependencies()) {
        if (group) items.insert(items.end(), group->LoadItems().begin(), group->LoadItems().end());
    }
    return items;
}

// Considers direct dependencies only, and 0 also stands for unrelated items. If A depends on B and
// B on C, comparing A with C gives 0, so the results don't form a complete order.
int ALoadItemDefinition::CompareTo(const ALoadItemDefinition* other) const {
    auto dependsOn = [](const ALoadItemDefinition& item, const ALoadItemDefinition& on) {
        return std::find(item._dependencies.begin(), item._dependencies.end(), &on) != item._dependencies.end();
    };
    if (other == this) return 0;
    if (!other) return 1;
    if (dependsOn(*this, *other)) return -1;
    return dependsOn(*other, *this) ? 1 : 0;
}

void ALoadItemDefinition::Describe(Engine::TypeBuilder<ALoadItemDefinition>& type) {
    type.Base<AUniqueDefinition>();
    type.Fields<&ALoadItemDefinition::_fakeLoadingTime, &ALoadItemDefinition::_fakeLoadingTimeDuration, &ALoadItemDefinition::_dependencies>();
    type.Field<&ALoadItemDefinition::_loadWeight>().AtLeast(0);
}

}  // namespace Orvo::Loader
