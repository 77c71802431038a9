/*
 * Strings three control cables between frame and engine as sagging lines. `Connect` settles the
 * two ends and creates the line. `Draw` then works out the points from where the ends are now, so
 * a cable follows a moving block only if it is drawn again.
 */
#include "workshop_scene/lift/engine_mounting/control_cables.h"

#include "visuals/material_library.h"

namespace Torvella {

using namespace Engine;

std::vector<CableLink> ControlCables() {
	return {{"frizione", "Cavo frizione", "ALD_leva_sx"},
			{"cambio", "Cavo cambio", "ALD_cuffia_manubrio"},
			{"gas", "Cavo gas", "ALD_cuffia_manubrio"}};
}

/// A point on top of the block, for a model without the exact one.
static Node& MakeEnd(const std::string& name, Node& engine) {
	const Box box = DetailedVehicleView::PartBounds(engine);
	Node& end = Node::Create(name, &engine);
	// As a child of the block, the end moves along with it.
	end.SetPosition({box.Centre().x, box.max.y, box.Centre().z});
	return end;
}

std::string CableLink::Connect(const DetailedVehicleView& view, Node& engine) {
	const std::string anchor = "ANC_" + id;
	Node *exactFrame = view.Find(anchor + "_telaio"), *exactEngine = view.Find(anchor + "_motore");
	frameAnchor = exactFrame ? exactFrame : view.Find(fallbackFrameNode);
	// Nothing has been created yet and `connected` is still false, so the step stays open.
	if (!frameAnchor) return "Ancoraggio " + label + " lato telaio non presente nel modello";
	engineAnchor = exactEngine ? exactEngine : &MakeEnd(anchor + "_motore_provvisorio", engine);
	provisional = !exactFrame || !exactEngine;

	line = Node::Create("Cavo_" + id).Add<LineRenderer>();
	line->material = MaterialLibrary::Get("TV_Seat");
	line->width = 0.006f;
	line->capVertices = 4;
	connected = true;
	return label + " collegato" + (provisional ? " (ancoraggio provvisorio: il modello non ha il punto esatto)" : "");
}

/// It sags in a parabola by a share of its span.
void CableLink::Draw(float reveal) {
	constexpr int Points = 16;
	constexpr float Sag = 0.05f;
	if (!line || !engineAnchor || !frameAnchor) return;
	const Vec3 from = engineAnchor->Position(), to = frameAnchor->Position();
	line->points.clear();
	for (int i = 0; i < Points; ++i) {
		const float at = float(i) / (Points - 1) * reveal;
		// The factor 4 * at * (1 - at) is 0 at both ends and 1 in the middle, so a span of 1 m
		// hangs 0.05 m low there. A smaller `reveal` shows the first part of the same curve.
		line->points.push_back(Lerp(from, to, at) - Up * (Sag * glm::distance(from, to) * 4 * at * (1 - at)));
	}
}

void CableLink::Remove() {
	if (line) line->node().Destroy();
	connected = false;
}

} // namespace Torvella
