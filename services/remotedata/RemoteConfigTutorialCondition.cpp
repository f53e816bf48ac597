#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/tutorials/TutorialConditions.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::Tutorials {

// Returns 1 if the remote value is true, otherwise 0.
class RemoteConfigTutorialCondition : public AIntReference {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigTutorialCondition>& type) {
        type.Both<&RemoteConfigTutorialCondition::_remoteConfigId>().field.Needed().Names("remote value");
    }
    int GetValue() const override {
        auto* manager = Core::AGame::Service<RemoteData::RemoteDataManager>();
        auto value = manager ? manager->TryGetRemoteDataValue(_remoteConfigId) : std::nullopt;
        bool isTrue = false;
        if (value) Engine::Guarded(fmt::format("Reading the remote value '{}'", _remoteConfigId), [&] { isTrue = value->BooleanValue(); });
        return isTrue;
    }

private:
    std::string _remoteConfigId;
};

}  // namespace Orvo::Tutorials
