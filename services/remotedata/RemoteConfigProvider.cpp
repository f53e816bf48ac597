#include "engine/Log.h"
#include "framework/core/game/AGame.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/backend/ABackend.h"
#include "services/remotedata/RemoteDataManager.h"

namespace Orvo::RemoteData {

// Loads the settings for all players from the backend.
class RemoteConfigProvider : public ARemoteDataProvider {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigProvider>& type) { type.Field<&RemoteConfigProvider::_triesOut>(); }

    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override {
        dependencies.insert(typeid(EngineGameServices::EngineGameServicesManager));
    }
    Engine::Task<RemoteDataBundle> Fetch() override {
        auto* backend = Core::AGame::Service<EngineGameServices::ABackend>();
        if (!backend) throw std::runtime_error("There is no backend");
        auto config = co_await backend->GetConfig();
        // Removes empty values. For these settings the game uses its own values.
        std::erase_if(config, [](const auto& entry) { return entry.second == "\"\""; });
        RemoteDataBundle bundle{std::move(config), {}};
        if (_triesOut) Engine::Guarded("Reading debug_overrides", [&] { bundle.ApplyDebugOverrides(); });
        co_return bundle;
    }

private:
    bool _triesOut = false;  // whether test values are applied; set in builds for testers
};

}  // namespace Orvo::RemoteData
