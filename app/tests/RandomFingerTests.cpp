/*
 * Plays the game with random steps and collects what goes wrong in trouble. The test draws up to
 * 60 steps from a seeded generator, stops at the first trouble, then looks for changes that nobody
 * saves and for a way back to the home screen. Time exists only as the variable now, which Wait
 * moves along with the frames and LetTimePass moves by hours. Reopen compares the player's
 * possessions before and after a new start. When the fixture is destroyed, the seed and the last
 * steps are added to trouble, so that a run can be repeated.
 */
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <unistd.h>

#include <deque>
#include <random>
#include <set>

#include "app/tests/GameTest.h"
#include "engine/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/ADataStorage.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/units/PlayerController.h"
#include "services/deeplinks/BaseDeepLinkManager.h"
#include "workshop/Touchables.h"

namespace {

using namespace Engine;
using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
namespace fs = std::filesystem;

// Touches random elements, while days pass and the game is suspended, killed and restarted. The sequence is always the same; for another one, run
// this test with --gtest_random_seed=N.
class RandomFinger : public App::GameTest {
protected:
    // The process ID in the name keeps runs apart that take place at the same time. The clock is
    // set before Start, because the game may ask for the time while it loads.
    RandomFinger() : GameTest(fmt::format("random-finger-{}", getpid())), seed(GTEST_FLAG_GET(random_seed)), dice(seed) {
        accepted = LogLevel::Warning;
        expected.insert(expected.end(), {"Player Auth Failed", "Couldn't load old data"});  // logged if the window for signing in is closed
        Time::SetWallClock([this] { return now; });
        HasViewers = true;
        Start();
        Wait(2);  // waits for the gift for new players
    }
    ~RandomFinger() override {
        // The game must end first: its clock reads now, a member of this class that is destroyed
        // before the base class. Trouble that arises while the game ends also gets its list of
        // steps this way.
        application.reset();
        if (!trouble.empty()) trouble += fmt::format("with seed {} after\n  {}", seed, fmt::join(lastSteps, "\n  "));
    }

    // Both limits are included, so indexes need size - 1, and Draw(0, 3) is true in three of four
    // cases. An added or removed call shifts the numbers after it and thus changes the whole run
    // for a seed. Standard libraries may also turn the same seed into different numbers.
    int Draw(int from, int to) { return std::uniform_int_distribution(from, to)(dice); }
    void Note(std::string what) {
        lastSteps.push_back(std::move(what));
        if (lastSteps.size() > 25) lastSteps.pop_front();
    }

    void Start() {
        Orvo::Saving::AJsonDocDataStorage::WritesNothing = false;  // resets this static value, because a real restart begins a new process
        Load();
        // Gives the game at most 600 frames, which is 10 seconds, to load. The clock now stands
        // still meanwhile.
        for (int i = 0; i < 600 && !AGame::IsLoaded(); ++i) application->Frame(1.0 / 60);
        if (!AGame::IsLoaded()) trouble += "The game doesn't start\n";
    }
    void Wait(double seconds) {
        // Two of three waits use long frames of 0.1 seconds, as on a slow device. With short
        // frames the clock gains 16 ms each, slightly less than the time played, because the
        // fraction is cut off. Wait(0) plays no frame at all. If the game quits, it is started
        // again and the rest of the wait is dropped.
        double frame = Draw(0, 2) ? 0.1 : 1.0 / 60;
        for (double played = 0; played < seconds; played += frame) {
            now += std::chrono::milliseconds(static_cast<int>(frame * 1000));
            application->Frame(frame);
            if (application->HasQuit()) return Start();
        }
    }

    static std::string PathOf(const StageObject& object) { return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name(); }

    // The label is included, because a button with another label has another function.
    static std::string PathAndLabel(StageObject& object) {
        auto* label = object.GetComponentInChildren<Text>();
        return PathOf(object) + (label ? ": " + label->GetText() : "");
    }
    // Touches any element or, if counts is given, the least touched element in the top window.
    void TapSomething(std::map<std::string, int>* counts = nullptr) {
        App::Touchables found = App::FindTouchables();
        if (found.empty()) return;
        if (counts) {
            auto* windows = AGame::Service<Orvo::View::WindowManager>();
            auto* window = windows ? windows->GetTopWindow() : nullptr;
            // The slash at the end keeps a window called Shop from matching an object called
            // Shop2. Without a window the prefix is empty and matches everything, so nothing is
            // removed. If the window has nothing to touch, the other elements stay as well.
            std::string inWindow = window && window->GetWindowController() ? PathOf(window->GetWindowController()->GetObject()) + "/" : "";
            auto isInWindow = [&](const auto& touchable) { return PathOf(*touchable.first).starts_with(inWindow); };
            if (std::ranges::any_of(found, isInWindow)) std::erase_if(found, [&](const auto& touchable) { return !isInWindow(touchable); });
            auto count = [&](const auto& touchable) { return (*counts)[PathAndLabel(*touchable.first)]; };
            // Elements that are new to the map count as 0. With counts of 0, 0 and 2, the first
            // two remain and one of them is drawn. At least one element always remains, which the
            // draw below needs.
            int least = count(*std::ranges::min_element(found, {}, count));
            std::erase_if(found, [&](const auto& touchable) { return count(touchable) > least; });
        }
        auto [object, place] = found[Draw(0, static_cast<int>(found.size()) - 1)];
        // The path is taken and noted before the tap, because the tap can destroy the object or
        // cause the error that the list of steps has to explain.
        std::string path = PathOf(*object);
        if (counts) ++(*counts)[PathAndLabel(*object)];
        bool isTwice = Draw(0, 5) == 0;
        Note(path + (isTwice ? " twice" : ""));
        Input::Tap(place);
        if (isTwice) Input::Tap(place);
    }

