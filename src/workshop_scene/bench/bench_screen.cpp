#include "workshop_scene/bench/bench_screen.h"

#include "engine/core/resources.h"
#include "engine/render/graphics.h"
#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/sprite_shapes.h"
#include "workshop_scene/bench/bench_areas.h"
#include "workshop_scene/slide_drawer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Button, AllodolaUI::Label, AllodolaUI::Panel;

// ------------------------------------------------------------------------------------------------------- sprites

namespace {

constexpr int SpriteSize = 128; // pixels

template <int Outer, int Inner>
float Annulus(Vec2 p) {
	return SpriteShapes::Cut(SpriteShapes::Disc(p, Outer), SpriteShapes::Disc(p, Inner));
}

SpritePtr Ring() {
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
/// A ring with a dot in the middle and four ticks that point at it.
SpritePtr Target() {
	using namespace SpriteShapes;
	static const SpritePtr sprite = SpriteShapes::Make("BancoSprite", SpriteSize, [](Vec2 p) {
		const Vec2 off = glm::abs(p) - Vec2(0, 38), across = glm::abs(p) - Vec2(38, 0);
		return Join({Annulus<60, 51>(p), Disc(p, 9), Box(off, {3, 22}), Box(across, {22, 3})});
	});
	return sprite;
}
SpritePtr Wrench() {
	static const SpritePtr sprite = [] {
		const auto picture = Resources::Load<Texture>("Textures/Garage/icona_chiave");
		return picture ? Sprite::Create(picture) : Ring();
	}();
	return sprite;
}

// ------------------------------------------------------------------------------------------------------- markers

Image& NewImage(Node& parent, std::string_view name, SpritePtr sprite, Colour colour, float size) {
	Image& image = Image::Create(name, &parent, colour, std::move(sprite));
	image.Transform().SetPlace(Vec2(0.5f), Vec2(0.5f), Vec2(0), Vec2(size));
	image.catchesPointer = false;
	return image;
}

/// A line of text that can be read over anything.
Text& Lbl(Node& parent, std::string_view name, std::string_view text, int size, float y, float width,
		  FontStyle look = FontStyle::Normal) {
	Text& label = Label(parent, name, text, size, {}, TextAnchor::MiddleCentre, look);
	label.Transform().SetPlace(Vec2(0.5f), Vec2(0.5f), {0, y}, {width, float(size + 12)});
	TextStyle style = label.Style();
	style.wrap = false;
	label.SetStyle(style);
	label.SetEdges({{{0, 0, 0, 0.95f}, {2, -2}}, {{0, 0, 0, 0.35f}, {4, -4}}}); // on bright metal, too
	return label;
}

BenchScreen::Marker NewMarker(Node& layer, const std::string& name, Colour colour, SpritePtr sprite,
							  std::string_view caption) {
	BenchScreen::Marker marker;
	UiTransform& place = UiTransform::Create("Marcatore_" + name, &layer);
	place.SetPlace(Vec2(0), Vec2(0), Vec2(0), Vec2(10));
	marker.rt = place;
	marker.ring = NewImage(place.node(), "Anello", std::move(sprite), colour, 86);
	if (!caption.empty()) {
		marker.label = Lbl(place.node(), "Etichetta", caption, 22, 62, 320, FontStyle::Bold);
		marker.label->SetColour(colour);
		marker.sub = Lbl(place.node(), "Nome", "", 19, -66, 380);
	}
	place.node().SetActive(false);
	return marker;
}

/// All of it can be read, however small the screen.
void FitWhole(Text& text) {
	TextStyle style = text.Style();
	style.bestFitMin = 12;
	style.bestFitMax = int(style.size);
	text.SetStyle(style);
	text.node().Add<KeepsTextSize>();
}

Engine::Button& Coloured(Engine::Button& button, Colour colour) {
	button.node().Get<Image>()->SetColour(colour);
	return button;
}

} // namespace

void BenchScreen::Marker::Show(Vec2 pixel) {
	shown = true;
	screen = pixel;
	rt->node().SetActive(true);
	rt->SetPixel(pixel);
}

void BenchScreen::Marker::Hide() {
	shown = false;
	rt->node().SetActive(false);
}

void BenchScreen::Marker::SetTexts(std::string_view caption, std::string_view partName) {
	label->SetText(caption);
	sub->SetText(partName);
	KeepOnScreen(label);
	KeepOnScreen(sub);
}

/// Near the screen's side a text moves inwards, so that it can be read to its end.
void BenchScreen::Marker::KeepOnScreen(const TextHandle& text) const {
	constexpr float Margin = 8; // canvas units
	const float scale = rt->GetCanvas()->Scale(), width = Graphics::ScreenSize().x / scale;
	const float x = screen.x / scale, half = text->PreferredWidth() / 2 + Margin;
	const float inside = half * 2 < width ? std::clamp(x, half, width - half) : x;
	text->Transform().SetPosition({inside - x, text->Transform().Position().y});
}

// -------------------------------------------------------------------------------------------------------- screen

void BenchScreen::Build(Node& root, const Node* hud) {
	BuildMarkers(root);
	BuildQuestions();
	BuildGuide(root);
	BuildServices(root);
	BuildAreaBar(root);
	if (!hud) return;
	guideBox->SetSiblingIndex(hud->SiblingIndex());
	areaBar->SetSiblingIndex(hud->SiblingIndex());
}

/// Above the area that catches presses on the workshop, below everything else.
void BenchScreen::BuildMarkers(Node& root) {
	const Node* orbitArea = root.Child("AreaTelecamera");
	markersLayer = AllodolaUI::Rect(root, "Banco_Marcatori", {}).node();
	markersLayer->SetSiblingIndex(orbitArea ? orbitArea->SiblingIndex() + 1 : 0);

	Node& layer = *markersLayer;
	mTake = NewMarker(layer, "Prendi", CTake, Ring(), "PRENDI");
	mMount = NewMarker(layer, "MontaQui", CMount, Target(), "MONTA QUI");
	mRemove = NewMarker(layer, "Togli", CTake, Ring(), "TOGLI");
	mTorque = NewMarker(layer, "Chiave", CTight, Wrench(), "SERRA");
	reticle = NewMarker(layer, "Mirino", {1, 1, 1}, ThinRing(), "");
	reticle.ring->Transform().SetSizeDelta(Vec2(56));

	constexpr float RingSize = 132;
	Node& torque = mTorque.rt->node();
	torqueRingBg = NewImage(torque, "AnelloCoppia", ThickRing(), {0, 0, 0, 0.55f}, RingSize);
	torqueRing = NewImage(torque, "Coppia", ThickRing(), CTight, RingSize);
	torqueRing->SetFill(Image::Fill::Radial360, 0);
	torqueRingBg->node().SetSiblingIndex(0);
	torqueRing->node().SetSiblingIndex(1);
	torqueValue = Lbl(torque, "Nm", "", 24, -86, 260, FontStyle::Bold);
	torqueTarget = Lbl(torque, "Target", "", 19, -114, 300);
}

void BenchScreen::BuildQuestions() {
	const auto floating = [](UiTransform& place, Vec2 size) {
		place.SetPivot({0, 0.5f});
		place.SetPlace(Vec2(0), Vec2(0), Vec2(0), size);
	};
	Image& box = Panel(*markersLayer, "SceltaVerso", {}, {0.03f, 0.04f, 0.05f, 0.88f});
	floating(box.Transform(), {560, 190});
	choiceBox = box.node();
	choiceTitle =
		Label(*choiceBox, "Titolo", "", 24, {0.03f, 0.56f, 0.97f, 0.98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	choiceTitle->SetColour(AllodolaUI::Yellow);
	choiceA = Button(*choiceBox, "VersoA", "", {0.02f, 0.05f, 0.49f, 0.52f}, 22);
	choiceB = Button(*choiceBox, "VersoB", "", {0.51f, 0.05f, 0.98f, 0.52f}, 22);
	choiceBox->SetActive(false);

	targetedBtn = Coloured(Button(*markersLayer, "SmontaggioMirato", "", {}, 19), {0.5f, 0.3f, 0.06f});
	floating(*targetedBtn->node().Get<UiTransform>(), {470, 64});
	targetedBtn->node().SetActive(false);
}

void BenchScreen::BuildGuide(Node& root) {
	guideBox = Panel(root, "Banco_Guida", {0.16f, 0.815f, 0.705f, 0.93f}, {0.03f, 0.035f, 0.045f, 0.86f}).node();
	Node& box = *guideBox;
	guideTitle = Label(box, "Passo", "", 22, {0.015f, 0.62f, 0.745f, 0.98f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	guideTitle->SetColour(AllodolaUI::Accent);
	FitWhole(*guideTitle);
	guideLine = Label(box, "Istruzione", "", 20, {0.015f, 0.3f, 0.745f, 0.64f});
	legend = Label(box, "Legenda",
				   "<color=#40FF59>●</color> verde: prendi con le mani    "
				   "<color=#4DA6FF>●</color> blu: monta qui    "
				   "<color=#FF991A>●</color> arancione: vite / chiave",
				   18, {0.015f, 0.02f, 0.745f, 0.31f});
	FitWhole(*legend);
	detailBtn = Button(box, "MostraDettaglio", "Mostra dettaglio", {0.755f, 0.53f, 0.992f, 0.96f}, 18);
	guideBtn = Button(box, "Guida", "Guida: ON", {0.755f, 0.06f, 0.992f, 0.47f}, 18);
}

void BenchScreen::Explain(std::string_view title, std::string_view line) {
	guideTitle->SetText("MAESTRO · " + std::string(title));
	guideLine->SetText(line);
	const bool isShort = guideLine->PreferredWidth() <= guideLine->Transform().Size().x;
	AllodolaUI::Place(guideLine->Transform(), {0.015f, isShort ? 0.3f : 0.02f, 0.745f, 0.64f});
	legend->node().SetActive(isShort);
}

void BenchScreen::BuildServices(Node& root) {
	const auto service = [&](std::string_view name, float y, Colour colour) -> Engine::Button& {
		Engine::Button& button = Coloured(Button(root, name, "", {0.16f, y, 0.705f, y + 0.075f}, 18), colour);
		button.node().SetActive(false);
		return button;
	};
	rettificaBtn = service("MandaInRettifica", 0.735f, {0.55f, 0.32f, 0.05f});
	sparesBtn = service("CompraRicambi", 0.655f, {0.62f, 0.1f, 0.08f});
	regrindBtn = service("RettificaCilindro", 0.575f, {0.45f, 0.18f, 0.05f});
}

void BenchScreen::BuildAreaBar(Node& root) {
	areaBar = AllodolaUI::Rect(root, "Banco_Aree", {0.005f, 0.052f, 0.715f, 0.14f}).node();
	constexpr float Split[] = {0, 0.235f, 0.47f, 0.705f, 0.84f, 1};
	for (size_t i = 1; i < BenchAreas::Count; ++i) {
		const std::string caption = std::string(BenchAreas::Title[i]) + "\n" + std::string(BenchAreas::Subtitle[i]);
		areaBtns[i] =
			Button(*areaBar, "Area" + std::to_string(i), caption, {Split[i - 1], 0, Split[i] - 0.006f, 1}, 18);
		FitWhole(*areaBtns[i]->node().GetBelow<Text>());
	}
	modeBtn = Button(*areaBar, "MontaSmonta", "MONTA", {Split[4], 0, Split[5], 1}, 20);
	areaHandle = Coloured(Button(root, "LinguettaAree", "▲  AREE · MONTA", {0.005f, 0.052f, 0.2f, 0.1f}, 19),
						  {0.1f, 0.11f, 0.13f, 0.92f});
	areaHandle->node().SetActive(false);
	areaSlide = SlideDrawer::Add(*areaBar, {0, -260}, false, areaHandle.Get());
}

} // namespace Torvella::AllodolaSim
