#pragma once

#include "framework/core/game/IService.h"
#include "services/news/NewsEntry.h"

namespace Orvo::News {

// Where any feature writes to the player:
//
//     feed.AddPersistentNewsEntry({.ID = "tournament7", .Text = _text, .Components = {std::make_shared<RewardInstanceNewsComponent>(prize)}});
class INewsFeed : public Core::IService {
public:
    // It is saved, in place of one with the same ID. The player finds it at once.
    virtual void AddPersistentNewsEntry(NewsEntry entry) = 0;
};

}  // namespace Orvo::News
