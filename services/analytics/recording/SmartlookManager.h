#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/PersistentVariables.h"

// Settings for screen recordings of selected players, which help to find usability problems. This build has no recorder: the settings are
// loaded and saved, but nothing is recorded.
namespace Orvo::Smartlook {

// The result of the draw that selects players for recording.
enum class UserTrackedState { Undefined = 0, NotTracked = 1, Tracked = 2 };
class UserTrackedStatePersistantVariable : public Saving::APersistentStructVariable<UserTrackedState> {};

struct SmartLookTriggerContext {
    int SessionCooldown = 0;
};

// A reason to start a recording. There is one trigger of each type.
class ASmartLookTrigger {
public:
    static void Describe(Engine::TypeBuilder<ASmartLookTrigger>& type);
    virtual ~ASmartLookTrigger() = default;
    virtual std::string Label() const = 0;
    float ChanceToTrigger() const { return _chanceToTrigger; }
    int SessionCooldown() const { return _sessionCooldown; }
    bool operator==(const ASmartLookTrigger& other) const { return typeid(*this) == typeid(other); }

    Utils::SafeSignal<const SmartLookTriggerContext&> TriggeredSignal;

private:
    float _chanceToTrigger = 0.0002f;
    int _sessionCooldown = 4;  // minimum number of sessions before the next recording
};

class FirstSessionSmartLookTrigger : public ASmartLookTrigger {
public:
    static void Describe(Engine::TypeBuilder<FirstSessionSmartLookTrigger>& type);
    std::string Label() const override { return "First Session Trigger"; }
};
class LaterSessionSmartLookTrigger : public ASmartLookTrigger {
public:
    static void Describe(Engine::TypeBuilder<LaterSessionSmartLookTrigger>& type);
    std::string Label() const override { return "Later Session Trigger"; }
};
class PurchaseSmartLookTrigger : public ASmartLookTrigger {
public:
    static void Describe(Engine::TypeBuilder<PurchaseSmartLookTrigger>& type);
    std::string Label() const override { return "Purchase Trigger"; }
};

class SmartlookSettings : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<SmartlookSettings>& type);

    std::string APIKey;
    bool Enabled = false;
    float ChanceToRecordUser = 0.0002f;
    std::vector<std::shared_ptr<ASmartLookTrigger>> Triggers;
};

class SmartlookManager : public Loader::ALoadableServiceManager<SmartlookManager> {
public:
    static void Describe(Engine::TypeBuilder<SmartlookManager>& type);
    const SmartlookSettings* Settings() const { return _settings.Get(); }
    void SetTrackedState(UserTrackedState state);
    int SessionCooldown() const { return _sessionCooldown ? _sessionCooldown->GetValue() : 0; }
    void SetSessionCooldown(int sessions);
    bool IsRecording = false;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }

private:
    Engine::Ref<SmartlookSettings> _settings;
    Engine::Ref<DataStructures::AVariable<UserTrackedState>> _userTrackedState;
    Engine::Ref<DataStructures::AVariable<int>> _sessionCooldown;
};

}  // namespace Orvo::Smartlook
