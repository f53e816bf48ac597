#pragma once

#include "framework/core/game/IService.h"
#include "services/news/NewsEntry.h"

namespace Orvo::News {

// Lets any feature send letters to the player:
//
//     feed.AddPersistentNewsEntry({.ID = "tournament7", .Text = _text, .Components = {std::make_shared<RewardInstanceNewsComponent>(prize)}});
class INewsFeed : public Core::IService {
public:
    // Saves the letter and shows it in the list immediately. Replaces a letter with the same ID.
    virtual void AddPersistentNewsEntry(NewsEntry entry) = 0;
};

}  // namespace Orvo::News
