/*
 * Walks through the records one after the other and hands the load to the first finalizer that
 * accepts it. The result is false if none does, also for an empty list.
 */
#include "framework/stats/conditions/ConditionalMultiLoadFinalizer.h"

#include "engine/types/Type.h"

namespace Orvo::Loader {

Engine::Task<bool> ConditionalMultiLoadFinalizer::TryFinalizeLoad() {
    // The copy shares ownership of the finalizer and keeps it alive while the coroutine is
    // suspended.
    for (Record record : _conditionalRecords) {
        if (!record.Finalizer || !Conditions::ConditionExtensions::TryEvaluate(record.Condition)) continue;
        // A finalizer that returns false doesn't end the search.
        if (co_await record.Finalizer->TryFinalizeLoad()) co_return true;
    }
    co_return false;
}

void ConditionalMultiLoadFinalizer::Record::Describe(Engine::TypeBuilder<Record>& type) {
    type.Field<&Record::Condition>();
    type.Field<&Record::Finalizer>().Needed();
}

void ConditionalMultiLoadFinalizer::Describe(Engine::TypeBuilder<ConditionalMultiLoadFinalizer>& type) {
    type.Name("Orvo.Loader.Finalization.ConditionalMultiLoadFinalizer");
    type.Field("records", &ConditionalMultiLoadFinalizer::_conditionalRecords).FormerName("conditionalRecords");
}

}  // namespace Orvo::Loader
