/*
 * Runs the cheats of the panel in a loaded game and checks their effect through the services and
 * the current night. Entries are found by their path and used through Do() and Set(), while Read()
 * walks through whole pages to show that their values can be read. A test adds the messages that
 * it provokes to expected. All of this is only compiled where CHEATS_ENABLED is defined.
 */
#include "app/tests/GameTest.h"
#include "devtools/cheats/EngineCheats.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "liveops/shop/StageOffers.h"

#ifdef CHEATS_ENABLED
namespace {

using namespace Orvo::Debugging::Cheats;
using Entities::Level::CurrentLevel;
using Orvo::Core::AGame;

// Tests the cheats of the panel in the running game.
class Cheating : public App::GameTest {
protected:
    Cheating() : GameTest("cheated-game") {
        Load();
        Play(3);
    }
    // Reads all values of a page and of the pages below it, as the panel does.
    void Read(const std::string& page, int depth = 0) {
        for (const CheatEntry& entry : CheatList::At(page).Entries()) {
            SCOPED_TRACE(entry.Path);
            std::visit(
                [](const auto& what) {
                    // The kinds of entries are told apart by their members: a value is read only
                    // to see that this works, while a text must not be empty.
                    if constexpr (requires { what.Get(); }) what.Get();
                    if constexpr (requires { what.Write(); }) EXPECT_NE(what.Write(), "");
                },
                entry.Content);
            ++count;
            // Stops below depth 3, so a call from the top reads at most four levels of pages.
            if (std::holds_alternative<CheatPage>(entry.Content) && depth < 3) Read(entry.Path, depth + 1);
        }
    }
    // std::get throws if the entry is of another kind, so a path to a number or a page fails the
    // test here.
    static void Do(std::string_view path) { std::get<CheatMethod>(CheatList::Find(path)->Content).Run(); }
    static void Set(std::string_view path, double value) { std::get<CheatNumber>(CheatList::Find(path)->Content).SetLimited(value); }
    int count = 0;
};

TEST_F(Cheating, CanReadAllEntriesOfThePanel) {
    for (const char* unset : {" missing!", "Missing tutorial flag!"}) expected.emplace_back(unset);  // messages of conditions whose fields aren't set
    Read("");
    EXPECT_GT(count, 150);
    Set("Money/gems", 777);
    EXPECT_EQ(std::get<CheatNumber>(CheatList::Find("Money/gems")->Content).Get(), 777);
    Do("Time/A week later");
    Set("Progress/Stages won", 12);
    Play(1);
    Read("Seasons");
    Read("Quests");
}

TEST_F(Cheating, CanSellPacksAndChainsAgain) {
    auto* packs = AGame::Service<Entities::Shop::StageOffersManager>();
    packs->SetOfferPurchased(4, true);
    Do("Store/Forget the packs for stages");
    EXPECT_FALSE(packs->IsOfferPurchased(4));
    int chains = 0;
    for (const CheatEntry& season : CheatList::At("Seasons").Entries()) {
        const std::string chain = season.Path + "/Bought offers of its chain";
        if (!CheatList::Find(chain)) continue;
        ++chains;
        // Goes up and back to 0, so the cheat must also be able to take purchases back.
        for (int count : {3, 0}) {
            Set(chain, count);
            EXPECT_EQ(std::get<CheatNumber>(CheatList::Find(chain)->Content).Get(), count);
        }
    }
    // Seasons without a chain are passed over, so this makes sure that at least one was tested.
    EXPECT_GT(chains, 0);
}

TEST_F(Cheating, CanStartANightAtAnyWave) {
    Set("Night/Stage", 3);
    Set("Night/From wave", 4);
    Do("Night/Begin");
    Play(4);
    auto* run = CurrentLevel::Run();
    ASSERT_NE(run, nullptr);
    EXPECT_EQ(run->LevelContext().StageNumber(), 3);
    // The panel counts waves from 1, the run from 0: wave 4 has the index 3.
    EXPECT_EQ(run->WaveIndex(), 3);
    Read("Night");
    expected.push_back("was not preloaded");  // this enemy only appears in other nights, so it isn't preloaded
    Do("Night/Send an enemy/bossOgre");
    Play(0.1);
    EXPECT_EQ(run->Enemies().Count(), 1);
    Do("Night/Take a skill/A new cannon");
    Play(1);
    EXPECT_EQ(run->CurrentSkills().size(), 1u);
    Set("Night/Stage", 1);
    // More waves than the night has, which must lead to its last one.
    Set("Night/From wave", 9999);
    Do("Night/Begin");  // replaces the current night
    Play(6);
    // Has to be fetched again, because the earlier pointer belongs to the replaced night.
    run = CurrentLevel::Run();
    ASSERT_NE(run, nullptr);
    EXPECT_EQ(run->LevelContext().StageNumber(), 1);
    EXPECT_TRUE(run->IsInLastWave());
}

TEST_F(Cheating, CanJumpToAnotherWaveOfTheRunningNight) {
    auto jump = [](double wave) { Set("Night/Jump to wave", wave); };
    Set("Night/Stage", 3);
    Do("Night/Begin");
    Play(4);
    EXPECT_ANY_THROW(jump(5)) << "The battle hasn't begun";
    CurrentLevel::States()->SetState(Entities::Level::LevelStateType::Battle, true);
    Play(2);
    Do("Night/Take a skill/A new cannon");
    auto* run = CurrentLevel::Run();
    std::size_t towers = run->GridTowers().size();
    // Jumps ahead, back and to the end, since each jump must replace the enemies still due.
    for (int wave : {5, 2, run->WaveCount()}) {
        jump(wave);
        Play(0.2);
        EXPECT_EQ(run->WaveIndex(), wave - 1);
        auto restOfWave = CurrentLevel::Get<Entities::Level::EnemySpawnerController>()->RestOfWave(*run);
        for (const auto& group : restOfWave->Groups) EXPECT_EQ(group.Wave, wave - 1) << "Enemies of the previous wave still come";
    }
    EXPECT_ANY_THROW(jump(run->WaveCount() + 1));
    // The jumps must keep the towers and the skill that the player already has.
    EXPECT_EQ(run->GridTowers().size(), towers);
    EXPECT_EQ(run->CurrentSkills().size(), 1u);
}

}  // namespace
#endif
