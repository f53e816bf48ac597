#include "engine/types/Type.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Orvo::UniversalOffers {

// Opens a certain window after the reward is claimed, instead of the usual claim window. For example, the window of a new skin.
class OpenWindowActionClaimMetadata : public Rewards::APerformActionClaimMetadata {
public:
    static void Describe(Engine::TypeBuilder<OpenWindowActionClaimMetadata>& type) {
        type.SaveName("openWindowAfterClaimMetadata");
        type.Field("window", &OpenWindowActionClaimMetadata::_windowDefinition);
        type.Field<&OpenWindowActionClaimMetadata::_context>();
    }
    Rewards::ClaimMetaData GetCopy() const override { return std::make_shared<OpenWindowActionClaimMetadata>(*this); }
    void PerformAction() override {
        if (_windowDefinition) _windowDefinition->OpenWindow(_context);
    }

private:
    Engine::Ref<View::WindowDefinition> _windowDefinition;
    Core::Param _context;  // the context of the window
};

}  // namespace Orvo::UniversalOffers
