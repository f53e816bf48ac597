#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "services/news/NewsComponents.h"

namespace Entities::Leaderboards {

// Defines the rewards for the ranks of a finished cycle. Exact ranks are checked first, then fractions of all participants: { "from": 0, "to": 0.1 }
// means the best 10%. The first match is used.
class LeaderboardRewardTable : public Orvo::Core::EnhancedDataSheet {
public:
    class ARewardTableEntry {
    public:
        virtual ~ARewardTableEntry() = default;
        virtual bool Contains(int rank, int totalCount) const = 0;
        virtual std::string GetRangeLabel() const = 0;
        const std::vector<Orvo::Rewards::GeneratorRecord>& Rewards() const { return _reward.Records(); }
        bool HasReward() const { return !Rewards().empty(); }
        Orvo::Rewards::Reward GenerateReward() const { return _reward.TryGenerateReward(true); }

    protected:
        Orvo::Rewards::InlineBundleGenerator _reward;
    };
    class ExactRankEntry : public ARewardTableEntry {
    public:
        static void Describe(Engine::TypeBuilder<ExactRankEntry>& type);
        int From() const { return _from; }
        int To() const { return _unbounded ? std::numeric_limits<int>::max() : _to; }
        bool Unbounded() const { return _unbounded; }
        void SetUnbounded(bool unbounded) { _unbounded = unbounded; }
        bool Contains(int rank, int totalCount) const override { return rank >= From() && rank <= To(); }
        std::string GetRangeLabel() const override;

    private:
        int _from = 1, _to = 1;
        bool _unbounded = false;  // includes all ranks from _from on
    };
    class PercentRangeEntry : public ARewardTableEntry {
    public:
        static void Describe(Engine::TypeBuilder<PercentRangeEntry>& type);
        float From() const { return _from; }
        float To() const { return _to; }
        bool Contains(int rank, int totalCount) const override;
        std::string GetRangeLabel() const override;

    private:
        float _from = 0, _to = 1;
    };

    static void Describe(Engine::TypeBuilder<LeaderboardRewardTable>& type);
    const std::vector<ExactRankEntry>& ExactRankEntries() const { return _exactRankEntries; }
    const std::vector<PercentRangeEntry>& PercentRanges() const { return _percentRanges; }
    // Returns the entry with the reward for the rank, or null if there is none.
    const ARewardTableEntry* TryGetMatchingEntry(int rank, int totalCount) const;
    Orvo::Rewards::Reward TryGetReward(int rank, int totalCount) const;

private:
    void CheckEntries();
    std::vector<ExactRankEntry> _exactRankEntries;
    std::vector<PercentRangeEntry> _percentRanges;
};

// A component for letters with the reward for a rank that the player didn't claim in the game.
class LeaderboardRewardNewsComponent : public Orvo::News::RewardInstanceNewsComponent {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardRewardNewsComponent>& type);
    LeaderboardRewardNewsComponent() = default;
    LeaderboardRewardNewsComponent(Orvo::Rewards::Reward reward, std::string leaderboardId, std::string versionId)
        : RewardInstanceNewsComponent(std::move(reward)), _leaderboardId(std::move(leaderboardId)), _versionId(std::move(versionId)) {}

private:
    std::string _leaderboardId;
    std::string _versionId;
};

}  // namespace Entities::Leaderboards
