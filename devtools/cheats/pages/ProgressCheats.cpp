/*
 * Fills two categories, one for progress through the game, such as stages, features and tutorials,
 * and one for collected things, such as towers, skins and runes. The entries write straight into
 * managers, definitions or save data. For won stages and tower levels a second call follows the
 * write to bring the rest of the game up to date, so the order of those two calls matters.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/pages/Need.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/meta/bestiary/BestiaryManager.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/skins/SkinManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/notifications/NotificationGroups.h"
#include "services/news/NewsManager.h"
#include "services/rating/RateAppManager.h"

namespace Orvo::Debugging::Cheats {

using Entities::Features::FeatureDefinitionsProvider;
using Entities::Loadout::LoadoutManager;
using Entities::Profile::LocalProfileManager;
using Entities::Skins::SkinManager;
using Entities::WorldProgress::WorldManager;
using Tutorials::TutorialsManager;

static void ListFeatures(CheatList& list) {
    for (const auto& feature : FeatureDefinitionsProvider::Instance()->GetDefinitions()) {
        list.Bool(
            feature->UniqueID(), [feature] { return feature->IsUnlocked(); }, [feature](bool isUnlocked) { feature->SetIsUnlocked(isUnlocked); });
    }
}

static void ListLessons(CheatList& list) {
    list.Method("End the one that is on", [] { Need<TutorialsManager>().SkipAllTutorials(); });
    // This and the next entry make the same call with opposite values, for all flags at once; the
    // switches below change a single flag.
    list.Method("Know them all", [] { Need<TutorialsManager>().SetAllTutorialFlagsCompleted(true); });
    list.Method("Forget them all", [] { Need<TutorialsManager>().SetAllTutorialFlagsCompleted(false); });
    for (const auto& flag : Tutorials::TutorialFlagsTranslator::Instance()->GetDefinitions()) {
        list.Bool(flag->Identifier(), [flag] { return flag->IsCompleted(); }, [flag](bool isKnown) { flag->SetIsCompleted(isKnown); });
    }
}

static void ListProgress(CheatList& list) {
    // The manager keeps the index of the highest stage won, so 1 is added to get a number of
    // stages: index 4 is 5 stages. The setter subtracts it again, and 0 stages becomes index -1.
    auto wonStages = [] { return Need<WorldManager>().HighestStageIndexCompleted() + 1; };
    list.Number("Stages won", wonStages,
                [](double stages) {
                    Need<WorldManager>().SetHighestStageIndexCompleted(static_cast<int>(stages) - 1);
                    // Has to follow the change, so that the features are judged by the new number
                    // of stages.
                    FeatureDefinitionsProvider::ReevaluateAllFeatures();
                })
        .Between(0, 9999);
    auto level = [] { return Need<LocalProfileManager>().Level(); };
    list.Number("Level of renown", level, [](double newLevel) { Need<LocalProfileManager>().Data().SetProfileLevel(static_cast<int>(newLevel)); })
        .Between(1, 999);
    list.Page("Features", &ListFeatures);
    list.Page("Lessons", &ListLessons);
    list.Method("Forget that letters were read", [] { Need<News::NewsManager>().ClearHistory(); });
    list.Method("Forget the settings of reminders", [] { Need<Entities::Notifications::NotificationGroupsManager>().ResetData(); });
    list.Method("Forget the rating of the game", [] { Need<RateApp::RateAppManager>().ResetState(); });
}
static const CheatCategory progress("Progress", &ListProgress, "cn_renown");

static void ListTowers(CheatList& list) {
    list.Method("100 cards for each", [] {
        for (auto* tower : LoadoutManager::AllTowers()) Need<LoadoutManager>().AddMaterials(*tower, 100);
    });
    for (auto* tower : LoadoutManager::AllTowers()) {
        list.Number(
                tower->UniqueID(), [tower] { return tower->CurrentLoadoutLevel(); },
                [tower](double level) {
                    // Writes the level to the tower's save data without going through the manager,
                    // so the entry itself has to send the signal. It does so only after the level
                    // is set, or listeners would still find the old one.
                    tower->SaveData()->SetCurrentLoadoutLevel(static_cast<int>(level));
                    Need<LoadoutManager>().StateChangedSignal.Dispatch();
                })
            .Between(1, 100);
    }
}

static void ListSkins(CheatList& list) {
    for (const auto& module : Need<SkinManager>().SkinModules()) {
        list.Foldout(module->UniqueID()).Expanded = true;
        // Locked and unlocked skins both get a switch, so a skin can also be locked again.
        for (const auto& skin : module->AvailableSkins()) {
            list.Bool(skin->UniqueID(), [skin] { return skin->IsUnlocked(); }, [skin](bool isUnlocked) { skin->SetUnlocked(isUnlocked); });
        }
    }
}

static void ListCollection(CheatList& list) {
    using namespace Entities::Equipment;
    list.Method("A rune", [] {
        // The generator runs with its default settings and can return null. The check has to come
        // before AddGem, so that no empty gem is handed to the equipment.
        auto rune = GemGenerator().TryGenerate();
        if (!rune) throw std::runtime_error("There is no such rune");
        Need<SocketedEquipmentManager>().AddGem(rune);
    });
    list.Method("Equipment at level 1 without runes", [] { Need<SocketedEquipmentManager>().ResetInventory(); });
    list.Method("Forget kills and claimed rewards", [] { Need<Entities::Bestiary::BestiaryManager>().ClearKills(); });
    // Kills and seen enemies are cleared by separate calls, so this entry doesn't ask for the
    // kills to be cleared as well.
    list.Method("Forget seen enemies", [] { Need<Entities::Bestiary::BestiaryManager>().ClearSeenEnemies(); });
    list.Page("Towers", &ListTowers);
    list.Page("Skins", &ListSkins);
}
static const CheatCategory collection("Collection", &ListCollection, "cn_blueprint");

}  // namespace Orvo::Debugging::Cheats
#endif
