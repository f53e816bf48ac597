/*
 * Looks for mistakes in tutorial lessons in two ways. CheckLesson examines one loaded lesson,
 * above all for steps that nothing would end. CheckLessons works on the JSON of all files: a first
 * pass gathers names, flags that are marked and flags that lessons ask about, and checks how
 * lessons begin. Only when that pass is complete are flags and target paths compared with what was
 * gathered, because a file may refer to one that comes later.
 */
#include "app/LessonCheck.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/content/Assets.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace App {

using namespace Orvo::Tutorials;
using Engine::Json;

void CheckLesson(Engine::Object& asset, TellMistake tell) {
    auto* lesson = Engine::AssetAs<TutorialStepList>(&asset);
    if (!lesson) return;
    if (lesson->ChainedStepList() == lesson) tell("It leads on to itself. Name another lesson, or none.", "chainedStepList");
    if (lesson->StepCount() == 0) tell("It shows nothing. Give it a step.", "steps");
    for (int number = 0; const TutorialStep* step = lesson->TryGetStep(number); ++number) {
        // isMet is also true for steps to which the rule doesn't apply: a step that isn't a drag
        // needs no dragFrom.
        auto need = [&](bool isMet, std::string_view field, std::string_view example) {
            if (!isMet) tell(fmt::format("Nothing ends this step. Name what does, such as {}.", example), fmt::format("steps[{}].{}", number, field));
        };
        need(!step->IsWaitUntilStep() || step->WaitUntil, "waitUntil", "{ \"$type\": \"WaitUntilSecondsPassed\", \"seconds\": 8 }");
        need(!step->IsButtonClickStep() || step->ClickTarget, "clickTarget", "data/tutorials/objects/towers");
        bool isDrag = step->StepType == TutorialStepType::Drag;
        need(!isDrag || step->DragFrom, "dragFrom", "data/tutorials/objects/lightning");
        need(!isDrag || step->DragTo, "dragTo", "data/tutorials/objects/lightning");
    }
}

namespace {

class LessonsCheck {
public:
    LessonsCheck(const std::map<std::string, Json>& files, TellMistakeIn tell) : _files(files), _tell(tell) {}

    void Run() {
        for (const auto& [id, data] : _files) Collect(data);
        for (const auto& [flag, lesson] : _asked) {
            if (!_marked.contains(flag))
                _tell(lesson,
                      fmt::format("Nothing ever marks '{}'. Let a step do so: {{ \"$type\": \"MarkTutorialFlagCompleted\", \"flag\": \"{}\" }}.",
                                  flag, flag),
                      "startConditions");
        }
        for (const auto& [id, data] : _files) CheckTarget(id, TextOf(Member(data, "stageObjectName")));
    }

private:
    void Collect(const Json& data) {
        const std::string type = TextOf(Member(data, "$type"));
        if (std::string name = TextOf(Member(data, "name")); !name.empty()) _names.insert(name);
        // IsTutorialFlagCompleted has a flag too, but only asks for it. Counting it would make
        // each flag that is asked for look marked.
        if (std::string flag = TextOf(Member(data, "flag")); !flag.empty() && type != "IsTutorialFlagCompleted") _marked.insert(flag);
        if (type == "TutorialTask") {
            for (const Json& lesson : Member(data, "presets")) CheckStart(TextOf(lesson));
        }
        // Iterating over a plain value such as a number yields that value itself, so without this
        // line Collect would call itself endlessly.
        if (!data.is_structured()) return;
        for (const Json& part : data) Collect(part);
    }

    // By its turn the player may have gone elsewhere, where others begin.
    void CheckStart(const std::string& lesson) {
        auto file = _files.find(lesson);
        if (file == _files.end()) return;
        bool isSomewhere = false, ends = false;
        for (const Json& condition : Member(file->second, "startConditions")) {
            const std::string type = TextOf(Member(condition, "$type")), rule = TextOf(Member(condition, "activationRule"));
            isSomewhere |= type == "IsScreenActiveCondition";
            // One suitable condition is enough. IsFalse and rules that start with Less count as an
            // end because they can stop holding, as when the lesson's flag is marked.
            ends |= rule == "IsFalse" || rule.starts_with("Less");
            // emplace keeps the first lesson for a flag, so an unmarked flag is reported once,
            // however many lessons ask for it.
            if (type == "IsTutorialFlagCompleted") _asked.emplace(TextOf(Member(condition, "flag")), lesson);
        }
        if (!isSomewhere)
            _tell(lesson,
                  "It begins wherever the player is. Say where, such as { \"$type\": \"IsScreenActiveCondition\", \"screenDefinition\": "
                  "\"data/screens/home\" }.",
                  "startConditions");
        if (!ends)
            _tell(lesson,
                  "It comes again and again. Ask whether its flag is still missing: { \"$type\": \"IsTutorialFlagCompleted\", …, \"activationRule\": "
                  "\"IsFalse\" }.",
                  "startConditions");
    }

    // "Home/Coming/Season": copies are called "Season(Clone)".
    void CheckTarget(const std::string& id, const std::string& path) {
        std::istringstream names(path);
        for (std::string name; std::getline(names, name, '/');) {
            // "Season(Clone)" is looked up as "Season"; without the suffix, find returns npos and
            // the whole name is kept. Each name is looked up by itself, among those of all files.
            if (!_names.contains(name.substr(0, name.find("(Clone)")))) _tell(id, fmt::format("Nothing is called '{}'.", name), "stageObjectName");
        }
    }

    // Refers to the caller's map, which must outlive this object.
    const std::map<std::string, Json>& _files;
    TellMistakeIn _tell;
    std::set<std::string> _names, _marked;
    std::map<std::string, std::string> _asked;  // flags, and the lesson that wants to know
};

}  // namespace

void CheckLessons(const CheckedContent& content, TellMistakeIn tell) { LessonsCheck(content.files, tell).Run(); }

}  // namespace App
