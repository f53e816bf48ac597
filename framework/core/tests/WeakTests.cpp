/*
 * Instantiates the weak event, promise and signal templates explicitly, so that their non-template
 * members are compiled even if nothing calls them.
 */
#include <gmock/gmock.h>

#include "framework/core/SafeSignal.h"
#include "framework/core/SignalWithEOF.h"
#include "framework/core/WeakEvent.h"
#include "framework/core/WeakPromise.h"

template class Orvo::Core::SignalWithEOF<>;
template class Orvo::Core::SignalWithEOF<std::string>;
template class Orvo::Core::WeakEvent<int>;
template class Orvo::Core::WeakPromise<int>;
template class Orvo::Utils::SafeSignal<int>;
