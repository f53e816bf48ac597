#pragma once

#include "framework/core/game/AGame.h"

namespace Orvo::Core {

// A root for programs without one of their own, such as tests. It doesn't know how often the game was opened.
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
