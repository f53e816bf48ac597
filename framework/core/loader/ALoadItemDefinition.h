#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadPartDefinition.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Loader {

class LoadGroupDefinition;

enum class LoadItemState { Undefined = 0, Pending = 1, Loading = 2, Completed = 3 };

// A single step of the boot, such as a manager. It starts when the items that it depends on are loaded.
class ALoadItemDefinition : public ALoadPartDefinition {
public:
    using Items = std::vector<Engine::Ref<ALoadItemDefinition>>;
    static void Describe(Engine::TypeBuilder<ALoadItemDefinition>& type);

    // Returns whether the configuration is complete.
    virtual bool IsValid() const = 0;
    // Returns the types that the loaded object stands for: see IDependencyRepresentative.
    virtual ServiceTypes RepresentedTypes() const { return {}; }

    float LoadWeight() const { return _loadWeight; }
    const Items& Dependencies() const { return _dependencies; }
    void AddDependency(ALoadItemDefinition& item);
    LoadItemState CurrentState() const { return _currentState; }
    float LoadTime() const { return _loadTime; }  // in milliseconds, without the time spent waiting for dependencies

    void Initialize() override;

    float GetLoadingProgressRaw() const { return _currentLoadProgress; }
    float GetLoadingProgress() const;
    float GetCurrentLoadingWeight() const { return GetLoadingProgress() * _loadWeight; }
    std::string GetLoadingDetail() const;  // one line of the load report

    // Returns all items that must load before this one: its own dependencies and the items of all groups that its group depends on.
    Items GetSortingDependencies() const;
    int CompareTo(const ALoadItemDefinition* other) const;

    Utils::SafeSignal<ALoadItemDefinition&> LoadStartedSignal;
    Utils::SafeSignal<ALoadItemDefinition&> LoadCompletedSignal;

protected:
    virtual Engine::Task<> LoadContent(ProgressCallback progressCallback) = 0;

private:
    friend class LoadGroupDefinition;
    static constexpr float MAX_FAKE_PROGRESS = 0.9f;

    Engine::Task<> Run() override;
    Engine::Task<> LoadValidContent();
    void OnProgressUpdated(float progress);
    void StartFakeProgress();

    float _loadWeight = 1;
    bool _fakeLoadingTime = false;
    float _fakeLoadingTimeDuration = 2;
    Items _dependencies;

    LoadItemState _currentState = LoadItemState::Undefined;
    float _currentLoadProgress = 0;
    float _loadTime = 0;
    Engine::Ref<Engine::Tween> _fakeProgress;
    double _fakeProgressEndsAt = 0;
    Engine::Ref<LoadGroupDefinition> _sortingPreparedGroup;
};

}  // namespace Orvo::Loader
