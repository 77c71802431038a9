/*
 * Draws a new front mudguard, its crest and a collar for the steering tube as meshes in the root's
 * frame, then hangs them on the model's nodes. `Shape` holds the profile: `Shell` and `Crest`
 * sample it along z, and `AddCollar` asks it where the tube's axis meets the sheet. The tyre's
 * renderer gives centre and radius, the body probe the tube's box. The collar is made before the
 * crest, because the crest starts at the collar's foot.
 */
#include "visuals/scooter/body/body_mudguard.h"

#include <algorithm>

#include "visuals/scooter/body/body_probe.h"
#include "visuals/scooter/body/body_sheet.h"
#include "visuals/scooter/model_parts.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

constexpr std::string_view Name = "Parafango_Anteriore_Procedurale", CrestName = "Cresta_Parafango_Procedurale";
constexpr std::string_view CollarName = "ALD_collare_forcella", MudguardName = "ALD_parafango_ant";

/// The mudguard's shape along the scooter; metres in the root's frame.
class Shape {
public:
	Shape(Vec3 tyreCentre, float tyreRadius) : centre{0, tyreCentre.y, tyreCentre.z}, tyre(tyreRadius) {}

	static constexpr float Sheet = 0.0015f, LowerEdge = 0.205f, P = 3.4f;

	Vec3 centre; // of the tyre
	float tyre;  // its radius
	// Members are initialised in the order of their declaration: `radius` reads `tyre`, and the
	// next line reads `centre` and `radius`. Keep that order when moving them.
	float radius = tyre + 0.024f + Sheet + 0.0007f;
	float rear = centre.z - radius, knee = centre.z + 0.7880108f * radius, tip = centre.z + radius + 0.032f;

	/// Height of the middle: round the tyre, then a bow down to the tip.
	float Crown(float z) const {
		if (z <= knee) return centre.y + std::sqrt(std::max(radius * radius - (z - centre.z) * (z - centre.z), 0.f));
		// The factors 0.788 and 0.616 put the knee on the circle, as their squares add up to 1.
		// The bow leaves it with the circle's own slope, 2 × 0.63997 = 0.78801 / 0.61566 = 1.28
		// downwards, so there is no crease.
		const float kneeY = centre.y + 0.6156615f * radius, control = kneeY - 0.6399708f * (tip - knee);
		const float t = InverseLerp(knee, tip, z), u = 1 - t;
		return kneeY * u * u + 2 * control * t * u + tipY * t * t;
	}
	float Edge(float z) const {
		const float rises = centre.z + 0.11f;
		// The exponent delays the climb: halfway between `rises` and `tip` the edge has gained
		// only about 22 % of it (0.5 to the power of 2.2).
		return LowerEdge + (tipY - 0.01f - LowerEdge) * std::pow(InverseLerp(rises, tip, z), 2.2f);
	}
	// The width opens in a round curve over the first 6 cm, then blends into the nose from 11.5 to
	// 17.5 cm ahead of the tyre's centre. `Narrowest` also keeps `Skin` from dividing by zero.
	float HalfWidth(float z) const {
		constexpr float Widest = 0.0995f, Opening = 0.06f, Narrowest = 0.006f;
		const float open = 1 - InverseLerp(rear, rear + Opening, z), ahead = z - centre.z;
		const float width = Widest * std::pow(1 - std::pow(open, 2.2f), 1 / 2.2f);
		const float blend = SmoothStep(0, 1, (ahead - 0.115f) / 0.06f);
		return std::max(Lerp(width, NoseHalfWidth(ahead), blend), Narrowest);
	}
	/// Height above a point, or minus infinity beside the mudguard.
	float Skin(float x, float z) const {
		if (z <= rear || z >= tip || std::abs(x) >= HalfWidth(z) || Crown(z) <= Edge(z)) return -INFINITY;
		// A superellipse: halfway out the sheet still has 97 % of its height, then it drops
		// steeply to the edge.
		const float part = std::abs(x) / HalfWidth(z);
		return Edge(z) + std::pow(1 - std::pow(part, P), 1 / P) * (Crown(z) - Edge(z));
	}

private:
	/// The nose hugs the tyre and ends in a point.
	float NoseHalfWidth(float ahead) const {
		constexpr float Hug = 0.066f;
		const float bend = std::max(ahead - (tyre - 0.042f), 0.f), beyond = tyre + 0.008f;
		const float round = Sheet + std::sqrt(std::max(Hug * Hug - bend * bend, 0.f));
		if (ahead <= beyond) return round;
		// At `beyond`, `bend` is 0.05 and √(0.066² − 0.05²) = 0.04308, so the straight taper takes
		// over from the circle without a step.
		return std::max(round, Lerp(Sheet + 0.043081317f, 0.006f, InverseLerp(beyond, tip - centre.z, ahead)));
	}

