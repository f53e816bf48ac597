/*
 * Loads a list of assets spread over several frames. A LoadOperation fetches its keys in order,
 * and the size of _assets is also the index of the next key. Start fetches what is already loaded,
 * Run does the rest within the limits of LoadingTime, and both advance through LoadNext, as does
 * LoadHandle::WaitUntilDone, which ignores those limits. Complete then publishes the result and
 * calls the listeners.
 */
#include "engine/content/AssetLoading.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/content/Content.h"
#include "engine/tasks/FrameWaits.h"

namespace Engine {

namespace {

// Lists an object's own template before those of its children. Names can occur several times;
// LoadInParts skips the repetitions.
void FindTemplates(const Json& object, std::vector<std::string>& templateNames) {
    if (auto place = object.find("template"); place != object.end() && place->is_string()) templateNames.push_back(place->get<std::string>());
    auto children = object.find("children");
    if (children == object.end()) return;
    for (const Json& child : *children) FindTemplates(child, templateNames);
}

std::vector<std::string> TemplatesOf(const Json& object) {
    std::vector<std::string> templateNames;
    FindTemplates(object, templateNames);
    return templateNames;
}

// Loads the templates that an asset consists of, and then the asset. Errors are ignored here, because they are reported when the asset is used.
Task<> LoadInParts(std::string key, std::set<std::string>& loadedKeys) {
    // The key is inserted before its templates are loaded, which ends cycles: if A uses B and B
    // uses A, the call for B finds A in the set and returns.
    if (Assets::FindLoaded(key) || !loadedKeys.insert(key).second) co_return;
    co_await LoadingTime::WaitIfSpent();
    try {
        Json data = Content::Read(key);
        for (const std::string& part : TemplatesOf(data)) co_await LoadInParts(part, loadedKeys);
        co_await LoadingTime::WaitIfSpent();
        FetchAsset(key, &data);
    } catch (const std::exception&) {
    }
}

}  // namespace

// The names are copied when the task starts running, so the object must exist until then, but not
// during the later waits.
Task<> LoadTemplatesOf(const Json& object) {
    std::set<std::string> loadedKeys;
    for (const std::string& part : TemplatesOf(object)) co_await LoadInParts(part, loadedKeys);
}

// If all keys are already loaded, or there are none, the operation completes here without waiting
// for a frame. The operation must be owned by a shared_ptr.
void LoadOperation::Start() {
    while (!IsDone() && (_assets.size() == _keys.size() || Assets::FindLoaded(_keys[_assets.size()]))) LoadNext();
    if (!IsDone()) Run(shared_from_this());
}

// The parameter self keeps the operation alive while the coroutine waits, even if all handles are
// released.
Task<> LoadOperation::Run(std::shared_ptr<LoadOperation> self) {
    // Cancels the completion when this coroutine ends, also if it ends early because the program ends. Otherwise a task that waits for the completion
    // could keep this operation alive.
    struct End {
        LoadOperation& operation;
        ~End() { operation._completion.Cancel(); }
    } end{*self};
    std::set<std::string> loadedKeys;
    while (!self->IsDone()) {
        co_await NextFrame();
        do {
            if (self->_assets.size() < self->_keys.size()) co_await LoadInParts(self->_keys[self->_assets.size()], loadedKeys);
            else co_await LoadingTime::WaitIfSpent(0.25);  // because this notifies the listeners
            // WaitUntilDone may have advanced or completed the operation during the wait. So
            // LoadNext looks at _assets again instead of relying on the key from before.
            self->LoadNext();
        } while (!self->IsDone() && !LoadingTime::IsSpent());
    }
}

// Does one step: it fetches one asset or, after the last one, finishes. Two keys therefore take
// three calls. An exception from a fetch or from Finish ends the whole operation as failed.
void LoadOperation::LoadNext() {
    if (IsDone()) return;
    try {
        if (_assets.size() < _keys.size()) return void(_assets.push_back(FetchWholeAsset(_keys[_assets.size()])));
        Finish();
        Complete(nullptr);
    } catch (...) {
        Complete(std::current_exception());
    }
}

void LoadOperation::Complete(std::exception_ptr error) {
    // Keeps the operation alive if a listener releases the last handle.
    std::shared_ptr<LoadOperation> self = shared_from_this();
    // Set before the listeners are called, so that they see the final status.
    error ? _completion.Fail(error) : _completion.Set();
    LoadHandle handle(self);
    // Exceptions are caught here, because the caller would mistake them for an error of the load.
    std::exchange(_listeners, {}).ForEach([&](const AnyAction& listener) {
        Guarded("A listener of a load", [&] { listener.Call<Passed<LoadHandle>>(handle); });
    });
}

void LoadOperation::AddListener(LoadHandle::Listener listener) {
    if (IsDone()) {
        listener(LoadHandle(shared_from_this()));
    } else {
        _listeners.AddUnique(std::move(listener));
    }
}

LoadStatus LoadOperation::Status() const {
    switch (GetTask().Status()) {
        case TaskStatus::Pending: return LoadStatus::Running;
        case TaskStatus::Succeeded: return LoadStatus::Done;
        default: return LoadStatus::Failed;
    }
}

// With one of four assets fetched this is 0.25. It is also 1 after a failure.
float LoadOperation::Progress() const { return IsDone() ? 1 : static_cast<float>(_assets.size()) / static_cast<float>(_keys.size()); }

std::vector<Object*> LoadOperation::Results() const {
    std::vector<Object*> results;
    if (Status() != LoadStatus::Done) return results;
    for (const auto& asset : _assets) results.push_back(asset->object.Get());
    return results;
}

LoadStatus LoadHandle::Status() const { return _operation ? _operation->Status() : LoadStatus::NotStarted; }
bool LoadHandle::IsDone() const { return _operation && _operation->IsDone(); }
float LoadHandle::Progress() const { return _operation ? _operation->Progress() : 0; }
std::exception_ptr LoadHandle::Error() const { return _operation ? _operation->GetTask().Error() : nullptr; }
std::vector<Object*> LoadHandle::Results() const { return _operation ? _operation->Results() : std::vector<Object*>(); }

void LoadHandle::AddListener(Listener listener) const { Operation().AddListener(std::move(listener)); }
Task<> LoadHandle::GetTask() const { return Operation().GetTask(); }

void LoadHandle::WaitUntilDone() const {
    // This copy keeps the operation alive if a listener changes or destroys the handle during the
    // loop.
    std::shared_ptr<LoadOperation> operation = _operation;
    while (operation && !operation->IsDone()) operation->LoadNext();
}

// For calls that need an operation. The queries above return default values for an empty handle
// instead.
LoadOperation& LoadHandle::Operation() const {
    if (!_operation) throw std::logic_error("This load was released");
    return *_operation;
}

// It starts at -2 because with -1 the following frame would be frame 0, which would then count as
// spent.
static std::int64_t spentFrame = -2;  // the last frame in which SpendAll was called; nothing is loaded in this frame and the next one

// Waits for two frames at most, so that loading continues even if every frame is spent. After
// SpendAll in frame 10, a wait that begins in that frame ends in frame 12.
Task<> LoadingTime::WaitIfSpent(double part) {
    constexpr int MaxFrames = 2;
    for (int frames = 0; frames < MaxFrames && IsSpent(part); ++frames) co_await NextFrame();
}

bool LoadingTime::IsSpent(double part) {
    if (Time::FrameCount() == spentFrame || Time::FrameCount() == spentFrame + 1) return true;
    // Priority 2 gives 0.005, and priority 3 would give 0.0075 but is limited to 0.006. Priorities
    // below 1 count as 1. A part of 0.25 at priority 2 leaves 0.00125.
    double share = part * std::min(0.0025 * std::max(static_cast<int>(Priority), 1), 0.006);
    static std::int64_t frame = -1;
    static double start = 0;
    // The time runs from the first call in each frame and is shared by all loads, so work done
    // earlier in the frame isn't counted.
    if (frame != Time::FrameCount()) {
        frame = Time::FrameCount();
        start = Time::RealSinceStart();
    }
    return Time::RealSinceStart() - start > share;
}

void LoadingTime::SpendAll() { spentFrame = Time::FrameCount(); }

}  // namespace Engine
