#pragma once

#include <optional>
#include <string>

#include "engine/math/Color.h"

namespace Orvo::External {

// The look of a group of entries. Several features can add entries to the same group, and each can define parts of its look.
class PropertyGroupAttribute {
public:
    explicit PropertyGroupAttribute(std::string groupID) : GroupID(std::move(groupID)) {}
    virtual ~PropertyGroupAttribute() = default;
    // Makes this object and `other` equal, because both define the look of the same group. If both define a value, the value of `other` is used. Has
    // no effect if the objects have different classes.
    virtual void CombineValuesWith(PropertyGroupAttribute& other) = 0;

    std::string GroupID;
    std::optional<Engine::Color> DefaultColor;
    float SpaceBefore = 0;
    float SpaceAfter = 0;

protected:
    void CombineLooks(PropertyGroupAttribute& other);
};

// A group that is always open.
class EnhancedBoxGroupAttribute : public PropertyGroupAttribute {
public:
    using PropertyGroupAttribute::PropertyGroupAttribute;
    void CombineValuesWith(PropertyGroupAttribute& other) override;

    bool ShowLabel = true;
    bool CenterLabel = false;
};

// A group that is opened and closed by touching its title.
class EnhancedFoldoutGroupAttribute : public PropertyGroupAttribute {
public:
    using PropertyGroupAttribute::PropertyGroupAttribute;
    void CombineValuesWith(PropertyGroupAttribute& other) override;

    std::optional<bool> Expanded;  // the initial state
    bool Bold = false;
};

}  // namespace Orvo::External
