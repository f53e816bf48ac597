#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "services/news/NewsInstance.h"

// What can be attached to a letter.
namespace Orvo::News {

// Something that the player can do with it. Whatever a letter holds, what it is for is done once.
class ANewsComponentWithAction : public ANewsComponent {
public:
    // False when nothing came of it.
    virtual bool InvokeAction(const Letter& letter) = 0;
};

// The player takes it from the letter.
class ARewardNewsComponent : public ANewsComponentWithAction {
public:
    using Result = Rewards::IGlobalRewardClaimer::Result;

    // The first that is still to be taken from the letter.
    static ARewardNewsComponent* TryGetUnclaimed(const NewsInstance& letter);
    bool IsClaimed(const NewsInstance& letter) const;
    // In the claim window.
    bool InvokeAction(const Letter& letter) override;
    // Leaves the show to the caller. The reward is the player's, and the letter marked, when it answers true.
    bool InvokeActionSilently(const Letter& letter, Rewards::Reward& reward, Result& result);
    // All that is still to be taken from the letter. Gives how many there were.
    static int InvokeAllSilently(const Letter& letter, Rewards::MultiRewardInstance& rewards, Rewards::ClaimResultContext& shows);
    // Under which it is remembered that it was taken.
    std::string RecordIn(const NewsEntry& letter) const;

protected:
    virtual Rewards::Reward CreateReward() const = 0;
};

// One that was made when the letter was written.
class RewardInstanceNewsComponent : public ARewardNewsComponent {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceNewsComponent>& type);
    RewardInstanceNewsComponent() = default;
    explicit RewardInstanceNewsComponent(Rewards::Reward reward) : _rewardInstance(std::move(reward)) {}
    const Rewards::Reward& Reward() const { return _rewardInstance; }

protected:
    Rewards::Reward CreateReward() const override { return _rewardInstance ? _rewardInstance->GetCopy() : nullptr; }

private:
    Rewards::Reward _rewardInstance;
};

// One that is rolled when it is taken.
class RewardPresetNewsComponent : public ARewardNewsComponent {
public:
    static void Describe(Engine::TypeBuilder<RewardPresetNewsComponent>& type);
    const std::vector<Rewards::GeneratorRecord>& RewardPresets() const { return _rewardPresets; }

protected:
    Rewards::Reward CreateReward() const override;

private:
    std::vector<Rewards::GeneratorRecord> _rewardPresets;
};

// A button that leads somewhere, such as "OpenWindow*season".
class ControlExpressionNewsComponent : public ANewsComponentWithAction {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionNewsComponent>& type);
    const Localization::EngineLocalizedString& ButtonText() const { return _buttonText; }
    // Whether the letter has done its work then.
    bool ShouldCloseWindowOnInvoke() const;
    bool InvokeAction(const Letter& letter) override;

private:
    void SetPlainButtonText(std::string text) { _buttonText.SetFallback(std::move(text)); }
    Localization::EngineLocalizedString _buttonText;
    std::string _controlExpression;
};

// The letter is nothing but a picture from the web.
class NewsImageOnlyWindowComponent : public ANewsComponent {
public:
    static void Describe(Engine::TypeBuilder<NewsImageOnlyWindowComponent>& type);
    NewsImageOnlyWindowComponent() = default;
    explicit NewsImageOnlyWindowComponent(std::string imageUrl) : _imageUrl(std::move(imageUrl)) {}
    View::WindowDefinition* CustomWindow(const NewsConfig& config) const override;
    std::shared_ptr<DynamicSprites::IDynamicSpriteAssetController> MainImage() const;

private:
    std::string _imageUrl;
};

// Makes a letter that was read new again: after each cycle, or at certain times.
class NewsReminderComponent : public ANewsComponent {
public:
    static void Describe(Engine::TypeBuilder<NewsReminderComponent>& type);
    bool ShouldRemind(const DateTime& lastTimeOpened) const;

private:
    bool _isPeriodicReminder = false;
    DataStructures::UTimeSpan _reminderCycle;
    std::vector<DataStructures::UDateTime> _reminders;
};

// For whoever wants to know what becomes of letters.
struct NewsRewardClaimedEvent : Core::IEvent {
    std::string NewsID;
    Rewards::Reward Reward;
};

}  // namespace Orvo::News
