/*
 * Keeps the ID that SetId receives, shows it, and on a click copies it and displays _copiedText as
 * a message.
 */
#include "game/common/UserIdView.h"

#include "engine/input/Clipboard.h"
#include "engine/types/Type.h"
#include "game/common/Messages.h"

namespace Entities::Authentication {

void UserIdView::OnCreate() {
    if (_copyButton) _copyButton->Clicked.AddListener({this, &UserIdView::OnCopyClicked});
}

void UserIdView::SetId(const std::string& playerId) {
    // Stored separately, so that copying doesn't depend on _idText, which may be unset.
    _id = playerId;
    if (_idText) _idText->SetText(playerId);
}

void UserIdView::OnCopyClicked() {
    Engine::Clipboard::SetText(_id);
    Global::MessagesManager::Show(_copiedText, GetObject());
}

void UserIdView::Describe(Engine::TypeBuilder<UserIdView>& type) {
    type.Fields<&UserIdView::_idText, &UserIdView::_copyButton, &UserIdView::_copiedText>();
}

}  // namespace Entities::Authentication
