#include "engine/physics/Rigidbody.h"

#include "engine/objects/StageObject.h"
#include "engine/physics/Contacts.h"
#include "engine/types/Type.h"

namespace Engine {

Vector3 Rigidbody::Position() const { return GetTransform().Position(); }
void Rigidbody::SetPosition(const Vector3& position) { GetTransform().SetPosition(position); }

void Rigidbody::OnEnable() { Contacts::Current().Add(*this); }
void Rigidbody::OnDisable() { Contacts::Current().Remove(*this); }

void Rigidbody::Move(float seconds) {
    Transform& transform = GetTransform();
    if (_nextPosition) transform.SetPosition(*std::exchange(_nextPosition, std::nullopt));
    else if (Velocity != Vector3(0)) transform.SetPosition(transform.Position() + Velocity * seconds);

    if (_nextRotation) {
        transform.SetRotation(*std::exchange(_nextRotation, std::nullopt));
    } else if (float speed = glm::length(AngularVelocity); speed > 0) {
        transform.SetRotation(glm::angleAxis(speed * seconds, AngularVelocity / speed) * transform.Rotation());
    }
}

void Rigidbody::Describe(TypeBuilder<Rigidbody>& type) {
    type.Field("mass", &Rigidbody::Mass);
    type.Field("isKinematic", &Rigidbody::IsKinematic);
}
static const Described<Rigidbody> described;

}  // namespace Engine
