/*
 * Shows facts about an enemy through a parent display that hands the same data to its children.
 * The context goes out twice, once as the bare enemy definition and once with its biome, so that a
 * child can work with either kind. A button child remembers the context and opens the detail
 * window with it, where another parent fills its own children in the same way.
 */
#include "game/level/view/ui/EnemyDetails.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

// Without a run the biome is null, but the context still comes from InBiome, so ShowAffinities is
// true, unlike with WithoutBiome.
EnemyDetailContext EnemyDetailContext::InCurrentRunBiome(EnemyDefinition* enemy) {
    RunInstance* run = CurrentLevel::Run();
    return InBiome(enemy, run ? run->LevelContext().Biome() : nullptr);
}

// Fills two kinds of child displays: those that show an EnemyDefinition, and those that show an EnemyDetailContext.
static void Display(Orvo::CustomUI::ParentAtomicDisplay& display, const EnemyDetailContext& context) {
    display.DisplayObject(context.Enemy.Get());
    display.DisplayObject(context);
}

void EnemyDisplay::DisplayEnemy(const EnemyDetailContext& context) {
    // The children get nothing in this case, so an enemy shown earlier isn't replaced.
    if (!context.Enemy) return Debug::LogWarning("EnemyDefinition is null in EnemyDisplay.", this);
    Display(*this, context);
}

// Adds to the parent's own test that the target must be one of the two types that Display sends.
bool EnemyDisplay::CanDisplay(const Orvo::Core::Param& target) const {
    return ParentAtomicDisplay::CanDisplay(target) && (target.Get<EnemyDefinition>() || target.Get<EnemyDetailContext>());
}

class EnemyDefinitionVisualsDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyDefinitionVisualsDisplay>& type) {
        type.Base<AViewBehaviour>().Field("visuals", &EnemyDefinitionVisualsDisplay::_visuals);
    }

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override { _visuals.ApplyPresets(&enemy.Visuals()); }
};

class EnemyClassDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDisplay>& type) { type.Base<AViewBehaviour>().Field("visuals", &EnemyClassDisplay::_visuals); }

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override {
        // Without a class no presets are applied, and the warning names the enemy whose data has
        // to be completed.
        if (enemy.EnemyClass()) _visuals.ApplyPresets(&enemy.EnemyClass()->Visuals());
        else Debug::LogWarning(fmt::format("EnemyClass is null in {}.", enemy.UniqueID()), this);
    }
};

class EnemyLayerDisplay : public AEnemyVisualsDisplay {
public:
    static void Describe(Engine::TypeBuilder<EnemyLayerDisplay>& type) { type.Base<AViewBehaviour>().Field("visuals", &EnemyLayerDisplay::_visuals); }

protected:
    void DisplayTargetType(EnemyDefinition& enemy) override {
        if (enemy.UnitLayerMask()) _visuals.ApplyPresets(&enemy.UnitLayerMask()->Visuals());
        else Debug::LogWarning(fmt::format("UnitLayerMask is null in {}.", enemy.UniqueID()), this);
    }
};

// Opens the window with the details of the enemy.
class EnemyDetailButtonDisplay : public Orvo::CustomUI::AChildAtomicDisplay<EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDetailButtonDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&EnemyDetailButtonDisplay::_enemyDetailWindow, &EnemyDetailButtonDisplay::_button>();
    }

protected:
    void OnCreate() override {
        AChildAtomicDisplay::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &EnemyDetailButtonDisplay::OnClicked});
    }
    // Keeps its own copy of the context, because the click that needs it comes later.
    void DisplayTargetType(Target& context) override { _context = context; }

private:
    void OnClicked() {
        // Before the first context arrives, _context.Enemy is null and a click does nothing.
        if (_context.Enemy && _enemyDetailWindow) _enemyDetailWindow->OpenWindow(_context);
    }

    Engine::Ref<Orvo::View::WindowDefinition> _enemyDetailWindow;
    Engine::Ref<Engine::Button> _button;
    EnemyDetailContext _context;
};

class EnemyDetailWindowController : public Orvo::View::WindowController<EnemyDetailContext> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDetailWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&EnemyDetailWindowController::_parentDisplay>();
    }

protected:
    void PrepareToOpenWindow(Context& context) override {
        // Calls Display directly, so the null check in DisplayEnemy doesn't run here. The button
        // above checks for an enemy before it opens the window.
        if (_parentDisplay) Display(*_parentDisplay, context);
    }

private:
    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentDisplay;
};

static const Engine::Described<EnemyDisplay> described;

}  // namespace Entities::Level
