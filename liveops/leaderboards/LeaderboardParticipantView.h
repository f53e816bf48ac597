#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/meta/Fwd.h"
#include "game/meta/profile/PublicProfileSections.h"
#include "liveops/leaderboards/LeaderboardInstance.h"
#include "liveops/leaderboards/LeaderboardRewardTable.h"
#include "liveops/vip/VipProfileSection.h"

namespace Entities::Leaderboards {

// Shows a part of an entry's metadata. Must also reset its display if a value is missing, because rows are reused for other entries.
class AMetadataView {
public:
    virtual ~AMetadataView() = default;
    virtual void DisplayMetadata(const LeaderboardMetadata& metadata) = 0;
    // Adds the cosmetics that it shows to the data for the profile window.
    virtual void AddCosmetics(PublicProfile::CosmeticsProfileData&) const {}
};

// Shows the cosmetic of one kind that a player has selected.
class CosmeticView : public AMetadataView {
public:
    static void Describe(Engine::TypeBuilder<CosmeticView>& type);
    void DisplayMetadata(const LeaderboardMetadata& metadata) override;
    void AddCosmetics(PublicProfile::CosmeticsProfileData& look) const override;

private:
    Profile::AProfileCosmeticDefinition* FindCosmetic(const LeaderboardMetadata& metadata) const;
    Engine::Ref<Profile::AProfileCosmeticModuleDefinition> _module;
    Engine::Ref<Profile::AProfileCosmeticDefinition> _fallbackCosmetic;
    Engine::Ref<Profile::ProfileCosmeticDisplay> _display;
    Engine::Ref<Profile::AProfileCosmeticDefinition> _shownCosmetic;
};

class NumericMetadataView : public AMetadataView {
public:
    static void Describe(Engine::TypeBuilder<NumericMetadataView>& type);
    void DisplayMetadata(const LeaderboardMetadata& metadata) override;

private:
    std::string _id;
    Orvo::View::TextRef _text;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    Orvo::View::ToggleRef _toggle;
    std::string _fallbackText;
};

class VipNameMetadataView : public AMetadataView {
public:
    static void Describe(Engine::TypeBuilder<VipNameMetadataView>& type);
    void DisplayMetadata(const LeaderboardMetadata& metadata) override;

private:
    PublicProfile::VipStyle _style;
};

enum class RankState { Default = 0, First = 1, Second = 2, Third = 3 };

using RankRewards = LeaderboardRewardTable::ARewardTableEntry;
using RankRewardsDisplay = Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController>;
// Shows what the rank can pay, or nothing if rewards is null. Random amounts are shown as a range.
void ShowRewards(const RankRewardsDisplay& display, const RankRewards* rewards);

// Shows an entry and the reward for its rank. Opens the player's profile when it is clicked.
class LeaderboardParticipantView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardParticipantView>& type);
    // Splits "Ann#1234" into "Ann" and "#1234".
    static std::pair<std::string, std::string> SplitNameAndSuffix(const std::string& name);
    void SetData(const LeaderboardInstance& leaderboard, const LeaderboardEntry& entry, const RankRewards* rewards = nullptr);

protected:
    void OnCreate() override;

private:
    void OnClicked();
    void ShowProfile(bool hasProfile) const;

    Orvo::View::TextRef _positionText, _participantNameText, _participantNameSuffixText, _scoreText;
    bool _showDotBehindPosition = true;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _scoreNumberFormatter;
    Orvo::VisualPresets::VisualSwitcherBundle _scoreVisual;  // shows the look of the leaderboard's score
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _rankMultiState;
    Orvo::View::ToggleRef _isPlayer;
    std::vector<std::shared_ptr<AMetadataView>> _metadataViews;
    RankRewardsDisplay _rewardDisplay;
    Engine::Ref<Engine::Button> _clickButton;
    Engine::Ref<Orvo::View::WindowDefinition> _publicProfileWindow;
    Engine::Ref<PublicProfile::PublicProfileDisplayController> _publicProfile;  // shows the player's public profile inside the row; optional
    PublicProfile::PublicProfileWindowContext _player;
};

}  // namespace Entities::Leaderboards
