#pragma once

#include <string>
#include <vector>

namespace Orvo::Modifiers {

class AModifiableVariable;

// An object with stats that modifiers can change.
class IModifierReceiver {
public:
    virtual ~IModifierReceiver() = default;
    virtual std::vector<AModifiableVariable*> GetAllModifiableVariables() = 0;
};

// A receiver with tags. Constraints of modifiers can check these tags.
class IModifierReceiverFilter : public virtual IModifierReceiver {
public:
    virtual std::vector<std::string>& ModifierFiltersList() = 0;

    void AddModifierFilter(std::string filter);
    void RemoveModifierFilter(std::string_view filter);
    void ClearModifierFilters() { ModifierFiltersList().clear(); }
    bool HasModifierFilter(std::string_view filter);
};

}  // namespace Orvo::Modifiers
