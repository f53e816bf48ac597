#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Orvo::View {
class WindowDefinition;
}

// Where the steps of a tutorial point at, and whether they still make sense.
namespace Entities::Tutorials {

// The first card of a tower that isn't at its highest level yet.
class UpgradeableLoadoutTowerDisplayReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<UpgradeableLoadoutTowerDisplayReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    bool _returnButton = false;
    bool _affordable = false;  // only one whose next level the player can pay for
};

// Something inside a window while that is open: by its name, or by a path that begins with a name.
class OpenedWindowChildReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    static void Describe(Engine::TypeBuilder<OpenedWindowChildReference>& type);
    Engine::StageObject* GetValue() const override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::string _childName;  // the window itself if empty
};

// The player can pay for a tower's next level.
class TowerUpgradeEligible : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeEligible>& type);

protected:
    bool GetValue() const override;
};

class IsAnyLoadoutTowerUpdated : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsAnyLoadoutTowerUpdated>& type);

protected:
    bool GetValue() const override;
};

}  // namespace Entities::Tutorials
