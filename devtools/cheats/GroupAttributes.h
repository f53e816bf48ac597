#pragma once

#include <optional>
#include <string>

#include "engine/math/Color.h"

namespace Orvo::External {

// How a group of entries looks. Several features may add to one group, and each has a say.
class PropertyGroupAttribute {
public:
    explicit PropertyGroupAttribute(std::string groupID) : GroupID(std::move(groupID)) {}
    virtual ~PropertyGroupAttribute() = default;
    // Takes up what another one says of the same group. Those of different kinds stay as they are.
    virtual void CombineValuesWith(PropertyGroupAttribute& other) = 0;

    std::string GroupID;
    std::optional<Engine::Color> DefaultColor;
    float SpaceBefore = 0;
    float SpaceAfter = 0;

protected:
    void CombineLooks(PropertyGroupAttribute& other);
};

// Always open.
class EnhancedBoxGroupAttribute : public PropertyGroupAttribute {
public:
    using PropertyGroupAttribute::PropertyGroupAttribute;
    void CombineValuesWith(PropertyGroupAttribute& other) override;

    bool ShowLabel = true;
    bool CenterLabel = false;
};

// Its title opens and closes it.
class EnhancedFoldoutGroupAttribute : public PropertyGroupAttribute {
public:
    using PropertyGroupAttribute::PropertyGroupAttribute;
    void CombineValuesWith(PropertyGroupAttribute& other) override;

    std::optional<bool> Expanded;  // at first
    bool Bold = false;
};

}  // namespace Orvo::External
