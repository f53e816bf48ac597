#pragma once

#include "engine/content/Assets.h"
#include "engine/objects/Component.h"

namespace Orvo::View {

// Loads the templates of all windows one after another when the game has started, so that windows open without a delay.
class WindowTemplates : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowTemplates>& type);

protected:
    void OnStart() override { Read(); }

private:
    Engine::Task<> Read();
    void GiveMemoryBack(int level);

    float _pause = 0.03f;  // seconds between two templates
    std::vector<Engine::LoadHandle> _read;
};

}  // namespace Orvo::View
