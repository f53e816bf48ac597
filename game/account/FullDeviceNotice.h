#pragma once

#include "engine/objects/Component.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Level {
struct RunEndedEvent;
struct RunStartedEvent;
}  // namespace Entities::Level
namespace Entities::CloudSave {

// Who plays on while his device is full hears that nothing of it is kept: as soon as he doesn't fight, and again after each night.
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
