#pragma once

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/content/Paths.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/saving/ADataStorage.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Saving {

// Starts a game with global data, an empty folder for saves, and a clock that is only advanced by Frame.
class SavingTest : public testing::Test {
protected:
    SavingTest() {
        std::filesystem::remove_all(folder);
        Write("GlobalData", R"({"$type": "GlobalData"})");
        Write("settings", R"({"savePassword": "secret"})");
        Engine::Content::Open(folder / "content");
        Engine::Paths::SetPersistentData(folder / "player");
        Engine::Time::SetRealClock([this] { return now; });
        StartGame();
    }
    ~SavingTest() override {
        application.reset();
        Engine::Time::UseSystemClocks();
        Engine::Paths::SetPersistentData({});
        Engine::Content::Open("content");
        std::filesystem::remove_all(folder);
    }

    void StartGame() {
        application.emplace();
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        Data::GlobalData::Instance()->Load();
    }
    // Ends the game normally and starts it again.
    void Restart() {
        application.reset();
        StartGame();
    }
    void Frame(double seconds = 0.1) {
        now += seconds;
        application->Frame(seconds);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) Frame();
    }
    // Plays until the task is done, and returns its result.
    template <class T>
    T Finish(Engine::Task<T> task) {
        for (int i = 0; i < 500 && !task.IsDone(); ++i) Frame();
        return task.Result();
    }

    void Write(std::string_view id, std::string_view text) { Engine::WriteFile(folder / "content" / fmt::format("{}.json", id), text); }
    std::string FileText(std::string_view id) { return Engine::ReadFile(AJsonDocDataStorage::GetFilePath(id)).value_or(""); }
    void WriteSave(std::string_view id, std::string_view text) { Engine::WriteFile(AJsonDocDataStorage::GetFilePath(id), text); }

    static inline int number = 0;
    // A new folder for each test, because loaded files are cached by their path.
    std::filesystem::path folder = testing::TempDir() + "saving" + std::to_string(++number);
    double now = 10;
    std::optional<Engine::Application> application;
};

}  // namespace Orvo::Saving
