#pragma once

#include "engine/content/AssetReference.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "framework/stats/conditions/CycleGuard.h"

namespace Entities::Features {

// Stores permanently whether the player has completed something, usually a tutorial.
class ITutorialFlag {
public:
    virtual ~ITutorialFlag() = default;
    virtual bool IsCompleted() const = 0;
    virtual void SetIsCompleted(bool completed) = 0;
};

// A part of the game that is unlocked at some time: a tab, a mode or a window. It is unlocked if its condition holds and its tutorial flag is
// completed. The state changes only when EvaluateUnlocked or SetIsUnlocked is called. SetIsUnlocked doesn't notify listeners.
class FeatureDefinition : public Orvo::Data::AUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<FeatureDefinition>& type);

    void EvaluateUnlocked();
    bool MayBeUnlocked() const;  // evaluates the conditions without changing the state
    bool IsUnlocked() const { return _isUnlocked; }
    bool IsOpen() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_openCondition); }
    void SetIsUnlocked(bool unlocked) { _isUnlocked = unlocked; }

    const std::string& AnalyticsID() const { return _analyticsID; }
    const Orvo::Localization::EngineLocalizedString& NameLocalized() const { return _nameLocalized; }
    const Orvo::Localization::EngineLocalizedString& About() const { return _about; }  // a description of one line
    // The icon is either set directly, or loaded when it is shown.
    Engine::Sprite* Icon() const { return _icon.Get(); }
    const Engine::AssetReference<Engine::Sprite>& IconFetchable() const { return _iconFetchable; }
    ITutorialFlag* UnlockTutorialFlag() const { return _unlockTutorialFlag.Get(); }
    const Orvo::Conditions::ICondition* UnlockCondition() const { return _unlockCondition.get(); }

    Orvo::Utils::SafeSignal<> SignalVisited;  // sent when the player opens the feature's window
    Orvo::Utils::SafeSignal<> LockedStateChanged;

protected:
    void PlayModeStarted() override;

private:
    std::string _analyticsID;
    Orvo::Localization::EngineLocalizedString _nameLocalized;
    Orvo::Localization::EngineLocalizedString _about;
    Engine::Ref<Engine::Sprite> _icon;
    Engine::AssetReference<Engine::Sprite> _iconFetchable;
    Engine::Ref<ITutorialFlag> _unlockTutorialFlag;
    std::unique_ptr<Orvo::Conditions::ICondition> _unlockCondition;
    std::unique_ptr<Orvo::Conditions::ICondition> _openCondition;  // if not met, the feature isn't presented, because remote data have closed it
    bool _isUnlocked = false;
    Orvo::Conditions::CycleGuard _guard;
};

// All features of the game.
class FeatureDefinitionsProvider : public Orvo::Data::DefinitionsProvider<FeatureDefinition, FeatureDefinitionsProvider> {
public:
    static void ReevaluateAllFeatures();
};

}  // namespace Entities::Features
