#pragma once

#include <map>
#include <optional>

#include "framework/core/game/IService.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/DateTime.h"
#include "framework/economy/rewards/IRewardInstance.h"

// The letters that a player gets in the game, as features write them.
namespace Orvo::News {

struct NewsTextConfig {
    static void Describe(Engine::TypeBuilder<NewsTextConfig>& type);

    Localization::EngineLocalizedString Title;
    Localization::EngineLocalizedString Description;
    Localization::EngineLocalizedString ShortText;
    std::map<std::string, std::string> Parameters;  // of all three
};

struct NewsTimeConfig {
    struct Interval {
        DateTime Start;
        DateTime End;
    };
    std::optional<Interval> LimitedDuration;  // counted down for the player to see
    std::optional<Interval> DisplayInterval;
};

// Something attached to a letter.
class ANewsComponent {
public:
    static void Describe(Engine::TypeBuilder<ANewsComponent>&) {}
    virtual ~ANewsComponent() = default;
};

// The player takes it from the letter, once.
class RewardInstanceNewsComponent : public ANewsComponent {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceNewsComponent>& type);
    RewardInstanceNewsComponent() = default;
    explicit RewardInstanceNewsComponent(Rewards::Reward reward) : _reward(std::move(reward)) {}
    const Rewards::Reward& Reward() const { return _reward; }

private:
    Rewards::Reward _reward;
};

struct NewsEntry {
    std::string ID;
    NewsTextConfig Text;
    NewsTimeConfig Time;
    bool IsDirectAction = false;
    bool IsPopup = false;
    std::vector<std::shared_ptr<ANewsComponent>> Components;
};

class INewsFeed : public Core::IService {
public:
    // It is saved, in place of one with the same ID.
    virtual void AddPersistentNewsEntry(NewsEntry entry) = 0;
};

}  // namespace Orvo::News
