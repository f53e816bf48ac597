#pragma once

#include "workshop/Mistakes.h"

namespace App {

std::set<std::string> NamedOutsideLists(const std::map<std::string, Engine::Json>& files);

// Finds content that exists, but that players never meet.
void FindUnlisted(const CheckedContent& content, TellMistakeIn tell);
void FindForgotten(const CheckedContent& content, TellMistakeIn tell);
void FindUnbuilt(const CheckedContent& content, TellMistakeIn tell);
void FindUnofferedCards(const CheckedContent& content, TellMistakeIn tell);

}  // namespace App
