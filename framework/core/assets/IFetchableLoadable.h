#pragma once

#include "engine/callbacks/Signal.h"

namespace Orvo::FetchableAssets {

// A view that loads an asset before it can show it.
class IFetchableLoadable {
public:
    virtual ~IFetchableLoadable() = default;
    virtual bool IsLoaded() const = 0;  // or can't be, or has nothing to load
    virtual Engine::Signal<IFetchableLoadable&>& LoadedStateChanged() = 0;
};

// Waiting for all of them below an object, inactive ones too. One that is destroyed holds nobody up.
class FetchableLoadables {
public:
    static Engine::Task<> WaitForChildrenLoadedAsync(Engine::Ref<Engine::StageObject> root, std::stop_token cancellationToken = {});
};

}  // namespace Orvo::FetchableAssets
