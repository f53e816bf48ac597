/*
 * Saves the player's highest active tier as public profile data and turns such data, once fetched,
 * into a look. The provider passes on each change that the manager signals, and the view reads the
 * data by the provider's key and leaves the choice of visuals to VipStyle. A profile without VIP
 * data is shown like that of a non-member.
 */
#include "liveops/vip/VipProfileSection.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::PublicProfile {

using Orvo::Core::AGame;
using Vip::VipManager;

VipProfileData VipProfileData::OfPlayer() {
    VipProfileData data;
    auto* vip = AGame::Service<VipManager>();
    if (!vip) return data;
    data.Type = vip->GetHighestActiveType();
    // The tier is checked first, because VipSO::Of returns the Basic membership for None. The flag
    // describes the saved tier alone, not a permanent membership of another tier.
    data.IsPermanent = data.Type != Vip::VipType::None && vip->IsPermanent(data.Type);
    return data;
}

void VipProfileProvider::Register() { _subscriptions.WhenService<VipManager>({this, &VipProfileProvider::ListenTo}); }
void VipProfileProvider::ListenTo(VipManager& vip) {
    _subscriptions.Listen(vip.VipChanged, {this, &VipProfileProvider::NotifyChanged});
    NotifyChanged();  // the membership may have ended while the game was closed
}

void VipSectionView::Display(const PublicProfileFetchResult& profile) {
    auto data = profile.TryGetData<VipProfileData>(VipProfileProvider::KEY);
    _style.Show(data ? *data : VipProfileData());
}

void VipStyle::Show(const VipProfileData& vip) const {
    using enum Vip::VipDurationMode;
    auto* manager = AGame::Service<VipManager>();
    // The look stays null without a manager, for non-members, and for tiers that define none. The
    // next line then uses the non-VIP visuals.
    const auto* look = manager && vip.Type != Vip::VipType::None ? manager->GetVisualBundle(vip.Type, vip.IsPermanent ? Permanent : Timed) : nullptr;
    _visuals.ApplyPresets(look ? look : &_nonVipVisuals);
}

void VipProfileData::Describe(Engine::TypeBuilder<VipProfileData>& type) {
    type.SaveName("VipProfileData");
    type.Saved<&VipProfileData::Type>();
    type.Saved("perm", &VipProfileData::IsPermanent);
}
void VipStyle::Describe(Engine::TypeBuilder<VipStyle>& type) {
    type.Field<&VipStyle::_visuals>();
    type.Field("none", &VipStyle::_nonVipVisuals);
}
void VipSectionView::Describe(Engine::TypeBuilder<VipSectionView>& type) { type.Field<&VipSectionView::_style>(); }
static const Engine::Described<VipProfileProvider> provider;

}  // namespace Entities::PublicProfile
