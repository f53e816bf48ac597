/*
 * Lists the four concrete text displays in one Described object; their code is in the header.
 */
#include "framework/ui/widgets/atomic/TextAtomicUI.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

static const Engine::Described<NameTextAtomicUI, DescriptionTextAtomicUI, NameTextAvailabilityAtomicUI, DescriptionTextAvailabilityAtomicUI>
    described;

}  // namespace Orvo::CustomUI
