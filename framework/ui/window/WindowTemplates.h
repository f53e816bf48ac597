#pragma once

#include "engine/content/Assets.h"
#include "engine/objects/Component.h"

namespace Orvo::View {

// Reads what all windows are made of, a little at a time, once the game has begun. So none of it is read at the moment when the player opens one.
class WindowTemplates : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowTemplates>& type);

protected:
    void OnStart() override { Read(); }

private:
    Engine::Task<> Read();
    void GiveMemoryBack(int level);

    float _pause = 0.03f;  // seconds between two windows
    std::vector<Engine::LoadHandle> _read;
};

}  // namespace Orvo::View
