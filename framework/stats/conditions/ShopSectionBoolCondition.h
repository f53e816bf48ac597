#pragma once

#include <string>

#include "framework/core/game/IService.h"
#include "framework/stats/conditions/ABoolCondition.h"

namespace Entities::Utils {

// A service that reports which sections of the shop are unlocked.
class IShopSections : public Orvo::Core::IService {
public:
    // Returns whether a section is unlocked. Also returns true for a section without a lock.
    virtual bool IsSectionUnlocked(const std::string& sectionName) const = 0;
};

// Holds while a section of the shop is unlocked. Doesn't hold if there is no shop.
class ShopSectionBoolCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ShopSectionBoolCondition>& type);

protected:
    bool GetValue() const override;

private:
    std::string _sectionName;
};

}  // namespace Entities::Utils
