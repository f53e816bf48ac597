#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "workshop/Checks.h"

namespace App {

using Engine::Json;

namespace {

// The fields whose conditions must be met before players get what the file describes, or that name the template with which a file begins.
constexpr std::string_view WaitingFields[] = {"unlockCondition", "unlockRequirement", "unlockReq", "condition", "startConditions", "template"};

class CircleCheck {
public:
    CircleCheck(const CheckedContent& content, ReportMistakeIn report) : _content(content), _report(report) {}

    void Run() {
        for (const auto& [id, data] : _content.files) CollectFlags(id, data);
        for (const auto& [id, data] : _content.files) Follow(id);
    }

private:
    // Follows everything for which a file waits. Reports the files that lead back to one that was already followed.
    void Follow(const std::string& id) {
        if (_checkedFiles.contains(id)) return;
        if (auto start = std::ranges::find(_waitingFiles, id); start != _waitingFiles.end()) {
            std::vector<std::string> circle(start, _waitingFiles.end());
            circle.push_back(id);
            return _report(
                id, fmt::format("These files wait for each other, so players never get them: {}. Remove one reference.", fmt::join(circle, " > ")),
                "");
        }
        _waitingFiles.push_back(id);
        for (const std::string& next : NeededBy(id)) Follow(next);
        _waitingFiles.pop_back();
        _checkedFiles.insert(id);
    }

    // Stores which tutorials set each flag when they are completed.
    void CollectFlags(const std::string& id, const Json& data) {
        if (Member(data, "$type") == "MarkTutorialFlagCompleted") _tutorialsByFlag[TextOf(Member(data, "flag"))].insert(id);
        if (!data.is_structured()) return;
        for (const Json& part : data) CollectFlags(id, part);
    }

    // Collects the texts in conditions that must be met. Ignores conditions that must not be met, and lists of which one condition is enough.
    static void CollectNeeded(const Json& data, std::set<std::string>& into) {
        if (data.is_string()) into.insert(TextOf(data));
        if (!data.is_structured() || Member(data, "matchType") == "Any" || Member(data, "activationRule") == "IsFalse") return;
        for (const Json& part : data) CollectNeeded(part, into);
    }

    std::set<std::string> NeededBy(const std::string& id) const {
        const Json& data = _content.File(id);
        std::set<std::string> texts;
        if (TextOf(Member(data, "$type")).ends_with("RequirementDefinition")) CollectNeeded(data, texts);
        if (TextOf(Member(data, "$type")) == "GlobalNotificationHolder") CollectNeeded(Member(data, "children"), texts);
        for (std::string_view field : WaitingFields) CollectNeeded(Member(data, field.data()), texts);
        for (const Json& module : Member(data, "modules")) {
            if (Member(module, "$type") == "ConstructionModule") CollectNeeded(Member(module, "unlockRequirement"), texts);
        }
        if (auto tutorials = _tutorialsByFlag.find(id); tutorials != _tutorialsByFlag.end() && tutorials->second.size() == 1)
            texts.merge(std::set(tutorials->second));
        std::erase_if(texts, [&](const std::string& text) { return !_content.files.contains(text); });
        return texts;
    }

    const CheckedContent& _content;
    ReportMistakeIn _report;
    std::vector<std::string> _waitingFiles;  // the files that wait for the current one
    std::set<std::string> _checkedFiles;
    std::map<std::string, std::set<std::string>> _tutorialsByFlag;  // the tutorials that set each flag
};

}  // namespace

void FindCircles(const CheckedContent& content, ReportMistakeIn report) { CircleCheck(content, report).Run(); }

}  // namespace App
