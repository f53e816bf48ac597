#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/meta/profile/PublicProfileViews.h"
#include "liveops/vip/VipManager.h"

namespace Entities::PublicProfile {

// The VIP status of a player in the public profile.
class VipProfileData : public IPublicProfileProviderData {
public:
    static void Describe(Engine::TypeBuilder<VipProfileData>& type);
    static VipProfileData OfPlayer();
    Vip::VipType Type = Vip::VipType::None;
    bool IsPermanent = false;
};

class VipProfileProvider : public APublicProfileDataProviderOf<VipProfileData> {
public:
    static constexpr const char* KEY = "vip";
    std::string Key() const override { return KEY; }
    Section BuildData() const override { return std::make_shared<VipProfileData>(VipProfileData::OfPlayer()); }
    void Register() override;
    void Unregister() override { _subscriptions.End(); }

private:
    void ListenTo(Vip::VipManager& vip);

    Orvo::Core::Subscriptions _subscriptions;
};

// Shows a player's VIP status, for example in the colour of the name. Members have the look of their tier.
class VipStyle {
public:
    static void Describe(Engine::TypeBuilder<VipStyle>& type);
    void Show(const VipProfileData& vip) const;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visuals;
    Orvo::VisualPresets::VisualPresetBundle _nonVipVisuals;
};

class VipSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<VipSectionView>& type);
    void Display(const PublicProfileFetchResult& profile) override;

private:
    VipStyle _style;
};

}  // namespace Entities::PublicProfile
