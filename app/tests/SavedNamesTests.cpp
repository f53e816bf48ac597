/*
 * Guards the ability to read older saves. The first two tests work on lists of saved names: one
 * compares the running game with the checked-in list in both directions, the other feeds in small
 * made-up lists and checks the advice given for each lost entry. The fixture then goes through a
 * real load: it copies a stored save, points the game at the copy, sets the clock, loads, plays on
 * and condenses the state into a few numbers to compare.
 */
#include "workshop/SavedNames.h"

#include <fmt/ranges.h>

#include "app/tests/GameTest.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/SaveSerializer.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/world/WorldManager.h"

namespace App {
namespace {

using namespace Engine;
using namespace std::chrono;
using Entities::Buildings::BuildingTranslator;
using Entities::Buildings::UpgradingModule;
using Entities::Equipment::SocketedEquipmentManager;
using Entities::Loadout::LoadoutManager;
using Entities::Profile::LocalProfileManager;
using Entities::WorldProgress::WorldManager;
using Orvo::Core::AGame;
using Orvo::Currencies::ABaseCurrencyDefinition;
using Orvo::Currencies::ICurrencyManager;

// Players lose what they saved under a name that the code doesn't know any more. Nothing else notices that, because the game then begins with the
// defaults.
TEST(SavedNames, AreKnownForever) {
    SavedNames game = SavedNames::InGame(), file = SavedNames::InFile();
    // The direction matters: FindLost yields entries of the file that the game lacks, FindNew
    // entries of the game that the file lacks. A plain rename shows up in both.
    std::vector<std::string> lost = file.FindLost(), added = game.FindNew(file);
    EXPECT_TRUE(lost.empty()) << fmt::format("{}\nIf you removed something on purpose, delete its line in {}.", fmt::join(lost, "\n"),
                                             SavedNames::File);
    EXPECT_TRUE(added.empty()) << fmt::format("{} lacks new names. Run ./play --saved-names, and commit the file with your change.\n{}",
                                              SavedNames::File, fmt::join(added, "\n"));
}

TEST(SavedNames, AreReportedWithTheRemedy) {
    struct Case {
        const char* file;
        const char* remedy;
    };
    for (auto [file, remedy] : {
             // An unindented line names a type, an enum or a path, and the indented lines below it
             // are its entries. The remedy depends on the entry: "Constructed: 2" must lead to
             // advice about a former number, "Blessed: 3" to adding that name with its 3.
             Case{"Entities.Profile.LocalProfileSO\n  hat: text\n", ".FormerName(\"hat\")"},
             Case{"Entities.Profile.LocalProfileSO\n  profileLevel: text\n", "type.Read"},
             Case{"Entities.Profile.Hat\n", "type.FormerName(\"Entities.Profile.Hat\")"},
             Case{"enum Entities::Buildings::ConstructionState\n  Constructed: 2\n", "former number"},
             Case{"enum Entities::Buildings::ConstructionState\n  Blessed: 3\n", "EnumNames::Add(\"Blessed\", 3)"},
             Case{"content/data\n  renown: saveID\n", "restore it"},
         }) {
        std::vector<std::string> lost = SavedNames::Parse(file).FindLost();
        // Must be an ASSERT, since front() on an empty vector is undefined.
        ASSERT_EQ(lost.size(), 1u) << file;
        EXPECT_NE(lost.front().find(remedy), std::string::npos) << lost.front();
    }
}

// Opens a save of each released version. docs/building.md explains how to add one.
class ReleasedSaves : public GameTest {
protected:
    // Filled by position, and all fields are int, so a swapped order in Open or in an expected
    // value still compiles.
    struct Progress {
        int night, profile, towers, buildings, gear, coins;
        bool operator==(const Progress&) const = default;
    };
    friend std::ostream& operator<<(std::ostream& out, const Progress& progress) {
        auto [night, profile, towers, buildings, gear, coins] = progress;
        return out << fmt::format("{{{}, {}, {}, {}, {}, {}}}", night, profile, towers, buildings, gear, coins);
    }

    ReleasedSaves() : GameTest("released-saves") {}

    // Works on a copy, so that playing can't change the stored save. The source path is relative,
    // so the test depends on the working directory.
    Progress Open(const std::string& version, Time::WallTime date) {
        std::filesystem::create_directories(device);
        std::filesystem::copy("app/tests/saves/" + version, device / version, std::filesystem::copy_options::recursive);
        Paths::SetPersistentData(device / version);
        // The clock starts from the given date and runs on with the game: at an UnscaledNow of 90,
        // 21:00:00 has become 21:01:30.
        Time::SetWallClock([date] { return date + duration_cast<Time::WallTime::duration>(duration<double>(Time::UnscaledNow())); });
        Load();
        Play(frame);
        Orvo::Saving::SaveSerializer::WarnAboutMissingMember = true;  // because a warning fails the test
        Play(3);
        // Towers at levels 1 and 4 add 0 + 3, whereas buildings count their full level.
        int towers = 0, buildings = 0, gear = 0;
        // The first levels of towers and items don't count, because those that an update adds have them, too.
        for (auto* tower : AGame::Service<LoadoutManager>()->AllUnlockedTowers()) towers += tower->CurrentLoadoutLevel() - 1;
        for (const auto& building : BuildingTranslator::Instance()->GetDefinitions()) {
            if (auto* module = building->TryGetBuildingModule<UpgradingModule>()) buildings += module->CurrentLevel();
        }
        auto* coins = Assets::Load<ABaseCurrencyDefinition>("data/currencies/coins");
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        for (auto* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) gear += equipment->GetEquipmentByType(*item).Level() - 1;
        return {AGame::Service<WorldManager>()->HighestStageIndexCompleted(),
                AGame::Service<LocalProfileManager>()->Data().ProfileLevel(),
                towers,
                buildings,
                gear,
                static_cast<int>(AGame::Service<ICurrencyManager>()->GetCurrencyPocket(coins)->Value())};
    }
};

// The parentheses around Progress keep the macro from splitting its argument at the commas.
TEST_F(ReleasedSaves, AreReadCompletely) { EXPECT_EQ(Open("0.3", sys_days(2027y / 1 / 15) + 21h), (Progress{110, 10, 172, 53, 110, 215})); }

}  // namespace
}  // namespace App
