#pragma once

#include "engine/ui/RawImage.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

// A graphic that covers the whole screen, below the windows. It is created once and reused by its name.
class TransitionOverlay {
public:
    // Shows the graphic above everything else in the overlay.
    template <class T>
    static T& Show(const std::string& name) {
        Engine::StageObject& object = FindOrCreate(name);
        T& graphic = object.GetOrAddComponent<T>();
        graphic.SetEnabled(true);
        return graphic;
    }

private:
    static Engine::StageObject& FindOrCreate(const std::string& name);
};

// A screenshot that is shown above the current content of the screen.
class ScreenPicture {
public:
    static void Describe(Engine::TypeBuilder<ScreenPicture>& type);
    void Show();
    void SetAlpha(float alpha);
    Engine::RectTransform* Place() const { return _image ? &_image->GetRectTransform() : nullptr; }
    void Release();

private:
    Engine::Color _color = Engine::Color::White;
    int _downSample = 0;
    std::uint32_t _screenshotIgnoresLayers = 0;
    Engine::Ref<Engine::RawImage> _image;
    Engine::Ref<Engine::Texture> _picture;
};

}  // namespace Orvo::View
