/*
 * Decides whether a run may play automatically, keeps the two switches for automatic play and for
 * the automatic next stage, and picks a skill for the player. The switches are loaded in OnStart,
 * and each setter stores a change and then sends a signal. The toggle buttons at the end listen to
 * these signals and change the switches through the same setters. A switch takes effect only while
 * the run is available too, so its stored value survives runs that don't allow it.
 */
#include "game/level/fight/pace/AutoPlayManager.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

using Orvo::Core::AGame;

RunInstance* AutoPlayManager::CurrentRun() { return CurrentLevel::Run(); }

const AutoPlayConfig& AutoPlayManager::Settings() const {
    // Stands in when no config is assigned, so callers get usable delays and needn't test for
    // null.
    static const AutoPlayConfig defaults;
    return _config ? *_config : defaults;
}

bool AutoPlayManager::IsAvailableForRun(const RunInstance* run) const {
    // Without a config there is nothing to restrict, so even a null run counts as available.
    if (!_config) return true;
    if (_config->AvailabilityRequirement && !_config->AvailabilityRequirement->Evaluate()) return false;
    if (_config->AllowedRunFilters.empty()) return true;
    // Once filters are set, a run is required. Empty entries match nothing, so a list with nothing
    // but empty entries rules out all runs.
    return run &&
           std::ranges::any_of(_config->AllowedRunFilters, [&](const auto& filter) { return filter && filter->Matches(&run->LevelContext()); });
}

void AutoPlayManager::SetAutoPlayActive(bool active) {
    // Stores the new value and compares the old one. Setting the same value again neither saves
    // nor signals, and listeners already see the new value when the signal arrives.
    if (std::exchange(_autoPlayEnabled, active) == active) return;
    if (_config && _config->AutoPlayEnabledVariable) _config->AutoPlayEnabledVariable->SetValue(active);
    _autoPlayActiveChanged.Dispatch();
}

void AutoPlayManager::SetAutoNextStageActive(bool active) {
    // Same order as in SetAutoPlayActive: the flag first, then the stored variable, then the
    // signal.
    if (std::exchange(_autoNextStageEnabled, active) == active) return;
    if (_config && _config->AutoNextStageEnabledVariable) _config->AutoNextStageEnabledVariable->SetValue(active);
    _autoNextStageActiveChanged.Dispatch();
}

std::shared_ptr<ASkillInstance> AutoPlayManager::GetAutoChoiceSkill(const std::vector<std::shared_ptr<ASkillInstance>>& skills) const {
    // Any new tower is better than any other skill.
    auto value = [](const ASkillInstance& skill) {
        bool isNewTower = skill.Definition() && skill.Definition()->Type() == SkillDefinitionType::SpawnNewTower;
        if (!isNewTower) return std::pair(false, skill.RarityNumber());
        // Pairs compare their first part first, so a new tower of level 0, (true, 0), beats a
        // skill of rarity 5, (false, 5). A new tower without tower data counts as level 0.
        return std::pair(true, skill.Tower() ? skill.Tower()->CurrentLoadoutLevel() : 0);
    };
    // Holds the best cards so far, all of equal value. Rarities 1, 4, 4 give {1}, then {4}, then
    // {4, 4}, and one of the last two is drawn at random.
    std::vector<std::shared_ptr<ASkillInstance>> best;
    for (const auto& skill : skills) {
        // Cards that need an ad are left out, because nobody may be there to watch it.
        if (!skill || skill->RequiresAd()) continue;
        if (!best.empty() && value(*skill) > value(*best.front())) best.clear();
        if (best.empty() || value(*skill) == value(*best.front())) best.push_back(skill);
    }
    // Relies on Range leaving out its upper bound, as the result is used as an index.
    return best.empty() ? nullptr : best[Engine::Random::Range(0, static_cast<int>(best.size()))];
}

void AutoPlayManager::OnStart() {
    if (!_config) return;
    // Passes a change of the requirement on as a signal, so that buttons on screen can refresh.
    if (_config->AvailabilityRequirement) _config->AvailabilityRequirement->AddFollower({this, [this] { _availabilityChanged.Dispatch(); }});
    // Both flags start as false, so a stored false changes nothing here, while a stored true also
    // sends the signal.
    if (_config->AutoPlayEnabledVariable) SetAutoPlayActive(_config->AutoPlayEnabledVariable->GetValue());
    if (_config->AutoNextStageEnabledVariable) SetAutoNextStageActive(_config->AutoNextStageEnabledVariable->GetValue());
}

namespace {

// Shows and changes a setting while the run allows automatic play. Subclasses are for automatic play and for the automatic start of the next stage.
class AAutoPlayToggleButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AAutoPlayToggleButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&AAutoPlayToggleButton::_button, &AAutoPlayToggleButton::_activeToggle, &AAutoPlayToggleButton::_availableToggle>();
    }

