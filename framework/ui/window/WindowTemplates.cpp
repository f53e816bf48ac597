#include "framework/ui/window/WindowTemplates.h"

#include "engine/Application.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

void WindowTemplates::Describe(Engine::TypeBuilder<WindowTemplates>& type) { type.Field<&WindowTemplates::_pause>().AtLeast(0); }

Engine::Task<> WindowTemplates::Read() {
    if (!Engine::Application::HasPlayer) co_return;  // not needed without a player, for example in tests
    Utils::MemoryTrimHookProcessor::OnTrimMemoryReceived().AddListener({this, &WindowTemplates::GiveMemoryBack});
    co_await Engine::Until(Core::AGame::IsLoaded);
    auto* provider = WindowDefinitionsProvider::Instance();
    if (!provider) co_return;
    for (const Engine::Ref<WindowDefinition>& definition : std::vector(provider->GetDefinitions())) {
        co_await Engine::UnscaledSeconds(_pause);
        if (!WindowManager::PreloadAllowed()) co_return _read.clear();
        if (!definition || !definition->TemplateObjectReference().HasValidKey()) continue;
        Engine::LoadHandle load = definition->TemplateObjectReference().LoadAsync();
        _read.push_back(load);
        co_await Engine::Until([load] { return load.IsDone(); });
        load.Error();  // marks the error as handled; it is reported when the window is opened
    }
}

void WindowTemplates::GiveMemoryBack(int level) {
    if (level >= Utils::MemoryTrimHookProcessor::Background) _read.clear();
}

}  // namespace Orvo::View
