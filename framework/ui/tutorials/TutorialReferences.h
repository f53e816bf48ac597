#pragma once

#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Tutorials {

// The object of a name: this one or the first of those below it.
Engine::StageObject* FindBelow(Engine::StageObject& object, std::string_view name);

// An object that something in the scene has put here.
class TutorialStageObjectReference : public ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override { return _storedReference.Get(); }
    virtual void SetValue(Engine::StageObject* object) { _storedReference = object; }

private:
    Engine::Ref<Engine::StageObject> _storedReference;
};

// The object of a name, anywhere in the open scenes. The name may begin with those of the objects above it: "Home/Play".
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

// Tells references which objects they stand for.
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

// Starts a tutorial about the view that it stands on.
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
    bool _interruptOnHide = false;  // and goes on when the view is back
    int _maxShowTimes = 2;          // by going on
    bool _isInterrupted = false;
    int _shownTimes = 0;
};

// In the frame after the view is shown.
class TriggerTutorialOnShow : public ATutorialStartTrigger {
protected:
    void OnShow() override;
};

}  // namespace Orvo::Tutorials
