#pragma once

#include <filesystem>

#include "engine/objects/Component.h"

namespace Orvo::Debugging {

// Shows on the screen how many mistakes designers' data contain. A tap lists the mistakes. If there are no mistakes, this display disappears.
class ContentMistakes : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ContentMistakes>& type);
    // Starts another process that loads all data and searches for mistakes while the game starts.
    static void StartSearch(const std::filesystem::path& content);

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
