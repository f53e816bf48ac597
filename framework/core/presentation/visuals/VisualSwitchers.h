#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Orvo::FetchableAssets {
class ISpriteLoader;
}  // namespace Orvo::FetchableAssets

namespace Orvo::VisualPresets {

// Applies the values of presets to components. Each element connects one visual ID to one target. If the preset has no value for the ID, or
// the target can't show it, the target doesn't change.
class AVisualSwitcher {
public:
    struct Element {
        bool Enabled = true;
        Engine::Ref<Engine::Component> Target;
        Engine::Ref<ABaseVisualID> VisualId;

        static void Describe(Engine::TypeBuilder<Element>& type);
    };
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Field<&Kind::Elements>();
        type.Check(&AVisualSwitcher::FindMistake);
    }
    virtual ~AVisualSwitcher() = default;

    void ApplyPreset(const IVisualPreset& preset);

    std::vector<Element> Elements;

protected:
    // Returns whether the switcher can show values of this ID in the target.
    virtual bool Fits(const Engine::Component& target, const ABaseVisualID& visualID) const = 0;
    virtual void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) = 0;

private:
    std::string FindMistake() const;  // returns a message to designers, or an empty string
};

// A switcher for visual IDs of the class ID. Its targets must be components of one of the classes Targets.
template <class ID, class... Targets>
class AVisualSwitcherFor : public AVisualSwitcher {
    bool Fits(const Engine::Component& target, const ABaseVisualID& visualID) const override;
};

// Sets the text of a Text or the string of a LocalizeStringEvent.
class StringVisualSwitcher : public AVisualSwitcherFor<StringVisualID, Localization::LocalizeStringEvent, Engine::Text> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
using LocalizedStringVisualSwitcher = StringVisualSwitcher;
// Sets a parameter of a LocalizeStringEvent.
class LocalizedParamVisualSwitcher : public AVisualSwitcherFor<LocalizedParamVisualID, Localization::LocalizeStringEvent> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// Sets the colour of UI elements, sprites and new particles.
class ColorVisualSwitcher : public AVisualSwitcherFor<ColorVisualID, Engine::Graphic, Engine::SpriteRenderer, Engine::ParticleSystem> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
class GradientVisualSwitcher : public AVisualSwitcherFor<GradientVisualID, Engine::Text> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// Sets a sprite. If the value is an asset reference, the sprite is loaded first; see ReleaseBehaviours.h.
class SpriteVisualSwitcher : public AVisualSwitcherFor<SpriteVisualID, Engine::Image, Engine::SpriteRenderer, FetchableAssets::ISpriteLoader> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
class RendererMaterialVisualSwitcher : public AVisualSwitcherFor<MaterialVisualID, Engine::Renderer> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// Sets the main texture of a renderer.
class RendererMaterialMainTextureSpriteVisualSwitcher : public AVisualSwitcherFor<SpriteVisualID, Engine::Renderer> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// Replaces all children by a copy of a template.
class PrefabVisualSwitcher : public AVisualSwitcherFor<PrefabVisualID, Engine::Component> {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};

// All switchers of one display. If two presets have a value for the same visual ID, the later one is shown.
class VisualSwitcherBundle {
public:
    static void Describe(Engine::TypeBuilder<VisualSwitcherBundle>& type);

    void ApplyPreset(const IVisualPreset& preset) const;
    void ApplyPresets(const VisualPresetBundle* bundle) const;
    // Applies the presets of the bundles in their order. If a pointer is null, ignores it and all bundles after it.
    void ApplyPresets(const std::vector<const VisualPresetBundle*>& bundles) const;
    void ApplyPresets(const VisualPresetDefinition* definition) const;

    std::vector<std::unique_ptr<AVisualSwitcher>> Switchers;
};

class VisualPresetDisplay : public Engine::Component, public VisualSwitcherBundle {};

}  // namespace Orvo::VisualPresets
