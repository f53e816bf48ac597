#pragma once

#include "engine/content/AssetReference.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/Task.h"

namespace Entities::Level {

// Creates the UI of each level in the scene: the level's own UI, or the default one.
class LevelUiController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelUiController>& type);

    using Reference = Engine::AssetReference<Engine::StageObject>;
    // Replaces the current UI with a new one: that of overrideReference, or the default one if overrideReference is empty. If the UI can't be loaded,
    // keeps the previous one, logs an error and returns null.
    Engine::Task<Engine::Ref<Engine::StageObject>> Spawn(Reference overrideReference);
    Engine::StageObject* Current() const { return _current.Get(); }

private:
    Reference _defaultLevelUi;
    Engine::Ref<Engine::Transform> _parent;
    Engine::AssetHandle<Engine::StageObject> _handle;  // keeps the assets of the current UI loaded
    Engine::Ref<Engine::StageObject> _current;
};

}  // namespace Entities::Level
