/*
 * Builds the bench's widgets in code and holds the few operations that move them or change their
 * texts. BuildUI makes the markers first, because the questions hang on their layer, and calls
 * Arrange last, because that reads the bars and the service buttons. Markers receive pixels and
 * convert them to canvas units through the canvas scale, while the bars are laid out as fractions
 * of the screen. Which services are active decides both how Arrange stacks them and what
 * GuideBottom reports.
 */
#include "workshop_scene/bench/bench_screen.h"

#include "engine/core/resources.h"
#include "engine/render/graphics.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/sprite_shapes.h"
#include "workshop_scene/bench/bench_areas.h"
#include "workshop_scene/slide_drawer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Button, AllodolaUI::Card, AllodolaUI::Inset, AllodolaUI::Label;

// ------------------------------------------------------------------------------------------------------- sprites

namespace {

// Half of it is 64, so the largest radius drawn below, 62, leaves a narrow free rim and the
// circles are not cut off at the sprite's edge.
constexpr int SpriteSize = 128; // pixels

// The radii are template arguments, so each pair gives a plain function that can be handed to
// Make. Annulus<60, 50> leaves a band 10 wide.
template <int Outer, int Inner>
float Annulus(Vec2 p) {
	return SpriteShapes::Cut(SpriteShapes::Disc(p, Outer), SpriteShapes::Disc(p, Inner));
}

SpritePtr Ring() {
	// Made at the first call and then shared: each image that asks for it gets the same sprite,
	// and tints it with its own colour. The other sprites here work alike.
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, Annulus<60, 50>);
	return sprite;
}
SpritePtr ThinRing() {
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, Annulus<60, 52>);
	return sprite;
}
SpritePtr ThickRing() {
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, Annulus<62, 45>);
	return sprite;
}
/// A ring with four ticks that point at its middle, and leave it free: the place may be as small as a screw.
SpritePtr Target() {
	using namespace SpriteShapes;
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, [](Vec2 p) {
		// Taking the absolute value folds the picture onto one quarter, so each box draws two
		// opposite ticks. Their middles lie 48 from the centre, just inside the ring's inner
		// radius of 51.
		const Vec2 off = glm::abs(p) - Vec2(0, 48), across = glm::abs(p) - Vec2(48, 0);
		return Join({Annulus<60, 51>(p), Box(off, {3, 10}), Box(across, {10, 3})});
	});
	return sprite;
}
SpritePtr Badge() {
	static const SpritePtr sprite =
		SpriteShapes::Make("BancoSprite", SpriteSize, [](Vec2 p) { return SpriteShapes::Disc(p, 62); });
	return sprite;
}
/// Points to the right.
SpritePtr Arrow() {
	using namespace SpriteShapes;
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, [](Vec2 p) {
		// Folding y lets one slanted line, from (8, 28) to the tip at (36, 0), draw both barbs of
		// the arrow.
		const Vec2 folded{p.x, std::abs(p.y)}, tip{36, 0};
		return Join({Line(folded, {-36, 0}, tip, 7), Line(folded, {8, 28}, tip, 7)});
	});
	return sprite;
}
SpritePtr Wrench() {
	static const SpritePtr sprite = [] {
		// Without the picture a ring stands in for the wrench. The choice is made once and kept,
		// so a picture that turns up later is not used.
		const auto picture = Resources::Load<Texture>("Textures/Garage/icona_chiave");
		return picture ? Sprite::Create(picture) : Ring();
	}();
	return sprite;
}

// ------------------------------------------------------------------------------------------------------- markers

constexpr int TagSize = 24, CaptionSize = 27, SubtitleSize = 23;

Image& NewImage(Node& parent, std::string_view name, SpritePtr sprite, Colour colour, float size) {
	Image& image = Image::Create(name, &parent, colour, std::move(sprite));
	image.Transform().SetPlace(Vec2(0.5f), Vec2(0.5f), Vec2(0), Vec2(size));
	// Markers lie above the area that catches presses on the workshop; if their images caught them
	// too, a ring would keep the press from getting through.
	image.catchesPointer = false;
	return image;
}

/// A line of text on a plate of its own, so that it can be read over anything.
BenchScreen::Tag Lbl(Node& parent, std::string_view name, int size, float y, FontStyle look = FontStyle::Normal) {
	// The plate starts with no size and hidden; Tag::Set gives it both its size and its visibility
	// together with the text.
	Image& plate = NewImage(parent, "Targa" + std::string(name), nullptr, BenchScreen::PlateBg, 0);
	plate.Transform().SetPosition({0, y});
	AllodolaUI::RoundCorners(plate, 8);
	plate.node().SetActive(false);
	Text& label = Label(plate.node(), name, "", size, {}, TextAnchor::MiddleCentre, look);
	TextStyle style = label.Style();
	// Tag::Set cuts the plate to the width of one line, so the text must not break to fit a plate
	// that is still narrow.
	style.wrap = false;
	label.SetStyle(style);
	KeepsTextSize::Give(label, size, 0); // the plate is cut to it
	return {plate.Transform(), label};
}

