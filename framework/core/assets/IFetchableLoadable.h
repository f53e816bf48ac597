#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::FetchableAssets {

// A view that loads an asset before it can show it.
class IFetchableLoadable {
public:
    virtual ~IFetchableLoadable() = default;
    virtual bool IsLoaded() const = 0;  // also true if loading has failed or there is nothing to load
    virtual Engine::Signal<IFetchableLoadable&>& LoadedStateChanged() = 0;
};

// Waits until all IFetchableLoadable on an object and below it are loaded, including inactive ones. Destroyed ones are ignored.
namespace FetchableLoadables {

Engine::Task<> WaitForChildrenLoadedAsync(Engine::Ref<Engine::StageObject> root, std::stop_token cancellationToken = {});

}  // namespace FetchableLoadables

}  // namespace Orvo::FetchableAssets
