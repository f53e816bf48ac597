/*
 * Asks the shop service whether the section with the stored name is unlocked.
 */
#include "framework/stats/conditions/ShopSectionBoolCondition.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Entities::Utils {

bool ShopSectionBoolCondition::GetValue() const {
    // The service is looked up at each call and not kept. Without one, the value is false.
    auto* shop = Orvo::Core::AGame::Service<IShopSections>();
    return shop && shop->IsSectionUnlocked(_sectionName);
}

void ShopSectionBoolCondition::Describe(Engine::TypeBuilder<ShopSectionBoolCondition>& type) {
    type.SaveName("ShopSectionBoolCondition").Base<ABoolCondition>();
    type.Both<&ShopSectionBoolCondition::_sectionName>().field.Names("shop section");
}

}  // namespace Entities::Utils
