/*
 * Reads and writes the completion of a tutorial through the TutorialsManager, to which the flag
 * passes itself as the key, so it keeps no copy of the value. Without this service, a new value is
 * dropped silently.
 */
#include "framework/ui/tutorials/TutorialFlag.h"

#include "engine/types/Type.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::Tutorials {

bool TutorialFlag::IsCompleted() const {
    auto* tutorials = Core::AGame::Service<TutorialsManager>();
    return tutorials && tutorials->IsTutorialFlagCompleted(*this);
}

void TutorialFlag::SetIsCompleted(bool completed) {
    if (auto* tutorials = Core::AGame::Service<TutorialsManager>()) tutorials->SetTutorialFlagCompleted(*this, completed);
}

void TutorialFlag::Describe(Engine::TypeBuilder<TutorialFlag>& type) { type.SaveName("TutorialFlag").Base<SavedDefinition>(); }
static const Engine::Described<TutorialFlagsTranslator> described;

}  // namespace Orvo::Tutorials
