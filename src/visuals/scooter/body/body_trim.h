#pragma once

#include "data/career/career.h"
#include "engine/core/node.h"

/// Chrome and small parts of the scooter's model: trims that stand proud of the paint, strips under the floor's edges,
/// a key switch, the mirror. Each can be applied to the same scooter again. Roots may be null.
namespace Torvella::AllodolaSim::AllodolaDetailFixes {

void Apply(Engine::Node* root);         // to a scooter: everything but the mirror
void ApplyTrimOnly(Engine::Node* root); // to the model that is taken apart: what belongs to its own nodes

bool MirrorInstalled(const SaveData* career, const OwnedVehicle* vehicle);
void ApplyMirror(Engine::Node* root, bool on);

} // namespace Torvella::AllodolaSim::AllodolaDetailFixes
