/*
 * Loads a UI prefab asynchronously and puts an instance of it under a parent object, in place of
 * that parent's children. The old UI goes only after the new prefab has loaded; the handle and the
 * instance are then stored together.
 */
#include "game/level/view/ui/LevelUiController.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/text/Debug.h"

namespace Entities::Level {

Engine::Task<Engine::Ref<Engine::StageObject>> LevelUiController::Spawn(Reference overrideReference) {
    Reference reference = overrideReference.HasValidKey() ? overrideReference : _defaultLevelUi;
    if (!reference.HasValidKey()) {
        Debug::LogError("[LevelUiController] No level UI prefab to spawn (override and default both null).", this);
        co_return nullptr;
    }
    // The handle stays local until loading succeeds, so a failed load leaves _handle untouched,
    // and with it the assets of the UI that is still on screen.
    Engine::AssetHandle<Engine::StageObject> handle = reference.LoadAsync();
    Engine::StageObject* loaded = co_await handle;
    if (!loaded) {
        Debug::LogError(fmt::format("[LevelUiController] Failed to load level UI prefab '{}'.", reference.Key()), this);
        co_return nullptr;
    }
    Engine::StageObject& parent = _parent ? _parent->GetObject() : GetObject();
    Orvo::Core::TransformExtensions::DestroyChildren(parent);
    _handle = std::move(handle);
    _current = &Engine::Instantiate(*loaded, &parent);
    co_return _current;
}

void LevelUiController::Describe(Engine::TypeBuilder<LevelUiController>& type) {
    type.Fields<&LevelUiController::_defaultLevelUi, &LevelUiController::_parent>();
}

}  // namespace Entities::Level
