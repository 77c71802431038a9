/*
 * Both gaskets are flat extrusions of the joint outlines, the base one filling the height between
 * deck and cylinder foot.
 */
#include "data/engine_layout/engine_module1.h"
#include "joints.h"
#include "part.h"

namespace Torvella::Models {

using namespace EngineModule1Spec;

static const Part Base("M1_Guarnizione_Base", {PbrKind::Gasket, 0.05f},
					   [] { return Extrude(CylinderJoint(), DeckHeight, CylBaseY()); });

static const Part Centre("M1_Guarnizione_Carter", {PbrKind::Gasket, 0.05f}, [] {
	std::vector<Vec2> bolts;
	for (const M1CaseBolt& bolt : CaseBolts) bolts.push_back({bolt.x, bolt.y});
	// Half the thickness lies on either side of z = 0. Holes of 7.6 mm leave an M7 bolt 0.3 mm all
	// round.
	return Extrude(CaseJoint() - Circle(7.6f).Copies(bolts), -CaseGasket / 2, CaseGasket / 2, Along::Z);
});

} // namespace Torvella::Models
