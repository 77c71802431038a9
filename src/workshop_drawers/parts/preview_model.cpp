/*
 * Builds the 3D model of a catalogue part below a pivot and reports its caption, bounds and number
 * of pieces. The part's function picks a recipe: engine models with their places, or a function
 * that builds the shape in code. Build carries it out under one holder node, measures the result,
 * adds what marks a tuned crankcase or a five-speed gearbox, then measures again and shifts the
 * holder so that the model's middle lies on the pivot. Loaded meshes stay in the PreviewModels
 * object for later parts.
 */
#include "workshop_drawers/parts/preview_model.h"

#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/text.h"
#include "simulation/engine/gears.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/seat_and_rims.h"
#include "visuals/exhaust/exhaust_builder.h"
#include "visuals/scooter/model_parts.h"
#include "visuals/tuning/front_end/front_end.h"
#include "visuals/tuning/wheels.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_scene/engine_stand/part_models.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaVisualPrim::Box;

namespace {

constexpr int StockGears = 4;
constexpr float GoodShock = 0.08f; // steering precision from which on a shock absorber is one for the front
constexpr std::string_view FourthGear = "M2_Ingranaggio_4";

/// Of what a preview is made.
struct Recipe {
	std::vector<M1Part> placements = {};
	bool dedicated = false; // the very part, not a look-alike
	std::string caption = "";
	int gears = 0; // of a gearbox
	std::function<void(Node& holder)> makeByCode = nullptr;
};

template <class Test>
void Take(std::vector<M1Part>& into, std::vector<M1Part> module, const Test& test) {
	for (M1Part& part : module)
		if (test(part.id)) into.push_back(std::move(part));
}

Recipe Crankcase(const PartData& part) {
	Recipe recipe;
	Take(recipe.placements, EngineModule1Spec::Parts(),
		 [](std::string_view id) { return id == "m1_semicarter_frizione" || id == "m1_semicarter_volano"; });
	recipe.caption = std::string("semicarter Vudazaruzo") +
					 (ShopCatalog::IsStock(&part) ? " originali" : " rinforzati, finitura CNC") +
					 (PreviewModels::Reed(part) ? " con pacco lamellare" : "");
	return recipe;
}

Recipe Gearbox(const PartData& part) {
	Recipe recipe;
	Take(recipe.placements, EngineModule2Spec::Parts(), [](std::string_view id) {
		return id == "m2_multiplo" || id == "m2_asse_ruota" || id == "m2_crociera" ||
			   (id.starts_with("m2_ingranaggio_") && id != "m2_ingranaggio_avviamento");
	});
	const size_t ratios = AllodolaBuildFactory::GearRatios(&part).size();
	// A part without ratios of its own counts as a stock box of 4. With 5 ratios the caption names
	// the fifth gear, and Build adds it after the placed models.
	recipe.gears = ratios > 0 ? int(ratios) : StockGears;
	const std::string count = std::to_string(recipe.gears);
	recipe.caption = "gruppo cambio " + count + " marce: multiplo, " + count + " ingranaggi sull'asse ruota, crociera" +
					 (recipe.gears > StockGears ? " (5ª marcia e spessore calibrato aggiunti)" : "");
	return recipe;
}

Recipe Exhaust(const PartData& part) {
	using namespace ArtisanalExhaust3DBuilder;
	const ExhaustModel model = ExhaustModelFor(&part);
	const int group = Group(model);
	Recipe recipe{.dedicated = true};
	recipe.caption = std::to_string(int(model)) + ". " + std::string(Names[size_t(model)]) + " (gruppo " +
					 std::to_string(group) + ": " + std::string(GroupNames[size_t(group)]) + ")";
	recipe.makeByCode = [model](Node& holder) { BuildFull(model, holder); };
	return recipe;
}

/// What stands upright in the shop's window, turned by so much.
Quat Upright(const Node& holder, float turn) { return glm::inverse(holder.LocalRotation()) * Euler(0, turn, 0); }

// A shock absorber without a chassis spec, or with a precision under 0.08, is left to the later
// choices of RecipeFor.
bool IsFrontEnd(const PartData& part, const std::string& function) {
	const ChassisPartSpec* spec = ChassisCatalog::Spec(part.id);
	return ChassisCatalog::IsDiscKitFn(function) ||
		   (function == PartFunctions::Suspension && spec && spec->precision >= GoodShock);
}

Recipe FrontEnd(const std::string& function) {
	Recipe recipe{.dedicated = true, .caption = "ammortizzatore anteriore a gas con serbatoio piggyback"};
	const auto piece = std::ranges::find(ChassisCatalog::DiscKit, function);
	// The place in the kit gives the number: the third entry has i = 2 and reads "pezzo 3 di 6". A
	// function outside the kit leaves i at the kit's size, and the caption stays that of the shock
	// absorber.
	if (const size_t i = size_t(piece - std::begin(ChassisCatalog::DiscKit)); i < std::size(ChassisCatalog::DiscKit))
		recipe.caption = "kit freno a disco, pezzo " + std::to_string(i + 1) +
						 " di 6: " + std::string(ChassisCatalog::DiscKitNames[i]);
	recipe.makeByCode = [function](Node& holder) {
		Node& place = Node::Create("Avantreno_Anteprima", &holder);
		// Build rolls the holder by 90 degrees; Upright undoes that, so the piece stands straight
		// below the pivot, turned by 90 degrees about the vertical.
		place.SetLocalRotation(Upright(holder, 90));
		AllodolaFrontEnd::BuildPreview(place, function);
	};
	return recipe;
}

// The builder keeps a reference to the part, so it must run while the part lives; Build runs it
// before it returns.
Recipe Wheel(const PartData& part, const std::string& function) {
	const bool tyre = function == PartFunctions::Tyres, alloy = WheelSystem::IsAlloy(&part);
	Recipe recipe{.dedicated = true,
				  .caption = tyre    ? "gomma 3.00-10 (Ø 406 x 82 mm) col battistrada scolpito"
							 : alloy ? "cerchio in lega tubeless da 10 pollici"
									 : "cerchio scomponibile in lamiera"};
	if (tyre || alloy)
		recipe.makeByCode = [&part](Node& holder) {
			WheelSystem::BuildPreview(holder, part).SetLocalRotation(Upright(holder, 25));
		};
	return recipe;
}

// What no test claims, such as a shock absorber of low precision, ends at EngineModule3Spec, which
// also says whether the model is a dedicated one.
Recipe RecipeFor(const PartData& part) {
	const std::string function = PartFunction(&part);
	if (function == PartFunctions::Exhaust) return Exhaust(part);
	if (IsFrontEnd(part, function)) return FrontEnd(function);
	if (function == PartFunctions::Tyres || function == PartFunctions::Rims) return Wheel(part, function);
	if (function == PartFunctions::Crankcase) return Crankcase(part);
	if (function == PartFunctions::Gearbox) return Gearbox(part);
	EngineModule3Spec::PartPreview preview = EngineModule3Spec::PreviewParts(&part);
	return {std::move(preview.parts), preview.dedicated, std::move(preview.note)};
}

Engine::Box BoundsBelow(const Node& node) {
	Engine::Box bounds;
	for (const Renderer* renderer : node.AllBelow<Renderer>()) bounds.Add(renderer->MeshBounds());
	return bounds;
}

// What sets a tuned part apart from the stock one

void BrightenMetal(const Node& holder) {
	for (MeshRenderer* renderer : holder.AllBelow<MeshRenderer>()) {
		Overrides look = renderer->GetOverrides();
		look.Set("_BaseColor", Colour(0.80f, 0.82f, 0.85f));
		look.Set("_Metallic", 0.9f);
		look.Set("_Smoothness", 0.78f);
		renderer->SetOverrides(std::move(look));
	}
}

/// How high the model reaches there: above a rectangle around a place.
float HeightAt(const Node& holder, Vec3 place, Vec2 halfSize) {
	// Works on vertices in world space: a face that crosses the rectangle without a vertex
	// strictly inside it does not count.
	float highest = -INFINITY;
	for (const MeshRenderer* renderer : holder.AllBelow<MeshRenderer>())
		for (const Vec3& vertex : renderer->GetMesh()->vertices) {
			const Vec3 point = renderer->node().ToWorld(vertex);
			if (std::abs(point.x - place.x) < halfSize.x && std::abs(point.z - place.z) < halfSize.y)
				highest = std::max(highest, point.y);
		}
	return highest;
}

/// Stands on the crankcase, over its middle; `size` is its length.
void AddReedBlock(Node& holder, const Engine::Box& crankcase, float size) {
	const MaterialPtr black = AllodolaMaterials::BlackAnodic;
	const MaterialPtr carbon = AllodolaMaterials::Carbon;
	const Vec3 measures = Vec3(1.2f, 0.8f, 1) * size;
	Vec3 place = crankcase.Centre();
	// Example: a crankcase with a diagonal of 0.2 m gives a size of 0.018, so the block measures
	// 21.6 x 14.4 x 18 mm and its centre lies 5.76 mm above the highest vertex found. That is less
	// than half its height, so it sinks in a little.
	place.y = HeightAt(holder, place, {measures.x / 2, measures.z / 2}) + 0.4f * measures.y;
	Node& block = Box(holder, "Pacco_lamellare", Vec3(0), measures, black);
	// A world pose without rotation: with the holder's roll the block would lie on its side.
	block.SetPose(place, Quat(1, 0, 0, 0));
	for (const float side : {-1.f, 1.f})
		Box(block, "Petalo", {0.22f * side, 0.55f, 0}, {0.35f, 0.05f, 0.85f}, carbon).SetLocalEuler({0, 0, 25 * side});
}

/// Beside the fourth, a little smaller, behind the shim that sets its play. False = there is no fourth.
bool AddFifthGear(Node& holder, const PreviewModel& shown, const ModelPtr& gearModel) {
	Node* fourth = nullptr;
	for (Node* child : holder.Children())
		if (child->name.starts_with(FourthGear)) fourth = child;
	const Renderer* face = fourth ? fourth->GetBelow<Renderer>() : nullptr;
	if (!face || !gearModel || shown.bounds.Empty()) return false;

	const Vec3 size = face->MeshBounds().Size();
	// A gear is flat, so its thinnest side gives the shaft's direction: 50 x 12 x 50 mm gives 1,
	// the y axis. On a tie x goes before y, and y before z.
	const int along = size.x <= size.y && size.x <= size.z ? 0 : size.y <= size.z ? 1 : 2; // its shaft's axis
	Vec3 axis(0);
	axis[along] = 1;

	Node& fifth = gearModel->Instantiate(&holder);
	fifth.name = "Ingranaggio_5a";
	// With a gear 12 mm thick the two places lie 13.8 mm apart and the shim sits halfway, at 6.9
	// mm. The factors 1.15 and 0.575 must change together.
	fifth.SetPose(fourth->Position() + axis * (1.15f * size[along]), fourth->Rotation());
	fifth.SetLocalScale(0.94f * fourth->LocalScale());

	constexpr float ShimMm = 1.5f;
	Vec3 shim = size / 2.f;
	shim[along] = ShimMm / 1000;
	const MaterialPtr steel = AllodolaMaterials::MilledSteel;
	Box(holder, "Spessore_calibrato", Vec3(0), shim, steel)
		.SetPose(fourth->Position() + axis * (0.575f * size[along]), Quat(1, 0, 0, 0));
	return true;
}

} // namespace