protected:
    virtual Engine::Signal<>& Changed(AutoPlayManager& autoPlay) const = 0;
    virtual bool IsActive(const AutoPlayManager& autoPlay) const = 0;
    virtual void SetActive(AutoPlayManager& autoPlay, bool active) const = 0;

    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &AAutoPlayToggleButton::OnClicked});
    }
    void OnShow() override {
        if (auto* autoPlay = AGame::Service<AutoPlayManager>()) {
            ListenWhileShown(Changed(*autoPlay), {this, &AAutoPlayToggleButton::Refresh});
            ListenWhileShown(autoPlay->AvailabilityChanged(), {this, &AAutoPlayToggleButton::Refresh});
        }
        // Also needed without a signal, because the state may have changed while the button was
        // hidden and not listening.
        Refresh();
    }

private:
    void Refresh() {
        auto* autoPlay = AGame::Service<AutoPlayManager>();
        bool isAvailable = autoPlay && autoPlay->IsAvailableForCurrentRun();
        if (_availableToggle) _availableToggle->SetState(isAvailable, true);
        // The test of isAvailable also protects the dereference, since it is false when the
        // service is missing. An unavailable run shows the switch as off, whatever is stored.
        if (_activeToggle) _activeToggle->SetState(isAvailable && IsActive(*autoPlay), true);
    }
    void OnClicked() {
        auto* autoPlay = AGame::Service<AutoPlayManager>();
        // IsActive includes availability, so without this test a click in an unavailable run would
        // read "off" and turn the switch on. No refresh is needed here: the setter sends the
        // signal to which the shown button listens.
        if (autoPlay && autoPlay->IsAvailableForCurrentRun()) SetActive(*autoPlay, !IsActive(*autoPlay));
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _activeToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _availableToggle;
};

}  // namespace

// Ties the shared button logic to the switch for automatic play.
class AutoPlayToggleButtonController : public AAutoPlayToggleButton {
protected:
    Engine::Signal<>& Changed(AutoPlayManager& autoPlay) const override { return autoPlay.AutoPlayActiveChanged(); }
    bool IsActive(const AutoPlayManager& autoPlay) const override { return autoPlay.IsAutoPlayActiveForCurrentRun(); }
    void SetActive(AutoPlayManager& autoPlay, bool active) const override { autoPlay.SetAutoPlayActive(active); }
};

// Ties the same logic to the switch for the next stage, which is independent of automatic play.
class AutoNextStageToggleButtonController : public AAutoPlayToggleButton {
protected:
    Engine::Signal<>& Changed(AutoPlayManager& autoPlay) const override { return autoPlay.AutoNextStageActiveChanged(); }
    bool IsActive(const AutoPlayManager& autoPlay) const override { return autoPlay.IsAutoNextStageActiveForCurrentRun(); }
    void SetActive(AutoPlayManager& autoPlay, bool active) const override { autoPlay.SetAutoNextStageActive(active); }
};

void AutoPlayConfig::Describe(Engine::TypeBuilder<AutoPlayConfig>& type) {
    using Self = AutoPlayConfig;
    type.Fields<&Self::AutoPlayEnabledVariable, &Self::AutoNextStageEnabledVariable, &Self::AvailabilityRequirement>();
    // The saved names differ from the member names, so renaming a member must leave these strings
    // as they are, or existing data no longer matches.
    type.Saved("availability_condition", &Self::AvailabilityRequirement);
    type.Field<&Self::AllowedRunFilters>();
    type.Saved("allowed_run_filters", &Self::AllowedRunFilters).Replace();
    // The limit of 0 on this and the following times rules out negative waits; 0 itself is
    // allowed.
    type.Field<&Self::SkillChoiceAutoSelectTime>().AtLeast(0);
    type.Saved("skill_choice_auto_select_time", &Self::SkillChoiceAutoSelectTime);
    type.Field<&Self::EliteRevealCloseDelay>().AtLeast(0);
    type.Saved("elite_reveal_close_delay", &Self::EliteRevealCloseDelay);
    type.Field<&Self::SkillUnlockedCloseDelay>().AtLeast(0);
    type.Saved("skill_unlocked_close_delay", &Self::SkillUnlockedCloseDelay);
    type.Field<&Self::LevelStartDelay>().AtLeast(0);
    type.Saved("level_start_delay", &Self::LevelStartDelay);
    type.Field<&Self::AfterLevelNextStageDelay>().AtLeast(0);
    type.Saved("after_level_next_stage_delay", &Self::AfterLevelNextStageDelay);
}
void AutoPlayManager::Describe(Engine::TypeBuilder<AutoPlayManager>& type) {
    type.Base<ABaseServiceManager>().Field("config", &AutoPlayManager::_config);
}
// Lists the two concrete buttons for the type system. Their abstract base can't be created and is
// left out.
static const Engine::Described<AutoPlayToggleButtonController, AutoNextStageToggleButtonController> described;

}  // namespace Entities::Level
