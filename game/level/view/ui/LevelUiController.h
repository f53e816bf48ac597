#pragma once

#include "engine/content/AssetReference.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/Task.h"

namespace Entities::Level {

// Brings the interface of a level into its scene, anew for each level: that of the level itself, or the usual one.
class LevelUiController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LevelUiController>& type);

    using Reference = Engine::AssetReference<Engine::StageObject>;
    // None, and an error in the log, when it can't be loaded; then the one before stays.
    Engine::Task<Engine::Ref<Engine::StageObject>> Spawn(Reference overrideReference);
    Engine::StageObject* Current() const { return _current.Get(); }

private:
    Reference _defaultLevelUi;
    Engine::Ref<Engine::Transform> _parent;
    Engine::AssetHandle<Engine::StageObject> _handle;  // keeps what the current one shows
    Engine::Ref<Engine::StageObject> _current;
};

}  // namespace Entities::Level
