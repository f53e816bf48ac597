/*
 * Checks tutorials against the whole content, because flags, names and the lists of tutorials are
 * spread over many files. A first pass walks through every value of every file. It gathers names
 * and the flags that are set, and checks the start conditions of each tutorial that a task lists.
 * Flags and targets are looked up only after this pass, since a match may be in a later file.
 */
#include <fmt/format.h>

#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/types/DidYouMean.h"
#include "workshop/Checks.h"

namespace App {

using Engine::Json;

namespace {

class LessonsCheck {
public:
    LessonsCheck(const std::map<std::string, Json>& files, ReportMistakeIn report) : _files(files), _report(report) {}

    void Run() {
        for (const auto& [id, data] : _files) Collect(data);
        for (const auto& [flag, lesson] : _readFlags) {
            if (!_setFlags.contains(flag))
                _report(lesson,
                        fmt::format("No tutorial sets '{}'. Add this to a step: {{ \"$type\": \"MarkTutorialFlagCompleted\", \"flag\": \"{}\" }}.",
                                    flag, flag),
                        "startConditions");
        }
        for (const auto& [id, data] : _files) {
            int number = 0;
            // Counts from 0, so the third step is reported as "steps[2]".
            for (const Json& step : Member(data, "steps")) CheckTouch(id, step, fmt::format("steps[{}].blockRaycasts", number++));
            for (const char* field : {"stageObjectName", "childName"}) CheckTarget(id, TextOf(Member(data, field)), field);
        }
    }

private:
    void Collect(const Json& data) {
        const std::string type = TextOf(Member(data, "$type"));
        if (std::string name = TextOf(Member(data, "name")); !name.empty()) _names.insert(name);
        // A condition only reads its flag, so it doesn't count as setting it. An object of another
        // type with a flag does.
        if (std::string flag = TextOf(Member(data, "flag")); !flag.empty() && type != "IsTutorialFlagCompleted") _setFlags.insert(flag);
        if (type == "TutorialTask") {
            for (const Json& lesson : Member(data, "presets")) CheckStart(TextOf(lesson));
        }
        // Ends the recursion at plain values. nlohmann::json iterates over a string or a number as
        // if it were a list that contains itself, so the loop below would never end.
        if (!data.is_structured()) return;
        for (const Json& part : data) Collect(part);
    }

    // Reports a tutorial that can start on any screen, or that is repeated without end.
    void CheckStart(const std::string& lesson) {
        // Only tutorials in the presets of a task get here. An ID without a file has no conditions
        // to read and is skipped.
        auto file = _files.find(lesson);
        if (file == _files.end()) return;
        bool needsScreen = false, ends = false;
        for (const Json& condition : Member(file->second, "startConditions")) {
            const std::string type = TextOf(Member(condition, "$type")), rule = TextOf(Member(condition, "activationRule"));
            needsScreen |= type == "IsScreenActiveCondition";
            // One such condition is enough, whatever its type: its rule can stop being true once a
            // flag is set or a value has grown.
            ends |= rule == "IsFalse" || rule.starts_with("Less");
            // emplace keeps the first tutorial for each flag, so a flag that several tutorials
            // read is reported once.
            if (type == "IsTutorialFlagCompleted") _readFlags.emplace(TextOf(Member(condition, "flag")), lesson);
        }
        if (!needsScreen)
            _report(lesson,
                    "The tutorial can start on any screen. Add a condition, such as { \"$type\": \"IsScreenActiveCondition\", \"screenDefinition\": "
                    "\"data/screens/home\" }.",
                    "startConditions");
        if (!ends)
            _report(lesson,
                    "The tutorial is repeated without end. Add a condition for its flag: { \"$type\": \"IsTutorialFlagCompleted\", …, "
                    "\"activationRule\": "
                    "\"IsFalse\" }.",
                    "startConditions");
    }

    // Reports a step that blocks the touch for which it waits: the hand shows a button, and a tap anywhere doesn't end the step.
    void CheckTouch(const std::string& id, const Json& step, const std::string& path) {
        const std::set<std::string> ends = TextsIn(Member(step, "waitUntil"));
        // A missing "blockRaycasts" counts as blocking, because null differs from false. The step
        // type must be written out.
        const bool blocks = Member(step, "blockRaycasts") != false && Member(step, "stepType") == "WaitUntil";
        if (blocks && !TextOf(Member(step, "handTarget")).empty() && !ends.contains("TutorialWaitUntilTapRegistered"))
            _report(id, "The step blocks the touch that its hand shows. Set \"blockRaycasts\": false.", path);
    }

    // Checks that all objects in a path such as "Home/Coming/Season" exist. Copies are called "Season(Clone)".
    void CheckTarget(const std::string& id, const std::string& path, std::string_view field) {
        // An empty path yields no names, so a tutorial without this field passes.
        std::istringstream names(path);
        for (std::string name; std::getline(names, name, '/');) {
            // "Home/Card(Clone)" looks up "Home" and "Card". Each name may come from any file;
            // whether one object contains the next isn't compared.
            if (!_names.contains(name.substr(0, name.find("(Clone)"))))
                _report(id, fmt::format("No object is called '{}'.{}", name, Engine::DidYouMean(name, {_names.begin(), _names.end()})), field);
        }
    }

    // Only a reference, so the content must outlive the check. CheckLessons uses a temporary that
    // ends with the call.
    const std::map<std::string, Json>& _files;
    ReportMistakeIn _report;
    std::set<std::string> _names, _setFlags;
    std::map<std::string, std::string> _readFlags;  // the flags that start conditions read, and for each flag the ID of a tutorial that reads it
};

}  // namespace

void CheckLessons(const CheckedContent& content, ReportMistakeIn report) { LessonsCheck(content.files, report).Run(); }

}  // namespace App
