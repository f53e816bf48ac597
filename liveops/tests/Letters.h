#pragma once

#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

// Takes what features write to the player, while it is there.
struct Letters : INewsFeed, Engine::Tracked {
    Letters() { Core::AGame::RegisterService<INewsFeed>(this); }
    ~Letters() override {
        if (Core::AGame::Service<INewsFeed>() == this) Core::AGame::UnregisterService<INewsFeed>(this);
    }
    void AddPersistentNewsEntry(NewsEntry entry) override {
        auto* gift = Engine::As<RewardInstanceNewsComponent>(entry.Components.front().get());
        for (const auto& amount : Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(gift ? gift->Reward() : nullptr))
            text += fmt::format("{} {} ", amount.Value(), amount.Definition()->UniqueID());
        all.push_back(std::move(entry));
    }
    std::vector<NewsEntry> all;
    std::string text;  // the money in them: "30 coins 5 gems "
};

}  // namespace Orvo::News
