#pragma once

#include "game/level/draft/mod_behaviours/AModBehaviour.h"

namespace Entities::Level {

class AAttachmentController;

// Processes each weapon of certain towers once, including towers that are built later.
class ATowerScanBehaviourInstance : public AModBehaviourInstance {
public:
    ATowerScanBehaviourInstance(IModBehaviourDefinition& definition, std::shared_ptr<ITowerFilter> towers)
        : AModBehaviourInstance(definition), _towers(std::move(towers)) {}
    void Initialize() override;
    void Terminate() override;

protected:
    // Called once for each weapon (attachment). Returns false if the rule doesn't apply to the attachment.
    virtual bool OnAttachmentFound(AAttachmentController& attachment) = 0;
    virtual void OnAttachmentLeft(AAttachmentController&) {}

private:
    void Scan();

    std::shared_ptr<ITowerFilter> _towers;  // the towers whose weapons are processed; all if null
    std::vector<Engine::Ref<AAttachmentController>> _attachments;
};

}  // namespace Entities::Level
