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

// A hero with 1000 health in a level that has nothing else but what a test adds.
class HeroTest : public testing::Test {
protected:
    HeroTest() {
        content.Write("GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "GameplayGlobalData", "asset": "settings/level"}]})");
        content.Write("settings/level.json", R"({"$type": "GameplayGlobalData", "manualAimTargetPrefab": "aimTarget", "basePlayerMaxHealth": 1000})");
        Engine::StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
    }
    ~HeroTest() override { CurrentLevel::Forget(); }
    // For what asks whose run it is.
    void StartRun(std::shared_ptr<ALevelContext> context = std::make_shared<StageLevelContext>()) {
        run = std::make_shared<RunInstance>(std::move(context));
        CurrentLevel::SetRun(run.get());
    }
    // The scene's fields and further children of its object. What has a name there is "#Level/Name".
    void StartScene(const std::string& parts, const std::string& children, const std::string& onHero = "") {
        content.Write("level.json", fmt::format(R"({{"name": "Level", "components": [{{"$type": "{}", "playerController": "#Level/Hero"{}}}],
            "children": [{{"name": "Hero", "components": ["PlayerController"{}]}}{}]}})", sceneType, parts, onHero, children));
        level = &Engine::Instantiate(Engine::Assets::GetTemplate("level"));
        hero = level->GetComponent<LevelScene>()->PlayerController();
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
    std::shared_ptr<RunInstance> run;  // outlives its scene
    Engine::Application application;
    std::string sceneType = "BareScene";  // another one has more around the fight
    Engine::StageObject* level = nullptr;
    PlayerController* hero = nullptr;
};

}  // namespace Entities::Level
