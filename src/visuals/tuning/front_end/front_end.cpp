/*
 * Swaps the model's own front end for a built one when a fork or shocks are fitted, and brings it
 * back when neither is. Apply spreads the new parts over three groups: one that stands still, one
 * that turns with the wheel and one on the handlebar cover. A plan text tells whether the standing
 * group is still up to date; if not, all three are removed and built anew. BuildPreview makes
 * single parts round a node's origin.
 */
#include "visuals/tuning/front_end/front_end.h"

#include "data/catalogue/part_function.h"
#include "visuals/tuning/front_end/layout.h"
#include "visuals/tuning/tuning_part.h"

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;

static constexpr std::string_view Tyre = "ALD_ruota_ant_pneumatico", HandlebarCover = "ALD_cuffia_manubrio",
								  RightLever = "ALD_leva_dx";
/// Of the model's own front end.
static constexpr std::string_view Hidden[] = {"ALD_forcella",
											  "ALD_braccio_oscillante",
											  "ALD_molla_ant",
											  "ALD_ammortizzatore_ant",
											  "ALD_traversa_forcella",
											  "ALD_ruota_ant_tamburo",
											  "ALD_ruota_ant_cappellotto_int",
											  "ALD_canotto_inferiore"};

MaterialPtr Mat(const AllodolaMaterials::Finish& finish) {
	const MaterialPtr material =
		AllodolaMaterials::Get("fe_" + std::string(finish.key), finish.colour, finish.metallic, finish.smoothness);
	material->Set("_Cull", 0.f);
	return material;
}

// Searches by name through the tree, as two of the groups hang on parts of the model. The loop
// counts on Destroy taking a node out of Find's reach at once.
static void Remove(Node& root) {
	for (const std::string_view group : {StaticName, SpinName, BarName})
		while (Node* old = root.Find(group)) old->Destroy();
}

static Box DefaultLever(Vec3 wheel) {
	return Box::FromCentre({0.28f, wheel.y + 0.79f, wheel.z - 0.27f}, {0.12f, 0.03f, 0.04f});
}

static void BuildStandingParts(const Ctx& ctx, const ChassisSetup& setup, const CaliperPlace& caliper) {
	Leg(ctx);
	setup.fork ? LinkCnc(ctx, caliper) : LinkStock(ctx);
	setup.shocks ? GasShock(ctx) : StockShock(ctx);
	// The disc brake comes with the fork; shocks alone keep the drum.
	if (!setup.fork) return BrakePlate(ctx);
	Caliper(ctx, caliper);
	HoseLower(ctx, caliper);
}

void Apply(Node* root, const ChassisSetup& setup) {
	if (!root) return;
	const bool fitted = setup.fork || setup.shocks;
	Box tyre;
	// Without a tyre there is no centre to build round, so this leaves before any part of the
	// model is hidden.
	if (fitted && !AllodolaModelParts::LocalBounds(root, Tyre, tyre)) return Remove(*root);
	for (const std::string_view part : Hidden) AllodolaModelParts::SetOwnVisible(root, part, !fitted);
	if (!fitted) return Remove(*root);

	Node* cover = AllodolaModelParts::Find(root, HandlebarCover);
	const bool hasWheel = AllodolaModelParts::Mounted(root, Tyre),
			   hasBar = cover && AllodolaModelParts::Mounted(root, HandlebarCover);
	// Has to name all that should cause a rebuild; a choice left out of it would leave the old
	// parts in place.
	const std::string plan = TuningPart::Plan(setup.fork, setup.shocks, setup.discDiaMm, hasWheel, hasBar);
	const Node* old = root->Child(StaticName);
	if (old && old->Get<TuningPart>()->plan == plan) return;
	Remove(*root);

	const Vec3 middle{0, tyre.Centre().y, tyre.Centre().z};
	// Never smaller than DiscR. Above that, a 220 mm disc has a radius of 110 and its caliper sits
	// at 98.
	const float discRadius = std::max(setup.discDiaMm, 2 * DiscR) / 2;
	constexpr float CaliperInside = 12; // mm, of the disc's rim
	/// A group that moves with a part of the model, but counts the scooter's own millimetres.
	const auto groupOn = [&](Node& part, std::string_view name) -> Node& {
		Node& group = *TuningPart::Renew(part, name, plan);
		// The part may be turned or shifted, so the group takes the scooter's pose at building
		// time and follows the part from there.
		group.SetPose(root->Position(), root->Rotation());
		return group;
	};
	BuildStandingParts({*root, *TuningPart::Renew(*root, StaticName, plan), middle, true}, setup,
					   {setup.fork ? discRadius - CaliperInside : StockCaliperR});
	if (hasWheel) {
		const Ctx wheel{*root, groupOn(*AllodolaModelParts::Find(root, Tyre)->Parent(), SpinName), middle, true};
		setup.fork ? HubCarrier(wheel), Disc(wheel, discRadius) : Drum(wheel);
	}
	if (hasBar && setup.fork) {
		Box lever;
		if (!AllodolaModelParts::LocalBounds(root, RightLever, lever)) lever = DefaultLever(middle);
		Pump({*root, groupOn(*cover, BarName), middle}, lever, false);
	}
}

// Adds to `root` without clearing it, so give it a fresh node. For a function not listed it builds
// nothing and returns false.
bool BuildPreview(Node& root, std::string_view function) {
	const Ctx ctx{root, root, Vec3(0)};
	const CaliperPlace caliper{StockCaliperR};
	if (function == PartFunctions::BrakePump)
		Pump(ctx, DefaultLever(Vec3(0)), true);
	else if (function == PartFunctions::Suspension)
		GasShock(ctx);
	else if (function == PartFunctions::BrakeDisc)
		Disc(ctx, DiscR);
	else if (function == PartFunctions::BrakeConversion)
		LinkCnc(ctx, caliper), Leg(ctx);
	else if (function == PartFunctions::BrakeCaliper)
		Caliper(ctx, caliper);
	else if (function == PartFunctions::BrakeHose)
		HoseLower(ctx, caliper);
	else if (function == PartFunctions::BrakeHub)
		HubCarrier(ctx);
	else
		return false;
	return true;
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
