#pragma once

#include "engine/types/TypeFwd.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::SequenceActions {

// The boot's load item that brings up the sequencer of the whole game.
class SequencerInitializer : public Loader::ILoadable {
public:
    static void Describe(Engine::TypeBuilder<SequencerInitializer>&) {}
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

}  // namespace Orvo::SequenceActions
