#pragma once

#include "engine/objects/Ref.h"

namespace Orvo::InfoBubbles {

class ABaseInfoBubbleController;

// The position of a bubble relative to the object that it explains.
enum class InfoBubblePlacement { TopMiddle = 0, TopLeft = 1, TopRight = 2, BottomMiddle = 3, BottomLeft = 4, BottomRight = 5 };

namespace InfoBubblePlacementExtensions {

constexpr bool IsTop(InfoBubblePlacement placement) { return placement <= InfoBubblePlacement::TopRight; }
constexpr bool IsBottom(InfoBubblePlacement placement) { return !IsTop(placement); }

}  // namespace InfoBubblePlacementExtensions

// Defines when a touch outside the bubble hides it.
enum class InfoBubbleCloseOnDeselectTiming {
    OnPointerUp = 0,  // when the finger is lifted
    Immediately = 1,
    None = 2,
};

// Defines the content of a bubble and how long it is visible.
class IInfoBubbleDefinition {
public:
    virtual ~IInfoBubbleDefinition() = default;
    virtual ABaseInfoBubbleController* Prefab() const = 0;
    virtual bool HideAfterTime() const = 0;
    virtual InfoBubbleCloseOnDeselectTiming CloseOnDeselect() const = 0;
    virtual float ShowDuration() const = 0;  // in seconds of real time, without pauses of the game
};

// Refers to a definition in content without owning it, or shares the ownership of one that was created at runtime.
class InfoBubbleDefinitionRef : public Engine::Ref<const IInfoBubbleDefinition> {
public:
    using Ref::Ref;
    template <std::derived_from<IInfoBubbleDefinition> T>
    InfoBubbleDefinitionRef(std::shared_ptr<T> definition) : Ref(definition.get()), _kept(std::move(definition)) {}

private:
    std::shared_ptr<const IInfoBubbleDefinition> _kept;
};

}  // namespace Orvo::InfoBubbles
