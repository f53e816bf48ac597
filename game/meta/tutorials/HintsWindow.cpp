#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/window/WindowBehaviours.h"
#include "game/meta/world/WorldManager.h"

// The window with hints for players who have lost. After each lost run, a badge on its button invites the player to open it again.
namespace Entities::Tutorials {

using Orvo::Core::AGame;
using WorldProgress::WorldManager;

// Attached to the window. Stores the number of lost runs when the window was last opened.
class HintsWindowAttachedBehaviour : public Orvo::View::AWindowAttachedBehaviour {
public:
    static void Describe(Engine::TypeBuilder<HintsWindowAttachedBehaviour>& type) {
        type.Base<AViewBehaviour>().Field("lostRunsCountLastShown", &HintsWindowAttachedBehaviour::_lostRunsCountLastShown).Needed();
    }

protected:
    void OnWindowOpened() override {
        auto* world = AGame::Service<WorldManager>();
        if (world && _lostRunsCountLastShown) _lostRunsCountLastShown->SetValue(world->LostRunsCount(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _lostRunsCountLastShown;
};

// Met if the player has lost no run since the window was last opened.
class HintsWindowShownAtThisLostRunsCountCondition : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<HintsWindowShownAtThisLostRunsCountCondition>& type) {
        type.FormerName("Entities.WorldProgress.Conditions.HintsWindowShownAtThisLostRunsCountCondition").Base<ABoolRequirement>();
        type.Field<&HintsWindowShownAtThisLostRunsCountCondition::_lostRunsCountLastShown>().Needed();
    }
    void RegisterListeners() override {
        if (_lostRunsCountLastShown) ListenTo(*_lostRunsCountLastShown);
    }

protected:
    bool GetValue() const override {
        auto* world = AGame::Service<WorldManager>();
        return world && _lostRunsCountLastShown && _lostRunsCountLastShown->GetValue() == world->LostRunsCount();
    }

private:
    Engine::Ref<Orvo::Saving::PersistentIntVariable> _lostRunsCountLastShown;
};

}  // namespace Entities::Tutorials
