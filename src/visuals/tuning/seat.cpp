/*
 * Swaps the scooter's seat for a built one. Apply hides the model's seat and strap, asks
 * TuningPart::Renew for an empty node and takes the box of the model's seat, from which
 * BuildRacingSeat or BuildSaddle shapes the new one. Both describe their long bodies as a Loft,
 * which SeatLoft turns into a closed mesh through LoftPoint. The seat's id serves as the plan, so
 * a second call with the same seat ends before anything is built.
 */
#include "visuals/tuning/seat.h"

#include "visuals/scooter/body/body_probe.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/body_field.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::SeatSystem {

using namespace Engine;
using AllodolaSim::AllodolaMaterials::Carbon;
using AllodolaSim::AllodolaMaterials::Finish;
namespace Parts = AllodolaSim::AllodolaModelParts;

namespace {

constexpr std::string_view TunedSeat = "Sella_Elaborata", ModelSeat = "ALD_sella", ModelStrap = "ALD_cinghia_sella",
						   ModelFrame = "ALD_serbatoio_telaio";

constexpr Finish Alcantara{"alcantara", {0.13f, 0.13f, 0.14f}, 0, 0.15f},
	Leatherette{"similpelle_nera", {0.06f, 0.06f, 0.07f}, 0, 0.45f};

/// A long body drawn through rings. All in metres; u runs from 0 at its rear end to 1 at its front.
struct Loft {
	float middle, rear, front;                    // x, z, z
	std::function<float(float z)> base;           // height of its lower side
	std::function<float(float u)> half;           // width to each side
	std::function<float(float u)> thick;          // height of it
	std::function<float(float x, float z)> under; // what its underside follows; may be empty
};

constexpr int Rings = 48, Points = 32;

// One point of the rounded outline at a ring: point 0 lies at the +x side, 8 on top, 16 at the
// other side and 24 below.
Vec3 LoftPoint(const Loft& loft, int ring, int point) {
	constexpr float Clearance = 0.0008f; // m, to what is below
	const float u = float(ring) / Rings, z = loft.rear + u * (loft.front - loft.rear);
	const double angle = 2 * glm::pi<double>() * point / Points, s = std::sin(angle), k = std::cos(angle);
	const float x = loft.middle + loft.half(u) * float(std::copysign(std::pow(std::abs(k), 0.45), k));
	const float radius = loft.thick(u) / 2, base = loft.base(z);
	if (s >= 0) return {x, base + radius + radius * float(std::pow(s, 0.7)), z};
	// The small exponent makes the underside nearly flat: at point 17, -s is 0.195 and its power
	// 0.82, so the point is already down to 0.18 of the radius. `under` is asked at this x, so the
	// underside follows the body across the width too.
	return {x, (loft.under ? loft.under(x, z) + Clearance : base) + radius * float(1 - std::pow(-s, 0.12)), z};
}

void SeatLoft(Node& parent, std::string_view name, const Loft& loft, const MaterialPtr& material) {
	const auto mesh = std::make_shared<Mesh>(std::string(name));
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	for (int ring = 0; ring <= Rings; ++ring)
		for (int point = 0; point < Points; ++point) {
			mesh->vertices.push_back(LoftPoint(loft, ring, point));
			if (ring == Rings) continue;
			const uint32_t a = uint32_t(Points * ring + point), b = uint32_t(Points * ring + (point + 1) % Points);
			corners.insert(corners.end(), {a, b, a + Points, b, b + Points, a + Points});
		}
	for (const int ring : {0, Rings}) {
		// The index is read before the centre is added: 49 rings of 32 points make it 1568 at the
		// rear, then 1569 in front.
		const uint32_t first = uint32_t(ring * Points), centre = uint32_t(mesh->vertices.size());
		Vec3 sum(0);
		for (uint32_t k = 0; k < Points; ++k) sum += mesh->vertices[first + k];
		mesh->vertices.push_back(sum / float(Points));
		for (uint32_t k = 0; k < Points; ++k) {
			const uint32_t here = first + k, next = first + (k + 1) % Points;
			// The two ends face opposite ways, so their triangles run in opposite order.
			corners.insert(corners.end(), {centre, ring ? here : next, ring ? next : here});
		}
	}
	mesh->RecalculateNormals();
	mesh->Changed();
	MeshRenderer::Create(name, &parent, mesh, {material});
}

void BuildRacingSeat(Node& root, Node& seat, const Box& stock) {
	const float width = stock.Size().x;
	const std::optional<BodyField> field = RuntimeBodyField(root, stock, width / 2);
	const auto probe = AllodolaSim::AllodolaBodyProbe::Load();
	// The field goes first, then a probe that has a seat, then the bottom of the stock box, which
	// is level along z.
	const auto bodyTop = [&](float z) {
		if (field) return field->Center(z);
		return probe && probe->HasSeat() ? probe->SeatTop(z) : stock.min.y;
	};

	Loft shell{stock.Centre().x, stock.min.z + 0.04f, stock.max.z - 0.02f, bodyTop, {}, {}, {}};
	shell.half = [&](float u) { return (0.8f + 0.06f * std::sin(Pi * u)) * width / 2; };
	// Falls from 0.085 at the rear to 0.03 at u = 0.22, where both branches meet; at 0.11 it is
	// 0.0575.
	shell.thick = [](float u) { return u < 0.22f ? 0.085f - 0.055f * u / 0.22f : 0.03f; }; // a hump behind the rider
	if (field) shell.under = [&](float x, float z) { return field->At(x, z); };
	SeatLoft(seat, "Guscio", shell, Carbon);

	// Starts at 24 % of the shell, just in front of the hump. The shell is 0.03 thick there, and
	// the same 0.03 in `base` lays the cushion on top of it.
	Loft cushion{shell.middle, shell.rear + 0.24f * (shell.front - shell.rear), shell.front - 0.015f, {}, {}, {}, {}};
	cushion.base = [&](float z) { return bodyTop(z) + 0.03f; };
	cushion.half = [&](float) { return 0.36f * width; };
	cushion.thick = [](float u) { return 0.028f * std::sqrt(std::sin(Pi * Clamp01(u)) + 0.05f); };
	SeatLoft(seat, "Cuscino", cushion, Alcantara);
}

/// A padded block in the place of a unit cube: full faces, round edges.
MeshPtr SoftBlock() {
	constexpr uint32_t Steps = 10, Row = Steps + 1;
	const auto mesh = std::make_shared<Mesh>("Imbottito");
	std::vector<uint32_t>& corners = mesh->submeshes.emplace_back();
	for (int axis = 0; axis < 3; ++axis)
		for (const float side : {-1.f, 1.f}) {
			const uint32_t first = uint32_t(mesh->vertices.size());
			for (uint32_t i = 0; i < Row * Row; ++i) {
				Vec3 on;
				on[axis] = side;
				on[(axis + 1) % 3] = side * (2 * float(i % Row) / Steps - 1);
				on[(axis + 2) % 3] = 2 * float(i / Row) / Steps - 1;
				const Vec3 cubes = on * on * on;
				// Dividing by the fourth root of the summed fourth powers rounds the cube: the
				// centre of a face stays at 0.5, while the corner (1, 1, 1) comes in to 0.38 on
				// each axis. The cubes point along the slope of that shape, hence the normals.
				mesh->vertices.push_back(on / (2 * std::pow(glm::dot(on, cubes), 0.25f)));
				mesh->normals.push_back(glm::normalize(cubes));
				if (i % Row == Steps || i / Row == Steps) continue;
				const uint32_t a = first + i, b = a + Row;
				corners.insert(corners.end(), {a, a + 1, b, a + 1, b + 1, b});
			}
		}
	mesh->Changed();
	return mesh;
}

/// Where a saddle begins and ends, z.
Vec2 SaddleEnds(const Box& stock) {
	// For the fallback box in Apply, with centre 0.3 and length 0.62, `half` is 0.31 and `middle`
	// 0.331, so the ends are 0.114 and 0.548.
	const float half = stock.Size().z / 2, middle = stock.Centre().z + 0.1f * half;
	return {middle - 0.7f * half, middle + 0.7f * half};
}

void BuildSaddle(Node& seat, const Box& stock) {
	const Vec3 centre = stock.Centre(), half = stock.Size() / 2.f;
	const Vec2 ends = SaddleEnds(stock);
	const Vec3 middle{centre.x, centre.y + half.y - 0.04f, (ends.x + ends.y) / 2};
	constexpr float High = 0.09f;
	Loft pad{middle.x, ends.x, ends.y, {}, {}, {}, {}};
	// 1.02 keeps the root above zero: it gives 0.14 at the ends, where the pad is still 0.013
	// thick.
	const auto round = [](float u) { return std::sqrt(1.02f - std::pow(2 * u - 1, 8.f)); }; // at its ends
	pad.base = [&](float) { return middle.y - High / 2; };                                  // flat on the tank
	pad.half = [&](float u) { return 0.95f * half.x * (0.75f + 0.25f * round(u)); };
	pad.thick = [&](float u) { return High * round(u); };
	SeatLoft(seat, "Imbottitura", pad, Leatherette);
	Node& hump = MeshRenderer::Create("Gobba", &seat, SoftBlock(), {Leatherette}).node();
	hump.SetLocalPose(middle + Vec3(0, 0.05f, -0.66f * half.z), Euler(-20, 0, 0));
	hump.SetLocalScale({0.8f * 2 * half.x, 0.08f, 0.09f});
}

/// The model's frame under the seat is as long as the stock one and would stand out from under a saddle. Without
/// ends it gets its own length back.
void FitFrame(Node& root, std::optional<Vec2> ends) {
	Node* frame = Parts::Find(&root, ModelFrame);
	if (!frame) return;
	// Reset before measuring, or each call would work from a frame that is already shortened.
	frame->SetLocalPosition(Vec3(0));
	frame->SetLocalScale(Vec3(1));
	Box bounds;
	if (!ends || !Parts::LocalBounds(&root, ModelFrame, bounds)) return;
	frame->SetLocalScale({1, 1, (ends->y - ends->x) / bounds.Size().z});
	// Scaling can move the rear end as well, so it is measured again before the shift onto the
	// saddle's rear.
	Parts::LocalBounds(&root, ModelFrame, bounds);
	frame->SetLocalPosition({0, 0, ends->x - bounds.min.z});
}

} // namespace

