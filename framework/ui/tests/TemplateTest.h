/*
 * Lets a test write a template as JSON, create its stage object and reach the components by type.
 * Files go to a content folder of the test, and assets loaded earlier are forgotten first. Log
 * entries are gathered in one string.
 */
#pragma once

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"

namespace Orvo {

// Tests components that are created from JSON, like those in a template file. The template has the name "made".
class TemplateTest : public testing::Test {
protected:
    TemplateTest() : _listener(Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; })) {
        Engine::Assets::Forget();
    }
    ~TemplateTest() override { Engine::Log::RemoveListener(_listener); }

    Engine::StageObject& Make(std::string_view json, Engine::StageObject* parent = nullptr) {
        // The number is in the folder, as in templates/2/made, so each template has its own id but
        // keeps the name "made".
        std::string id = fmt::format("templates/{}/made", ++_count);
        content.Write(id + ".json", json);
        return Engine::Instantiate(Engine::Assets::GetTemplate(id), parent);
    }
    template <class T>
    static T& Get(const Engine::StageObject& object, std::string_view child = "") {
        const Engine::StageObject& owner = child.empty() ? object : *object.FindChild(child);
        // The component must exist, since the pointer is not checked.
        return *owner.GetComponent<T>();
    }

    Engine::ContentFolder content;
    Engine::Application application;
    // Must stay above _listener, whose initializer registers a callback that appends to this
    // string.
    std::string log;

private:
    int _listener;
    int _count = 0;
};

}  // namespace Orvo