BenchScreen::Marker NewMarker(Node& layer, const std::string& name, Colour colour, SpritePtr sprite,
							  std::string_view caption) {
	BenchScreen::Marker marker;
	UiTransform& place = UiTransform::Create("Marcatore_" + name, &layer);
	place.SetPlace(Vec2(0), Vec2(0), Vec2(0), Vec2(10));
	marker.rt = place;
	marker.ring = NewImage(place.node(), "Anello", std::move(sprite), colour, 86);
	// A marker made without a caption, such as the reticle, keeps empty handles for pointer, label
	// and sub. PointTo, SetMarkerText and KeepTextsOff use them untested and are for captioned
	// markers.
	if (!caption.empty()) {
		marker.ring->SetEdges({{{0, 0, 0, 0.3f}, {1.5f, -1.5f}}}); // stands out on bright metal, too
		constexpr float PointerSize = 76;                          // canvas units
		marker.pointer = NewImage(place.node(), "Altrove", Badge(), BenchScreen::PlateBg, PointerSize);
		// The arrow hangs on the plate, so turning the plate in PointTo turns the arrow with it.
		NewImage(marker.pointer->node(), "Freccia", Arrow(), colour, PointerSize);
		marker.pointer->node().SetActive(false);
		marker.label = Lbl(place.node(), "Etichetta", TagSize, 0, FontStyle::Bold);
		marker.label.text->SetColour(colour);
		marker.label.Set(caption);
		marker.sub = Lbl(place.node(), "Nome", TagSize, 0);
	}
	place.node().SetActive(false);
	return marker;
}

/// On the rim of the ring: in its middle the wrench would hide the very screw.
void AddWrenchBadge(const BenchScreen::Marker& marker) {
	constexpr float Size = 40; // canvas units
	Image& badge = NewImage(marker.ring->node(), "Distintivo", Badge(), BenchScreen::CTight, Size);
	// The ring is 86 wide, so its edge is 43 from the middle. At 44 the badge sits on that edge,
	// and with a width of 40 it reaches inwards to 24, which leaves the middle free.
	badge.Transform().SetPosition({44, 0});
	NewImage(badge.node(), "Chiave", Wrench(), BenchScreen::PlateBg, 0.62f * Size);
}

/// All of it can be read, however small the screen.
void FitWhole(Text& text, int size, bool wrap = true) {
	TextStyle style = text.Style();
	style.wrap = wrap;
	text.SetStyle(style);
	KeepsTextSize::Give(text, size, 12);
}

/// Only what its tags say is bold.
void CaptionWithSmallPrint(const Engine::Button& button) {
	Text& text = *button.node().GetBelow<Text>();
	TextStyle style = text.Style();
	style.bold = false;
	style.lineSpacing = 1.1f;
	text.SetStyle(style);
}

// Hands back the same button, so that it can be wrapped round the call that creates one.
Engine::Button& Coloured(Engine::Button& button, Colour colour) {
	button.node().Get<Image>()->SetColour(colour);
	return button;
}

} // namespace

void BenchScreen::Marker::Show(Vec2 pixel) {
	shown = true;
	// KeepOnScreen works from this pixel, so Show has to come before SetMarkerText; otherwise the
	// texts are shifted for the marker's previous place.
	screen = pixel;
	rt->node().SetActive(true);
	rt->SetPixel(pixel);
}

void BenchScreen::Marker::Hide() {
	shown = false;
	rt->node().SetActive(false);
}

void BenchScreen::Marker::PointTo(std::optional<Vec2> direction) const {
	ring->SetEnabled(!direction);
	pointer->node().SetActive(direction.has_value());
	// The arrow is drawn pointing right, which is angle 0. A direction of (0, 1) gives atan2(1,
	// 0), 90 degrees, and the arrow points up. The length of the direction does not matter.
	if (direction) pointer->node().SetLocalEuler({0, 0, std::atan2(direction->y, direction->x) * RadToDeg});
}

void BenchScreen::Marker::SetMarkerText(std::string_view caption, std::string_view partName) const {
	label.Set(caption);
	sub.Set(partName);
	// After both texts are set, because the shift depends on the plate's new width.
	KeepOnScreen(label);
	KeepOnScreen(sub);
}

