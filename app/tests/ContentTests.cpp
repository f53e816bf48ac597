/*
 * Checks the game's content: that the designers' files have no mistakes, that vertical lists show
 * that they continue, that the Showroom runs without trouble and that each kind of mistake is
 * reported with its place. The first four tests open the real content folder; the last writes a
 * small one of its own for every mistake. Each test opens the content first and creates an
 * Application after it, and only then loads, plays or checks. FindMistakesInContent() gives a list
 * of messages, which the tests join into one text to compare or search.
 */
#include <fmt/ranges.h>

#include <nlohmann/json.hpp>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenDrawing.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/ui/widgets/buttons/ButtonWithToggleBehaviour.h"
#include "framework/ui/widgets/multiviews/MultiView.h"
#include "framework/ui/widgets/scrolling/ScrollVisualizationDisplay.h"
#include "workshop/ContentCheck.h"
#include "workshop/Touchables.h"

namespace {

using namespace Engine;
using App::FindMistakesInContent;

// Checks all of the designers' data, including files that no other test uses.
TEST(Content, HasNoMistakes) {
    Content::Open("content");
    Application application;
    // Comparing the joined text with an empty one, rather than checking a count, makes a failure
    // print each mistake on its own line.
    EXPECT_EQ(fmt::format("{}", fmt::join(FindMistakesInContent(), "\n")), "");
}

// A list may end exactly after a whole row, so that a player wouldn't notice that more follows.
TEST(Content, HasASignInEachVerticalList) {
    Content::Open("content");
    Application application;
    for (const std::string& id : Content::IdsIn("templates")) {
        bool isShort = id == "templates/windows/pass";
        if (isShort || id.starts_with("templates/dev/")) continue;
        Assets::Load<StageObject>(id)->ForEachInChildren<ScrollRect>(true, [&](const ScrollRect& list) {
            // The sign is looked for on the object of the ScrollRect itself, so a display on a
            // parent or child doesn't count.
            auto* display = list.GetComponent<Orvo::CustomUI::ScrollVisualizationDisplay>();
            bool hasSign = display && display->EndScrollIndicator();
            // Lists that don't scroll vertically pass without a sign. The message names the
            // template to use and the object's path, because one template may contain several
            // lists.
            EXPECT_TRUE(hasSign || !list.Scrolls(Axis::Vertical)) << id << ": use templates/ui/list for " << list.GetObject().Path();
        });
    }
}

// The arrow of the sign may lie over a button that spends money.
TEST(Content, TouchingTheSignOfAListOnlyScrolls) {
    Content::Open("content");
    Application application;
    StageObject& canvas = StageObject::Create("canvas");
    canvas.AddComponent<Canvas>();
    StageObject& list = Instantiate(Assets::GetTemplate("templates/ui/list"), &canvas);
    RectTransform::Of(list).SetSizeDelta({900, 900});
    // The whole content becomes a single button, so there is one beneath the arrow wherever the
    // sign is placed in the list.
    auto& button = list.FindChild("Content")->AddComponent<Image>();
    // The content is much higher than the list, 2000 against 900, so the list has something left
    // to scroll to and a reason to show its sign.
    button.GetRectTransform().SetSizeDelta({0, 2000});
    button.GetObject().AddComponent<Button>();
    application.Frame(0.02);
    application.Frame(0.02);
    const StageObject& arrow = *list.FindChild("Continues")->FindChild("Arrow");
    // Takes the first hit at the centre of the arrow, as a player's touch would. front() needs at
    // least one hit, so something there must accept touches.
    StageObject* touched = EventSystem::RaycastAll(ScreenRect(*As<RectTransform>(&arrow.GetTransform())).Center()).front();
    // The Button on Content would be a click handler, and finding it here would mean that a touch
    // on the arrow presses it. The drag must still reach the list, so that touching the arrow and
    // pulling scrolls.
    EXPECT_EQ(EventSystem::FindHandler<IPointerClickHandler>(touched), nullptr);
    EXPECT_EQ(EventSystem::FindHandler<IDragHandler>(touched), &list);
}

// The Showroom is a scene with examples for designers. It must work without the rest of the game.
TEST(Content, OpensTheShowroomWithoutErrors) {
    Content::Open("content");
    std::string trouble;
    // The listener holds a reference to trouble, so it has to be removed before this test ends.
    // Warnings count as well as errors, except for the two expected texts.
    int listener = Log::AddListener([&](const LogEntry& entry) {
        bool isExpected = entry.text.find("Application is quitting") != std::string::npos || entry.text.find("hexwatch.example") != std::string::npos;
        if (entry.level > LogLevel::Info && !isExpected) trouble += entry.text + "\n";
    });
    {
        // The inner block ends the application while the listener is still there, so trouble
        // during its shutdown is noticed too.
        Application application;
        Scene::Load("Showroom", true);
        // Half a second at 60 frames, followed by a picture, so that a page is not only updated
        // but also drawn.
        auto play = [&] {
            for (int frame = 0; frame < 30; ++frame) application.Frame(1.0 / 60);
            TakeScreenshot();
        };
        play();
        // Finds the row of page buttons through one of its members: the first
        // ChangeMultiViewStateButton in the scene leads to the parent, whose children all need a
        // Button.
        StageObject& pages = *Scene::Find("Showroom")->FindComponent<Orvo::CustomUI::ChangeMultiViewStateButton>()->GetObject().Parent();
        for (const auto& button : pages.Children()) {
            button->GetComponent<Button>()->Clicked.Dispatch();
            play();
            // The touchable objects are collected once, after the page has opened. Only those with
            // a toggle are tapped, and a frame passes after each object, so two taps never fall
            // into the same frame.
            for (const auto& [object, place] : App::FindTouchables()) {
                if (object->GetComponent<Orvo::CustomUI::ButtonWithToggleBehaviour>()) Input::Tap(place);
                application.Frame(1.0 / 60);
            }
            play();
        }
    }
    Log::RemoveListener(listener);
    EXPECT_EQ(trouble, "");
}

// If the designers' data contain a mistake, the message must name its place and a way to correct it.
TEST(Content, ReportsEachKindOfMistakeWithItsPlace) {
    // One row of the table below: the file to write, its whole text, and parts that the report
    // must contain. The pointers don't own their text, so whatever they point to must outlive the
    // table.
    struct Mistake {
        const char* file;
        const char* text;
        std::vector<const char*> told;
    };
    // Holds two mistakes at once, a wave with the duration 0 and an enemy 'imp' without a preset
    // in unitPresets. Two rows share it, each looking for one of them. It is a named string
    // because the rows keep its c_str().
    const std::string stage = R"({"$type": "CampaignStageDefinition", "unitPresets": [], "flow": {"$type": "ClassicLevelFlowDefinition",
        "waves": [{"duration": 0, "enemies": [{"enemyType": "data/ids/imp", "count": 1}]}]}})";
    // A row may replace a file of the small content below or add one, and its message may be about
    // another file. For example, data/hearts.json adds a variable with the saveID 'lives', and the
    // complaint comes with data/lives.json. Some rows contain a near miss: 'templates/imq' is one
    // letter away from 'templates/imp', and 'data/elite' has the right name in the wrong folder.
    // Further mistakes in the same text do no harm, since only the listed parts are searched for.
    // If a new row refers to another file, write that file below.
    const Mistake mistakes[] = {
        {"scenes/Home.json", "{\n\"objects\": [] \"more\": 1}", {"scenes/Home.json, line 2", "comma missing"}},
        {"data/imp.json", R"({"$type": "EnemyDefinition", "xpRewards": 3})", {"data/imp.json", "Did you mean 'xpReward'?"}},
        {"data/imp.json", R"({"$type": "EnemyDefinition"})", {"data/imp.json", "has no template", "Path 'prefab'"}},
        {"data/boot.json", R"({"$type": "LoadSetupDefinition", "groups": ["data/group"]})", {"data/boot.json", "waits for"}},
        {"data/imp.json", R"({"$type": "EnemyDefinitoin"})", {"data/imp.json", "Did you mean 'EnemyDefinition'?"}},
        {"data/imp.json", R"({"$type": "EnemyDefinition", "prefab": "templates/imq"})", {"Path 'prefab'", "Did you mean 'templates/imp'?"}},
        {"data/imp.json", R"({"$type": "EnemyDefinition", "enemyClass": "data/elite"})", {"Path 'enemyClass'", "Did you mean 'data/classes/elite'?"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "behaviours": [{"$type": "OnDeathBehaviourModule", "behaviours": [
            {"$type": "SpawnUnitBehaviourModule", "unitDefinition": "data/imp"}]}]})",
         {"data/imp.json", "spawns itself", "Path 'behaviours'"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "behaviours": [{"$type": "SelfDestructBehaviourModule", "delaySeconds": -1}]})",
         {"data/imp.json", "should be at least 0", "Path 'behaviours[0].delaySeconds'"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "affinities": [{"modifierType": "Multiply"}]})",
         {"There are Flat, AdditivePercentage, Multiplier"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "behaviours": [{"$type": "OnDeathBehaviourModule", "behaviours": [{"$type": "CreateAreaEffectBehaviourModule",
            "areaEffect": {"prefab": "templates/puddle", "config": {"$type": "SpeedModifierAreaEffectConfig"}}}]}]})",
         {"more than 0", "affects nobody"}},
        {"texts/de.json", R"({"Quests": {"Impz": "Kobolde"}})", {"texts/de.json", "Did you mean 'Imps'?"}},
        {"texts/de.json", R"({"Quests": {"Imps": "{VALUE} Kobolde"}})", {"texts/de.json", "the same parameters", "Path 'Quests.Imps'"}},
        {"data/quest.json", R"({"$type": "QuestDefinition", "goal": 0})", {"completed from the start", "Path 'counts'", "Set \"points\": 0"}},
        {"data/quest.json",
         R"({"$type": "QuestDefinition", "points": 0, "counts": {"$type": "EnemiesDefeated", "enemies": ["data/imq"]}})",
         {"Path 'counts.enemies[0]'", "gets nothing", "Path 'reward'"}},
        {"data/quest.json", R"({"$type": "QuestDefinition", "title": "Quests/Impz"})", {"Did you mean 'Quests/Imps'?", "Path 'title'"}},
        {"data/offer.json",
         R"({"$type": "OfferDefinitionProvider", "pricing": {"prices": [{"amount": -5}]}})",
         {"Path 'pricing.prices[0].amount'", "-5"}},
        {"data/skill.json",
         R"({"$type": "UpgradeTowerSkillDefinition", "supportedRarities": ["data/rare"], "modifiers": [{"$type": "FloatLevelableModifierTemplate<DamageModifier>"}]})",
         {"The bonus is always 0", "Path 'modifiers[0].levelData'", "No tower can use this card"}},
        {"data/skill.json",
         R"({"$type": "PassiveModifierSkillDefinition", "modifiers": [{"$type": "FloatLevelableModifierTemplate<DamageModifier>", "constraint": {
            "$type": "SpecificTowerScopeModifierConstraint", "scopeID": "fire"}}]})",
         {"Nothing has the attributeScopeID 'fire'", "Path 'modifiers[0].constraint.scopeID'"}},
        {"data/season.json",
         R"({"$type": "SeasonDefinition", "modules": [{"$type": "CheckpointChallengeModule", "initialSkillChoices": {"entries": [
            {"trigger": "OnBattleStart"}, {"trigger": "OnBattleStart"}]}}]})",
         {"Only the first entry for OnBattleStart applies", "Path 'modules[0].initialSkillChoices'"}},
        {"data/price.json",
         R"({"$type": "IncrementalLevelPricingDefinition", "price": {"levelData": [{"level": 2, "increment": 5}, {"level": 2, "increment": 9}]}})",
         {"Level 2 is listed twice", "Path 'price.levelData'"}},
        {"data/content.json",
         R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "ChestRewardPreset", "chest": "data/chest"}}]})",
         {"data/content.json", "cyclic", "Path 'records'"}},
        {"data/content.json",
         R"({"$type": "TieredBundleDefinition", "records": [{"index": 5}, {"index": 1}]})",
         {"Sort the records by index", "Path 'records'"}},
        {"data/stage.json", stage.c_str(), {"data/stage.json", "The wave has no duration", "Path 'flow.waves[0].duration'"}},
        {"data/stage.json", stage.c_str(), {"data/stage.json", "Add { \"enemyID\": \"data/ids/imp\" }", "Path 'unitPresets'"}},
        {"data/stage.json",
         R"({"$type": "CampaignStageDefinition", "unitPresets": [{"enemyID": "data/ids/imp"}], "flow": {"$type": "ClassicLevelFlowDefinition",
            "waves": [{"duration": 5, "enemies": [{"enemyType": "data/ids/imp", "range": [4, 1], "spawnZones": {"vertical": 2}}]}]}})",
         {"Path 'biome'", "'data/ids/imp' has no enemy", "Path 'flow.waves[0].enemies[0].count'", "Path 'flow.waves[0].enemies[0].range'",
          "Add \"overrideSpawnPointType\": true"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "prefab": "templates/imp"})",
         {"isn't the template of an enemy", "Path 'health'", "Path 'unitLayerMask'", "never moves"}},
        {"data/gun.json",
         R"({"$type": "RangedWeaponTowerDefinition", "maxTier": 1, "config": {}, "attributeSet": {"attributes": [
            {"$type": "FloatConstantAttributeField", "definition": "data/cooldown", "value": 0.0}, {"$type": "FloatConstantAttributeField", "definition": "data/cooldown", "value": 1.0}]}})",
         {"Path 'category'", "Path 'upgradePricing'", "Path 'tierData[0].prefab'", "has no targets", "no projectile", "0.0 seconds should be more",
          "is listed twice"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "prefab": "templates/imp", "behaviours": [
            {"$type": "WeaponBehaviourModule"}, {"$type": "SpawnUnitBehaviourModule"}, {"$type": "ModuleSwitcherBehaviourModule"}]})",
         {"has no weapon", "spawns nothing", "never switches"}},
        {"data/imp.json",
         R"({"$type": "EnemyDefinition", "prefab": "templates/imp", "behaviours": [
            {"$type": "WeaponBehaviourModule", "weaponConfig": {"$type": "RangedWeaponConfig"}},
            {"$type": "StateMachineBehaviourModule", "states": [{"name": "Asleep"}, {"name": "Awake"}]}, {"$type": "CreateAreaEffectBehaviourModule"}]})",
         {"weapon has no target", "'Asleep' never ends", "area has no template"}},
        {"data/imp.json", R"({"$type": "EnemyDefinition", "spawnZones": {"vertical": 0}})", {"means the whole field", "Path 'spawnZones'"}},
        {"data/towers.json",
         R"({"$type": "TowerDefinitionsTranslator", "definitions": ["data/soon"]})",
         {"Players never get 'data/soon'", "Path 'unlockingConfig'"}},
        {"data/skills/all.json",
         R"({"$type": "SkillDefinitionsTranslator", "definitions": ["data/heal"]})",
         {"data/heal.json", "No draft offers this card"}},
        {"data/season.json",
         R"({"$type": "SeasonDefinition", "modules": [{"$type": "LuckyDrawModule"}]})",
         {"never takes place", "Path 'modules[0].id'"}},
        {"data/season.json",
         R"({"$type": "SeasonDefinition", "presets": [{"$type": "UniqueSeasonPreset", "duration": "00:00:00"}]})",
         {"ends immediately", "Path 'presets[0].duration'"}},
        {"data/season.json",
         R"({"$type": "SeasonDefinition", "modules": [{"$type": "LocalLeaderboardModule", "names": ["Edda"], "scores": [2, 1]}]})",
         {"more scores than names", "Path 'modules[0]'"}},
        {"data/letters.json",
         R"({"$type": "NewsConfig", "news": [{"id": "a"}, {"id": "a", "components": [
            {"$type": "ControlExpressionNewsComponent", "controlExpression": "OpenWindow*gifd"}]}, {}]})",
         {"Path 'news[1].id'", "Path 'news[2].id'", "There is no window 'gifd'. Did you mean 'gift'?"}},
        {"templates/hint.json",
         R"({"name": "Hint", "children": [{"name": "More", "components": [{"$type": "Text", "raycastTarget": false}, "Button"]}]})",
         {"templates/hint.json", "Nothing in this button accepts touches", "Path 'Hint/More'"}},
        {"data/lesson.json", R"({"$type": "TutorialStepList"})", {"data/lesson.json", "No TutorialTask starts this tutorial"}},
        {"texts/en.json", R"({"Quests": {"Imp": 5, "Imps": "Imps"}})", {"texts/en.json: 5 isn't a text", "Path 'Quests.Imp'"}},
        {"data/ids/other.json", R"({"$type": "EnemyID"})", {"data/ids/other.json", "without an ID", "Path 'uniqueID'"}},
        {"data/reach.json",
         R"({"$type": "AttributeDefinition", "visual": {"presets": [{"$type": "LocalizedStringVisualPreset"}]}})",
         {"data/reach.json", "The format of the value is missing", "Path 'defaultFormatter'"}},
        {"data/hearts.json",
         R"({"$type": "PersistentIntVariable", "saveID": "lives", "dataContainerDefinition": "data/saves/progress"})",
         {"data/lives.json: 'data/hearts' has the saveID 'lives', too", "data/hearts.json: The cloud doesn't store this variable"}},
        {"GlobalData.json",
         R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "Entities.Level.EnemyIDTranslator", "asset": "data/rare"}]})",
         {"GlobalData.json", "'data/rare' is no EnemyIDTranslator", "Path 'registeredDataSheets[0].asset'"}},
        {"data/ids/other.json", R"({"$type": "EnemyID", "uniqueID": "imp"})", {"data/ids/other.json", "the ID 'imp', too", "Path 'uniqueID'"}},
        {"data/ids/all.json",
         R"({"$type": "EnemyIDTranslator", "definitions": ["data/ids/imp"]})",
         {"data/ids/all.json", "'data/ids/ogre' is missing"}},
    };
    for (const Mistake& mistake : mistakes) {
        ContentFolder content;
        // The keys here are what the German texts are compared with: 'Impz' is close to 'Imps',
        // and '{VALUE} Kobolde' has a parameter that 'Imps' lacks.
        content.Write("texts/en.json", R"({"Quests": {"Imps": "Imps"}})");
        content.Write("GlobalData.json",
                      R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "Entities.Level.EnemyIDTranslator", "asset": "data/ids/all"}]})");
        // The list takes its entries from the folder, so IDs that a row adds there need no entry.
        // A row that lists only 'imp' by hand leaves out 'ogre', which must be reported.
        content.Write("data/ids/all.json", R"({"$type": "EnemyIDTranslator", "definitions": {"$folder": "data/ids"}})");
        content.Write("data/ids/imp.json", R"({"$type": "EnemyID", "uniqueID": "imp"})");
        content.Write("data/ids/ogre.json", R"({"$type": "EnemyID", "uniqueID": "ogre"})");
        content.Write("data/classes/elite.json", R"({"$type": "EnemyClassDefinition"})");
        content.Write("data/rare.json", R"({"$type": "RarityDefinition", "uniqueID": "rare"})");
        content.Write("data/cooldown.json", R"({"$type": "AttributeDefinition", "uniqueID": "cooldown"})");
        // On its own this tower is no mistake. It becomes one when a row adds data/towers.json,
        // which lists it. The same goes for data/heal and data/skills/all.
        content.Write("data/soon.json", R"({"$type": "PlaceholderTowerDefinition", "uniqueID": "soon"})");
        // This group depends on itself, yet the check should find nothing wrong before a setup
        // uses it. The row for data/boot adds that setup.
        content.Write("data/group.json", R"({"$type": "LoadGroupDefinition", "uniqueID": "group", "dependencies": ["data/group"]})");
        content.Write("data/heal.json", R"({"$type": "SpawnNewTowerSkillDefinition", "uniqueID": "heal"})");
        content.Write("data/openWindow.json", R"({"$type": "OpenWindowControlExpressionsHandler"})");
        content.Write("data/gift.json", R"({"$type": "WindowDefinition", "ID": "gift"})");
        content.Write("templates/home.json",
                      R"({"name": "Home", "components": ["Button", {"$type": "OpenWindowButton", "windowDefinition": "data/gift"}]})");
        // The chest takes its rewards from data/content. When a row's data/content gives this
        // chest as a reward, the two contain each other, which is the cycle to report.
        content.Write("data/chest.json", R"({"$type": "ChestDefinition", "rewardGenerator": "data/content"})");
        content.Write("data/content.json", R"({"$type": "BundleDefinition", "records": [{"preset": {"$type": "EmptyRewardPreset"}}]})");
        content.Write("data/saves/progress.json", R"({"$type": "DataContainerDefinition", "uniqueFilePath": "progress"})");
        content.Write("data/lives.json",
                      R"({"$type": "PersistentIntVariable", "saveID": "lives", "dataContainerDefinition": "data/saves/progress"})");
        content.Write("data/cloud/config.json", R"({"$type": "CloudSaveConfig", "variablesToSyncWithServer": ["data/lives"]})");
        // This template has a name but no components, so a row can point to it with a valid path
        // and still be told that it isn't the template of an enemy.
        content.Write("templates/imp.json", R"({"name": "Imp"})");
        content.Write("templates/puddle.json", R"({"name": "Puddle", "components": ["SphereCollider", "SpeedModifierAreaEffect"]})");
        Content::Open(Content::Root());
        Application application;
        // Makes sure that the small content has no mistakes of its own. Otherwise a part found
        // below could come from it instead of from the row.
        EXPECT_EQ(fmt::format("{}", fmt::join(FindMistakesInContent(), "\n")), "") << "before " << mistake.file;
        content.Write(mistake.file, mistake.text);
        // Opens the same folder again after the change, since the check is to see the new file as
        // well.
        Content::Open(Content::Root());
        std::string told = fmt::format("{}", fmt::join(FindMistakesInContent(), "\n"));
        // Every part is searched for separately and in any order, so they may come from several
        // messages. With EXPECT instead of ASSERT, one run shows all the parts that are missing.
        for (const char* part : mistake.told) EXPECT_NE(told.find(part), std::string::npos) << "'" << part << "' isn't in: " << told;
    }
}

}  // namespace
