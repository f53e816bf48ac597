/*
 * Creates the shared sequencer during loading and registers it as IGlobalSequencer, unless that
 * service is already registered.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/scheduling/sequencer/Sequencer.h"

namespace Orvo::SequenceActions {

static std::unique_ptr<GlobalSequencer> globalSequencer;
static const Core::ClearOnReboot forgetSequencer(globalSequencer);

// Creates the global sequencer during the boot.
class SequencerInitializer : public Loader::ILoadable, public Loader::IDependencyRepresentative {
public:
    // Names the interface under which Load registers the object, not the concrete class.
    Loader::ServiceTypes GetRepresentedTypes() const override { return {typeid(IGlobalSequencer)}; }
    Engine::Task<> Load(Loader::ProgressCallback) override {
        if (Core::AGame::IsServiceRegistered<IGlobalSequencer>()) co_return;
        globalSequencer = std::make_unique<GlobalSequencer>();
        // Registration passes a raw pointer; the static unique_ptr remains the owner.
        Core::AGame::RegisterService<IGlobalSequencer>(globalSequencer.get());
    }
};

static const Engine::Described<SequencerInitializer> described;

}  // namespace Orvo::SequenceActions
