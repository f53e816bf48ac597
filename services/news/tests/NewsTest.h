/*
 * Builds a small game around a letter manager from test assets, with shortcuts to find letters and
 * claim their rewards. The constructor leaves the config's list of letters empty. A test that
 * needs some calls WriteNews and then Restart, which creates the services from the template and
 * loads them. Letters added through Feed need no config.
 */
#pragma once

#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/tests/EconomyTest.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"

namespace Orvo::News {

// Starts a game that shows letters to the player (news). A test first writes the letters as designers' data, and then restarts the game to load them.
class NewsTest : public Currencies::EconomyTest {
protected:
    explicit NewsTest(std::filesystem::path saves = {}) : EconomyTest(std::move(saves)) {
        Write("data/newsSave", R"({"$type": "NewsDataVariable", "saveID": "news", "dataContainerDefinition": "data/progress"})");
        Write("data/letter", R"({"$type": "WindowDefinition", "ID": "letter"})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("templates/news", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1}, "ControlExpressionsManager",
            {"$type": "NewsManager", "newsData": "data/newsSave", "config": "data/news"}]})");
        WriteNews("");
    }
    // The text goes straight between the brackets of a JSON list, so it must be objects separated
    // by commas. It replaces the earlier letters at the next Restart.
    void WriteNews(const std::string& news) {
        Write("data/news", R"({"$type": "NewsConfig", "window": "data/letter", "badge": "data/badge", "news": [)" + news + "]}");
    }

    void Restart() override {
        EconomyTest::Restart();
        auto* services = Engine::Assets::Load<Engine::StageObject>("templates/news");
        for (auto* service : Engine::Instantiate(*services).GetComponents<Loader::ILoadable>()) service->Load({});
    }

    static NewsManager& Feed() { return *Core::AGame::Service<NewsManager>(); }
    static Letter Find(const std::string& id) {
        auto found = std::ranges::find(Feed().NewsInstances(), id, [](const Letter& letter) { return letter->ID(); });
        return found == Feed().NewsInstances().end() ? nullptr : *found;
    }
    // The letter must exist and have a reward component, as neither pointer is checked. The result
    // tells whether this call claimed the reward.
    static bool Take(const Letter& letter) { return letter->TryGetComponent<ARewardNewsComponent>()->InvokeAction(letter); }
    std::shared_ptr<ANewsComponent> Coins(int amount) const {
        return std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Rewards::CurrencyIntRewardInstance>(coins, amount));
    }
};

}  // namespace Orvo::News
