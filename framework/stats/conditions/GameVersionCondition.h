#pragma once

#include "framework/core/versions/Version.h"
#include "framework/stats/conditions/AComparingCondition.h"

namespace Orvo::Conditions {

// The running game is at least, or at most, of some version.
class GameVersionCondition : public AComparingCondition<Core::Version> {
public:
    static void Describe(Engine::TypeBuilder<GameVersionCondition>& type);

protected:
    std::optional<Core::Version> TryGetValue() const override;
    Core::Version ActivationValue() const override { return _version; }

private:
    Core::Version _version;
};

}  // namespace Orvo::Conditions