	float tipY = centre.y + 0.066f;
};

/// The line about which the handlebar turns.
struct SteeringAxis {
	Vec3 foot, up;
	explicit SteeringAxis(const AllodolaBodyProbe& probe) {
		const Vec3 size = probe.tubeMax - probe.tubeMin;
		const float r = size.x / 2;
		float tilt = 0.33161256f; // 19°
		// The box includes the tube's thickness, whose share depends on the tilt that is sought;
		// so each round starts from the tilt of the one before. The lower limit of 0.01 keeps the
		// height positive.
		for (int i = 0; i < 3; ++i)
			tilt = std::atan2(std::max(size.z - 2 * r / std::cos(tilt), 0.f),
							  std::max(size.y - 2 * r * std::sin(tilt), 0.01f));
		foot = {(probe.tubeMin.x + probe.tubeMax.x) / 2, probe.tubeMin.y + r * std::sin(tilt),
				probe.tubeMax.z - r / std::cos(tilt) - 0.015f};
		up = {0, std::cos(tilt), -std::sin(tilt)};
	}
	Vec3 At(float y) const { return foot + up * ((y - foot.y) / up.y); }
};

/// Gives a node a mesh that was drawn in the root's frame.
void Wear(const Node& root, MeshRenderer& renderer, const MeshPtr& mesh) {
	// The points are converted in place, so the mesh must be new and not shared: a second pass
	// would convert them twice.
	for (Vec3& vertex : mesh->vertices) vertex = renderer.node().ToLocal(root.ToWorld(vertex));
	mesh->RecalculateNormals();
	mesh->Changed();
	renderer.SetMesh(mesh);
}

/// Both faces of the sheet in one closed section: from the left edge over the crown to the right one, and back inside.
MeshPtr Shell(const Shape& shape) {
	constexpr int Stations = 97, Across = 33;
	return BentSheet(std::string(Name), Stations, 2 * Across + 1, [&](int i, int j) {
		// Column 66 repeats column 0 and closes the section. Columns 0 to 32 run from left to
		// right outside, 33 to 65 back inside, which makes the inner face look inwards.
		const int k = j % (2 * Across);
		const bool inside = k >= Across;
		const float angle = Pi * float(inside ? k - Across : Across - 1 - k) / (Across - 1);
		const float z = Lerp(shape.rear, shape.tip, float(i) / (Stations - 1));
		// Cosine and sine to the power of 2 / P lie on the same superellipse that `Skin` computes,
		// so the collar meets the drawn sheet.
		const auto bow = [](float part) { return std::copysign(std::pow(std::abs(part), 2 / Shape::P), part); };
		const float thick = inside ? Shape::Sheet : 0;
		const float rise = std::max(shape.Crown(z) - shape.Edge(z) - thick, 0.f);
		return Vec3{(shape.HalfWidth(z) - thick) * bow(std::cos(angle)),
					shape.Edge(z) + rise * bow(std::max(std::sin(angle), 0.f)), z};
	});
}

