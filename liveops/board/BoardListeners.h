#pragma once

#include "liveops/board/BoardEventModule.h"
#include "liveops/quests/QuestCounters.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

// Other features that react to rolls.
namespace Entities::Seasonality {

// Counts rolls for a quest. The multiplier doesn't matter.
class BoardRolls : public Quests::EventCounter<BoardRollEvent> {};

// Gives points of a battle pass for each tile that the token walks.
class BoardRollPointsListener : public Orvo::Seasonality::ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<BoardRollPointsListener>& type);
    void Initialize(Orvo::Seasonality::BattlePassSeasonModule&) override;
    void Terminate() override;

private:
    void OnRoll(const BoardRollEvent& event);
    float _pointsPerStep = 1;  // points of the pass for each step on the board
};

}  // namespace Entities::Seasonality
