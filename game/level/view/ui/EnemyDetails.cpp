#include "game/level/view/ui/EnemyDetails.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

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
    if (!context.Enemy) return Debug::LogWarning("EnemyDefinition is null in EnemyDisplay.", this);
    Display(*this, context);
}

bool EnemyDisplay::CanDisplay(const Orvo::Core::Param& target) const {
    return ParentAtomicDisplay::CanDisplay(target) && (target.Get<EnemyDefinition>() || target.Get<EnemyDetailContext>());
}

void EnemyDefinitionVisualsDisplay::DisplayTargetType(EnemyDefinition& enemy) { _visuals.ApplyPresets(&enemy.Visuals()); }

void EnemyClassDisplay::DisplayTargetType(EnemyDefinition& enemy) {
    if (enemy.EnemyClass()) _visuals.ApplyPresets(&enemy.EnemyClass()->Visuals());
    else Debug::LogWarning(fmt::format("EnemyClass is null in {}.", enemy.UniqueID()), this);
}

void EnemyLayerDisplay::DisplayTargetType(EnemyDefinition& enemy) {
    if (enemy.UnitLayerMask()) _visuals.ApplyPresets(&enemy.UnitLayerMask()->Visuals());
    else Debug::LogWarning(fmt::format("UnitLayerMask is null in {}.", enemy.UniqueID()), this);
}

void EnemyDetailButtonDisplay::OnCreate() {
    AChildAtomicDisplay::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &EnemyDetailButtonDisplay::OnClicked});
}

void EnemyDetailButtonDisplay::OnClicked() {
    if (_context.Enemy && _enemyDetailWindow) _enemyDetailWindow->OpenWindow(_context);
}

void EnemyDetailWindowController::PrepareToOpenWindow(Context& context) {
    if (_parentDisplay) Display(*_parentDisplay, context);
}

void EnemyDefinitionVisualsDisplay::Describe(Engine::TypeBuilder<EnemyDefinitionVisualsDisplay>& type) {
    type.Base<AViewBehaviour>().Field("visuals", &EnemyDefinitionVisualsDisplay::_visuals);
}
void EnemyClassDisplay::Describe(Engine::TypeBuilder<EnemyClassDisplay>& type) {
    type.Base<AViewBehaviour>().Field("visuals", &EnemyClassDisplay::_visuals);
}
void EnemyLayerDisplay::Describe(Engine::TypeBuilder<EnemyLayerDisplay>& type) {
    type.Base<AViewBehaviour>().Field("visuals", &EnemyLayerDisplay::_visuals);
}
void EnemyDetailButtonDisplay::Describe(Engine::TypeBuilder<EnemyDetailButtonDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&EnemyDetailButtonDisplay::_enemyDetailWindow, &EnemyDetailButtonDisplay::_button>();
}
void EnemyDetailWindowController::Describe(Engine::TypeBuilder<EnemyDetailWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&EnemyDetailWindowController::_parentDisplay>();
}
static const Engine::Described<EnemyDisplay> described;

}  // namespace Entities::Level
