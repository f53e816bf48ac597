/*
 * Opens a skill choice window in a simulated application, clicks its cards and records how the
 * window closes. Open starts a coroutine that waits for the window's answer, and IsOpen stays true
 * for as long as that answer is missing. Closing and dealing take time, so tests call Pass between
 * a click and a check of its delayed effects.
 */
#pragma once

#include "engine/ui/Button.h"
#include "game/level/draft/tests/SkillTest.h"
#include "game/level/view/skills/SkillChoiceWindow.h"

namespace Entities::Level {

// A window with three cards, each of which is a simple button.
class SkillChoiceWindowTest : public SkillTest {
protected:
    SkillChoiceWindowTest() {
        content.Write("templates/card.json", R"({"name": "Card", "components": ["RectTransform", "Button",
            {"$type": "SkillChoicePurchaseController", "mainButton": "#Card"}]})");
        AddWindow("choice", R"({"$type": "SkillChoiceWindowController", "skillDisplays": {"template": "templates/card", "parent": "#choice/Cards"}})",
                  R"({"name": "Cards", "components": ["RectTransform"]})");
        // Columns 0 and 1 have one skill each, a and b, so a first offer shows a on card 0 and b
        // on card 1.
        StartWith(
            {{"a", ""}, {"b", ""}, {"c", ""}, {"d", ""}, {"e", ""}},
            R"("records": [{"columnIndexes": [0], "skills": ["data/a"]}, {"columnIndexes": [1], "skills": ["data/b"]}, {"columnIndexes": [2], "skills": ["data/c", "data/d", "data/e"]}])");
    }
    void Open(const SkillChoiceWindowContext& context) {
        Wait(windows->OpenWindowOnRoot(&Definition("choice"), context)->WaitForClosing());
        Pass(0.2);
    }
    Engine::Task<> Wait(Engine::Task<Orvo::View::WindowReturnData> closing) {
        // Drops the answer of an earlier window, which would otherwise make IsOpen false for the
        // new one.
        answer.reset();
        answer = co_await closing;
    }
    void Pass(double seconds) {
        // A remainder below 0.05 still gets a full frame.
        for (; seconds > 0; seconds -= 0.05) application.Frame(0.05);
    }
    SkillChoicePurchaseController& Card(int index) {
        return *windows->OpenedWindows().front()->GetWindowController()->GetObject().GetComponentsInChildren<SkillChoicePurchaseController>()[index];
    }
    void Click(int index) { Card(index).GetComponent<Engine::Button>()->Click(); }
    bool IsOpen() const { return !answer; }

    std::optional<Orvo::View::WindowReturnData> answer;
};

}  // namespace Entities::Level
