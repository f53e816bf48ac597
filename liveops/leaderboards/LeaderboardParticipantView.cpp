/*
 * Shows one leaderboard entry as a row with name, rank, score, rewards and the views of its
 * metadata. SetData fills the texts, passes the metadata to each view and collects the cosmetics
 * that the views have chosen. It stores them with the player's ID and name in _player, which
 * ShowProfile and OnClicked read, so a click opens the profile of the entry that was set last.
 */
#include "liveops/leaderboards/LeaderboardParticipantView.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/profile/CosmeticModules.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/profile/ProfileCosmetics.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/leaderboards/LeaderboardMetadataProviders.h"

namespace Entities::Leaderboards {

using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Profile::AProfileCosmeticDefinition;

static std::string FormatNumber(const Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition>& formatter, double value) {
    // The clamp keeps the value inside the range of llround, whose result is unspecified for
    // larger numbers: 1e20 is shown as 9e15. A formatter gets the value unclamped.
    return formatter ? formatter->FormatValue(value) : Orvo::Utils::FormatHelper::FormatLargeNumber(std::llround(std::clamp(value, -9e15, 9e15)));
}

// Tries the ID stored under the module's SaveID first, then the avatar reference. The avatar
// counts only if it is among this module's cosmetics, so a view for another kind of cosmetic
// doesn't show it. Returns null if neither matches, also for an ID that this device doesn't know.
AProfileCosmeticDefinition* CosmeticView::FindCosmetic(const LeaderboardMetadata& metadata) const {
    if (!_module) return nullptr;
    std::string id = metadata.GetText(_module->SaveID());
    const auto& cosmetics = _module->AvailableCosmetics();
    auto found = std::ranges::find_if(cosmetics, [&](const auto& cosmetic) { return cosmetic && cosmetic->UniqueID() == id; });
    if (found != cosmetics.end()) return found->Get();
    auto avatar = metadata.TryGetValue<Engine::Ref<AProfileCosmeticDefinition>>(AvatarLeaderboardMetadataProvider::AVATAR_KEY);
    return avatar && *avatar && Engine::Holds(cosmetics, avatar->Get()) ? avatar->Get() : nullptr;
}

void CosmeticView::DisplayMetadata(const LeaderboardMetadata& metadata) {
    AProfileCosmeticDefinition* cosmetic = FindCosmetic(metadata);
    // Remembers the choice even without a display, because AddCosmetics passes it on to the
    // profile. It is set again for each entry, so a reused row doesn't keep the cosmetic of the
    // previous player.
    _shownCosmetic = cosmetic ? cosmetic : _fallbackCosmetic.Get();
    if (_display) _display->SetCosmetic(_shownCosmetic.Get());
}

void CosmeticView::AddCosmetics(PublicProfile::CosmeticsProfileData& look) const {
    if (_module) look.EquippedCosmetics.push_back({_module->SaveID(), _shownCosmetic});
}

void NumericMetadataView::DisplayMetadata(const LeaderboardMetadata& metadata) {
    auto value = metadata.TryGetValue<double>(_id);
    SetToggle(_toggle, value.has_value());
    // With a toggle, a missing value only switches the toggle off and leaves the old text in
    // place. Without one, the fallback text has to replace it.
    if (value || !_toggle) SetText(_text, value ? FormatNumber(_numberFormatter, *value) : _fallbackText);
}

void VipNameMetadataView::DisplayMetadata(const LeaderboardMetadata& metadata) {
    // Shows default data if the key is missing or unreadable, so that the style of the previous
    // entry doesn't stay on a reused row.
    _style.Show(
        metadata.TryGetValue<PublicProfile::VipProfileData>(VipLeaderboardMetadataProvider::VIP_KEY).value_or(PublicProfile::VipProfileData()));
}

void ShowRewards(const RankRewardsDisplay& display, const RankRewards* rewards) {
    if (!display) return;
    // Cleans up before the null check, so that a rank without rewards doesn't keep those of the
    // previous entry.
    display->CleanDisplay();
    if (rewards) display->DisplayReward(rewards->Rewards());
}

void LeaderboardParticipantView::OnCreate() {
    // Turns rich text off, because a player may have chosen a name such as "<size=300>Ann".
    for (const auto& text : {_participantNameText, _participantNameSuffixText}) {
        if (text) text->SetRichText(false);
    }
    if (_clickButton) _clickButton->Clicked.AddListener({this, &LeaderboardParticipantView::OnClicked});
}

std::pair<std::string, std::string> LeaderboardParticipantView::SplitNameAndSuffix(const std::string& name) {
    // Splits at the last '#', which stays in the suffix: "Ann#1#23" becomes "Ann#1" and "#23".
    // Without a '#', rfind returns npos, the largest size_t, so min picks the full length and the
    // suffix is empty.
    std::size_t end = std::min(name.rfind('#'), name.size());
    return {name.substr(0, end), name.substr(end)};
}

void LeaderboardParticipantView::SetData(const LeaderboardInstance& leaderboard, const LeaderboardEntry& entry, const RankRewards* rewards) {
    auto [name, suffix] = SplitNameAndSuffix(entry.PlayerName);
    // An entry without a name is told apart by the start of its ID: "ab12cd34" is shown as
    // "Player" and "_ab12cd". This also replaces the suffix of a name such as "#23", which has
    // nothing before the '#'. A shorter ID is used whole.
    if (name.empty()) suffix = "_" + entry.PlayerId.substr(0, 6);
    SetText(_participantNameText, name.empty() ? "Player" : name);
    SetText(_participantNameSuffixText, suffix);
    std::string position = Orvo::Utils::FormatHelper::FormatLargeNumber(entry.Rank()) + (_showDotBehindPosition ? "." : "");
    SetText(_positionText, entry.Ranked() ? position : "---");
    SetText(_scoreText, FormatNumber(_scoreNumberFormatter, entry.Score));
    _scoreVisual.ApplyPresets(&leaderboard.Definition().ScoreVisualPresetBundle());
    SetToggle(_isPlayer, leaderboard.IsPlayer(entry));
    // Ranks 1 to 3 are cast directly, so the values of RankState must match the ranks. An entry
    // without a rank is cast as 0, and ranks from 4 on use Default.
    if (_rankMultiState) _rankMultiState->ApplyState(entry.Rank() <= 3 ? static_cast<RankState>(entry.Rank()) : RankState::Default);
    // Creates a new object for each entry, because _player shares it by pointer. Filling the old
    // one again would also change it for anything that still holds it.
    auto cosmetics = std::make_shared<PublicProfile::CosmeticsProfileData>();
    for (const auto& view : _metadataViews) {
        view->DisplayMetadata(entry.Metadata);
        // Must follow DisplayMetadata, because a cosmetic view adds what it has just chosen,
        // including its fallback. In the other order the profile would get the cosmetics of the
        // previous entry.
        view->AddCosmetics(*cosmetics);
    }
    _player = {entry.PlayerId, entry.PlayerName, {}};
    _player.Known.SetData("cosmetics", std::move(cosmetics));
    ShowProfile(!entry.PlayerId.empty() && (!leaderboard.IsLocal() || leaderboard.IsPlayer(entry)));  // generated entries have no profile
    ShowRewards(_rewardDisplay, rewards);
}

void LeaderboardParticipantView::ShowProfile(bool hasProfile) const {
    if (!_publicProfile) return;
    _publicProfile->GetObject().SetActive(hasProfile);
    if (hasProfile) _publicProfile->Show(_player.PlayerId, _player.PlayerName);
}

void LeaderboardParticipantView::OnClicked() {
    if (_publicProfileWindow && !_player.PlayerId.empty()) _publicProfileWindow->OpenWindow(_player);
}

void CosmeticView::Describe(Engine::TypeBuilder<CosmeticView>& type) {
    type.Field<&CosmeticView::_module>();
    type.Field("fallback", &CosmeticView::_fallbackCosmetic);
    type.Field<&CosmeticView::_display>();
}
void NumericMetadataView::Describe(Engine::TypeBuilder<NumericMetadataView>& type) {
    using Self = NumericMetadataView;
    type.Fields<&Self::_id, &Self::_text, &Self::_numberFormatter, &Self::_toggle, &Self::_fallbackText>();
}
void VipNameMetadataView::Describe(Engine::TypeBuilder<VipNameMetadataView>& type) { type.Field<&VipNameMetadataView::_style>(); }
// Registers the fields of the row. Where a string is given, it is the registered name instead of
// the member's, such as "nameText" for _participantNameText, so renaming the member doesn't change
// it.
void LeaderboardParticipantView::Describe(Engine::TypeBuilder<LeaderboardParticipantView>& type) {
    using Self = LeaderboardParticipantView;
    type.Fields<&Self::_positionText, &Self::_showDotBehindPosition>();
    type.Field("nameText", &Self::_participantNameText);
    type.Field("nameSuffixText", &Self::_participantNameSuffixText);
    type.Field<&Self::_scoreText>();
    type.Field("scoreFormatter", &Self::_scoreNumberFormatter);
    type.Field<&Self::_scoreVisual>();
    type.Field("rankState", &Self::_rankMultiState).Shows<RankState>();
    type.Field("isPlayerToggle", &Self::_isPlayer);
    type.Field("metadata", &Self::_metadataViews);
    type.Field<&Self::_rewardDisplay>();
    type.Field("button", &Self::_clickButton);
    type.Field("profileWindow", &Self::_publicProfileWindow);
    type.Field("profile", &Self::_publicProfile);
}

}  // namespace Entities::Leaderboards
