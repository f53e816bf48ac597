#pragma once

#include "engine/tasks/Task.h"
#include "framework/saving/ADataStorage.h"

namespace Orvo::Saving {

// Loads storages one after the other, each on another thread. One without a file gets a file with its defaults.
class LoadingUtility {
public:
    // The callback comes when the storage has had its turn, even if that went wrong.
    static Engine::Task<> Load(AJsonDocDataStorage& storage, ASaveObject::SavedCallback callbackOnFinished = {});
};

}  // namespace Orvo::Saving
