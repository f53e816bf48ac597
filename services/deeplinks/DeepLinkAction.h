#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/text/UriUtils.h"
#include "framework/saving/ADefinitionsProvider.h"

// Links take the player somewhere in the game, from wherever he is. See docs/links.md.
namespace Orvo::DeepLinking {

// What a link says. Under "act" stands the ID of an action, and the rest is for its steps.
using LinkData = Core::UriUtils::Parameters;
// Without spaces around it; empty where there is none.
std::string TrimmedValue(const LinkData& data, const std::string& key);

class AppStatePrepareSetup;

// One step of an action. It ends when the player has arrived, and also when there is no way.
class ADeepLinkSubAction {
public:
    virtual ~ADeepLinkSubAction() = default;
    virtual Engine::Task<> Execute(const LinkData& data) = 0;
};

// What a link does, under its ID: first the game is made ready, then the steps follow one another.
class DeepLinkAction : public Data::AUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<DeepLinkAction>& type);
    Engine::Task<> Execute(LinkData data);

private:
    Engine::Ref<AppStatePrepareSetup> _prepareSetup;
    std::vector<std::shared_ptr<ADeepLinkSubAction>> _segments;
};
class DeepLinkActionsProvider : public Data::DefinitionsProvider<DeepLinkAction, DeepLinkActionsProvider> {};

}  // namespace Orvo::DeepLinking
