#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/MemoryTrimHookProcessor.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

// Loads the templates of all windows one after another when the game has started, so that windows open without a delay.
class WindowTemplates : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowTemplates>& type) { type.Field<&WindowTemplates::_pause>().AtLeast(0); }

protected:
    void OnStart() override { LoadTemplates(); }

private:
    Engine::Task<> LoadTemplates() {
        if (!Engine::Application::HasPlayer) co_return;  // not needed without a player, for example in tests
        Utils::MemoryTrimHookProcessor::OnTrimMemoryReceived().AddListener({this, &WindowTemplates::ReleaseTemplates});
        co_await Engine::Until(Core::AGame::IsLoaded);
        auto* provider = WindowDefinitionsProvider::Instance();
        if (!provider) co_return;
        for (const Engine::Ref<WindowDefinition>& definition : std::vector(provider->GetDefinitions())) {
            co_await Engine::UnscaledSeconds(_pause);
            if (!WindowManager::PreloadAllowed()) co_return _templates.clear();
            if (!definition || !definition->TemplateObjectReference().HasValidKey()) continue;
            Engine::LoadHandle load = definition->TemplateObjectReference().LoadAsync();
            _templates.push_back(load);
            co_await Engine::Until([load] { return load.IsDone(); });
            load.Error();  // marks the error as handled; it is reported when the window is opened
        }
    }
    void ReleaseTemplates(int level) {
        if (level >= Utils::MemoryTrimHookProcessor::Background) _templates.clear();
    }

    float _pause = 0.03f;  // seconds between two templates
    std::vector<Engine::LoadHandle> _templates;
};

}  // namespace Orvo::View
