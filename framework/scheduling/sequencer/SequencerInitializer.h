#pragma once

#include "framework/core/loader/ILoadable.h"

namespace Orvo::SequenceActions {

// The boot's load item that brings up the sequencer of the whole game.
class SequencerInitializer : public Loader::ILoadable {
public:
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

}  // namespace Orvo::SequenceActions
