#pragma once

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/game/DefaultGame.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/tests/BareScene.h"

namespace Entities::Level {

// A level with a hero who has 1000 health. Tests add everything else.
class HeroTest : public testing::Test {
protected:
    HeroTest() {
        content.Write("GlobalData.json",
                      R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "GameplayGlobalData", "asset": "settings/level"}]})");
        content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "manualAimTargetPrefab": "aimTarget", "basePlayerMaxHealth": 1000})");
        Engine::StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
    }
    ~HeroTest() override { CurrentLevel::Clear(); }
    // Starts a run, for code that needs the current one.
    void StartRun(std::shared_ptr<ALevelContext> context = std::make_shared<StageLevelContext>()) {
        run = std::make_shared<RunInstance>(std::move(context));
        CurrentLevel::SetRun(run.get());
    }
    // Creates the scene. parts are its further fields, and children its further child objects, which are referenced as "#Level/Name".
    void StartScene(const std::string& parts, const std::string& children, const std::string& onHero = "") {
        content.Write("level.json", fmt::format(R"({{"name": "Level", "components": [{{"$type": "{}", "playerController": "#Level/Hero"{}}}],
            "children": [{{"name": "Hero", "components": ["PlayerController"{}]}}{}]}})",
                                                sceneType, parts, onHero, children));
        level = &Engine::Instantiate(Engine::Assets::GetTemplate("level"));
        hero = level->GetComponent<LevelScene>()->Get<PlayerController>();
        hero->Initialize();
        Run(0.02);
    }
    void Run(double seconds, double step = 0.02) {
        for (double time = 0; time < seconds - step / 2; time += step) application.Frame(step);
    }
    template <class T>
    T& Find(std::string_view name) const {
        return *level->FindChild(name)->GetComponent<T>();
    }

    Engine::ContentFolder content;
    std::shared_ptr<RunInstance> run;  // must be destroyed after the scene, which uses the run
    Engine::Application application;
    std::string sceneType = "BareScene";  // tests can set a scene type with more fields
    Engine::StageObject* level = nullptr;
    PlayerController* hero = nullptr;
};

}  // namespace Entities::Level
