#pragma once

#include <any>
#include <optional>

#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/Transform.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::View {
class WindowDefinition;
}
namespace Orvo::VisualPresets {
class VisualPresetBundle;
}

namespace Orvo::Rewards {

// Where on the screen a reward comes from: an object, or a point in pixels.
class VisualSourcePosition {
public:
    VisualSourcePosition() = default;
    VisualSourcePosition(Engine::Transform* transform) : _sourceTransform(transform) {}
    VisualSourcePosition(const Engine::Vector3& screenPosition) : _sourceScreenPosition(screenPosition) {}
    // Where the camera of its canvas sees it now; not valid for anything but an element of such a canvas.
    static VisualSourcePosition FromTransformScreenPosition(const Engine::Transform* sourceTransform);

    bool IsValid() const { return _sourceScreenPosition || _sourceTransform; }
    Engine::Transform* SourceTransform() const { return _sourceTransform.Get(); }
    const std::optional<Engine::Vector3>& SourceScreenPosition() const { return _sourceScreenPosition; }

private:
    Engine::Ref<Engine::Transform> _sourceTransform;
    std::optional<Engine::Vector3> _sourceScreenPosition;
};

// A reward that was claimed, as it is saved.
struct ClaimedRewardContainer {
    static void Describe(Engine::TypeBuilder<ClaimedRewardContainer>& type);
    Reward GeneratedReward;
};

// Something that a claim still has to show: a counter that moves, a window that opens. What it shows is the player's already.
class AClaimResultContextPart {
public:
    virtual ~AClaimResultContextPart() = default;
    // True when this part shows the other one from now on.
    virtual bool TryMerge(AClaimResultContextPart& other) = 0;
    virtual void PerformVisualClaim(const VisualSourcePosition& source) = 0;
    virtual void PerformInstantClaim() { PerformVisualClaim({}); }
    // Nobody knows what was in a chest unless he sees it, also where nothing flies.
    virtual bool OpensWindow() const { return false; }
};

// All that a claim still has to show. It does so once.
class ClaimResultContext {
public:
    using Part = std::shared_ptr<AClaimResultContextPart>;

    bool AlreadyVisuallyClaimed = false;
    bool IsEmpty() const { return _contextParts.empty(); }

    void AddContextPart(Part newContextPart);
    // From now on this one shows what the other had to show.
    void Merge(const ClaimResultContext& other);

    void PerformVisualClaim(const VisualSourcePosition& source = {});
    void PerformInstantClaim();
    void PerformPlainClaim();  // windows, and no flights
    bool OnlyOpensWindows() const;

    template <class T>
    std::vector<std::shared_ptr<T>> GetContextParts() const {
        std::vector<std::shared_ptr<T>> found;
        for (const Part& part : _contextParts) {
            if (auto fitting = std::dynamic_pointer_cast<T>(part)) found.push_back(std::move(fitting));
        }
        return found;
    }
    template <class T>
    std::shared_ptr<T> TryGetContextPart() const {
        auto found = GetContextParts<T>();
        return found.empty() ? nullptr : found.front();
    }
    // Moves them to a context of their own.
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

// Gives rewards of some kind to the player. Everything is his when TryClaim returns true.
class IRewardClaimer {
public:
    virtual ~IRewardClaimer() = default;
    virtual void Initialize() {}
    virtual bool IsFullyClaimable(const Reward& reward) const = 0;
    // Adds what is still to be shown to the result.
    virtual bool TryClaim(const Reward& reward, ClaimResultContext& result) = 0;
    bool TryClaim(const Reward& reward);

protected:
    // It counts as claimed while it is being claimed: whoever hears of it may try again.
    static bool ClaimOnce(IRewardInstance& reward, Engine::FunctionRef<bool()> claim);
};

// A claimer for one kind. It stands in the list of the global claimer, in content.
//
//     bool SkinClaimer::Claim(SkinReward& reward, ClaimResultContext& result) { return Skins().Unlock(reward.Skin()); }
template <class TRewardInstance>
class ARewardClaimer : public IRewardClaimer {
public:
    bool IsFullyClaimable(const Reward& reward) const override {
        auto* fitting = Engine::As<TRewardInstance>(reward.get());
        return fitting && CanClaim(*fitting);
    }
    // Marks it as claimed; refuses one that is.
    bool TryClaim(const Reward& reward, ClaimResultContext& result) override {
        auto* fitting = Engine::As<TRewardInstance>(reward.get());
        return fitting && ClaimOnce(*reward, [&] { return Claim(*fitting, result); });
    }
    using IRewardClaimer::TryClaim;

protected:
    virtual bool CanClaim(const TRewardInstance&) const { return true; }
    // False when the player doesn't get it.
    virtual bool Claim(TRewardInstance& reward, ClaimResultContext& result) = 0;
};

// How a claim is to look. Without any, what was claimed flies in.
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

// Straight to the counters. Where the game shows claims in a simple window instead, that opens unless the fly-in is forced.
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

// The same, coming from there where it flies in.
ClaimMetaData ComingFrom(const VisualSourcePosition& source, const ClaimMetaData& metaData);

// The counters change at once.
class InstantClaimMetaData : public ClaimMetaDataOf<InstantClaimMetaData> {};

// Nothing is shown but what the action does.
class APerformActionClaimMetadata : public AClaimMetaData {
public:
    virtual void PerformAction() = 0;
};

enum class ClaimWindowBehavior { ShowOnlySummary = 0, ShowOnlyPopup = 1, ShowBoth = 2, ShowSimpleClaimSummary = 3 };

// In a window that shows what was claimed. When it closes, that flies to the counters.
class OpenWindowClaimMetaData : public ClaimMetaDataOf<OpenWindowClaimMetaData> {
public:
    static void Describe(Engine::TypeBuilder<OpenWindowClaimMetaData>& type);
    explicit OpenWindowClaimMetaData(ClaimWindowBehavior behavior = ClaimWindowBehavior::ShowOnlySummary) : Behavior(behavior) {}

