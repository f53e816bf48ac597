#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/Fwd.h"
#include "services/remotedata/RemoteDataManager.h"

// Components that change a view by remote data, without code. If the value doesn't exist, the view keeps its default.
namespace Orvo::RemoteData {

// Switches a view to the state that the remote value names.
class RemoteConfigMultiStateSwitcher : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigMultiStateSwitcher>& type);
    // Returns a message if the value in `values` names no state, or an empty string.
    std::string FindMissingState(const RemoteDataHolder& values) const;

protected:
    void OnCreate() override;

private:
    void OnRemoteData(RemoteDataManager& manager);

    RemoteValueID _value;
    Engine::Ref<StateControls::AMultiStateBehaviour> _multiState;
};

// Creates the template that is assigned to the remote value, or the default template if there is none.
class RemoteDataPrefabSwitcher : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataPrefabSwitcher>& type);

    void Apply();
    Engine::StageObject* ActiveInstance() const { return _activeInstance.Get(); }
    Engine::Signal<RemoteDataPrefabSwitcher&> Resolved;

protected:
    void OnCreate() override;

private:
    struct ValuePrefab {
        static void Describe(Engine::TypeBuilder<ValuePrefab>& type);
        std::string Value;  // compared with the remote value regardless of upper and lower case
        Engine::Ref<Engine::StageObject> Prefab;
    };
    Engine::StageObject* FindPrefab(const std::string& value) const;
    void Show(Engine::StageObject* prefab);

    std::string _remoteKey;
    std::vector<ValuePrefab> _variants;
    Engine::Ref<Engine::StageObject> _defaultPrefab;
    Engine::Ref<Engine::StageObject> _parent;
    bool _resolveOnAwake = true;
    Engine::Ref<Engine::StageObject> _currentPrefab;
    Engine::Ref<Engine::StageObject> _activeInstance;
};

}  // namespace Orvo::RemoteData
