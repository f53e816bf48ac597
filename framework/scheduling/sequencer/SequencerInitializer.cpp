#include "framework/scheduling/sequencer/SequencerInitializer.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/scheduling/sequencer/Sequencer.h"

namespace Orvo::SequenceActions {

static std::unique_ptr<GlobalSequencer> globalSequencer;
static const Core::ClearOnReboot forgetSequencer(globalSequencer);

Engine::Task<> SequencerInitializer::Load(Loader::ProgressCallback) {
    if (Core::AGame::IsServiceRegistered<IGlobalSequencer>()) co_return;
    globalSequencer = std::make_unique<GlobalSequencer>();
    Core::AGame::RegisterService<IGlobalSequencer>(globalSequencer.get());
}

static const Engine::Described<SequencerInitializer> described;

}  // namespace Orvo::SequenceActions
