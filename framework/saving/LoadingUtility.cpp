/*
 * Loads storages one after another, in the order of the calls, and saves a loaded storage that has
 * no file yet before its callback runs.
 */
#include "framework/saving/LoadingUtility.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"

namespace Orvo::Saving {

static Engine::Task<> WaitFor(Engine::Ref<AJsonDocDataStorage> storage) {
    // Also ends when the reference becomes empty, so Run checks the storage again after each wait.
    co_await Engine::Until([storage] { return !storage || !storage->IsBusy(); });
}

static Engine::Task<> Run(Engine::Task<> previous, Engine::Ref<AJsonDocDataStorage> storage, ASaveObject::SavedCallback callback) {
    if (!previous.IsDone()) co_await Engine::Until([previous] { return previous.IsDone(); });  // continues even if the previous load has failed
    co_await WaitFor(storage);
    if (storage) storage->LoadAsync();
    co_await WaitFor(storage);
    if (storage && storage->IsLoaded() && !storage->SaveFileExists()) storage->SaveAsync();
    co_await WaitFor(storage);
    if (storage) Engine::Guarded("A listener of a loaded save", [&] { callback(storage->BaseSaveObject()); });
}

Engine::Task<> LoadingUtility::Load(AJsonDocDataStorage& storage, ASaveObject::SavedCallback callbackOnFinished) {
    static Engine::Task<> last;
    // Each call waits for the task of the call before it, which makes `last` the end of a queue.
    return last = Run(last, &storage, std::move(callbackOnFinished));
}

}  // namespace Orvo::Saving