void BenchScreen::Marker::KeepTextsOff(float radius) {
	constexpr float Nearest = 70, Farthest = 170, HalfPlate = 22; // canvas units
	// The radius becomes canvas units, and half a plate is added so that the plate's edge and not
	// its middle clears the part. At scale 2 a radius of 120 pixels gives 60 + 22 = 82; a radius
	// of 20 gives 32 and is raised to 70, and one of 400 gives 222 and is held at 170.
	reach = std::clamp(radius / rt->GetCanvas()->Scale() + HalfPlate, Nearest, Farthest);
	// Just the height changes; x may hold the sideways shift from KeepOnScreen.
	label.plate->SetPosition({label.plate->Position().x, reach});
	sub.plate->SetPosition({sub.plate->Position().x, -reach});
}

/// Near the screen's side a text moves inwards, so that it can be read to its end.
void BenchScreen::Marker::KeepOnScreen(const Tag& tag) const {
	constexpr float Margin = 10; // canvas units
	const float scale = rt->GetCanvas()->Scale(), width = Graphics::ScreenSize().x / scale;
	const float x = screen.x / scale, half = tag.plate->Size().x / 2 + Margin;
	// A plate wider than the screen stays centred on its marker, since std::clamp needs its lower
	// bound not to exceed the upper. On a width of 1000 a plate of 180 gives half = 100, so a
	// marker at x = 40 has its text centred at 100.
	const float inside = half * 2 < width ? std::clamp(x, half, width - half) : x;
	// The plate's position counts from the marker, so what is stored is the shift, 60 in that
	// case, and not the place on the screen.
	tag.plate->SetPosition({inside - x, tag.plate->Position().y});
}

void BenchScreen::Tag::Set(std::string_view line) const {
	constexpr Vec2 Padding{12, 4}; // canvas units, on each side
	// Set first, because PreferredWidth below measures the text that is in place.
	text->SetText(line);
	plate->node().SetActive(!line.empty());
	// The height comes from the font size, so plates of one size stay equally high whatever
	// letters they show: size 24 gives 24 + 8 = 32. The width gets 24 on top of the text's own.
	plate->SetSizeDelta(Vec2(text->PreferredWidth(), text->Style().size) + 2.f * Padding);
}

// -------------------------------------------------------------------------------------------------------- screen

void BenchScreen::BuildUI(Node& root, const Node* hud) {
	BuildMarkers(root);
	BuildQuestions();
	BuildGuide(root);
	BuildServices(root);
	BuildAreaBar(root);
	Arrange(false);
	if (!hud) return;
	// Putting a bar at the hud's index pushes the hud one further up, so the index is read again
	// for each bar and each service. That keeps the hud drawn over them.
	for (const Handle<Node>& bar : {guideBox, areaBar}) bar->SetSiblingIndex(hud->SiblingIndex());
	for (const ButtonHandle& service : {rettificaBtn, sparesBtn, regrindBtn})
		service->node().SetSiblingIndex(hud->SiblingIndex());
}

/// Above the area that catches presses on the workshop, below everything else.
void BenchScreen::BuildMarkers(Node& root) {
	const Node* orbitArea = root.Child("AreaTelecamera");
	markersLayer = AllodolaUI::Rect(root, "Banco_Marcatori", {}).node();
	// Without the camera area the layer goes to the very bottom.
	markersLayer->SetSiblingIndex(orbitArea ? orbitArea->SiblingIndex() + 1 : 0);

	Node& layer = *markersLayer;
	mTake = NewMarker(layer, "Prendi", CTake, Ring(), "PRENDI");
	mMount = NewMarker(layer, "MontaQui", CMount, Target(), "MONTA QUI");
	mRemove = NewMarker(layer, "Togli", CTake, Ring(), "TOGLI");
	mTorque = NewMarker(layer, "Chiave", CTight, Ring(), "SERRA");
	AddWrenchBadge(mTorque);
	reticle = NewMarker(layer, "Mirino", {1, 1, 1}, ThinRing(), "");
	reticle.ring->Transform().SetSizeDelta(Vec2(56));

	Node& torque = mTorque.rt->node();
	torqueRingBg = NewImage(torque, "AnelloCoppia", ThickRing(), {0, 0, 0, 0.55f}, GaugeSize);
	torqueRing = NewImage(torque, "Coppia", ThickRing(), CTight, GaugeSize);
	torqueRing->SetFill(Image::Fill::Radial360, 0);
	// Both gauge rings go below the marker's own ring and texts, the dark one first. The other way
	// round it would lie over the coloured arc that shows the torque.
	torqueRingBg->node().SetSiblingIndex(0);
	torqueRing->node().SetSiblingIndex(1);
	// The gauge ends 66 below the middle. This plate is 34 + 8 = 42 high and so spans 71 to 113
	// below it; the next, 32 high round 133, spans 117 to 149. Both stay inside GaugeReach, which
	// has to grow if they move down.
	torqueValue = Lbl(torque, "Nm", 34, -92, FontStyle::Bold);
	torqueTarget = Lbl(torque, "Target", TagSize, -133);
}

