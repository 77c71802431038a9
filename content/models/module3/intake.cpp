#include "engine/core/random.h"
#include "places.h"

/// From the crankcase to the carburettor: studs, gasket, manifold, spigot and felt ring.
namespace Torvella::Models {

using namespace EngineModule3Spec;

namespace {

constexpr float Stud = 6, StudPitch = 1;        // M6
constexpr float FlangeY = GasketT + ManFlangeT; // where the washers lie, from the crankcase's face
constexpr float WasherT = 1.6f;

/// The two fasteners, numbered from 1, on the face.
Solid OnStud(int number, const Solid& upright, float height) {
	const float side = number == 1 ? -1.f : 1.f;
	return OnIntake(upright.Moved({side * IntakeStudSpacing / 2, height, 0}));
}

Outline Flange(float holes) {
	const float half = IntakeStudSpacing / 2;
	return IntakeFlange() - Circle(holes).Copies({{half, 0}, {-half, 0}});
}

} // namespace

/// The first one ends before the crankcase's bolt that runs behind it.
template <int Number>
static Solid IntakeStud() {
	constexpr float Depth = Number == 1 ? 6.3f : 12, Outside = StudM6Len - Depth;
	const Solid shank = Cylinder(Stud + 0.03f, -StudPitch, 10, Along::Y, Vec2(0), 20);
	return OnStud(Number, shank.With(Thread(Stud, StudPitch, -Depth, 0)).With(Thread(Stud, StudPitch, 9, Outside)), 0);
}
static const Part Stud1("M3_Prigioniero_Collettore_1", {PbrKind::SteelZinc, 0.15f}, IntakeStud<1>);
static const Part Stud2("M3_Prigioniero_Collettore_2", {PbrKind::SteelZinc, 0.15f}, IntakeStud<2>);

template <int Number>
static Solid IntakeWasher() {
	return OnStud(Number, FlatWasher(12, 6.3f, WasherT), FlangeY);
}
static const Part Washer1("M3_Rondella_Collettore_1", {PbrKind::SteelZinc, 0.2f}, IntakeWasher<1>);
static const Part Washer2("M3_Rondella_Collettore_2", {PbrKind::SteelZinc, 0.2f}, IntakeWasher<2>);

template <int Number>
static Solid IntakeNut() {
	return OnStud(Number, Nut(10, 5, Stud, StudPitch), FlangeY + WasherT);
}
static const Part Nut1("M3_Dado_Collettore_1", {PbrKind::SteelZinc, 0.2f}, IntakeNut<1>);
static const Part Nut2("M3_Dado_Collettore_2", {PbrKind::SteelZinc, 0.2f}, IntakeNut<2>);

static const Part GasketPart("M3_Guarnizione_Collettore", {PbrKind::Gasket, 0.05f},
							 [] { return OnIntake(Extrude(Flange(6.6f) - Circle(IntakeDuct + 0.6f), 0, GasketT)); });

/// A bender leaves no corner where a bend begins: the same way with softer changes, a point every 3 mm.
static std::vector<Vec3> Bent(const std::vector<Vec3>& path) {
	std::vector<Vec3> soft;
	for (size_t i = 1; i < path.size(); ++i) {
		const int pieces = std::max(1, Engine::CeilToInt(glm::distance(path[i], path[i - 1]) / 3));
		for (int k = 0; k < pieces; ++k) soft.push_back(glm::mix(path[i - 1], path[i], float(k) / float(pieces)));
	}
	soft.push_back(path.back());
	for (int round = 0; round < 24; ++round) {
		const std::vector<Vec3> last = soft;
		for (size_t i = 1; i + 1 < soft.size(); ++i) soft[i] = (last[i - 1] + 2.f * last[i] + last[i + 1]) / 4.f;
	}
	return soft;
}

/// A drawn tube, bent twice and welded to its flange.
static const Part Manifold("M3_Collettore", {PbrKind::Nickel, 0.4f, 0.01f}, [] {
	Vec3 way;
	std::vector<Vec3> path = ManifoldPath(way);
	const Vec3 normal = IntakeNormal();
	path = Bent(path);
	path.front() -= normal * 4.f; // into the flange
	Solid manifold = OnIntake(Extrude(Flange(6.6f), GasketT, FlangeY)) + Wire(ManOd, path);
	path.front() -= normal * 6.f;
	path.back() += way;
	manifold -= Wire(ManId, path);
	return Plain(manifold).With(OnIntake(WeldRing(ManOd / 2 + 0.5f, FlangeY + 0.5f, 4, 20, 1)));
});

/// Slips over the manifold's end; its collar holds the felt ring.
static const Part Spigot("M3_Bocchettone", {PbrKind::AluMachined, 0.2f}, [] {
	const float r = BocchOd / 2, inner = ManOd / 2 + 0.02f, from = 3 - BocchLen;
	const Outline section = Pen(ManId / 2, 0.1f)
								.To(inner, 0.1f)
								.To(inner, from)
								.To(r + 3.5f, from)
								.To(r + 3.5f, from + 2.5f)
								.To(r, from + 2.5f)
								.To(r, 2.4f)
								.To(r - 0.6f, 3)
								.To(ManId / 2, 3)
								.Close();
	return OnManifold(Lathe(section, Along::Y, 0, 360, 40));
});

/// Punched from a thick mat: square in section, and woolly all over.
static const Part Felt("M3_Feltro", {PbrKind::BrakeLining, 0.5f}, [] {
	constexpr int Steps = 72;
	constexpr float Inner = BocchOd / 2 + 0.1f, From = 5.5f - BocchLen, Wool = 0.3f;
	constexpr Vec2 Section[] = {{0, 0.3f},    {0.3f, 0},     {3.3f, 0},     {3.7f, 0.3f},  {3.7f, 1.6f},  {3.7f, 2.9f},
								{3.7f, 4.1f}, {3.4f, 4.45f}, {2.4f, 4.45f}, {1.3f, 4.45f}, {0.3f, 4.45f}, {0, 4.1f}};
	Engine::Random random(3);
	Rings rings(Steps);
	for (int i = 0; i < Steps; ++i)
		for (const Vec2 at : Section) {
			const float out = at.x * (1 - Wool / 3.7f * random.NextFloat()),
						up = at.y + (at.y > 2 ? -Wool : Wool) * 0.6f * random.NextFloat();
			const Vec2 round = Polar(Inner + out, 360.f * float(i) / Steps);
			rings[size_t(i)].push_back({round.x, From + up, round.y});
		}
	return OnManifold(Skinned(rings, Ends::Joined));
});

} // namespace Torvella::Models
