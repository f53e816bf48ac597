#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/attributes/AttributeSet.h"

namespace Engine {
class Text;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}

namespace Orvo::Attributes {

// Shows one attribute of a thing at its level, and what the next level will make of it.
class AttributeDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AttributeDisplay>& type);

    // Keeps what it showed when the thing has no such attribute.
    void SetValue(AttributeDefinition& definition, const IAttributeSetHolder& holder, int level);
    void SetVisible(bool visible);
    // Nothing for an attribute that levels don't change.
    void PlayLevelUpAnimation();

    bool IsLevelable = false;

protected:
    // What to show in place of a value that the thing gave: one with all bonuses, for example.
    virtual AttributeValue ModifyValue(AttributeDefinition&, const IAttributeSetHolder&, AttributeValue value) {
        return value;
    }

private:
    void ShowNext(const AttributeValue& current, const AttributeValue& next);
    std::string FormatValue(const AttributeValue& value) const;
    std::string FormatDiffValue(const AttributeValue& value) const;

    Engine::Ref<AttributeDefinition> _definition;
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _valueText;
    Engine::Ref<Engine::Text> _nextValueText;
    Engine::Ref<Engine::Text> _levelDiffValueText;
    Engine::Ref<StateControls::AToggleableBehaviour> _levelableToggle;  // on while it can still grow
    Engine::Ref<StateControls::AToggleableBehaviour> _maxLevelToggle;
    Engine::Ref<Tweening::TweenAnimationController> _levelUpAnimation;
    bool _hideZero = true;  // no text for a next value or a difference of nothing
};

}  // namespace Orvo::Attributes
