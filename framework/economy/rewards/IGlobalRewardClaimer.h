#pragma once

#include <any>
#include <optional>

#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/Transform.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/ui/Fwd.h"

namespace Orvo::Rewards {

// The position from which a reward flies to its counter: an object, or a point on the screen in pixels.
class VisualSourcePosition {
public:
    VisualSourcePosition() = default;
    VisualSourcePosition(Engine::Transform* transform) : _sourceTransform(transform) {}
    VisualSourcePosition(const Engine::Vector3& screenPosition) : _sourceScreenPosition(screenPosition) {}
    // Returns the current screen position of a UI element. The result is invalid if the transform isn't on a canvas with a camera.
    static VisualSourcePosition FromTransformScreenPosition(const Engine::Transform* sourceTransform);

    bool IsValid() const { return _sourceScreenPosition || _sourceTransform; }
    Engine::Transform* SourceTransform() const { return _sourceTransform.Get(); }
    const std::optional<Engine::Vector3>& SourceScreenPosition() const { return _sourceScreenPosition; }

private:
    Engine::Ref<Engine::Transform> _sourceTransform;
    std::optional<Engine::Vector3> _sourceScreenPosition;
};

// A claimed reward in the format of the save.
struct ClaimedRewardContainer {
    static void Describe(Engine::TypeBuilder<ClaimedRewardContainer>& type);
    Reward GeneratedReward;
};

// A visible effect of a claim that is still pending, such as a counter update or a window. The player already owns the reward.
class AClaimResultContextPart {
public:
    virtual ~AClaimResultContextPart() = default;
    // Tries to combine `other` with this part, so that both are shown as one effect. Returns true if this part has taken over the content of `other`.
    virtual bool TryMerge(AClaimResultContextPart& other) = 0;
    virtual void PerformVisualClaim(const VisualSourcePosition& source) = 0;
    virtual void PerformInstantClaim() { PerformVisualClaim({}); }
    // Returns whether this part opens a window. Such a part is shown even if the caller wants no animations, because otherwise the player wouldn't
    // see the content of a chest.
    virtual bool OpensWindow() const { return false; }
};

// All pending visible effects of a claim. They can be shown only once.
class ClaimResultContext {
public:
    using Part = std::shared_ptr<AClaimResultContextPart>;

    bool AlreadyVisuallyClaimed = false;
    bool IsEmpty() const { return _contextParts.empty(); }

    void AddContextPart(Part newContextPart);
    // Takes over the pending effects of the other context.
    void Merge(const ClaimResultContext& other);

    void PerformVisualClaim(const VisualSourcePosition& source = {});
    void PerformInstantClaim();
    void PerformPlainClaim();  // opens windows, but updates counters without an animation
    std::ptrdiff_t WindowCount() const;

    template <class T>
    std::vector<std::shared_ptr<T>> GetContextParts() const {
        std::vector<std::shared_ptr<T>> parts;
        for (const Part& part : _contextParts) {
            if (auto fitting = std::dynamic_pointer_cast<T>(part)) parts.push_back(std::move(fitting));
        }
        return parts;
    }
    template <class T>
    std::shared_ptr<T> TryGetContextPart() const {
        auto parts = GetContextParts<T>();
        return parts.empty() ? nullptr : parts.front();
    }
    // Removes all parts of type T from this context and returns them in a new one.
    template <class T>
    ClaimResultContext ExtractContextParts() {
        ClaimResultContext extracted;
        for (auto& part : GetContextParts<T>()) extracted.AddContextPart(std::move(part));
        std::erase_if(_contextParts, [](const Part& part) { return Engine::Is<T>(part.get()); });
        return extracted;
    }

private:
    bool StartShowing(const char* action);
    void ForEachPart(Engine::FunctionRef<void(AClaimResultContextPart&)> show) const;

