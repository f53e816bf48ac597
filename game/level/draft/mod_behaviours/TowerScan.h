#pragma once

#include "game/level/draft/mod_behaviours/AModBehaviour.h"

namespace Entities::Level {

class AAttachmentController;

// A rule that does something to each weapon of certain towers once, also to those that are built later.
class ATowerScanBehaviourInstance : public AModBehaviourInstance {
public:
    ATowerScanBehaviourInstance(IModBehaviourDefinition& definition, std::shared_ptr<ITowerFilter> towers)
        : AModBehaviourInstance(definition), _towers(std::move(towers)) {}
    void Initialize() override;
    void Terminate() override;

protected:
    // False when it has no use for this one.
    virtual bool OnAttachmentFound(AAttachmentController& attachment) = 0;
    virtual void OnAttachmentLeft(AAttachmentController& attachment) = 0;

private:
    void Scan();

    std::shared_ptr<ITowerFilter> _towers;  // all where there is none
    std::vector<Engine::Ref<AAttachmentController>> _attachments;
};

}  // namespace Entities::Level
