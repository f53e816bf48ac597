/*
 * Awaits one finalizer at a time, so that the next starts only after the one before it returned
 * false. An exception ends the run, and an empty list gives false.
 */
#include "framework/core/loader/ILoadFinalizer.h"

#include "engine/types/Type.h"
namespace Orvo::Loader {

Engine::Task<bool> SequentialLoadFinalizer::TryFinalizeLoad() {
    // Copied, so that the finalizer stays alive while its task is awaited.
    for (std::shared_ptr<ILoadFinalizer> finalizer : _finalizers) {
        if (!finalizer) throw std::invalid_argument("A list of load finalizers has an empty entry");
        if (co_await finalizer->TryFinalizeLoad()) co_return true;
    }
    co_return false;
}

void SequentialLoadFinalizer::Describe(Engine::TypeBuilder<SequentialLoadFinalizer>& type) { type.Field<&SequentialLoadFinalizer::_finalizers>(); }

}  // namespace Orvo::Loader
