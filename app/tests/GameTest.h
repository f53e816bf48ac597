#pragma once

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/draw/Viewers.h"
#include "engine/objects/Scene.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/platform/DesktopPlatform.h"
#include "framework/saving/variables/Variables.h"
#include "services/news/NewsManager.h"

namespace App {

// This machine, but always with a network, because the game warns if there is none.
struct OnlinePlatform : Orvo::Utils::DesktopPlatform {
    OnlinePlatform() { SetCurrent(this); }
    ~OnlinePlatform() override { SetCurrent(nullptr); }
    bool HasNetwork() const override { return true; }
};

// Runs the complete game with an empty save. Unexpected warnings and errors in the log fail the test.
class GameTest : public testing::Test {
protected:
    explicit GameTest(const std::string& name) : device(testing::TempDir() + name) {
        std::filesystem::remove_all(device);
        Engine::Paths::SetPersistentData(device);
        Engine::Preferences::DeleteAll();  // the previous test may have used the same folder
        Engine::Content::Open("content");
        Engine::Screen::SetSize(270, 480);
        Engine::Screen::SetDpi(phoneDpi / 4);  // the same physical size as a phone, but with fewer pixels
        _current = this;
        Engine::HasViewers = false;  // skips pictures that nobody sees, because drawing them on the CPU would take much of the test's time
    }
    ~GameTest() override {
        application.reset();
        _current = nullptr;
        Engine::Time::UseSystemClocks();
        Engine::Screen::SetSize(1080, 1920);
        Engine::Screen::SetDpi(phoneDpi);
        Engine::HasViewers = true;
        Engine::Paths::SetPersistentData({});
        Engine::Log::RemoveListener(_listener);
        std::error_code ignored;
        std::filesystem::remove_all(device, ignored);
        EXPECT_EQ(trouble, "");
    }

    // Closes the game if it runs, and starts it again with its existing save.
    void Load() {
        application.reset();
        Engine::Assets::Forget();
        application = std::make_unique<Engine::Application>();
        Engine::Time::SetRealClock([] { return Engine::Time::UnscaledNow(); });  // loading takes the same number of frames on every machine
        ChangeContent();
        Engine::Scene::Load(Engine::Content::FirstScene(), true);
    }
    // Restarts the game without ending the program.
    void Reboot() {
        Orvo::Core::GameRebootUtility::Reboot();
        Play(3);
    }
    void Play(double seconds) {
        for (double played = 0; played < seconds && !application->HasQuit(); played += frame) application->Frame(frame);
    }

    std::filesystem::path device;
    // Changes designers' data before the first scene is loaded. Tests that count things, such as letters, replace the game's data by their own here,
    // so that designers can add more.
    std::function<void()> changeContent;
    bool startsAtHome = true;
    double frame = 1.0 / 60;
    std::unique_ptr<Engine::Application> application;

    std::string trouble;
    Engine::LogLevel accepted = Engine::LogLevel::Info;
    std::vector<std::string> expected{"Application is quitting"};  // messages that contain one of these texts are accepted

private:
    void ChangeContent() {
        Engine::Assets::Load<Orvo::DataStructures::BoolVariable>("data/variables/startsAtHome")->SetValue(startsAtHome);
        // Letters of designers must not open during a test.
        for (auto& letter : Engine::Assets::Load<Orvo::News::NewsConfig>("data/news/config")->News) letter.IsPopup = false;
        if (changeContent) changeContent();
    }
    void Receive(const Engine::LogEntry& line) {
        auto isIn = [&](const std::string& part) { return line.text.find(part) != std::string::npos; };
        if (line.level > accepted && std::ranges::none_of(expected, isIn)) trouble += line.text + "\n";
    }
    static inline GameTest* _current = nullptr;
    static const Orvo::Core::ExecuteOnReboot _changeAgain;  // because a restarted game loads its data again
    const float phoneDpi = Engine::Screen::Dpi();
    OnlinePlatform _platform;
    int _listener = Engine::Log::AddListener([this](const Engine::LogEntry& line) { Receive(line); });
};
inline const Orvo::Core::ExecuteOnReboot GameTest::_changeAgain(std::numeric_limits<int>::max(), [] {
    if (_current) _current->ChangeContent();
});

}  // namespace App
