#pragma once
#include "framework/core/game/AService.h"
namespace Entities::Level { class ALevelMutator; class LevelMutatorManager : public Orvo::Core::AService<LevelMutatorManager> { public: void AddMutators(std::vector<std::shared_ptr<ALevelMutator>>) {} void ClearMutators() {} }; }