    void Step() {
        // The limits add up, so the share of a step is the distance to the limit before it: 75 of
        // 100 steps are taps, 3 follow a link and 6 drag. A draw of 80, for example, drags. To
        // make a step more frequent, the limits after it must move too.
        int chance = Draw(0, 99);
        if (chance < 75) TapSomething();
        else if (chance < 78) FollowLink();
        else if (chance < 84) Drag();
        else if (chance < 88) GoBack();
        else if (chance < 91) Leave();
        else if (chance < 93) Draw(0, 3) ? LetTimePass() : Fly();
        else if (chance < 95) Advance();
        else if (chance < 97) EndTheNight();
        else if (chance < 98) Reboot();
        else Reopen();
        Wait(Draw(0, 3) ? Draw(0, 60) / 60.0 : Draw(0, 5));
    }
    void FollowLink() {
        static constexpr const char* links[] = {
            "act=shop",           "act=shopScreen", "act=pass",    "act=season&module=luckyDraw", "act=offer&offer=specials_coins", "act=code",
            "act=mode&mode=hard", "act=base",       "act=letters", "act=window&id=settings",      "act=season&module=none"};
        const char* link = links[Draw(0, std::size(links) - 1)];
        auto* manager = AGame::Service<Orvo::DeepLinking::BaseDeepLinkManager>();
        if (!manager) return;
        Note(std::string("follows the link ") + link);
        manager->OnDeepLinkReceived(Orvo::Core::UriUtils::DecodeParameters(link));
    }
    void Drag() {
        Note("drags");
        Vector2 size = Screen::Size(), place = size * Vector2(Draw(0, 100) / 100.f, Draw(0, 100) / 100.f);
        Input::TouchDown(1, place);
        // Moves up to 20 times by at most 5% of the screen in each direction, so the finger can
        // also leave the screen. With 0 moves it is lifted where it came down, without a frame in
        // between. One of six touches is cancelled instead of lifted.
        for (int i = Draw(0, 20); i > 0; --i) {
            Input::TouchMove(1, place += size * Vector2(Draw(-5, 5) / 100.f, Draw(-5, 5) / 100.f));
            application->Frame(1.0 / 60);
        }
        if (Draw(0, 5)) Input::TouchUp(1);
        else Input::TouchCancel(1);
    }
    void GoBack() {
        Note("goes back");
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
    }
    void Leave() {
        Note("leaves the game for a while");
        Application::Pause(true);
        // The two draws are independent, so the game may get frames, a changed clock, both or
        // nothing before it continues.
        if (Draw(0, 1)) Wait(0.2);
        if (Draw(0, 1)) LetTimePass();
        Application::Pause(false);
        Wait(0.5);  // waits for windows about the end of a season
    }
    void LetTimePass() {
        // The negative values set the clock back, as players can do on their devices.
        static constexpr int choice[] = {1, 5, 24, 24 * 3, 24 * 7, 24 * 28, -1, -24 * 2};
        int hours = choice[Draw(0, std::size(choice) - 1)];
        Note(fmt::format("sets the clock by {} hours", hours));
        now += std::chrono::hours(hours);
        Wait(0.5);
    }
    void Fly() {
        // In this notation the sign is reversed: JST-9 is 9 hours ahead of UTC and SST11 is 11
        // hours behind. From LINT-14 to SST11 the local time moves by 25 hours, so the date
        // changes while now stays the same.
        static constexpr const char* zones[] = {"UTC", "JST-9", "EST5EDT", "LINT-14", "SST11"};
        const char* zone = zones[Draw(0, std::size(zones) - 1)];
        Note(fmt::format("flies to {}", zone));
        setenv("TZ", zone, true);
        Wait(0.5);
    }
    void Advance() {
        auto* money = AGame::Service<ICurrencyManager>();
        auto* world = AGame::Service<Entities::Level::IWorldProgress>();
        if (!money || !world || !AGame::IsLoaded()) return;
        Note("gets on");
        for (const auto& currency : Orvo::Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions())
            money->AddCurrency({currency.Get(), 1.0 * Draw(0, 200)});
        // Wins the drawn stage and those before it: a 2 records the stages 2, 1 and 0. Stage 0 is
        // thus won in any case.
        for (int stage = Draw(0, 9); stage >= 0; --stage)
            world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 0.8f, .ElapsedTime = 100});
    }
    void EndTheNight() {
        auto* run = Entities::Level::CurrentLevel::Run();
        if (!run || !run->Player()) return;
        bool isWon = Draw(0, 1);
        Note(isWon ? "wins the night" : "falls");
        if (isWon) run->ForceWin();
        else run->Player()->TakeDamage(1e6f);
    }
    void Reboot() {
        Note("changes what needs a new start");
        Orvo::Core::GameRebootUtility::Reboot();
    }

    // Returns everything that the player owns, except what may change by chance or time when the game starts.
    static std::string Possessions() {
        auto* money = AGame::Service<ICurrencyManager>();
        if (!money || !AGame::IsLoaded()) return "";
        std::string all;
        for (const auto& currency : Orvo::Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
            // These currencies can change when the game starts. Energy, for example, is returned if a night hasn't begun.
            static const std::set<std::string> changing{"fireflies", "profileXP", "energy"};
            bool mayChange = !currency->IsSaved() || changing.contains(currency->UniqueID());
            if (!mayChange) all += fmt::format("{} {}\n", currency->UniqueID(), money->GetCurrencyPocket(currency.Get())->Value());
        }
        for (const char* save : {"equipment", "loadout", "skins"}) {
            auto* variable = As<Orvo::Saving::IPersistentDataContainer>(Assets::Load<DataSheet>(fmt::format("data/{}/save", save)));
            all += fmt::format("{} {}\n", save, variable->TrySerializeData().value_or("can't be written"));
        }
        return all;
    }
    template <class T>
    static bool IsForgotten(DataSheet& sheet) {
        auto* variable = dynamic_cast<Orvo::Saving::APersistentStructVariable<T>*>(&sheet);
        if (!variable || !variable->IsValueValid() || variable->IsDirty()) return false;
        const std::string* saved = variable->ContainerDefinition()->Storage().FindData(variable->SaveID());
        return saved ? *saved != variable->TrySerializeData() : variable->GetValue() != variable->DefaultValue();
    }
    // Finds variables that have changed but weren't marked for saving, because their changes would be lost.
    void FindUnusedDefinitions() {
        for (DataSheet* sheet : DataSheet::All()) {
            if (IsForgotten<int>(*sheet) || IsForgotten<bool>(*sheet)) trouble += sheet->Name() + " has changed, and nobody saves it\n";
        }
    }
    void Reopen() {
        // Plays exactly one frame, so that the game can react to the last step before its
        // possessions are written down.
        Wait(1.0 / 60);
        FindUnusedDefinitions();
        std::string before = Possessions();
        bool isKilled = Draw(0, 1);
        Note(isKilled ? "kills the game" : "closes the game");
        if (isKilled) {
            // Copies the files while the game still runs, because ending it may write more. The
            // folder is then replaced by the copy, so the next start finds only what had been
            // saved at the moment of the kill.
            fs::path copy = device.string() + ".killed";
            fs::remove(device / "links");  // removes the socket on which the running game receives links, because sockets can't be copied
            fs::copy(device, copy, fs::copy_options::recursive);
            application.reset();
            fs::remove_all(device);
            fs::rename(copy, device);
        }
        Start();
        if (!before.empty() && Possessions() != before) trouble += fmt::format("He had\n{}and has\n{}", before, Possessions());
    }

    // Doesn't use the back key, because some devices have none.
    void FindTheWayHome() {
        // Choosing the least touched element keeps the search from going round in circles between
        // the same few buttons. Labels are part of the key, so a button whose label changes is
        // tried again.
        std::map<std::string, int> counts;
        for (int i = 0; i < 400 && trouble.empty(); ++i) {
            Wait(0.5);
            auto* windows = AGame::Service<Orvo::View::WindowManager>();
            if (windows && !windows->GetTopWindow() && Scene::Find("Home")) return;
            TapSomething(&counts);
        }
        // An error during the search already explains the failure and would be overwritten by the
        // message below.
        if (!trouble.empty()) return;
        trouble = "There is no way home from";
        for (auto* window : AGame::Service<Orvo::View::WindowManager>()->OpenedWindows()) trouble += " " + window->GetWindowDefinition()->Name();
        trouble += "\n";
    }

    // Must stay above dice, because members are initialized in this order and dice starts from the
    // seed.
    int seed;
    std::mt19937 dice;
    Time::WallTime now = std::chrono::sys_days(std::chrono::January / 10 / 2025);
    std::deque<std::string> lastSteps;
};

TEST_F(RandomFinger, CausesNoErrors) {
    Advance();
    // Ends with the first trouble, so that the step that led to it is among the last ones noted.
    for (int step = 0; step < 60 && trouble.empty(); ++step) Step();
    FindUnusedDefinitions();
    FindTheWayHome();
}

}  // namespace
