#pragma once

#include "framework/core/loader/ILoadable.h"

namespace Orvo::SequenceActions {

// Creates the global sequencer during the boot.
class SequencerInitializer : public Loader::ILoadable {
public:
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

}  // namespace Orvo::SequenceActions
