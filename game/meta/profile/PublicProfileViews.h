#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "game/meta/Fwd.h"
#include "game/meta/profile/APublicProfileDataProvider.h"

// Views for the public profiles of other players.
namespace Entities::PublicProfile {

// Shows one section of a profile. If the section is missing, shows empty values, so that those of the previous player don't stay visible.
class APublicProfileSectionView : public Engine::Component {
public:
    virtual void Display(const PublicProfileFetchResult& profile) = 0;
};

// Shows a player's name immediately, and the rest of the profile after it was fetched.
class PublicProfileDisplayController : public Engine::Component {
public:
    enum class LoadingState { Loading = 0, Loaded = 1, Error = 2 };
    static void Describe(Engine::TypeBuilder<PublicProfileDisplayController>& type);
    // Shows the cached data until the profile was fetched. If fetching fails, the data stay visible.
    void Show(const std::string& playerId, const std::string& playerName, PublicProfileFetchResult cached = {});

private:
    Engine::Task<> Load(std::string playerId, PublicProfileFetchResult cached);
    void Show(const PublicProfileFetchResult& profile) const;
    void Show(LoadingState state) const;

    Orvo::View::TextRef _playerNameText;
    Engine::Ref<Authentication::UserIdView> _userIdView;
    std::vector<Engine::Ref<APublicProfileSectionView>> _sectionViews;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _loadingMultiState;
    int _showCount = 0;
};

struct PublicProfileWindowContext {
    std::string PlayerId;
    std::string PlayerName;
    PublicProfileFetchResult Known;  // data that is already available, such as the avatar in a leaderboard
};

}  // namespace Entities::PublicProfile
