/*
 * Lets remote values choose what a view shows: a state by name, an on or off switch, or the
 * template to create. The two state components wait for the RemoteDataManager service and apply
 * the value in a callback. The template switcher instead asks for the service at the moment Apply
 * runs, and uses its default template if nothing fits. A review hook compares the values in data
 * sheets with the states that a view really has.
 */
#include "services/remotedata/RemoteDataViews.h"
#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/DidYouMean.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::RemoteData {

using Core::AGame;

void RemoteConfigMultiStateSwitcher::OnCreate() {
    AGame::WhenService<RemoteDataManager>().Then({this, &RemoteConfigMultiStateSwitcher::OnRemoteData});
}

void RemoteConfigMultiStateSwitcher::OnRemoteData(RemoteDataManager& manager) {
    auto value = _value.Read(manager);
    // PlainText drops the JSON quotes and outer spaces, so the value "Gold" selects the state
    // Gold. Without a value the current state stays.
    if (value) _multiState->ApplyState(value->PlainText());
}

std::string RemoteConfigMultiStateSwitcher::FindMissingState(const RemoteDataHolder& values) const {
    const Engine::Json* value = values.TryGetValue(_value.RemoteId);
    // Numbers, lists and an unset view count as no mistake, since only a string is compared with
    // the names of the states.
    if (!value || !value->is_string() || !_multiState) return "";
    const auto state = value->get<std::string>();
    const std::vector<std::string> availableStates = _multiState->GetAvailableStates();
    bool isKnown = std::ranges::find(availableStates, state) != availableStates.end();
    return isKnown ? ""
                   : fmt::format("The remote value '{}' is '{}', but there is no such state.{}", _value.RemoteId, state,
                                 Engine::DidYouMean(state, availableStates));
}

class RemoteConfigToggleState : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigToggleState>& type) {
        type.Field<&RemoteConfigToggleState::_toggleState>().Needed();
        type.Field<&RemoteConfigToggleState::_value>();
    }

protected:
    void OnCreate() override { AGame::WhenService<RemoteDataManager>().Then({this, &RemoteConfigToggleState::OnRemoteData}); }

private:
    void OnRemoteData(RemoteDataManager& manager) {
        auto value = _value.Read(manager);
        // BooleanValue takes true, 1 or an object with values per platform, but throws for the
        // quoted text "true".
        if (value) _toggleState->SetState(value->BooleanValue());
    }

    RemoteValueID _value;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggleState;
};

void RemoteDataPrefabSwitcher::OnCreate() {
    // With _resolveOnAwake off, nothing is created until other code calls Apply.
    if (_resolveOnAwake) Apply();
}

void RemoteDataPrefabSwitcher::Apply() {
    auto* manager = AGame::Service<RemoteDataManager>();
    if (!manager) Debug::LogError(fmt::format("[RemoteDataPrefabSwitcher] RemoteDataManager is not available for key '{}'", _remoteKey));
    auto value = manager ? manager->TryGetRemoteDataValue(_remoteKey) : std::nullopt;
    Engine::StageObject* prefab = FindPrefab(value ? value->PlainText() : "");
    // Calling Apply again with an unchanged value keeps the instance. A new one is made if the
    // template differs, or if the old instance was destroyed elsewhere, which empties the
    // reference.
    if (prefab != _currentPrefab || !_activeInstance) Show(prefab);
    // Sent even if nothing was replaced, and last, so that listeners find the final
    // ActiveInstance.
    Resolved.Dispatch(*this);
}

Engine::StageObject* RemoteDataPrefabSwitcher::FindPrefab(const std::string& value) const {
    // The first match wins. An entry without a prefab is passed over, so a later entry with the
    // same value can still be used.
    auto found = std::ranges::find_if(
        _variants, [&](const ValuePrefab& variant) { return variant.Prefab && Core::StringExtensions::EqualsIgnoreCase(variant.Value, value); });
    return found == _variants.end() ? _defaultPrefab.Get() : found->Prefab.Get();
}

void RemoteDataPrefabSwitcher::Show(Engine::StageObject* prefab) {
    if (_activeInstance) Engine::Destroy(_activeInstance.Get());
    _currentPrefab = prefab;
    if (!prefab) return;
    _activeInstance = &Engine::Instantiate(*prefab, _parent ? _parent.Get() : &GetObject());
    _activeInstance->SetName(prefab->Name());
    // A template saved at (7, 3, 0) would otherwise appear shifted from its parent. Objects with a
    // RectTransform keep the position they were saved with.
    if (!_activeInstance->GetComponent<Engine::RectTransform>()) _activeInstance->GetTransform().SetLocalPosition({0, 0, 0});
}

void RemoteConfigMultiStateSwitcher::Describe(Engine::TypeBuilder<RemoteConfigMultiStateSwitcher>& type) {
    type.Field<&RemoteConfigMultiStateSwitcher::_multiState>().Needed();
    type.Field<&RemoteConfigMultiStateSwitcher::_value>();
}

// Reports a value that is used until the server sends another one, but that names no state.
static const Engine::Reviewed<RemoteConfigMultiStateSwitcher> reviewed([](const RemoteConfigMultiStateSwitcher& switcher,
                                                                          Engine::AssetReview& review) {
    // Assets that aren't a RemoteDataHolder give an empty message and are skipped. Each holder is
    // checked by itself, so one view can cause several reports.
    for (const auto& [asset, file] : review.All()) {
        auto* holder = Engine::As<RemoteDataHolder>(asset);
        const std::string mistake = holder ? switcher.FindMissingState(*holder) : "";
        if (!mistake.empty()) review.Report(mistake, switcher.GetObject().Path().substr(1));
    }
});

void RemoteDataPrefabSwitcher::ValuePrefab::Describe(Engine::TypeBuilder<ValuePrefab>& type) {
    type.Fields<&ValuePrefab::Value, &ValuePrefab::Prefab>();
}
void RemoteDataPrefabSwitcher::Describe(Engine::TypeBuilder<RemoteDataPrefabSwitcher>& type) {
    using Self = RemoteDataPrefabSwitcher;
    type.Fields<&Self::_variants, &Self::_defaultPrefab, &Self::_parent, &Self::_resolveOnAwake>();
    type.Field<&Self::_remoteKey>().Names("remote value");
}

}  // namespace Orvo::RemoteData