bool PreviewModels::Reed(const PartData& part) { return Contains(Lower(part.name + " " + part.note), "lamell"); }

ModelPtr PreviewModels::Load(const std::string& mesh) {
	const auto [known, isNew] = models.try_emplace(mesh);
	// A missing mesh leaves its null entry in the map, so it is looked for once.
	if (isNew && HasPartModel(mesh)) known->second = LoadPartModel(mesh);
	return known->second;
}

// Makes a new holder at each call and removes none, so clearing the pivot is up to the caller.
PreviewModel PreviewModels::Build(const PartData* part, Node& pivot) {
	PreviewModel shown;
	if (!part) return shown;
	const Recipe recipe = RecipeFor(*part);
	Node& holder = Node::Create("Pezzo", &pivot);
	holder.SetLocalEuler({0, 0, 90}); // the cylinder lies, as on the scooter
	for (const M1Part& placement : recipe.placements) {
		const ModelPtr model = Load(placement.mesh);
		if (!model) continue;
		model->Instantiate(&holder).SetLocalPose(placement.posMm * 0.001f, placement.Rot());
		++shown.pieces;
	}
	if (recipe.makeByCode) {
		const size_t before = holder.AllBelow<Renderer>().size();
		recipe.makeByCode(holder);
		shown.pieces += int(holder.AllBelow<Renderer>().size() - before);
	}
	// Measured before the extras, because the reed block takes its size and place from these
	// bounds; measured again after them, because they may reach further out.
	shown.bounds = BoundsBelow(holder);
	if (shown.bounds.Empty()) {
		shown.caption = "Anteprima 3D non disponibile: mancano le quote di questo pezzo";
		return shown;
	}

	if (PartFunction(part) == PartFunctions::Crankcase) {
		const float radius = glm::length(shown.bounds.Size()) / 2;
		// Comes before the reed block, since it recolours every mesh below the holder and would
		// spoil the block's black and carbon.
		if (!ShopCatalog::IsStock(part)) BrightenMetal(holder);
		if (Reed(*part)) AddReedBlock(holder, shown.bounds, 0.18f * radius);
	}
	if (recipe.gears > StockGears) shown.pieces += AddFifthGear(holder, shown, Load(std::string(FourthGear)));
	shown.bounds = BoundsBelow(holder);

	const Vec3 toMiddle = pivot.Position() - shown.bounds.Centre();
	holder.SetPosition(holder.Position() + toMiddle);
	// The bounds are shifted along with the model instead of being measured once more: x from
	// -0.01 to 0.07 around a pivot at 0 becomes -0.04 to 0.04.
	shown.bounds = {shown.bounds.min + toMiddle, shown.bounds.max + toMiddle};
	shown.caption = (recipe.dedicated ? "Modello 3D dedicato: " : "Modello 3D indicativo: ") + recipe.caption;
	return shown;
}

} // namespace Torvella::AllodolaSim
