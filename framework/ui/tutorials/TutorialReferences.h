#pragma once

#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Tutorials {

// Returns the object itself or its first descendant with the given name, or null. Exclude inactive objects if there can be inactive copies with the
// same name.
Engine::StageObject* FindBelow(Engine::StageObject& object, std::string_view name, bool includeInactive = true);

// Refers to an object that a component in the scene assigns at runtime.
class TutorialStageObjectReference : public ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override { return _storedReference.Get(); }
    virtual void SetValue(Engine::StageObject* object) { _storedReference = object; }

private:
    Engine::Ref<Engine::StageObject> _storedReference;
};

// Refers to an object in any open scene by its name. The name can include the names of its parents: "Home/Play".
class TutorialSceneObjectReferenceByName : public ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<TutorialSceneObjectReferenceByName>& type);
    Engine::StageObject* GetValue() const override;

private:
    std::string _stageObjectName;
    bool _includeInactive = true;
    bool _cacheResult = true;
    mutable Engine::Ref<Engine::StageObject> _cached;
};

struct TutorialReferencedObject {
    static void Describe(Engine::TypeBuilder<TutorialReferencedObject>& type);
    Engine::Ref<TutorialStageObjectReference> ReferenceID;
    Engine::Ref<Engine::StageObject> Value;
};

// Assigns objects of the scene to references.
class ATutorialReferencesAssigner : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ATutorialReferencesAssigner>& type);
    void AssignReferences() const;

private:
    std::vector<TutorialReferencedObject> _referencedObjects;
};
class TutorialAwakeReferencesAssigner : public ATutorialReferencesAssigner {
protected:
    void OnCreate() override;
};

// Starts a tutorial about the view on its object.
class ATutorialStartTrigger : public ATutorialReferencesAssigner {
public:
    static void Describe(Engine::TypeBuilder<ATutorialStartTrigger>& type);
    ATutorialStepList* TutorialPreset() const { return _tutorialPreset.Get(); }

protected:
    void OnShow() override;
    void OnHide() override;
    void TryStartTutorial();

private:
    Engine::Ref<ATutorialStepList> _tutorialPreset;
    bool _interruptOnHide = false;  // if true, the tutorial stops when the view is hidden and starts again when it is shown
    int _maxShowTimes = 2;          // restarts only while the tutorial has started fewer times than this, including the first start
    bool _isInterrupted = false;
    int _shownTimes = 0;
};

// Starts the tutorial one frame after the view is shown.
class TriggerTutorialOnShow : public ATutorialStartTrigger {
protected:
    void OnShow() override;
};

}  // namespace Orvo::Tutorials
