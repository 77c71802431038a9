/*
 * Brings the engine on the stand into line with the vehicle in the session: part versions, exhaust
 * shape, number of gears, scored cylinder. ActiveVariants is the hub: it compares the installed
 * parts with those it saw last and, on a change, works out the versions anew and then refreshes
 * exhaust and gears. Both refreshes do nothing until the view is built, and both remember what
 * they last showed, so that repeated calls cost little. ApplySeizedLook stands apart from this
 * chain and follows a flag on the vehicle.
 */
#include "data/catalogue/part_function.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/gears.h"
#include "visuals/exhaust/exhaust_builder.h"
#include "workshop_scene/engine_stand/engine_block_view.h"

/// What the engine on its stand shows of the parts that this very scooter has: other versions, another exhaust, a fifth
/// gear, a seized cylinder.
namespace Torvella::AllodolaSim {

using namespace Engine;

static PartPtr InstalledPart(const WorkshopSession* session, std::string_view function) {
	if (!session || !session->save || !session->vehicle) return nullptr;
	return AllodolaBuildFactory::Installed(*session->save, session->vehicle.get(), function);
}

/// Null = the default versions. Whatever depends on the installed parts is brought up to date when they change.
const EngineModule3Spec::VariantSet* EngineBlockView::ActiveVariants(const WorkshopSession* session) {
	if (!session || !session->save || !session->vehicle) return nullptr;
	// The order counts: the same parts listed differently give another key and so one more
	// refresh.
	std::string key = Join(session->vehicle->installedItemUids, "|");
	if (!active || key != activeKey) {
		// Stored before the refreshes below, so that a nested call during them finds the key
		// unchanged and does not start over.
		activeKey = std::move(key);
		active = EngineModule3Spec::ActiveVariants(
			[&](std::string_view function) { return InstalledPart(session, function); });
		RefreshExhaustModel();
		RefreshGears(session);
	}
	// Points into what `active` holds. The next change of parts replaces that, so the pointer is
	// not for keeping.
	return &*active;
}

// ------------------------------------------------------------------------------------------------------ exhaust

static int CurrentExhaustModel() {
	return int(ExhaustModelFor(InstalledPart(WorkshopSession::Current().get(), "Exhaust").get()));
}

Node* EngineBlockView::BuildExhaust(const M1Part& part, ExhaustModel model, Node& parent) {
	namespace Exhausts = ArtisanalExhaust3DBuilder;
	// A body comes back by address and is never null, whereas a silencer may be, so callers have
	// to check.
	return IsExhaustBody(part) ? &Exhausts::BuildBody(model, parent) : Exhausts::BuildSilencer(model, parent);
}

/// Gives one copy of an exhaust part the shape of the installed exhaust.
void EngineBlockView::Reskin(Node& copy, const M1Part& part) {
	if (!IsExhaust(part)) return;
	exModel = ShownExhaustModel = CurrentExhaustModel();
	// Gone at once, because RefreshExhaustModel measures the copy straight afterwards and the old
	// meshes would still count.
	for (MeshRenderer* renderer : copy.AllBelow<MeshRenderer>()) renderer->DestroyNow();
	// A list of its own, as destroying a child changes the one it came from.
	const std::vector<Node*> children(copy.Children().begin(), copy.Children().end());
	for (Node* child : children)
		if (child->name.starts_with("Marmitta_") || child->name.starts_with("Silenziatore_")) child->DestroyNow();
	if (Node* exhaust = BuildExhaust(part, ExhaustModel(exModel), copy)) exhaust->SetLayerBelow(copy.layer);
}

void EngineBlockView::RefreshExhaustModel() {
	if (!built || CurrentExhaustModel() == exModel) return;
	for (Inst& inst : parts) {
		if (!IsExhaust(inst.p)) continue;
		// Measured before Reskin, while the copy still has its old shape.
		const float oldHeight = LayDown(inst).y;
		Reskin(*inst.mounted, inst.p);
		Reskin(*inst.loose, inst.p);
		const float newHeight = LayDown(inst).y; // it stands where the earlier one stood
		// LayDown centres the copy on its pivot, so half of the growth goes downwards. From 0.10 m
		// to 0.16 m high, the pivot rises by 0.03 m and the underside stays on the shelf.
		inst.pivot->SetLocalPosition(inst.pivot->LocalPosition() + Up * ((newHeight - oldHeight) / 2));
		// The grab spheres hang directly below the copies under names that Reskin does not remove,
		// so they have to go here before the part is taken anew.
		for (const auto& grab : {inst.anchorPt->grabMounted, inst.anchorPt->grabLoose})
			if (grab) grab->node().DestroyNow();
		TakeAnew(inst);
		inst.variantOn ? Apply(inst) : Hide(inst);
	}
}

// -------------------------------------------------------------------------------------------------------- gears

static constexpr std::string_view FourthGear = "m2_ingranaggio_4";
// SetGears finds the old group by its name. The suffix marks the single meshes, which RendBounds
// leaves out and FifthGearRenderers counts.
static constexpr std::string_view FifthName = "Ingranaggio_5a_marcia", FifthSuffix = "_5a";

/// Around all meshes below a copy, shown or not, but not around the added gear.
static Box RendBounds(const Node& copy) {
	Box bounds;
	for (const MeshRenderer* renderer : copy.AllBelow<MeshRenderer>())
		if (!renderer->node().name.ends_with(FifthSuffix)) bounds.Add(renderer->MeshBounds());
	return bounds;
}

/// A copy of the fourth gear's meshes, `offset` further along the shaft and a little turned.
static void AddFifthGear(Node& fourth, Vec3 offset) {
	// Collected before the group exists below the same node, or the walk could meet the copies
	// too.
	const std::vector<MeshRenderer*> sources = fourth.AllBelow<MeshRenderer>();
	Node& group = Node::Create(FifthName, &fourth);
	for (const MeshRenderer* source : sources) {
		if (!source->GetMesh()) continue;
		const Node& from = source->node();
		Node& gear =
			MeshRenderer::Create(from.name + std::string(FifthSuffix), &group, source->GetMesh(), source->Materials())
				.node();
		// The group has no offset yet, so each copy lies exactly on its source, turned by 9
		// degrees about its own upward axis. Moving the group afterwards shifts them all together.
		gear.SetPose(from.Position(), from.Rotation() * AngleAxis(9, Up));
		gear.SetLocalScale(from.LocalScale());
		gear.layer = from.layer;
	}
	group.SetLocalPosition(offset);
}

void EngineBlockView::RefreshGears(const WorkshopSession* session) {
	const PartPtr gearbox = InstalledPart(session, PartFunctions::Gearbox);
	const size_t ratios = AllodolaBuildFactory::GearRatios(gearbox.get()).size();
	// A gearbox without known ratios counts as one with four gears.
	SetGears(ratios > 0 ? int(ratios) : 4);
}

void EngineBlockView::SetGears(int gears) {
	if (!built || gears == gearsShown) return;
	gearsShown = ShownGears = gears;
	Inst* third = ById("m2_ingranaggio_3");
	Inst* fourth = ById(FourthGear);
	if (!third || !fourth) return;

	// The fifth gear goes as far beyond the fourth as that is from the third: with centres at 0.02
	// and 0.05, it comes to 0.08. An earlier fifth gear has to stay out of the bounds, or it would
	// pull the fourth's centre to about 0.065 and stretch the step.
	const Vec3 step = RendBounds(*fourth->mounted).Centre() - RendBounds(*third->mounted).Centre();
	// In the copy's own frame, so that the same offset also suits the loose copy, however that
	// lies on the trolley.
	const Vec3 offset = fourth->mounted->DirectionToLocal(step);
	for (Node* copy : {fourth->mounted.Get(), fourth->loose.Get()}) {
		if (!copy) continue;
		// Removed first in any case: going back to four gears leaves none, and going from five to
		// six does not pile up a second one.
		if (Node* old = copy->Child(FifthName)) old->DestroyNow();
		if (gears > 4) AddFifthGear(*copy, offset);
	}
	TakeRenderers(*fourth);
	if (fourth->variantOn) Apply(*fourth);
}

int EngineBlockView::FifthGearRenderers() const {
	const auto fourth =
		std::find_if(parts.begin(), parts.end(), [](const Inst& inst) { return inst.p.id == FourthGear; });
	if (fourth == parts.end()) return 0;
	const auto isFifth = [](const MeshRenderer* renderer) { return renderer->node().name.ends_with(FifthSuffix); };
	const std::vector<MeshRenderer*> all = fourth->mounted->AllBelow<MeshRenderer>();
	return int(std::count_if(all.begin(), all.end(), isFifth));
}

// ------------------------------------------------------------------------------------------------------ seizure

/// Dark and bright streaks along the stroke, as a piston leaves them that has stuck.
static TexturePtr ScoredTexture() {
	constexpr int Size = 256;
	// Made on the first call and shared from then on. The fixed seed gives the same streaks in
	// every run.
	static const TexturePtr texture = [] {
		Random random(7);
		float streaks[Size];
		for (float& streak : streaks) streak = random.NextFloat();
		Bytes pixels;
		pixels.reserve(Size * Size * 4);
		for (int row = 0; row < Size; ++row)
			for (const float streak : streaks) {
				// One random value a column sets its darkness over all rows, which makes the
				// streaks: 0.9 gives 0.25, 0.7 gives 0.55, 0.5 gives 0.85.
				const float depth = streak > 0.82f ? 0.25f : streak > 0.6f ? 0.55f : 0.85f;
				// Between 0 and 0.1, shifted from column to column. At depth 0.85 the red channel
				// thus drifts between 195 and 217 along a streak.
				const float wave = (std::sin(0.05f * float(row) + 3 * streak) * 0.5f + 0.5f) * 0.1f;
				for (const float channel : {(wave + 0.9f) * depth, (wave + 0.82f) * depth, 0.72f * depth, 1.f})
					pixels.push_back(uint8_t(std::lround(Clamp01(channel) * 255)));
			}
		return Texture::Create("Grippato_rigature", Size, Size, pixels);
	}();
	return texture;
}

void EngineBlockView::ApplySeizedLook(const WorkshopSession* session) {
	const bool seized = session && session->vehicle && session->vehicle->cylinderSeized;
	if (seizedShown == seized) return;
	seizedShown = seized;
	// Stays empty for a cylinder that is not seized. It is handed to the renderers all the same,
	// to take the streaks off again.
	Overrides look;
	if (seized) {
		look.Set("_BaseMap", ScoredTexture());
		look.Set("_BaseColor", Colour{0.62f, 0.58f, 0.54f});
		look.Set("_Smoothness", 0.25f);
	}
	for (const std::string_view id : {"m1_pistone", "m1_cilindro"})
		if (const Inst* inst = ById(id))
			for (const auto& renderers : {inst->mountedR, inst->looseR})
				for (const Handle<MeshRenderer>& renderer : renderers) renderer->SetOverrides(look);
}

} // namespace Torvella::AllodolaSim
