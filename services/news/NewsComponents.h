#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "services/news/NewsInstance.h"

// Components that can be attached to a letter.
namespace Orvo::News {

// A component with an action for the player.
class ANewsComponentWithAction : public ANewsComponent {
public:
    // Runs the action for the player. Returns false if it had no effect.
    virtual bool InvokeAction(const Letter& letter) = 0;
};

// A reward that the player can claim from the letter.
class ARewardNewsComponent : public ANewsComponentWithAction {
public:
    using Result = Rewards::IGlobalRewardClaimer::Result;

    // Returns the letter's first unclaimed reward, or null.
    static ARewardNewsComponent* TryGetUnclaimed(const NewsInstance& letter);
    bool IsClaimed(const NewsInstance& letter) const;
    // Claims the reward and shows it in the claim window.
    bool InvokeAction(const Letter& letter) override;
    // Claims the reward without showing it. Returns true if it was granted, and the letter is updated.
    bool InvokeActionSilently(const Letter& letter, Rewards::Reward& reward, Result& result);
    // Claims all rewards of the letter without showing them, and returns their number.
    static int InvokeAllSilently(const Letter& letter, Rewards::MultiRewardInstance& rewards, Rewards::ClaimResultContext& claimResult);
    // Returns false if the reward must wait for an update, because this version of the game doesn't know it.
    bool IsKnown(bool isFromFeature) const;
    // Returns the ID under which a claim of this reward is saved.
    std::string ClaimIdIn(const NewsEntry& letter) const;

protected:
    virtual Rewards::Reward CreateReward() const = 0;

private:
    Rewards::Reward TakeLaterParts(Rewards::Reward& reward, bool isFromFeature) const;
};

// A reward that was determined when the letter was written.
class RewardInstanceNewsComponent : public ARewardNewsComponent {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceNewsComponent>& type);
    RewardInstanceNewsComponent() = default;
    explicit RewardInstanceNewsComponent(Rewards::Reward reward) : _rewardInstance(std::move(reward)) {}
    Rewards::Reward Reward() const { return CreateReward(); }

protected:
    Rewards::Reward CreateReward() const override { return _rewardInstance ? _rewardInstance->GetCopy() : nullptr; }

private:
    Rewards::Reward _rewardInstance;
};

// A reward that is generated when the player claims it.
class RewardPresetNewsComponent : public ARewardNewsComponent {
public:
    static void Describe(Engine::TypeBuilder<RewardPresetNewsComponent>& type);
    const std::vector<Rewards::GeneratorRecord>& RewardPresets() const { return _rewardPresets; }

protected:
    Rewards::Reward CreateReward() const override;

private:
    std::vector<Rewards::GeneratorRecord> _rewardPresets;  // the rewards in the letter
};

// A button with a control expression, such as "OpenWindow*season".
class ControlExpressionNewsComponent : public ANewsComponentWithAction {
public:
    static void Describe(Engine::TypeBuilder<ControlExpressionNewsComponent>& type);
    const Localization::EngineLocalizedString& ButtonText() const { return _buttonText; }
    // Returns whether the letter's window closes when the button is used.
    bool ShouldCloseWindowOnInvoke() const;
    bool InvokeAction(const Letter& letter) override;

private:
    void SetPlainButtonText(std::string text) { _buttonText.SetFallback(std::move(text)); }
    Localization::EngineLocalizedString _buttonText;  // the text of the button
    std::string _controlExpression;                   // what the button does, such as OpenWindow*season
};

// Shows an image from the web instead of the usual letter.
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

// Marks a read letter as new again, periodically or at certain times.
class NewsReminderComponent : public ANewsComponent {
public:
    static void Describe(Engine::TypeBuilder<NewsReminderComponent>& type);
    bool ShouldRemind(const DateTime& lastTimeOpened) const;

private:
    bool _isPeriodicReminder = false;
    DataStructures::UTimeSpan _reminderCycle;
    std::vector<DataStructures::UDateTime> _reminders;
};

// Events about letters, for other features and analytics.
struct NewsRewardClaimedEvent : Core::IEvent {
    std::string NewsID;
    Rewards::Reward Reward;
};

}  // namespace Orvo::News