    ClaimWindowBehavior Behavior;
    std::shared_ptr<VisualPresets::VisualPresetBundle> VisualPreset;
    bool AllowToTripleRewards = false;
    Engine::Ref<View::WindowDefinition> ClaimWindowOverride;  // in place of the usual one
    std::any ClaimWindowExtraData;                            // for that one
};

// Where nobody says how: some money is shown in passing, all else in the window that waits for the player.
std::shared_ptr<OpenWindowClaimMetaData> FittingClaimWindow(const Reward& reward);

// What a claim window is opened with.
struct ClaimWindowContext {
    Rewards::Reward Reward;
    std::shared_ptr<ClaimResultContext> ClaimContext;
    std::shared_ptr<OpenWindowClaimMetaData> MetaData;
    bool IsChestOpening = false;  // the look in its metadata is that of a chest, in which this was
};

// Gives any reward to the player. In this order nothing can be lost or doubled, whenever the game ends:
//
//     Reward reward = generator->GenerateReward(true, &context);           // rolled once: what is shown is what is claimed
//     if (!claimer->TryClaimSilently(reward, result)) return;             // his, though nothing has moved yet
//     MarkAsTaken();                                                      // in the same frame, so in the same file
//     co_await PlayAnimation();
//     claimer->PerformVisualClaim(result, {&chest});                      // the counters follow
class IGlobalRewardClaimer : public Core::IService {
public:
    using Result = std::shared_ptr<ClaimResultContext>;

    virtual bool CanBeFullyClaimed(const Reward& reward) const = 0;
    // Claims and shows it. What must be claimed as a whole is either claimed, or the player got nothing of it and it can be given
    // once more. Else what can't be claimed stays unclaimed, and the answer is false.
    virtual bool TryClaim(const Reward& reward, ClaimMetaData metaData = nullptr, bool requireClaimAll = true) = 0;
    // The result is none when nothing was claimed because not all could be.
    virtual bool TryClaimSilently(const Reward& reward, Result& result, bool requireClaimAll = true) = 0;
    virtual void PerformVisualClaim(const Result& result, const VisualSourcePosition& source = {}) = 0;
    virtual void PerformInstantClaim(const Result& result) = 0;
    // Whether the game shows claims in a simple window; what that has shown need not fly.
    virtual bool UseSimpleClaimWindow() const { return false; }
    void PerformClaimVisuals(const Result& result, const VisualSourcePosition& source = {}) {
        if (UseSimpleClaimWindow()) PerformPlainClaim(result);
        else PerformVisualClaim(result, source);
    }
    virtual void PerformPlainClaim(const Result& result) { PerformInstantClaim(result); }
    // As TryClaim would.
    virtual void Show(const Reward& reward, const Result& result, const ClaimMetaData& metaData) { PerformClaimVisuals(result); }
    // Shows what was claimed before, when its turn comes.
    virtual void OpenClaimWindow(ClaimWindowContext context) = 0;

    // After each claim, also one of which a part or all was refused.
    Utils::SafeSignal<Reward, bool, Result> RewardClaimedSignal;
};

}  // namespace Orvo::Rewards
