#pragma once

#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// A minimal game root for tests and tools. It doesn't count how often the game was opened.
class DefaultGame : public AGame {
public:
    static void Describe(Engine::TypeBuilder<DefaultGame>& type);

    bool IsFirstOpen() override { return ReportMissing(); }
    bool IsFirstOpenInCurrentVersion() override { return ReportMissing(); }

protected:
    bool UseDontDestroyOnLoad() const override { return true; }

private:
    bool ReportMissing() const;
};

}  // namespace Orvo::Core
