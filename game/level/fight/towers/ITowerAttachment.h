#pragma once

#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Entities::Level {

class AAttachmentController;
class AttachmentConfig;
class IUnit;
class TowerController;

// The interface through which a tower uses its attachment.
class ITowerAttachment : public virtual Orvo::Modifiers::IModifierReceiver {
public:
    // Logs an error and returns false if the settings are of another type. The attachment does nothing then.
    virtual bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) = 0;
    virtual void Preload() = 0;
    // Does nothing if the attachment is already enabled.
    virtual void EnableBehaviour() = 0;
    virtual void DisableBehaviour() = 0;
    virtual void Terminate() = 0;
    virtual void OnParentSlotChanged() = 0;

    // Returns the attachment with all its functions.
    virtual AAttachmentController& Controller() = 0;
};

}  // namespace Entities::Level
