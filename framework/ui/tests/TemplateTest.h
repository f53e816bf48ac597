#pragma once

#include "engine/Application.h"
#include "engine/Assets.h"
#include "engine/Instantiate.h"
#include "engine/Log.h"
#include "engine/tests/ContentFolder.h"

namespace Orvo {

// Tests what designers can make of components: objects come from JSON, as in a template file.
class TemplateTest : public testing::Test {
protected:
    TemplateTest() : _listener(Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; })) {}
    ~TemplateTest() override { Engine::Log::RemoveListener(_listener); }

    Engine::StageObject& Make(std::string_view json, Engine::StageObject* parent = nullptr) {
        Engine::Assets::Forget();
        content.Write("templates/made.json", json);
        return Engine::Instantiate(Engine::Assets::GetTemplate("templates/made"), parent);
    }
    template <class T>
    static T& Get(const Engine::StageObject& object, std::string_view child = "") {
        const Engine::StageObject& owner = child.empty() ? object : *object.FindChild(child);
        return *owner.GetComponent<T>();
    }

    Engine::ContentFolder content;
    Engine::Application application;
    std::string log;

private:
    int _listener;
};

}  // namespace Orvo
