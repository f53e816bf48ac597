/*
 * Shows the public profile of a player in a window, first from data that is already known and then
 * from a fresh fetch. The window controller passes the player to PublicProfileDisplayController,
 * which hands one fetch result to its section views; these look up their own section by key and
 * fill their widgets. Because the sections are drawn twice and the same controller can be used for
 * one player after another, a view has to overwrite or hide what it showed before, even when data
 * is missing. _showCount connects a running fetch to the call that started it, so that a late
 * answer can't replace a newer profile.
 */
#include "game/meta/profile/PublicProfileViews.h"

#include "game/meta/profile/CosmeticModules.h"
#include <set>

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/common/UserIdView.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/equipment/Gems.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/profile/ProfileLevelViews.h"
#include "game/meta/profile/PublicProfileManager.h"
#include "game/meta/profile/PublicProfileSections.h"
#include "game/meta/skins/SkinViews.h"

namespace Entities::PublicProfile {

using Skins::SkinDisplayData;

// Returns a section of the profile, or an empty one if it is missing.
template <class T>
static T SectionOf(const PublicProfileFetchResult& profile, const char* key) {
    auto data = profile.TryGetData<T>(key);
    // Returns a copy, so callers can keep or change it without touching the profile. A missing
    // section gives default values, such as a hero power of 0 and empty lists.
    return data ? *data : T();
}

// Returns false for content that this version of the game doesn't know. Players with a newer version may have some.
template <class T>
static bool IsKnown(const Engine::Ref<T>& definition) {
    // The reference is tested first, because IsValid is called through it.
    return definition && definition->IsValid();
}

class CosmeticsSectionView : public APublicProfileSectionView {
public:
    struct CosmeticModuleDisplay {
        static void Describe(Engine::TypeBuilder<CosmeticModuleDisplay>& type) {
            type.Field<&CosmeticModuleDisplay::Module>().Needed();
            type.Field<&CosmeticModuleDisplay::Display>().Needed();
        }
        Engine::Ref<Profile::AProfileCosmeticModuleDefinition> Module;
        Engine::Ref<Profile::ProfileCosmeticDisplay> Display;
    };
    static void Describe(Engine::TypeBuilder<CosmeticsSectionView>& type) { type.Field("cosmetics", &CosmeticsSectionView::_cosmeticDisplays); }
    void Display(const PublicProfileFetchResult& profile) override {
        auto data = SectionOf<CosmeticsProfileData>(profile, "cosmetics");
        for (const auto& [module, display] : _cosmeticDisplays) {
            if (!module || !display) continue;
            // The displays decide what is looked up, so an entry whose module has no display here
            // is ignored. If a module appears twice in the data, the first entry counts.
            auto entry = std::ranges::find(data.EquippedCosmetics, module->SaveID(), &CosmeticEntryData::ModuleId);
            bool isKnown = entry != data.EquippedCosmetics.end() && IsKnown(entry->Cosmetic);
            // The default stands in for a missing entry, an empty reference and an unknown
            // cosmetic. Setting it in these cases also removes the cosmetic of the player shown
            // before.
            display->SetCosmetic(isKnown ? entry->Cosmetic.Get() : module->DefaultCosmetic());
        }
    }

private:
    std::vector<CosmeticModuleDisplay> _cosmeticDisplays;
};

class EquipmentSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSectionView>& type) {
        type.Field<&EquipmentSectionView::_heroPowerText>();
        type.Field("items", &EquipmentSectionView::_equipmentDisplays);
    }
    void Display(const PublicProfileFetchResult& profile) override {
        auto data = SectionOf<EquipmentProfileData>(profile, "equipment");
        Orvo::View::SetNumber(_heroPowerText, data.HeroPower);
        for (std::size_t i = 0; i < _equipmentDisplays.size(); ++i) {
            const auto& display = _equipmentDisplays[i];
            // Items belong to displays by position. With six displays and four items, displays 4
            // and 5 get no item and are hidden below; items beyond the last display aren't shown.
            // The index has to be tested before the item is read.
            const EquipmentItemProfileData* item = i < data.Items.size() && IsKnown(data.Items[i].Type) ? &data.Items[i] : nullptr;
            if (!display) continue;
            display->GetObject().SetActive(item);
            if (!item) continue;
            std::vector<std::shared_ptr<Equipment::GemInstance>> gems;
            for (const GemProfileData& gem : item->Gems) {
                // Leaves out just this gem and keeps the rest of the item. Both references are
                // dereferenced in the next step, so neither may be unknown.
                if (!IsKnown(gem.BonusDefinition) || !IsKnown(gem.Rarity)) continue;
                gems.push_back(std::make_shared<Equipment::GemInstance>(*gem.BonusDefinition, *item->Type, *gem.Rarity));
                // These instances are created for the display and don't come from the local
                // player's gems, so they shouldn't appear as newly found.
                gems.back()->SetNew(false);
            }
            display->ShowUnchanging(*item->Type, item->Level, std::move(gems));
        }
    }

