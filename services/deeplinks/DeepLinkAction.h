#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/text/UriUtils.h"
#include "framework/saving/ADefinitionsProvider.h"

// Links lead the player to a place in the game. See docs/links.md.
namespace Orvo::DeepLinking {

// The parameters of a link. "act" contains the ID of an action. The other parameters are for its steps.
using LinkData = Core::UriUtils::Parameters;
// Returns the value without surrounding spaces, or an empty string if the key doesn't exist.
std::string TrimmedValue(const LinkData& data, const std::string& key);

class AppStatePrepareSetup;

// Missing: the target has ended or hasn't begun, such as a season.
enum class LinkTargetState { Available, Locked, Missing };

// One step of an action. The task ends when the step is done, or if its target doesn't exist.
class ADeepLinkSubAction {
public:
    virtual ~ADeepLinkSubAction() = default;
    virtual Engine::Task<> Execute(const LinkData& data) = 0;
    virtual LinkTargetState TargetState(const LinkData&) const { return LinkTargetState::Available; }
    bool IsAvailable(const LinkData& data) const { return TargetState(data) == LinkTargetState::Available; }
};

// Defines what a link with this ID does: first the game is prepared, then the steps run in order.
class DeepLinkAction : public Data::AUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<DeepLinkAction>& type);
    Engine::Task<> Execute(LinkData data);

private:
    Engine::Task<> Follow(const LinkData& data);
    LinkTargetState TargetState(const LinkData& data) const;

    Engine::Ref<AppStatePrepareSetup> _prepareSetup;
    std::vector<std::shared_ptr<ADeepLinkSubAction>> _segments;
};
class DeepLinkActionsProvider : public Data::DefinitionsProvider<DeepLinkAction, DeepLinkActionsProvider> {};

}  // namespace Orvo::DeepLinking
