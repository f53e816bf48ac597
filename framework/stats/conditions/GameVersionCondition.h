#pragma once

#include "framework/core/versions/Version.h"
#include "framework/stats/conditions/AComparingCondition.h"

namespace Orvo::Conditions {

// Compares the version of the running game with a version that designers set.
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
