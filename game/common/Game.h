#pragma once

#include "framework/core/game/AGame.h"
#include "framework/stats/unlockables/PlayedVersionsRequirement.h"

namespace Entities::Global {

// The root object of this game. Stores how often the game was opened, which versions were played, and whether vibration is on.
class Game : public Orvo::Core::AGame, public IPlayedVersions {
public:
    static void Describe(Engine::TypeBuilder<Game>& type);
    static Game* Instance() { return static_cast<Game*>(AGame::Instance()); }

    static bool VibrationsEnabled();
    static void SetVibrationsEnabled(bool enabled);

    // Returns the number of completed boots, including soft reboots.
    int AppOpenCount() const;
    void SetAppOpenCount(int count);
    bool TryRegisterPlayedVersion(const Version& version) { return _playedVersionsVariable->TryRegisterPlayedVersion(version); }
    bool HasPlayedVersion(const Version& version, Version::Category precision = Version::Category::Build) override;

    // IsFirstOpen and IsFirstOpenInCurrentVersion don't change until the end of the boot.
    bool IsFirstOpen() override { return AppOpenCount() == 0; }
    bool IsFirstOpenInCurrentVersion() override;

protected:
    bool UseDontDestroyOnLoad() const override { return false; }  // the boot loader moves this object to the next scene
    std::string InitializePlatformInfo() override;

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _appOpenCountVariable;
    Engine::Ref<PersistentVersionListVariable> _playedVersionsVariable;
    Engine::Ref<Orvo::DataStructures::AVariable<bool>> _toggleVibrationsVariable;
};

}  // namespace Entities::Global
