#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/versions/Version.h"

namespace Orvo::Utils {
class AExternalLink;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Orvo::ClientUpdates {

// Which versions of the game may still be played. Remote data change it.
class ClientUpdateRule : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateRule>& type);

    Core::Version RequiredVersion;     // older ones can't be played any more
    Core::Version RecommendedVersion;  // for older ones there is a better one
};

struct ClientUpdateContext {
    bool IsRequired() const { return CurrentVersion < RequiredVersion; }
    const Core::Version& NewVersion() const { return IsRequired() ? RequiredVersion : RecommendedVersion; }

    Core::Version CurrentVersion, RequiredVersion, RecommendedVersion;
    Engine::Ref<Utils::AExternalLink> Store;
};

// Looks at each start whether this version is too old. The game goes on when the player has answered, and not at all with one that can't be
// played any more.
class ClientUpdateManager : public Loader::ALoadableServiceManager<ClientUpdateManager> {
public:
    static void Describe(Engine::TypeBuilder<ClientUpdateManager>& type);

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Task<> ShowWindow(ClientUpdateContext context) const;

    Engine::Ref<ClientUpdateRule> _clientUpdateRules;
    Engine::Ref<Utils::AExternalLink> _storeLink;
    Engine::Ref<View::WindowDefinition> _popupWindow;
};

}  // namespace Orvo::ClientUpdates
