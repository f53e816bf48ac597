#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/Fwd.h"
#include "game/meta/profile/PublicProfileSections.h"

// Views for the public profiles of other players.
namespace Entities::PublicProfile {

// Shows one section of a profile. If the section is missing, shows empty values, so that those of the previous player don't stay visible.
class APublicProfileSectionView : public Engine::Component {
public:
    virtual void Display(const PublicProfileFetchResult& profile) = 0;
};

class CosmeticsSectionView : public APublicProfileSectionView {
public:
    struct CosmeticModuleDisplay {
        static void Describe(Engine::TypeBuilder<CosmeticModuleDisplay>& type);
        Engine::Ref<Profile::AProfileCosmeticModuleDefinition> Module;
        Engine::Ref<Profile::ProfileCosmeticDisplay> Display;
    };
    static void Describe(Engine::TypeBuilder<CosmeticsSectionView>& type);
    void Display(const PublicProfileFetchResult& profile) override;

private:
    std::vector<CosmeticModuleDisplay> _cosmeticDisplays;
};

class EquipmentSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSectionView>& type);
    void Display(const PublicProfileFetchResult& profile) override;

private:
    Orvo::View::TextRef _heroPowerText;
    std::vector<Engine::Ref<Equipment::EquipmentItemDisplay>> _equipmentDisplays;
};

class SkinsSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<SkinsSectionView>& type);
    void Display(const PublicProfileFetchResult& profile) override;

private:
    using Cards = Orvo::CustomUI::DynamicStageObjectList<Skins::SkinSelectorEntryView>;
    Engine::Ref<Skins::SkinDisplayController> _selectedHero, _selectedWall;
    Cards _heroes, _walls;
    std::vector<Engine::Ref<Skins::SkinSelectorEntryView>> _artifactSlots;
    Orvo::View::ToggleRef _hasAnyArtifactToggle;
};

class StageProgressSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<StageProgressSectionView>& type);
    void Display(const PublicProfileFetchResult& profile) override;

private:
    Engine::Ref<Profile::ProfileLevelView> _levelDisplay;
    Orvo::View::TextRef _stageNormalText, _stageHardText;
};

// Shows a player's name immediately, and the rest of the profile after it was fetched.
class PublicProfileDisplayController : public Engine::Component {
public:
    enum class LoadingState { Loading = 0, Loaded = 1, Error = 2 };
    static void Describe(Engine::TypeBuilder<PublicProfileDisplayController>& type);
    // Shows the data in known until the profile was fetched. If fetching fails, the data stay visible.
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
class PublicProfileWindowController : public Orvo::View::WindowController<PublicProfileWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<PublicProfileWindowController>& type);

protected:
    void PrepareToOpenWindow(const PublicProfileWindowContext& context) override;

private:
    Engine::Ref<PublicProfileDisplayController> _controller;
};

}  // namespace Entities::PublicProfile
