#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Orvo::VisualPresets {

// Shows the values of presets in components: each element ties one visual ID to one target. What a preset doesn't name, or
// what a target can't show, stays as it is.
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
    }
    virtual ~AVisualSwitcher() = default;

    void ApplyPreset(const IVisualPreset& preset);

    std::vector<Element> Elements;

protected:
    virtual void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) = 0;
};

// In a text, or as the string of a localised label.
class StringVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
using LocalizedStringVisualSwitcher = StringVisualSwitcher;
// As a parameter of a localised label.
class LocalizedParamVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// In the interface and in the world; new particles fly in it.
class ColorVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
class GradientVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// What is only referred to is loaded first; see ReleaseBehaviours.h.
class SpriteVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
class RendererMaterialVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// On the surface of a body.
class RendererMaterialMainTextureSpriteVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};
// A copy of a template in place of all children.
class PrefabVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};

// All that a display shows of its thing's look. Where two presets name the same visual ID, the later one wins.
class VisualSwitcherBundle {
public:
    static void Describe(Engine::TypeBuilder<VisualSwitcherBundle>& type);

    void ApplyPreset(const IVisualPreset& preset) const;
    void ApplyPresets(const VisualPresetBundle* bundle) const;
    // Up to the first that is absent.
    void ApplyPresets(const std::vector<const VisualPresetBundle*>& bundles) const;
    void ApplyPresets(const VisualPresetDefinition* definition) const;

    std::vector<std::unique_ptr<AVisualSwitcher>> Switchers;
};

class VisualPresetDisplay : public Engine::Component, public VisualSwitcherBundle {};

}  // namespace Orvo::VisualPresets
