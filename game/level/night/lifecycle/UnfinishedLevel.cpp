#include "game/level/night/lifecycle/UnfinishedLevel.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/saving/SaveSerializer.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"

namespace Entities::Level {

using Orvo::Saving::DirtyFlag;
using Orvo::Saving::SaveSerializer;

void UnfinishedLevelVariable::Remember(const UnfinishedLevel& level) { SetValue(SaveSerializer::Global().Write(level), DirtyFlag::OnEndOfFrame); }

void UnfinishedLevelVariable::Forget() {
    if (GetValue() != GetDefaultValue()) SetValue(GetDefaultValue(), DirtyFlag::OnEndOfFrame);
}

std::shared_ptr<UnfinishedLevel> UnfinishedLevelVariable::Read() {
    if (GetValue() == GetDefaultValue()) return nullptr;
    auto level = std::make_shared<UnfinishedLevel>();
    Engine::Guarded("An unfinished level", [&] { SaveSerializer::Global().Populate(GetValue(), *level); });
    return level->Run && level->Run->CanGoOn() ? level : nullptr;
}

void UnfinishedLevel::Describe(Engine::TypeBuilder<UnfinishedLevel>& type) {
    type.Saved("run", &UnfinishedLevel::Run);
    type.Saved("enemies", &UnfinishedLevel::Enemies);
    type.Saved("wave", &UnfinishedLevel::Wave);
    type.Saved("choices", &UnfinishedLevel::Choices);
    type.Saved("requested", &UnfinishedLevel::RequestedSkills);
    type.Saved("money", &UnfinishedLevel::Money);
    type.Saved("choice", &UnfinishedLevel::SkillChoiceIndex).AtLeast(-1);
    type.Saved("outcome", &UnfinishedLevel::Outcome);
}
void UnfinishedLevel::LivingEnemy::Describe(Engine::TypeBuilder<LivingEnemy>& type) {
    type.Saved("who", &LivingEnemy::Definition);
    type.Saved("at", &LivingEnemy::Place);
    type.Saved("health", &LivingEnemy::Health).Between(0, 1);
    type.Saved("xp", &LivingEnemy::GrantsXp);
}
static const Engine::Described<UnfinishedLevelVariable> variable;

// The first that the game does once it has loaded.
class ContinueUnfinishedLevelLoadFinalizer : public Orvo::Loader::ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<ContinueUnfinishedLevelLoadFinalizer>&) {}
    Engine::Task<bool> TryFinalizeLoad() override {
        auto* levels = Orvo::Core::AGame::Service<LevelManager>();
        co_return levels && co_await levels->TryContinueUnfinishedLevel();
    }
};
static const Engine::Described<ContinueUnfinishedLevelLoadFinalizer> finalizer;

}  // namespace Entities::Level