private:
    Orvo::View::TextRef _heroPowerText;
    std::vector<Engine::Ref<Equipment::EquipmentItemDisplay>> _equipmentDisplays;
};

// Converts an entry to the data of a skin display. Apart from the skin and its stars, only the
// equipped flag differs between callers.
static SkinDisplayData Card(const GachaSkinEntryData& entry, bool isEquipped) {
    return {entry.Definition, entry.StarLevel, isEquipped, true, false, false};
}

static void ShowSelected(const Engine::Ref<Skins::SkinDisplayController>& display, const Engine::Ref<Skins::ABaseSkinDefinition>& skin,
                         const std::vector<GachaSkinEntryData>& owned) {
    if (!display) return;
    display->GetObject().SetActive(IsKnown(skin));
    // The profile stores the equipped skin without its stars, so they are taken from the list of
    // unlocked skins. If that list has the skin with 3 stars, the card shows 3; if the skin isn't
    // in the list, it shows 0.
    auto entry = std::ranges::find(owned, skin, &GachaSkinEntryData::Definition);
    if (IsKnown(skin)) display->DisplayData(Card({skin, entry == owned.end() ? 0 : entry->StarLevel}, true));
}

// Shows each skin once, even if the profile contains duplicates.
static void ShowCards(auto& cards, std::vector<GachaSkinEntryData> owned) {
    if (!cards.Template()) return;
    std::set<const Skins::ABaseSkinDefinition*> definitions;
    // The insertion fails for a definition that is already in the set, which removes the later
    // entry: A with 3 stars, B, A with 1 star becomes A with 3 stars, B. The set is captured by
    // reference, so it is shared even if the algorithm copies the predicate. The list is the
    // function's own copy, and the section data stays as it was.
    std::erase_if(owned,
                  [&](const GachaSkinEntryData& entry) { return !IsKnown(entry.Definition) || !definitions.insert(entry.Definition.Get()).second; });
    cards.UpdateActiveStates(static_cast<int>(owned.size()));
    // The cards are never marked as equipped, not even the one of the equipped skin, because
    // ShowSelected shows that skin separately.
    for (int i = 0; i < std::ssize(owned); ++i) cards[i].DisplayData(Card(owned[i], false));
}

class SkinsSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<SkinsSectionView>& type) {
        using Self = SkinsSectionView;
        type.Fields<&Self::_selectedHero, &Self::_selectedWall, &Self::_heroes, &Self::_walls, &Self::_artifactSlots, &Self::_hasAnyArtifactToggle>();
    }
    void Display(const PublicProfileFetchResult& profile) override {
        auto data = SectionOf<GachaSkinsProfileData>(profile, "gachaSkins");
        ShowSelected(_selectedHero, data.EquippedHero, data.Heroes);
        ShowSelected(_selectedWall, data.EquippedWall, data.Walls);
        ShowCards(_heroes, data.Heroes);
        ShowCards(_walls, data.Walls);
        // Unknown artifacts don't count, so the toggle stays off if the profile contains nothing
        // but those.
        Orvo::View::SetToggle(_hasAnyArtifactToggle,
                              std::ranges::any_of(data.Artifacts, IsKnown<Skins::ABaseSkinDefinition>, &GachaSkinEntryData::Definition));
        for (int slot = 0; slot < std::ssize(_artifactSlots); ++slot) {
            auto artifact = std::ranges::find(data.Artifacts, slot, &GachaSkinEntryData::Slot);
            bool isFilled = artifact != data.Artifacts.end() && IsKnown(artifact->Definition);
            // A slot without a known artifact gets empty data instead of being skipped, which
            // clears the artifact of an earlier profile. With entries for slots 0 and 2, slot 1 is
            // cleared.
            if (_artifactSlots[slot]) _artifactSlots[slot]->DisplayData(isFilled ? Card(*artifact, true) : SkinDisplayData());
        }
    }

private:
    using Cards = Orvo::CustomUI::DynamicStageObjectList<Skins::SkinSelectorEntryView>;
    Engine::Ref<Skins::SkinDisplayController> _selectedHero, _selectedWall;
    Cards _heroes, _walls;
    std::vector<Engine::Ref<Skins::SkinSelectorEntryView>> _artifactSlots;
    Orvo::View::ToggleRef _hasAnyArtifactToggle;
};

