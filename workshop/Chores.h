#pragma once

#include "engine/tasks/Task.h"

namespace App {

// What players do between two nights, without the touches. Each takes all there is, or spends all that it can.

void TakeStarChests();
void TakeQuestRewards();
void TakeFreeGoods();
// What new levels bring, the base, the patrol, letters, the season's pass, the book of enemies and the days of the week.
void TakeWhatCame();
// And goes on from each checkpoint.
void TakeChallengeRewards();

// Always the one that lags behind most.
void SpendOnTowers();
void SpendOnBuildings();
void SpendOnGear();   // and sets in the better runes
void SpendOnHeroes();
void BuyChests();  // the dearest first
// Dice and lucky draws, and what seasons sell for the money that they bring.
void PlayForLuck();
// Nobody can roll before he has seen the board.
Engine::Task<> LayOutBoard();

}  // namespace App
