#pragma once

#include "liveops/board/BoardEventModule.h"
#include "liveops/quests/QuestCounters.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

// What else hears of the dice.
namespace Entities::Seasonality {

// A quest for so many rolls, whatever they are worth.
class BoardRolls : public Quests::EventCounter<BoardRollEvent> {};

// Points of a pass for the tiles that the token walks.
class BoardRollPointsListener : public Orvo::Seasonality::ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<BoardRollPointsListener>& type);
    void Initialize(Orvo::Seasonality::BattlePassSeasonModule&) override;
    void Terminate() override;

private:
    void OnRoll(const BoardRollEvent& event);
    float _pointsPerStep = 1;
};

}  // namespace Entities::Seasonality
