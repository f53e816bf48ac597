/*
 * Runs the action of a link: the preparers first, then the steps, each one after the task of the
 * previous step has ended. The preparers get TargetState as a callback, so they can ask about the
 * target before they change anything. Whether the link was followed, refused or failed with a
 * standard exception, OnLinkEnded runs afterwards.
 */
#include "services/deeplinks/DeepLinkAction.h"

#include "engine/types/Type.h"
#include "services/deeplinks/AppStatePreparers.h"

namespace Orvo::DeepLinking {

std::string TrimmedValue(const LinkData& data, const std::string& key) {
    constexpr const char* Blank = " \t\r\n";
    auto found = data.find(key);
    std::size_t first = found == data.end() ? std::string::npos : found->second.find_first_not_of(Blank);
    // For " coins ", first is 1 and the last character is at 5, so 5 + 1 - 1 = 5 characters
    // remain. A value of only blanks gives npos, like a missing key.
    return first == std::string::npos ? "" : found->second.substr(first, found->second.find_last_not_of(Blank) + 1 - first);
}

// Returns Available if any segment can do something, otherwise the state of the first one.
LinkTargetState DeepLinkAction::TargetState(const LinkData& data) const {
    auto stateOf = [&](const auto& segment) { return segment ? segment->TargetState(data) : LinkTargetState::Available; };
    bool isAvailable =
        _segments.empty() || std::ranges::any_of(_segments, [&](const auto& segment) { return stateOf(segment) == LinkTargetState::Available; });
    // The list can't be empty here, because an empty one already counts as available.
    return isAvailable ? LinkTargetState::Available : stateOf(_segments.front());
}

Engine::Task<> DeepLinkAction::Execute(LinkData data) {
    std::exception_ptr error;
    try {
        co_await Follow(data);
    } catch (const std::exception&) {
        // Keeps the error until OnLinkEnded has run. Otherwise, what the preparers stopped would
        // stay stopped after a failed step.
        error = std::current_exception();
    }
    if (_prepareSetup) _prepareSetup->OnLinkEnded();
    if (error) std::rethrow_exception(error);
}

Engine::Task<> DeepLinkAction::Follow(const LinkData& data) {
    if (_prepareSetup) {
        bool isReady = co_await _prepareSetup->TryPrepareState([&] { return TargetState(data); });
        if (!isReady) co_return;
    }
    for (const auto& segment : _segments) {
        if (segment) co_await segment->Execute(data);
    }
}

void DeepLinkAction::Describe(Engine::TypeBuilder<DeepLinkAction>& type) {
    type.Base<AUniqueDefinition>();
    type.Fields<&DeepLinkAction::_prepareSetup, &DeepLinkAction::_segments>();
}
static const Engine::Described<DeepLinkActionsProvider> described;

}  // namespace Orvo::DeepLinking
