#pragma once

#include <filesystem>

#include "engine/objects/Component.h"

namespace Engine {
class Text;
}

namespace Orvo::Debugging {

// Says in the picture how many mistakes designers' data have; a tap lists them. Without any it goes.
class ContentMistakes : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ContentMistakes>& type);
    // Has another process look for them, as it loads all that there is, while the game starts.
    static void LookFor(const std::filesystem::path& content);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void Show();
    void List() const;

    Engine::Ref<Engine::StageObject> _plate;
    Engine::Ref<Engine::Text> _text;
};

}  // namespace Orvo::Debugging