void BenchScreen::BuildQuestions() {
	const auto floating = [](UiTransform& place, Vec2 size) {
		// With the pivot in the middle of the left edge, the box extends to the right of the point
		// it is put at.
		place.SetPivot({0, 0.5f});
		place.SetPlace(Vec2(0), Vec2(0), Vec2(0), size);
	};
	Image& box = Card(*markersLayer, "SceltaVerso", {}, {0.03f, 0.04f, 0.05f, 0.88f});
	floating(box.Transform(), {560, 190});
	choiceBox = box.node();
	choiceTitle =
		Label(*choiceBox, "Titolo", "", 24, {0.03f, 0.56f, 0.97f, 0.98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	choiceTitle->SetColour(AllodolaUI::Yellow);
	choiceA = Button(*choiceBox, "VersoA", "", {0.02f, 0.05f, 0.49f, 0.52f}, 22);
	choiceB = Button(*choiceBox, "VersoB", "", {0.51f, 0.05f, 0.98f, 0.52f}, 22);
	Inset(choiceTitle->node(), 2, 6);
	FitWhole(*choiceTitle, 25);
	for (const ButtonHandle& answer : {choiceA, choiceB}) Inset(answer->node(), 3, 5);
	choiceBox->SetActive(false);

	targetedBtn = Coloured(Button(*markersLayer, "SmontaggioMirato", "", {}, 19), {0.5f, 0.3f, 0.06f});
	floating(*targetedBtn->node().Get<UiTransform>(), {470, 64});
	targetedBtn->node().SetActive(false);
}

static constexpr float GuideLeft = 0.018f, GuideRight = 0.8f; // of its texts

void BenchScreen::BuildGuide(Node& root) {
	guideBox = Card(root, "Banco_Guida", {0, 0.815f, 1, 0.93f}, PlateBg).node();
	Node& box = *guideBox;
	guideTitle =
		Label(box, "Passo", "", 22, {GuideLeft, 0.65f, GuideRight, 0.91f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	guideTitle->SetColour(AllodolaUI::Accent);
	FitWhole(*guideTitle, 23, false);
	guideLine = Label(box, "Istruzione", "", 20, {}, TextAnchor::UpperLeft);
	FitWhole(*guideLine, 25);
	legend = Label(box, "Legenda",
				   "<color=#40FF59>●</color> verde: prendi con le mani    "
				   "<color=#4DA6FF>●</color> blu: monta qui    "
				   "<color=#FF991A>●</color> arancione: vite / chiave",
				   18, {GuideLeft, 0.08f, GuideRight, 0.33f});
	FitWhole(*legend, SubtitleSize);
	legend->SetColour(AllodolaUI::DimText);
	detailBtn = Button(box, "MostraDettaglio", "Mostra dettaglio", {0.818f, 0.53f, 0.989f, 0.89f}, 18);
	guideBtn = Button(box, "Guida", "Guida: ON", {0.818f, 0.11f, 0.989f, 0.47f}, 18);
}

void BenchScreen::Explain(std::string_view title, std::string_view line) {
	guideTitle->SetText("MAESTRO · " + std::string(title));
	guideLine->SetText(line);
	constexpr float Squeeze = 0.9f; // a little smaller is better than a last word alone on its line
	// The width is that of the new text on one line. With 1000 units of room a line of 1100 still
	// counts as short, since 0.9 * 1100 = 990, and is shrunk a little; one of 1200 is given the
	// taller box.
	const bool isShort = Squeeze * guideLine->PreferredWidth() <= guideLine->Transform().Size().x;
	// A short line ends at 0.33, where the legend begins. A long one goes down to 0.1 over the
	// legend's place, so the legend must be hidden then.
	AllodolaUI::Place(guideLine->Transform(), {GuideLeft, isShort ? 0.33f : 0.1f, GuideRight, 0.61f});
	legend->node().SetActive(isShort);
}

void BenchScreen::BuildServices(Node& root) {
	const auto service = [&](std::string_view name, Colour colour) -> Engine::Button& {
		Engine::Button& button = Coloured(Button(root, name, "", {}, CaptionSize), colour);
		CaptionWithSmallPrint(button);
		// Hidden services take no room in Arrange; whoever shows or hides one has to call Arrange
		// again to close the gaps.
		button.node().SetActive(false);
		return button;
	};
	rettificaBtn = service("MandaInRettifica", {0.55f, 0.32f, 0.05f});
	sparesBtn = service("CompraRicambi", {0.62f, 0.1f, 0.08f});
	regrindBtn = service("RettificaCilindro", {0.45f, 0.18f, 0.05f});
}

void BenchScreen::Arrange(bool besidePanel) const {
	constexpr float BulbRight = 0.05f, PanelLeft = 0.715f;
	const float left = besidePanel ? BulbRight : ColumnLeft, right = besidePanel ? PanelLeft : ColumnRight;
	for (const Handle<Node>& bar : {guideBox, areaBar}) {
		UiTransform& place = *bar->Get<UiTransform>();
		// The top and bottom edges are read back and kept, so this can be called as often as
		// needed.
		place.SetAnchors({left, place.AnchorMin().y}, {right, place.AnchorMax().y});
	}

	constexpr float LogRight = 0.25f, Height = 0.07f, Gap = 0.01f; // the master's log opens beside them
	// The services are stacked downwards from the guide's lower edge. From 0.815 the first spans
	// 0.735 to 0.805 and the second 0.655 to 0.725.
	float top = guideBox->Get<UiTransform>()->AnchorMin().y - Gap;
	for (const ButtonHandle& service : {rettificaBtn, sparesBtn, regrindBtn}) {
		if (!service->node().ActiveSelf()) continue;
		// In the middle of the screen the right edge is held at 0.75, which mirrors the left one
		// at 0.25; beside a panel the panel's edge at 0.715 is the tighter limit.
		service->node().Get<UiTransform>()->SetAnchors({LogRight, top - Height}, {std::min(right, 1 - LogRight), top});
		top -= Height + Gap;
	}
}

float BenchScreen::GuideBottom() const {
	// Read from the anchors that Arrange has set, so a service that has just been shown counts
	// correctly after the next Arrange.
	float bottom = guideBox->Get<UiTransform>()->AnchorMin().y;
	for (const ButtonHandle& service : {rettificaBtn, sparesBtn, regrindBtn})
		if (service->node().ActiveSelf()) bottom = std::min(bottom, service->node().Get<UiTransform>()->AnchorMin().y);
	return bottom;
}

static constexpr float BarTop = 0.14f, TabTop = 0.095f; // of the screen's height

float BenchScreen::AreasTop() const { return areaSlide->IsOpen() ? BarTop : TabTop; }

void BenchScreen::BuildAreaBar(Node& root) {
	areaBar = Card(root, "Banco_Aree", {0, 0.052f, 1, BarTop}, PlateBg).node();
	Node& row = AllodolaUI::Rect(*areaBar, "Fila", {}).node();
	Inset(row, 9, 9);
	// Edges of five columns: area i lies between Split[i - 1] and Split[i], and the last column is
	// for the mode button. One more area needs another edge here and another entry in areaBtns.
	constexpr float Split[] = {0, 0.22f, 0.455f, 0.7f, 0.865f, 1};
	// Area 0 is the whole engine and has no button; pressing the button of the open area leads
	// back to it.
	for (size_t i = 1; i < BenchAreas::Count; ++i) {
		const std::string caption = "<b>" + std::string(BenchAreas::Title[i]) +
									"</b>\n<size=" + std::to_string(SubtitleSize) + "><color=#D5D8DD>" +
									std::string(BenchAreas::Subtitle[i]) + "</color></size>";
		areaBtns[i] =
			Button(row, "Area" + std::to_string(i), caption, {Split[i - 1], 0, Split[i] - 0.006f, 1}, CaptionSize);
		CaptionWithSmallPrint(*areaBtns[i]);
	}
	modeBtn = Button(row, "MontaSmonta", "MONTA", {Split[4], 0, Split[5], 1}, 20);
	areaHandle = Coloured(Button(root, "LinguettaAree", "▲  AREE · MONTA", {0.425f, 0.052f, 0.575f, TabTop}, 19),
						  {0.1f, 0.11f, 0.13f, 0.92f});
	AllodolaUI::Back(*areaHandle->node().Get<Image>());
	areaHandle->node().SetActive(false);
	areaSlide = SlideDrawer::Add(*areaBar, {0, -260}, false, areaHandle.Get());
}

} // namespace Torvella::AllodolaSim
