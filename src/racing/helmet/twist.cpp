/*
 * Turns a part about a fixed line, moving its position around the pivot as well as its rotation.
 */
#include "racing/helmet/twist.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

Twist::Twist(Node& part, Vec3 worldPivot, Vec3 worldAxis)
	: t(part), pos0(part.LocalPosition()), pivot(part.Parent()->ToLocal(worldPivot)),
	  axis(Normalise(part.Parent()->DirectionToLocal(worldAxis))), rot0(part.LocalRotation()) {}

void Twist::Set(float degrees) const {
	if (!t) return;
	const Quat turn = AngleAxis(degrees, axis);
	t->SetLocalPose(pivot + turn * (pos0 - pivot), turn * rot0);
}

void Twist::Carry(Node& other, float degrees) const {
	// Unlike Set this starts from the pose of the moment, so repeated calls add up.
	const Quat turn = AngleAxis(degrees, axis);
	other.SetLocalPose(pivot + turn * (other.LocalPosition() - pivot), turn * other.LocalRotation());
}

} // namespace Torvella::AllodolaSim
