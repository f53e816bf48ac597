#pragma once

#include "engine/tasks/Task.h"

namespace App {

// The tasks of players between two nights, without touches. Each function claims everything that is available, or spends everything that it can.

void ClaimStarChests();
void ClaimQuestRewards();
void ClaimFreeOffers();  // takes free offers, and the merchant's gems for stamps
// Claims the rewards of new levels, the base, the patrol, letters, the season's pass, the bestiary and the days of the week.
void ClaimOpenRewards();
// Claims the rewards of all challenges, and continues from each completed checkpoint.
void ClaimChallengeRewards();

// Upgrades the tower with the lowest level first.
void SpendOnTowers();
void SpendOnBuildings();
void SpendOnGear();  // upgrades the equipment, merges runes, and places runes in free sockets
void SpendOnHeroes();
void BuyChests();  // buys the most expensive chests first
// Uses dice and lucky draws, and buys the offers of seasons with their own currencies.
void UseDiceAndDraws();
// Opens the dice board, because nobody can roll before its first opening.
Engine::Task<> OpenDiceBoard();

}  // namespace App
