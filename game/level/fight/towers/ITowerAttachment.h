#pragma once

#include "framework/stats/modifiers/IModifierReceiver.h"

namespace Entities::Level {

class AAttachmentController;
class AttachmentConfig;
class IUnit;
class TowerController;

// What a tower asks of the weapon or helper that it carries.
class ITowerAttachment : public virtual Orvo::Modifiers::IModifierReceiver {
public:
    // False, and an error in the log, for a configuration of another kind. Then the attachment does nothing at all.
    virtual bool Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) = 0;
    virtual void Preload() = 0;
    // Enabling an attachment that is enabled already does nothing.
    virtual void EnableBehaviour() = 0;
    virtual void DisableBehaviour() = 0;
    virtual void Terminate() = 0;
    virtual void OnParentSlotChanged() = 0;

    // For all who ask more of it.
    virtual AAttachmentController& Controller() = 0;
};

}  // namespace Entities::Level
