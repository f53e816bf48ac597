/*
 * Declares a component that does nothing by itself until its owner passes an ID to SetId; the
 * text, button and message are set through Describe.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizedString.h"

namespace Entities::Authentication {

// Shows an ID and a button that copies it.
class UserIdView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UserIdView>& type);
    void SetId(const std::string& playerId);

protected:
    void OnCreate() override;

private:
    void OnCopyClicked();
    Engine::Ref<Engine::Text> _idText;
    Engine::Ref<Engine::Button> _copyButton;
    Orvo::Localization::EngineLocalizedString _copiedText;
    // What a click copies; empty until SetId is called.
    std::string _id;
};

}  // namespace Entities::Authentication
