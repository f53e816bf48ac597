#pragma once

#include "workshop/Mistakes.h"

// The checks of ./play --check that concern several files or many classes. A class reports mistakes in its own fields itself, see docs/content.md.
namespace App {

// Finds wrong values in one part of a file, such as an empty reward, a field that is ignored, or a minimum above the maximum.
void CheckFields(const Engine::Json& part, const std::string& path, ReportMistake report);

// Find content that exists, but that players never meet: in UnmetCheck.cpp.
void FindUnlisted(const CheckedContent& content, ReportMistakeIn report);
void FindUnusedDefinitions(const CheckedContent& content, ReportMistakeIn report);
void FindUnbuilt(const CheckedContent& content, ReportMistakeIn report);
void FindUnused(const CheckedContent& content, ReportMistakeIn report);
// Finds files that wait for each other, such as two features that are each unlocked by the other one.
void FindCircles(const CheckedContent& content, ReportMistakeIn report);
void FindUnofferedCards(const CheckedContent& content, ReportMistakeIn report);
// Returns the IDs of all files that other files refer to. References from the lists of all definitions of a kind don't count.
std::set<std::string> NamedOutsideLists(const CheckedContent& content);

// Find content that conflicts with other content: equal IDs, shared stars or blueprints, unsuitable cards, bonuses without a target, and variables
// with the same place in the save. In SharingCheck.cpp.
void FindSharedIDs(const CheckedContent& content, ReportMistakeIn report);
void FindSharedProgress(const CheckedContent& content, ReportMistakeIn report);
void FindUselessCards(const CheckedContent& content, ReportMistakeIn report);
void FindLostBonuses(const CheckedContent& content, ReportMistakeIn report);
void FindUnsafeSaves(const CheckedContent& content, ReportMistakeIn report);

// Finds missing, empty and unused translations.
void FindWrongTranslations(const CheckedContent& content, ReportMistakeIn report);

// Finds numbers that are much larger or smaller than all others of the same field.
void FindUnusualNumbers(const CheckedContent& content, ReportMistakeIn report);

// Finds nights in which enemies have no health, and features that announce a place at the wrong night.
void CheckCampaign(const CheckedContent& content, ReportMistakeIn report);

// Finds quests that give points which nothing in the game counts.
void FindUnkeptPoints(const CheckedContent& content, ReportMistakeIn report);
// Finds offers that cost more than they are worth, or much less.
void FindUnfairOffers(const CheckedContent& content, ReportMistakeIn report);
// Finds modules of seasons that need a window or a button and have none.
void FindHiddenModules(const CheckedContent& content, ReportMistakeIn report);
// Finds files that refer to all challenges except one, such as the quests that count the floors of challenges.
void FindMissingChallenges(const CheckedContent& content, ReportMistakeIn report);
// Finds mistakes in tutorials that need other files: a start on the wrong screen, endless repetitions, and missing targets of the hand.
void CheckLessons(const CheckedContent& content, ReportMistakeIn report);

// Finds values for testing in data/remote/overrides that nothing reads. Must run after all other checks, because it changes the assets.
std::vector<std::string> FindUnreadRemoteData();

}  // namespace App
