/*
 * Plays a mechanic who works on a vehicle through the screen alone, with mouse, finger or pad.
 * Taking a part off selects it, turns out its screws one by one and presses the button; putting it
 * back runs the other way. Selecting rests on projecting the part into the picture, casting rays
 * to see where it shows, touching there and turning the view when that fails. The disassembly
 * rules are only read, to know when a step has succeeded.
 */
#include "support/dismantler.h"

#include <stdexcept>

#include "engine/core/scenes.h"
#include "engine/gui/gui.h"
#include "engine/rays/collider.h"

namespace Torvella::Tests {

using namespace Engine;
using Hand = Mechanic::Hand;

static const Camera& Eye() { return *Camera::Main(); }

Dismantler::Dismantler(Driver& game) : game(game), hands(Scenes::First<DirectInteraction>()) {
	if (!hands) throw std::runtime_error("the frame's page is not open");
}

void Dismantler::WaitForStillness() {
	// Two points, because a camera that turns about the first would still move the second.
	const auto view = [] { return Eye().WorldToScreen(Vec3(0)) + Eye().WorldToScreen({1, 2, 3}); };
	// Gives up quietly after 200 frames, so callers go on even if the view still moves.
	for (int i = 0; i < 200; ++i) {
		const Vec3 before = view();
		game.Frames(1);
		if (glm::distance(before, view()) < 1) return;
	}
}

void Dismantler::Touch(Vec2 pixel) {
	switch (hand) {
	case Hand::Mouse:
		return game.Click(pixel);
	case Hand::Touch:
		game.Touch(1, pixel);
		return game.Lift(1);
	case Hand::Pad:
		MoveCross(pixel);
		game.Pad("buttonSouth");
	}
}

void Dismantler::MoveCross(Vec2 pixel) {
	game.Stick("leftStick", Vec2(0));
	for (int i = 0; i < 300; ++i) {
		// While the cross has no position the distance reads as zero and the loop ends at once.
		const Vec2 off = pixel - hands->cross.at.value_or(pixel);
		if (glm::length(off) < 8) break;
		// Full tilt from afar, a quarter within 60 pixels, so that the cross does not overshoot
		// the 8 pixel target.
		game.Stick("leftStick", Normalise(off) * (glm::length(off) > 60 ? 1 : 0.25f));
	}
	game.Stick("leftStick", Vec2(0));
}

/// Where the pointer would meet it, the middle first.
std::vector<Vec2> Dismantler::Spots(const std::string& name) const {
	const DetailedVehicleView& view = *hands->View();
	const Box box = DetailedVehicleView::PartBounds(*view.Find(name));
	const Vec3 middle = Eye().WorldToScreen(view.logic.Fastener(name) ? view.Find(name)->Position() : box.Centre());
	// Behind the camera, where a projected point means nothing.
	if (middle.z <= 0) return {};
	const Vec2 screen = Eye().PixelSize();
	const Rect free{0.23f * screen.x, 20, 0.5f * screen.x, 0.82f * screen.y}; // around it stand buttons
	std::vector<Vec2> spots;
	if (free.Contains(middle)) spots.push_back(middle); // there is a mark to press
	// Half the box's diagonal in rough pixels: 0.4 long at depth 2 on a screen 800 high gives 80,
	// so the grid reaches 48 to each side.
	const float reach = glm::length(box.Size()) / 2 / middle.z * Eye().PixelSize().y;
	for (float x = -0.6f; x < 0.7f; x += 0.2f)
		for (float y = -0.6f; y < 0.7f; y += 0.2f) {
			const Vec2 at = Vec2(middle) + Vec2(x, y) * reach;
			if (!free.Contains(at) || Gui::Covers(at)) continue;
			// With nothing selected only the nearest named part counts. With a part selected the
			// ray passes through others until it meets that one, so its screws can be found behind
			// them.
			for (const Collider::RayHit& hit : Rays::CastAll(Eye().ScreenToRay(at), 20)) {
				const auto owner = view.Resolve(hit.collider->node());
				if (owner.name.empty()) continue;
				if (owner.name == name) spots.push_back(at);
				if (hands->SelPart().empty() || owner.name == hands->SelPart()) break;
			}
		}
	return spots;
}

void Dismantler::Find(const std::string& name, const std::function<bool()>& done) {
	for (int side = 0; side < 12; ++side) {
		WaitForStillness();
		std::vector<Vec2> spots = Spots(name);
		if (spots.size() > 4) spots.resize(4);
		for (const Vec2 spot : spots) {
			Touch(spot);
			game.Frames(2);
			if (done()) return;
			// A missed screw leaves its part selected, so the next spot can be tried. A wrong part
			// has to be let go first.
			if (Rules().Fastener(name)) continue;
			Deselect(); // it was another part
			break;
		}
		if (hand == Hand::Pad) {
			// One of the twelve turns also tilts the view, to reach what can't be seen from the
			// first height.
			for (int i = 0; i < 30; ++i) game.Stick("rightStick", {1, side == 5 ? -1 : 0});
			game.Stick("rightStick", Vec2(0));
		} else {
			const Vec2 from = Eye().PixelSize() * Vec2(0.4f, 0.2f);
			game.Drag(from, from + Vec2(200, side == 5 ? -150 : 0));
		}
	}
	throw std::runtime_error(name + " is nowhere to be seen");
}

void Dismantler::Select(const std::string& part) {
	Find(part, [&] { return hands->SelPart() == part; });
}
void Dismantler::SelectScrew(const std::string& screw) {
	Find(screw, [&] { return hands->SelFast() == screw; });
}

void Dismantler::Deselect() {
	while (!hands->SelPart().empty()) hand == Hand::Pad ? game.Pad("buttonEast") : game.Click("< INDIETRO");
}

void Dismantler::Do(std::string_view button) {
	WaitForStillness(); // it follows the part
	hand == Hand::Pad ? game.Pad("start") : game.Click(button);
}

void Dismantler::SelectRemoved(const std::string& part) {
	if (hand == Hand::Pad) { // it has no list: from afar the parts on the floor are seen too
		game.Trigger("leftTrigger", 1);
		game.Seconds(1);
		game.Trigger("leftTrigger", 0);
		return Select(part);
	}
	game.Click("PEZZI SMONTATI (");
	game.Click(hands->Label(part));
	game.Click("CHIUDI ELENCO");
}

/// Holds the button, or circles the screw.
void Dismantler::Turn(const std::function<bool()>& done, bool loosen, float degreesAFrame) {
	WaitForStillness();
	const std::string screw = hands->SelFast();
	if (hand == Hand::Pad) {
		const char* button = loosen ? "buttonWest" : "buttonNorth";
		game.PadButton(button, true);
		game.Wait(done, 30);
		return game.PadButton(button, false);
	}
	const DetailedVehicleView& view = *hands->View();
	// Looking against the screw's axis counts as seeing its head; from the other side the circling
	// has to be reversed.
	const bool fromHead = glm::dot(Eye().node().ForwardAxis(), view.AxisWorld(screw)) < 0;
	// Loosening from the head adds degrees, tightening from the head subtracts them, and from
	// behind both swap.
	const float step = loosen == fromHead ? degreesAFrame : -degreesAFrame;
	float angle = 90;
	for (int frame = 0; frame < 600 && !done(); ++frame, angle += step) {
		const Vec2 around = Vec2(std::cos(angle * DegToRad), std::sin(angle * DegToRad)) * 80.f;
		// Projected anew each frame, so the circle stays around the screw if the view shifts.
		const Vec2 at = Vec2(Eye().WorldToScreen(view.Find(screw)->Position())) + around;
		if (hand == Hand::Touch) {
			game.Touch(1, at);
			continue;
		}
		game.MouseTo(at);
		// Pressed only once the pointer is on the circle, and then held until the end.
		if (frame == 0) game.MouseButton(true);
	}
	hand == Hand::Touch ? game.Lift(1) : game.MouseButton(false);
	game.Frames(1);
}

void Dismantler::TurnOut(const std::string& screw) {
	const FastenerRuntime* fastener = Rules().Fastener(screw);
	Turn([&] { return fastener->state == FastenerState::Removed; }, true, 80);
}

void Dismantler::Tighten(const std::string& screw) {
	const FastenerRuntime* fastener = Rules().Fastener(screw);
	// Large steps until the screw is in, then small ones, so that the torque rises slowly towards
	// 100. The pad ignores the step size and just holds its button.
	Turn([&] { return fastener->turnsOut <= 0; }, false, 80);
	Turn([&] { return fastener->torquePct >= 100; }, false, 5);
}

void Dismantler::TakeOff(const std::string& part) {
	Select(part);
	for (const std::string& screw : Rules().Part(part)->fasteners) {
		SelectScrew(screw);
		TurnOut(screw);
	}
	Do("TOGLI");
	// Pressing the button proves nothing by itself, so the rules are asked whether the part really
	// came off.
	if (!Rules().IsRemoved(part)) throw std::runtime_error(part + " does not come off");
	Deselect();
}

void Dismantler::PutBack(const std::string& part) {
	SelectRemoved(part);
	Do("RIMONTA");
	if (Rules().IsRemoved(part)) throw std::runtime_error(part + " does not go back");
	// The screws come after the part, the reverse of taking it off.
	for (const std::string& screw : Rules().Part(part)->fasteners) {
		SelectScrew(screw);
		Tighten(screw);
	}
	Deselect();
}

} // namespace Torvella::Tests
