#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/attributes/AttributeSet.h"

namespace Orvo::Attributes {

// Shows one attribute of an object at its level, and the value at the next level.
class AttributeDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AttributeDisplay>& type);

    // Shows the value of the attribute at `level` and at the next level. If the object doesn't have the attribute, the display doesn't change.
    void SetValue(AttributeDefinition& definition, const IAttributeSetHolder& holder, int level);
    void SetVisible(bool visible);
    // Shows each attribute in the display with the same index. Hides displays without an attribute.
    template <class Attributes>
    static void ShowAll(const std::vector<Engine::Ref<AttributeDisplay>>& displays, const Attributes& attributes, const IAttributeSetHolder& holder,
                        int level) {
        for (std::size_t i = 0; i < displays.size(); ++i) {
            if (!displays[i]) continue;
            bool isShown = i < attributes.size() && attributes[i];
            displays[i]->SetVisible(isShown);
            if (isShown) displays[i]->SetValue(*attributes[i], holder, level);
        }
    }
    // Plays the animation for a new level. Does nothing if the attribute doesn't depend on the level.
    void PlayLevelUpAnimation();

    bool IsLevelable = false;

protected:
    // Returns the value to display. By default this is `value`, which comes from the object itself. An override can add bonuses.
    virtual AttributeValue ModifyValue(AttributeDefinition&, const IAttributeSetHolder&, AttributeValue value) { return value; }

private:
    void ShowNext(const AttributeValue& current, const AttributeValue& next);
    std::string FormatValue(const AttributeValue& value) const;
    std::string FormatDiffValue(const AttributeValue& value) const;

    Engine::Ref<AttributeDefinition> _definition;
    VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _valueText;
    Engine::Ref<Engine::Text> _nextValueText;
    Engine::Ref<Engine::Text> _levelDiffValueText;
    Engine::Ref<StateControls::AToggleableBehaviour> _levelableToggle;  // on if the next level changes the value
    Engine::Ref<StateControls::AToggleableBehaviour> _maxLevelToggle;
    Engine::Ref<Tweening::TweenAnimationController> _levelUpAnimation;
    bool _hideZero = true;  // if true, a next value or difference of 0 isn't shown
};

}  // namespace Orvo::Attributes
