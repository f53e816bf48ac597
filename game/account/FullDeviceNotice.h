#pragma once

#include "engine/objects/Component.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Level {
struct RunEndedEvent;
struct RunStartedEvent;
}  // namespace Entities::Level
namespace Entities::CloudSave {

// Warns the player if progress can't be saved because the device is full. Appears only outside of battles, and again after each run.
class FullDeviceNotice : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FullDeviceNotice>& type);

protected:
    void OnCreate() override;
    void OnFrame() override;

private:
    void OnRunStarted(const Level::RunStartedEvent&) { _isNightOver = false; }
    void OnRunEnded(const Level::RunEndedEvent& event);
    bool MayTell() const;

    Orvo::Localization::EngineLocalizedString _title, _text;
    bool _isTold = false;
    bool _isNightOver = false;
};

}  // namespace Entities::CloudSave
