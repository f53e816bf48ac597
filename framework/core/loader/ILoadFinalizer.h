#pragma once

#include "engine/Fwd.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Loader {

// Opens the first view after loading. Returns false if it had nothing to open, so that the next finalizer is tried.
class ILoadFinalizer : public virtual ILoadInterface {
public:
    virtual Engine::Task<bool> TryFinalizeLoad() = 0;
};

// Tries several finalizers in order until one succeeds.
class SequentialLoadFinalizer : public ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<SequentialLoadFinalizer>& type);
    SequentialLoadFinalizer() = default;
    explicit SequentialLoadFinalizer(std::vector<std::shared_ptr<ILoadFinalizer>> finalizers) : _finalizers(std::move(finalizers)) {}
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    std::vector<std::shared_ptr<ILoadFinalizer>> _finalizers;
};

}  // namespace Orvo::Loader
