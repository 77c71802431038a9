/*
 * Corrects the scooter's body using measurements loaded by AllodolaBodyProbe. Apply shifts the
 * listed parts up or down and, when `front` is set and the probe has nose data, slims the steering
 * tube and builds a cover before it. The cover's shape is computed from the probe, that is from
 * the tube before slimming, so Nose applies TubeScale and TubeBack itself and must agree with
 * SlimSteeringTube.
 */
#include "visuals/scooter/body/body_fixes.h"

#include <algorithm>

#include "visuals/scooter/body/body_probe.h"
#include "visuals/scooter/body/body_sheet.h"
#include "visuals/scooter/model_parts.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static void Move(Node& node, Vec3 by) { node.SetPosition(node.Position() + by); }

static void SlimSteeringTube(const Node& root, const NodeMap& parts) {
	Node* tube = FindIn(parts, "ALD_canotto_sterzo");
	const MeshRenderer* renderer = tube ? tube->Get<MeshRenderer>() : nullptr;
	if (!renderer || !renderer->GetMesh()) return;
	const std::vector<Node*> children(tube->Children().begin(), tube->Children().end());
	// Detached while the tube is scaled and moved, so that they keep their own size and place.
	for (Node* child : children) child->SetParent(nullptr);

	const Vec3 middle = renderer->MeshBounds().Centre(), size = renderer->GetMesh()->bounds.Size();
	// The mesh's longest side is the tube's length and keeps its scale: a mesh of 0.05 by 0.3 by
	// 0.05 gives 1, so x and z get thinner.
	const int longest = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
	Vec3 thinner{AllodolaBodyFixes::TubeScale};
	thinner[longest] = 1;
	tube->SetLocalScale(tube->LocalScale() * thinner);
	// Scaling works about the node's origin, which need not be the tube's middle. The bounds are
	// measured again to undo that drift, then the tube goes back by TubeBack.
	Move(*tube, middle - renderer->MeshBounds().Centre() - AllodolaBodyFixes::TubeBack * root.ForwardAxis());

	for (Node* child : children) child->SetParent(tube);
}

namespace {

/// The cover in front of the steering tube, between mudguard and handlebar, m.
struct Nose {
	const AllodolaBodyProbe& probe;
	float tubeRadius = (probe.tubeMax.x - probe.tubeMin.x) / 2 * AllodolaBodyFixes::TubeScale;
	// The measured front, less the radius lost by slimming and less the shift backwards.
	float tubeFront =
		tubeRadius - (probe.tubeMax.x - probe.tubeMin.x) / 2 + probe.tubeMax.z - AllodolaBodyFixes::TubeBack;
	float front = tubeFront + 0.008f;
	float middle = (probe.tubeMin.x + probe.tubeMax.x) / 2;
	// The higher of two limits, and for the top the lower of two: the cover stays within the
	// tube's length and 4 mm clear of its neighbours.
	float bottom = std::max(probe.fenderMax.y + 0.004f, probe.tubeMin.y);
	float top = std::min(probe.cuffiaMin.y - 0.004f, probe.tubeMax.y);

	// `up`: 0 = bottom, 1 = top.
	float Height(float up) const { return bottom + (top - bottom) * up; }
	float HalfWidth(float up) const { return tubeRadius + 0.045f - 0.025f * up; }
	Vec3 Point(float up, float angle) const {
		const float y = Height(up), x = HalfWidth(up) * std::cos(angle);
		const float shield = probe.ShieldFront(y, 0);
		// In floats the sine of Pi can fall just below 0, and a fractional power of that is not a
		// number, hence the max. The power makes the front blunt: at 30 degrees the bulge is
		// already 0.66, not 0.5.
		const float bulge = std::pow(std::max(std::sin(angle), 0.f), 0.6f);
		return {middle + x, y,
				std::max(shield + std::max(front - shield, 0.006f) * bulge, probe.ShieldFront(y, x))}; // never sunk in
	}
};

} // namespace

static Node& AddNose(Node& root, const Nose& nose, const MaterialPtr& paint) {
	constexpr int Rows = 21, Columns = 17;
	const MeshPtr mesh = BentSheet(std::string(AllodolaBodyFixes::NoseName), Rows, Columns, [&](int i, int j) {
		return nose.Point(float(i) / (Rows - 1), Pi * float(j) / (Columns - 1));
	});
	for (const bool top : {false, true}) {
		const float y = top ? nose.top : nose.bottom;
		// Counts on the sheet's vertices lying row by row: the top row starts at 20 * 17 = 340.
		// Each end is closed by a fan of 16 triangles around a new vertex on the shield.
		const uint32_t centre = uint32_t(mesh->vertices.size()), first = top ? (Rows - 1) * Columns : 0;
		mesh->vertices.push_back({nose.middle, y, nose.probe.ShieldFront(y, 0)});
		for (uint32_t a = first; a + 1 < first + Columns; ++a) {
			const uint32_t b = a + 1;
			// The top's triangles run the other way round, so that the two ends face in opposite
			// directions.
			mesh->submeshes[0].insert(mesh->submeshes[0].end(), {centre, top ? b : a, top ? a : b});
		}
	}
	mesh->RecalculateNormals();
	mesh->Changed();
	Node& node = MeshRenderer::Create(AllodolaBodyFixes::NoseName, &root, mesh, {paint}).node();

	const MaterialPtr chrome = AllodolaMaterials::Chrome;
	Node& grille = Node::Create("ALD_griglia_clacson", &node);
	for (int k = 0; k < 4; ++k) {
		const float up = 0.08f + 0.045f * float(k), y = nose.Height(up);
		// Half the bar's depth of 3 mm, so its back touches the surface.
		const float z = std::max(nose.probe.ShieldFront(y, 0), nose.front) + 0.0015f;
		AllodolaVisualPrim::Box(grille, "Griglia_clacson_" + std::to_string(k), {nose.middle, y, z},
								{1.1f * nose.HalfWidth(up), 0.004f, 0.003f}, chrome);
	}
	return node;
}

void AllodolaBodyFixes::Apply(Node* root, const NodeMap& parts, bool front) {
	const auto probe = AllodolaBodyProbe::Load();
	if (!probe || !root) return;
	// The two lists belong together by index; the shorter one sets the end if their lengths
	// differ.
	for (size_t i = 0; i < std::min(probe->fixName.size(), probe->fixDy.size()); ++i)
		if (Node* part = FindIn(parts, probe->fixName[i])) Move(*part, probe->fixDy[i] * root->UpAxis());

	if (!front || !probe->HasNose()) return;
	SlimSteeringTube(*root, parts);
	Node* body = FindIn(parts, "ALD_scocca");
	if (!body) return;
	// The old cover takes its grille along, as that is its child.
	if (Node* old = body->Child(NoseName)) old->Destroy();
	const MeshRenderer* painted = body->GetBelow<MeshRenderer>();
	const MaterialPtr paint = painted && !painted->Materials().empty() ? painted->Materials()[0] : nullptr;
	// Built under the root, whose coordinates the points are in, and only then hung under the
	// body.
	AddNose(*root, {*probe}, paint).SetParent(body);
}

} // namespace Torvella::AllodolaSim
