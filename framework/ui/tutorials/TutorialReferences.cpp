/*
 * Finds the scene objects that tutorial data refers to, and starts tutorials from views.
 * References are either filled by components in the scene or resolved by searching the open scenes
 * for a name. A start trigger fills its references before it asks the manager to start the preset,
 * so the steps can already resolve them. When its view is hidden it withdraws a pending start and
 * can interrupt the running tutorial, which a later show may start again.
 */
#include "framework/ui/tutorials/TutorialReferences.h"

#include "engine/types/Type.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/scene/StageObjectExtensions.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::Tutorials {

using Core::AGame;
using Engine::StageObject;

// Searches depth first and tests a parent before its children, so the first match in that order
// wins. If inactive objects are excluded, an inactive parent hides its whole branch, even children
// that are active themselves.
StageObject* FindBelow(StageObject& object, std::string_view name, bool includeInactive) {
    if (!includeInactive && !object.IsActive()) return nullptr;
    if (object.Name() == name) return &object;
    for (const auto& child : object.Children()) {
        if (StageObject* found = FindBelow(*child, name, includeInactive)) return found;
    }
    return nullptr;
}

static StageObject* FindAnywhere(std::string_view name, bool includeInactive) {
    // A name with a slash is a path, for example "Home/Play". This lookup also finds inactive
    // objects, whatever includeInactive says, so GetValue has to filter its result.
    if (name.find('/') != std::string_view::npos) return Core::StageObjectExtensions::FindIncludingInactiveInAnyOpenedScene(name);
    for (const auto& scene : Engine::Scene::All()) {
        for (const auto& root : scene->Roots()) {
            if (StageObject* found = FindBelow(*root, name, includeInactive)) return found;
        }
    }
    return nullptr;
}

StageObject* TutorialSceneObjectReferenceByName::GetValue() const {
    // A failed search stores no object, so the next call searches again.
    if (_cacheResult && _cached) return _cached.Get();
    if (_stageObjectName.find_first_not_of(" \t\r\n") == std::string::npos) return nullptr;
    StageObject* found = FindAnywhere(_stageObjectName, _includeInactive);
    // Returns before the result is cached, so an object that is inactive now can still be found
    // later.
    if (found && !_includeInactive && !found->IsActiveInHierarchy()) return nullptr;
    if (_cacheResult) _cached = found;
    return found;
}

void ATutorialReferencesAssigner::AssignReferences() const {
    // A pair without an object clears its reference. If two pairs share a reference, the last one
    // wins.
    for (const TutorialReferencedObject& pair : _referencedObjects) pair.ReferenceID->SetValue(pair.Value.Get());
}

void TutorialAwakeReferencesAssigner::OnCreate() {
    ATutorialReferencesAssigner::OnCreate();
    AssignReferences();
}

void ATutorialStartTrigger::TryStartTutorial() {
    auto* tutorials = AGame::Service<ITutorialsManager>();
    // Checked before the references are assigned, so a tutorial that isn't ready leaves them
    // untouched.
    if (!tutorials || !_tutorialPreset || !_tutorialPreset->IsReadyToStart()) return;
    AssignReferences();
    // Only accepted starts are counted. OnShow compares this count with the limit.
    if (tutorials->TryStartTutorialIfReady(_tutorialPreset.Get())) ++_shownTimes;
}

void ATutorialStartTrigger::OnShow() {
    ATutorialReferencesAssigner::OnShow();
    // Handles restarts only; the first start is left to derived classes. With a limit of 2, a
    // count of 1 allows a restart here and a count of 2 does not.
    if (_isInterrupted && _shownTimes < _maxShowTimes) TryStartTutorial();
}

void ATutorialStartTrigger::OnHide() {
    if (auto* tutorials = AGame::Service<TutorialsManager>()) {
        // Done even if _interruptOnHide is off, so a start that is still waiting doesn't begin
        // after the view is gone.
        tutorials->CancelPendingStart(_tutorialPreset.Get());
        // The comparison with the preset keeps this trigger from cancelling a tutorial that
        // another one has started.
        if (_interruptOnHide && _tutorialPreset && tutorials->CurrentTutorialStepList() == _tutorialPreset.Get()) {
            _isInterrupted = true;
            tutorials->CancelCurrentTutorial();
        }
    }
    ATutorialReferencesAssigner::OnHide();
}

void TriggerTutorialOnShow::OnShow() {
    ATutorialStartTrigger::OnShow();
    // The base call may already have restarted an interrupted tutorial. This later attempt goes
    // through the same readiness checks.
    Core::SceneComponentExtensions::InvokeNextFrame(*this, {this, &TriggerTutorialOnShow::TryStartTutorial});
}

// The cached object is not listed, because it is found at runtime.
void TutorialSceneObjectReferenceByName::Describe(Engine::TypeBuilder<TutorialSceneObjectReferenceByName>& type) {
    type.Field<&TutorialSceneObjectReferenceByName::_stageObjectName>().Needed();
    type.Fields<&TutorialSceneObjectReferenceByName::_includeInactive, &TutorialSceneObjectReferenceByName::_cacheResult>();
}
void TutorialReferencedObject::Describe(Engine::TypeBuilder<TutorialReferencedObject>& type) {
    type.Field<&TutorialReferencedObject::ReferenceID>().Needed();
    type.Field<&TutorialReferencedObject::Value>();
}
void ATutorialReferencesAssigner::Describe(Engine::TypeBuilder<ATutorialReferencesAssigner>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ATutorialReferencesAssigner::_referencedObjects>();
}
// The interruption flag and the start count are left out, since they are runtime state that begins
// at its defaults.
void ATutorialStartTrigger::Describe(Engine::TypeBuilder<ATutorialStartTrigger>& type) {
    type.Base<ATutorialReferencesAssigner>();
    type.Field<&ATutorialStartTrigger::_tutorialPreset>().Needed();
    type.Fields<&ATutorialStartTrigger::_interruptOnHide, &ATutorialStartTrigger::_maxShowTimes>();
}

static const Engine::Described<TutorialStageObjectReference, TutorialAwakeReferencesAssigner, TriggerTutorialOnShow> described;

}  // namespace Orvo::Tutorials