    std::vector<Part> _contextParts;
};

// Grants rewards of one type to the player. If TryClaim returns true, the player owns the whole reward.
class IRewardClaimer {
public:
    virtual ~IRewardClaimer() = default;
    virtual void Initialize() {}
    virtual bool IsFullyClaimable(const Reward& reward) const = 0;
    // Claims the reward, and adds the visible effects that must still be shown to `result`.
    virtual bool TryClaim(const Reward& reward, ClaimResultContext& result) = 0;
    bool TryClaim(const Reward& reward);

protected:
    // Marks the reward as claimed and calls `claim`. Listeners can't claim the reward a second time, because the mark is set first. If `claim` fails
    // or throws, removes the mark and returns false. An exception must not reach the caller, who would grant the other parts of the reward again.
    static bool ClaimOnce(IRewardInstance& reward, Engine::FunctionRef<bool()> claim);
};

// The base of a claimer for one type of reward. Add each claimer to the list of the global claimer in content.
//
//     bool SkinClaimer::Claim(SkinReward& reward, ClaimResultContext& result) { return Skins().Unlock(reward.Skin()); }
template <class TRewardInstance>
class ARewardClaimer : public IRewardClaimer {
public:
    bool IsFullyClaimable(const Reward& reward) const override {
        auto* fitting = Engine::As<TRewardInstance>(reward.get());
        return fitting && CanClaim(*fitting);
    }
    // Marks the reward as claimed if Claim succeeds. Returns false if it was already claimed or can't be granted.
    bool TryClaim(const Reward& reward, ClaimResultContext& result) override {
        auto* fitting = Engine::As<TRewardInstance>(reward.get());
        return fitting && ClaimOnce(*reward, [&] { return Claim(*fitting, result); });
    }
    using IRewardClaimer::TryClaim;

protected:
    virtual bool CanClaim(const TRewardInstance&) const { return true; }
    // Grants the reward to the player. Returns false if that isn't possible.
    virtual bool Claim(TRewardInstance& reward, ClaimResultContext& result) = 0;
};

// Defines how a claim is shown. By default, claimed currencies fly to their counters.
class AClaimMetaData {
public:
    virtual ~AClaimMetaData() = default;
    virtual std::shared_ptr<AClaimMetaData> GetCopy() const = 0;

    Engine::Action<> CallbackOnClaimWindowOpened;
};
using ClaimMetaData = std::shared_ptr<AClaimMetaData>;

template <class Self>
class ClaimMetaDataOf : public AClaimMetaData {
public:
    ClaimMetaData GetCopy() const override { return std::make_shared<Self>(static_cast<const Self&>(*this)); }
};

// Lets rewards fly to their counters. If the game shows claims in a simple window, that window opens instead, unless ForceFlyIn is set.
class FlyInClaimMetaData : public ClaimMetaDataOf<FlyInClaimMetaData> {
public:
    static void Describe(Engine::TypeBuilder<FlyInClaimMetaData>& type);
    FlyInClaimMetaData() = default;
    explicit FlyInClaimMetaData(VisualSourcePosition source, Engine::Action<> callbackOnClaimWindowOpened = {}, bool forceFlyIn = false)
        : SourcePosition(source), ForceFlyIn(forceFlyIn) {
        CallbackOnClaimWindowOpened = std::move(callbackOnClaimWindowOpened);
    }

    VisualSourcePosition SourcePosition;
    bool ForceFlyIn = false;
};

// Returns a copy of metaData. If it describes a fly-in, the fly-in starts at source. If metaData is null, returns a fly-in from source.
ClaimMetaData FlyingInFrom(const VisualSourcePosition& source, const ClaimMetaData& metaData);

// Updates the counters without an animation.
class InstantClaimMetaData : public ClaimMetaDataOf<InstantClaimMetaData> {};

// Updates the counters without an animation, and then performs a custom action.
class APerformActionClaimMetadata : public AClaimMetaData {
public:
    virtual void PerformAction() = 0;
};

enum class ClaimWindowBehavior { ShowOnlySummary = 0, ShowOnlyPopup = 1, ShowBoth = 2, ShowSimpleClaimSummary = 3 };

// Shows the reward in a window. When the window closes, the currencies fly to their counters.
class OpenWindowClaimMetaData : public ClaimMetaDataOf<OpenWindowClaimMetaData> {
public:
    static void Describe(Engine::TypeBuilder<OpenWindowClaimMetaData>& type);
    explicit OpenWindowClaimMetaData(ClaimWindowBehavior behavior = ClaimWindowBehavior::ShowOnlySummary) : Behavior(behavior) {}

