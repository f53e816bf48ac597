/*
 * Declares a window that shows one skill, which PrepareToOpenWindow generates from the context,
 * and that closes itself after a delay, through OnWindowOpened and CloseAfter, while auto play is
 * active.
 */
#pragma once

#include "framework/ui/window/WindowController.h"
#include "game/level/draft/skills/SkillKinds.h"

namespace Entities::Level {

class SkillDisplay;

// Announces a new skill of a tower.
class SkillTierUnlockedWindowController : public Orvo::View::WindowController<SkillTierUnlockedWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SkillTierUnlockedWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowOpened() override;

private:
    Engine::Task<> CloseAfter(float seconds);

    Engine::Ref<SkillDisplay> _skillDisplay;
};

}  // namespace Entities::Level
