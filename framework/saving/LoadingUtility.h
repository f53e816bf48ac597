#pragma once

#include "engine/tasks/Task.h"
#include "framework/saving/ADataStorage.h"

namespace Orvo::Saving {

// Loads storages one after another. Each file is read on a background thread. If a storage has no file, creates one with the defaults.
namespace LoadingUtility {

// Loads the storage when all earlier loads have ended. callbackOnFinished is called at the end, even if loading failed.
Engine::Task<> Load(AJsonDocDataStorage& storage, ASaveObject::SavedCallback callbackOnFinished = {});

}  // namespace LoadingUtility

}  // namespace Orvo::Saving