    ClaimWindowBehavior Behavior;
    std::shared_ptr<VisualPresets::VisualPresetBundle> VisualPreset;  // changes the look of the claim window
    bool AllowToTripleRewards = false;
    Engine::Ref<View::WindowDefinition> ClaimWindowOverride;  // replaces the default window
    std::any ClaimWindowExtraData;                            // passed to the window in ClaimWindowOverride
};

// Returns the default window for a reward. Up to three currencies are shown in a window that closes automatically. All other rewards are shown in
// one that the player closes.
std::shared_ptr<OpenWindowClaimMetaData> FittingClaimWindow(const Reward& reward);

// The parameters of a claim window.
struct ClaimWindowContext {
    Rewards::Reward Reward;
    std::shared_ptr<ClaimResultContext> ClaimContext;
    std::shared_ptr<OpenWindowClaimMetaData> MetaData;
    bool IsChestOpening = false;  // true if the reward is the content of a chest; MetaData then has the visuals of that chest
};

// Grants any reward to the player. In the following order, no reward can be lost or doubled, even if the game is closed at any moment:
//
//     Reward reward = generator->GenerateReward(true, &context);           // roll once, so that the shown reward is the claimed one
//     if (!claimer->TryClaimSilently(reward, result)) return;             // now the player owns it, but nothing is shown yet
//     MarkAsTaken();                                                      // in the same frame, so that both are in the same save
//     co_await PlayAnimation();
//     claimer->PerformVisualClaim(result, {&chest});                      // update the counters
class IGlobalRewardClaimer : public Core::IService {
public:
    using Result = std::shared_ptr<ClaimResultContext>;

    virtual bool CanBeFullyClaimed(const Reward& reward) const = 0;
    // Claims the reward and shows it. With requireClaimAll, claims nothing and returns false if any part can't be claimed. Without it, claims what
    // is possible and returns false if anything is left.
    virtual bool TryClaim(const Reward& reward, ClaimMetaData metaData = nullptr, bool requireClaimAll = true) = 0;
    // Claims the reward without showing it. Pass result to PerformVisualClaim later. result is null if requireClaimAll is set and a part can't be
    // claimed.
    virtual bool TryClaimSilently(const Reward& reward, Result& result, bool requireClaimAll = true) = 0;
    virtual void PerformVisualClaim(const Result& result, const VisualSourcePosition& source = {}) = 0;
    virtual void PerformInstantClaim(const Result& result) = 0;
    // Returns whether the game shows claimed rewards in a simple window. Rewards that the player has seen in this window don't fly to their counters.
    virtual bool UseSimpleClaimWindow() const { return false; }
    void PerformClaimVisuals(const Result& result, const VisualSourcePosition& source = {}) {
        if (UseSimpleClaimWindow()) PerformPlainClaim(result);
        else PerformVisualClaim(result, source);
    }
    virtual void PerformPlainClaim(const Result& result) { PerformInstantClaim(result); }
    // Shows a claimed reward. metaData defines how: for example in a window, with a fly-in or without an animation.
    virtual void Show(const Reward& reward, const Result& result, const ClaimMetaData& metaData) { PerformClaimVisuals(result); }
    // Queues a window that shows a reward. The reward must already be claimed, because the window doesn't claim it.
    virtual void OpenClaimWindow(ClaimWindowContext context) = 0;

    // Sent after each claim. The parameters are the reward, whether all of it was claimed, and the effects that must still be shown.
    Utils::SafeSignal<Reward, bool, Result> RewardClaimedSignal;
};

}  // namespace Orvo::Rewards
