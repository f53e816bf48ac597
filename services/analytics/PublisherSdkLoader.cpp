#include "engine/types/Type.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::External::PublisherSdk {

// A placeholder in the boot sequence for a publisher's SDK. It does nothing yet.
class PublisherSdkLoader : public Loader::ILoadable {
public:
    static void Describe(Engine::TypeBuilder<PublisherSdkLoader>& type) { type.Field<&PublisherSdkLoader::_publisherSdkObject>(); }
    Engine::Task<> Load(Loader::ProgressCallback) override { co_return; }

private:
    Engine::Ref<Engine::StageObject> _publisherSdkObject;
};

}  // namespace Orvo::External::PublisherSdk
