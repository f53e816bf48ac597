#pragma once

#include <string>

#include "framework/core/game/IService.h"
#include "framework/stats/conditions/ABoolCondition.h"

namespace Entities::Utils {

// What the shop answers, as a service.
class IShopSections : public Orvo::Core::IService {
public:
    // Also for a section that nothing locks.
    virtual bool IsSectionUnlocked(const std::string& sectionName) const = 0;
};

// A section of the shop is open. While there is no shop, none is.
class ShopSectionBoolCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ShopSectionBoolCondition>& type);

protected:
    bool GetValue() const override;

private:
    std::string _sectionName;
};

}  // namespace Entities::Utils