/// From the mudguard up round the steering tube. Returns where it begins.
Vec3 AddCollar(Node& root, Node& mudguard, const Shape& shape, const AllodolaBodyProbe& probe) {
	constexpr float Radius = 0.0255f, Step = 0.004f;
	const SteeringAxis axis(probe);
	const float top = std::max(probe.fenderMax.y + 0.004f, probe.tubeMin.y) + 0.006f;
	// Walks down the axis until the sheet is as high as the point. Beside the mudguard `Skin` is
	// minus infinity, so the walk goes on there, down to `LowerEdge` at the latest.
	float y = top;
	while (y > Shape::LowerEdge && shape.Skin(axis.At(y).x, axis.At(y).z) < y) y -= Step;
	Node* collar =
		ChassisMeshes::Tube(root, CollarName, axis.At(y), axis.At(top), Radius, 32, AllodolaMaterials::Chrome);
	if (collar) collar->SetParent(&mudguard);
	return axis.At(y);
}

/// A ridge along the crown, tapered at both ends.
MeshPtr Crest(const Shape& shape, float from) {
	constexpr int Stations = 57;
	static constexpr Vec2 Section[] = {
		{-0.0042f, -0.001f}, {-0.0032f, 0.0055f}, {0, 0.0085f}, {0.0032f, 0.0055f}, {0.0042f, -0.001f}};
	return BentSheet(std::string(CrestName), Stations, int(std::size(Section)), [&](int i, int j) {
		const float t = float(i) / (Stations - 1), z = Lerp(from, shape.tip - 0.034f, t);
		const float full = std::pow(std::max(std::sin(Pi * t), 0.f), 0.35f);
		const Vec2 point = Section[j];
		// Only points above the crown flatten towards the ends; the two at the foot stay 1 mm deep
		// in the sheet, so that no gap opens.
		return Vec3{point.x * (0.5f + 0.5f * full), shape.Crown(z) + point.y * (point.y > 0 ? full : 1), z};
	});
}

void HideSpringAndShock(const NodeMap& parts, const Node& mudguard) {
	const auto hide = [](Node* part) {
		if (Renderer* renderer = part ? part->Get<Renderer>() : nullptr) renderer->SetEnabled(false);
	};
	hide(FindIn(parts, "ALD_molla_ant"));
	hide(FindIn(parts, "ALD_ammortizzatore_ant"));
	for (const Renderer* renderer : mudguard.AllBelow<Renderer>())
		if (renderer->node().name.starts_with("ALD_parafango_ant__")) hide(&renderer->node());
}

} // namespace

void AllodolaFrontFender::Apply(Node& root, const NodeMap& parts) {
	const auto probe = AllodolaBodyProbe::Load();
	Node* mudguard = FindIn(parts, MudguardName);
	MeshRenderer* sheet = mudguard ? mudguard->Get<MeshRenderer>() : nullptr;
	const Node* tyre = FindIn(parts, "ALD_ruota_ant_pneumatico");
	const Renderer* tyreShape = tyre ? tyre->Get<Renderer>() : nullptr;
	// Checked before the first change, so that a model without one of these keeps its mudguard
	// whole.
	if (!probe || !probe->HasNose() || !sheet || !tyreShape) return;

	const Box round = tyreShape->MeshBounds();
	const Shape shape(root.ToLocal(round.Centre()), round.Size().y / 2 / root.Scale().y);
	Wear(root, *sheet, Shell(shape));
	// The new mesh has a single submesh, so one material is enough.
	if (!sheet->Materials().empty()) sheet->SetMaterial(MaterialPtr(sheet->Materials()[0]));
	HideSpringAndShock(parts, *mudguard);

	// `AddCollar` hangs the collar below the mudguard; without this a second call would leave two.
	if (Node* old = mudguard->Child(CollarName)) old->Destroy();
	const Vec3 collar = AddCollar(root, *mudguard, shape, *probe);
	const Node* crest = FindIn(parts, "ALD_cresta_parafango");
	MeshRenderer* ridge = crest ? crest->Get<MeshRenderer>() : nullptr;
	if (!ridge) return;
	Wear(root, *ridge, Crest(shape, collar.z));
	ridge->SetMaterial(AllodolaMaterials::Get("alluminio_satinato", {0.8f, 0.81f, 0.83f}, 1, 0.42f));
}

} // namespace Torvella::AllodolaSim
