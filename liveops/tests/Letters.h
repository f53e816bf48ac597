#pragma once

#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::News {

// A news feed that records the letters of all features while it exists.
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
    std::string text;  // the currencies in the letters, such as "30 coins 5 gems "
};

}  // namespace Orvo::News
