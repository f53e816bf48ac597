#include "framework/stats/modifiers/ModifierManager.h"

#include "engine/types/Type.h"

namespace Orvo::Modifiers {

void ModifierManager::AddProvider(IModifierProvider& provider, Core::Subscriptions& until) {
    until.WhenService<ModifierManager>([&](ModifierManager& manager) {
        manager.AddProvider(&provider);
        until.EndWith([manager = Engine::Ref(&manager), &provider] {
            if (manager) manager->RemoveProvider(&provider);
        });
    });
}

static const Engine::Described<ModifierManager> described;

}  // namespace Orvo::Modifiers