class StageProgressSectionView : public APublicProfileSectionView {
public:
    static void Describe(Engine::TypeBuilder<StageProgressSectionView>& type) {
        type.Fields<&StageProgressSectionView::_levelDisplay, &StageProgressSectionView::_stageNormalText,
                    &StageProgressSectionView::_stageHardText>();
    }
    void Display(const PublicProfileFetchResult& profile) override {
        // SectionOf isn't used here, because its defaults would be wrong for a missing section:
        // the level would be 0 instead of 1, and the stage index 0 would be shown as stage 1
        // instead of 0.
        auto data = profile.TryGetData<StageProgressProfileData>("stageProgress");
        if (_levelDisplay)
            _levelDisplay->SetData(data ? data->PlayerLevel : 1, data ? data->CurrentExperience : 0, data ? data->NextLevelExperience : 0);
        // The index starts at 0, so index 11 is shown as 12, and -1, for no completed stage, as 0.
        Orvo::View::SetNumber(_stageNormalText, data ? data->HighestStageNormal + 1 : 0);
        Orvo::View::SetNumber(_stageHardText, data ? data->HighestStageHard + 1 : 0);
    }

private:
    Engine::Ref<Profile::ProfileLevelView> _levelDisplay;
    Orvo::View::TextRef _stageNormalText, _stageHardText;
};

void PublicProfileDisplayController::Show(const std::string& playerId, const std::string& playerName, PublicProfileFetchResult cached) {
    // Must happen before Load, which remembers the new number. A load that is still running for an
    // earlier call then sees that its number is out of date.
    ++_showCount;
    if (_playerNameText) _playerNameText->SetRichText(false);  // a player's name could contain markup
    Orvo::View::SetText(_playerNameText, playerName);
    if (_userIdView) _userIdView->SetId(playerId);
    Show(cached);  // replaces the data of the previous player
    // The profile is moved only now, after the call above has read it. Load takes its parameters
    // by value, because it can continue after this method has returned and its references would no
    // longer be valid.
    Load(playerId, std::move(cached));
}

void PublicProfileDisplayController::Show(LoadingState state) const {
    if (_loadingMultiState) _loadingMultiState->ApplyState(state);
}

void PublicProfileDisplayController::Show(const PublicProfileFetchResult& profile) const {
    for (const auto& section : _sectionViews) {
        // Each section has its own guarded call instead of one around the whole loop, so the
        // sections are handled independently.
        if (section) Engine::Guarded("A section of a public profile", [&] { section->Display(profile); });
    }
}

Engine::Task<> PublicProfileDisplayController::Load(std::string playerId, PublicProfileFetchResult cached) {
    // Read before the first co_await, while it still belongs to this call. If player A is shown
    // with number 1 and then player B with number 2, A's load continues with 1, finds 2 and stops
    // without changing the display.
    int showNumber = _showCount;
    Show(LoadingState::Loading);
    // Stays empty if there is no manager, if the cloud doesn't answer or if the fetch throws. All
    // three cases end in the same error state below.
    std::optional<PublicProfileFetchResult> profile;
    try {
        auto* manager = Orvo::Core::AGame::Service<Profile::PublicProfileManager>();
        if (manager) profile = co_await manager->FetchPlayerProfile(std::move(playerId));
    } catch (const std::exception& error) {
        Debug::LogException(error, this);
    }
    if (showNumber != _showCount) co_return;  // another profile is shown by now
    // An empty profile counts as a failure too. The known data is then drawn again and stays
    // visible together with the error state.
    bool hasProfile = profile && !profile->IsEmpty();
    Show(hasProfile ? *profile : cached);
    Show(hasProfile ? LoadingState::Loaded : LoadingState::Error);
}

class PublicProfileWindowController : public Orvo::View::WindowController<PublicProfileWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<PublicProfileWindowController>& type) {
        type.Base<BaseWindowController>().Field("controller", &PublicProfileWindowController::_controller).Needed();
    }

protected:
    void PrepareToOpenWindow(const PublicProfileWindowContext& context) override {
        // The controller is used without a null test because Describe declares it as needed. The
        // context is const, so its known profile is copied, and the display can keep the copy
        // while it loads.
        _controller->Show(context.PlayerId, context.PlayerName, context.Known);
    }

private:
    Engine::Ref<PublicProfileDisplayController> _controller;
};

void PublicProfileDisplayController::Describe(Engine::TypeBuilder<PublicProfileDisplayController>& type) {
    // None of the fields here is declared as needed. That is why the methods above test the id
    // view, the loading state and each section before they use them.
    type.Fields<&PublicProfileDisplayController::_playerNameText, &PublicProfileDisplayController::_userIdView>();
    type.Field("sections", &PublicProfileDisplayController::_sectionViews);
    type.Field("loadingState", &PublicProfileDisplayController::_loadingMultiState).Shows<LoadingState>();
}

}  // namespace Entities::PublicProfile