void Apply(Node* root, const PartData* seat) {
	if (!root) return;
	const bool tuned = seat && seat->id != Stock;
	for (const std::string_view part : {ModelSeat, ModelStrap}) {
		Parts::SetVisible(root, part, !tuned);
		Parts::SetOwnVisible(root, part, !tuned); // its screws stand beside it
	}
	if (!tuned) FitFrame(*root, {});
	if (!tuned || !Parts::Mounted(root, ModelSeat)) return AllodolaSim::TuningPart::Remove(*root, TunedSeat);

	Node* built = AllodolaSim::TuningPart::Renew(*root, TunedSeat, seat->id);
	// Null means that this seat is built already, and the frame was fitted along with it.
	if (!built) return;
	Box stock;
	if (!Parts::LocalBounds(root, ModelSeat, stock)) stock = Box::FromCentre({0, 0.74f, 0.3f}, {0.24f, 0.1f, 0.62f});
	const bool racing = seat->id.find("racing") != seat->id.npos;
	// A racing seat needs the call too: a saddle that was there before has left the frame short.
	FitFrame(*root, racing ? std::nullopt : std::optional(SaddleEnds(stock)));
	if (racing)
		BuildRacingSeat(*root, *built, stock);
	else
		BuildSaddle(*built, stock);
}

} // namespace Torvella::SeatSystem
