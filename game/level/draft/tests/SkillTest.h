/*
 * Gives the skill tests a running game built from JSON that the test itself writes. The
 * constructor writes what the tests share, and StartWith adds the skills and the strategy, starts
 * the game and creates the services from a template. Take and Offer then work on the manager found
 * there, so StartWith has to run first; until then manager is null.
 */
#pragma once

#include "framework/ui/tests/WindowTest.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

// Starts a game with the skills of a test, given as {uniqueID: further settings}.
class SkillTest : public Orvo::View::WindowTest {
protected:
    SkillTest() {
        otherGlobalData =
            R"(, {"type": "SkillDefinitionsTranslator", "asset": "data/skills"}, {"type": "RarityDefinitionsTranslator", "asset": "data/rarities"},
            {"type": "GameplayGlobalData", "asset": "data/level"})";
        content.Write("data/level.json", R"({"$type": "GameplayGlobalData", "basePlayerMaxHealth": 100})");
        content.Write("data/common.json", R"({"$type": "RarityDefinition", "uniqueID": "common"})");
        content.Write("data/rare.json", R"({"$type": "RarityDefinition", "uniqueID": "rare", "sortIndex": 1})");
        content.Write("data/rarities.json", R"({"$type": "RarityDefinitionsTranslator", "definitions": ["data/common", "data/rare"]})");
        content.Write("data/config.json", R"({"$type": "SkillConfig"})");
    }
    // Each skill becomes a file of its own and an entry in data/skills, in the order of the IDs
    // because a map sorts them. The strategy needs at least one JSON member and no braces, since
    // it follows a comma.
    void StartWith(const std::map<std::string, std::string>& skills, const std::string& strategy) {
        std::string all;
        for (const auto& [id, settings] : skills) {
            // Settings that name an instant action bring their own type. Others get the passive
            // type and the common rarity in front of the ID, and empty settings add no comma
            // behind it.
            bool isInstant = settings.find("InstantAction") != std::string::npos;
            content.Write("data/" + id + ".json",
                          fmt::format(R"({{{}"uniqueID": "{}"{}{}}})",
                                      isInstant ? "" : R"("$type": "PassiveModifierSkillDefinition", "supportedRarities": ["data/common"], )", id,
                                      settings.empty() ? "" : ", ", settings));
            all += fmt::format(R"({}"data/{}")", all.empty() ? "" : ", ", id);
        }
        content.Write("data/skills.json", fmt::format(R"({{"$type": "SkillDefinitionsTranslator", "definitions": [{}]}})", all));
        content.Write("data/offers.json", R"({"$type": "RollTableSkillGenerationStrategy", )" + strategy + "}");
        content.Write("templates/skills.json", R"({"components": ["ModBehaviourManager", {"$type": "SkillManager", "config": "data/config",
            "skillGenerationStrategy": "data/offers", "skillChoiceWindow": "data/choice", "multiSkillChoiceWindow": "data/choice"}]})");
        Start();
        auto& services = Engine::Instantiate(Engine::Assets::GetTemplate("templates/skills"));
        manager = services.GetComponent<SkillManager>();
        manager->Load({});
        Run();
    }

    ASkillDefinition& Skill(const std::string& id) { return *Engine::Assets::Load<ASkillDefinition>("data/" + id); }
    // Adds the skill directly, whether or not it was in an offer.
    void Take(const std::string& id) { manager->AddSkill(Skill(id).TryGenerateSkillInstance(nullptr), false); }
    // Joins the IDs in order, such as "a b d". No skill may be null.
    static std::string IDs(const SkillInstances& skills) {
        std::string ids;
        for (const auto& skill : skills) ids += (ids.empty() ? "" : " ") + skill->Definition()->UniqueID();
        return ids;
    }
    std::string Offer(int count) { return IDs(manager->GenerateChoiceBundle(count, SkillGenerationParams())); }

    SkillManager* manager = nullptr;
};

}  // namespace Entities::Level
