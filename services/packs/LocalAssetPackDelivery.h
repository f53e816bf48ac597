#pragma once

#include "engine/Fwd.h"
#include "services/packs/IAssetPackDelivery.h"

namespace Orvo::FetchableAssets {

// Simulated faults of a pack.
enum class PackTrouble { None = 0, Fails = 1, WaitsForWifi = 2, Stalls = 3, Silence = 4 };

// Simulates a store. All content is already on this machine, but packs that designers or tests list take some time and can fail.
class LocalAssetPackDelivery : public Engine::Tracked, public IAssetPackDelivery {
public:
    struct Pack {
        static void Describe(Engine::TypeBuilder<Pack>& type);
        std::string name;
        std::int64_t size = 0;
        float seconds = 1;
        PackTrouble trouble = PackTrouble::None;
        AssetPackStatus status = AssetPackStatus::NotInstalled;
        int requests = 0;
    };
    static void Describe(Engine::TypeBuilder<LocalAssetPackDelivery>& type);

    Engine::Task<PackStates> QueryStates(std::vector<std::string> packNames) override;
    void Download(const std::vector<std::string>& packNames, Engine::Action<PackInfo> onUpdate) override;
    void RequestMobileData() override;

    std::vector<Pack> Packs;

private:
    Pack* Find(std::string_view name);
    static Engine::Task<PackStates> Answer(Engine::Ref<LocalAssetPackDelivery> self, std::vector<std::string> packNames);
    static Engine::Task<> SimulateDownload(Engine::Ref<LocalAssetPackDelivery> self, std::string name, Engine::Action<PackInfo> onUpdate);
};

}  // namespace Orvo::FetchableAssets
