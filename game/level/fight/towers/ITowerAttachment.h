#pragma once

#include "framework/stats/modifiers/IModifierReceiver.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// The interface through which a tower uses its attachment. With it, TowerController doesn't include the headers of attachments, which include
// those of towers.
class ITowerAttachment : public virtual Orvo::Modifiers::IModifierReceiver {
public:
    // Sets the settings and the owner. If the attachment needs settings of another type, logs an error and returns false. It does nothing in the
    // battle then.
    virtual bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) = 0;
    virtual void Preload() = 0;
    // Does nothing if the attachment is already enabled.
    virtual void EnableBehaviour() = 0;
    virtual void DisableBehaviour() = 0;
    virtual void Terminate() = 0;
    virtual void OnParentSlotChanged() = 0;

    // Returns the attachment as its main class, which has functions that this interface doesn't contain.
    virtual AAttachmentController& Controller() = 0;
};

}  // namespace Entities::Level
