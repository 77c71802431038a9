// The canvas UI's share of a frame, on one core and without a graphics card.
// Wanted: 1,500 unchanged labels at most 0.1 ms a frame; a list of 300 rows destroyed and refilled at most 5 ms.

#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/core/scene_tree.h"
#include "engine/render/draw_list.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"

using namespace Torvella::Engine;

namespace {

/// What the frame loop and the renderer ask of the canvases.
void DrawFrame() {
	Loop::BeforeCanvasEvents();
	Loop::CanvasEvents();
	Loop::Layout();
	Overlays::Gather(nullptr);
	Overlays::Clear();
}

Text& AddLabel(Node& parent, int number) {
	TextStyle style;
	style.size = 16;
	Text& label = Text::Create("Text", &parent, "Dado testa numero " + std::to_string(number), style);
	label.catchesPointer = false;
	return label;
}

struct Screen {
	Canvas& canvas = Canvas::Create("Schermo", 10);
	~Screen() { canvas.node().DestroyNow(); }
};

std::vector<Text*> FillWithLabels(Node& parent, int count) {
	std::vector<Text*> labels;
	for (int i = 0; i < count; ++i) {
		labels.push_back(&AddLabel(parent, i));
		labels.back()->Transform().Place(float(i % 15) / 15, float(i / 15) / 100, float(i % 15 + 1) / 15,
										 float(i / 15 + 1) / 100);
	}
	return labels;
}

void UnchangedLabels(benchmark::State& state) {
	Screen screen;
	FillWithLabels(screen.canvas.node(), 1500);
	DrawFrame();
	for (auto _ : state) DrawFrame();
}
BENCHMARK(UnchangedLabels)->Unit(benchmark::kMillisecond);

/// Thirty marks that follow something and change their text, over 500 labels that stay.
void MovingMarks(benchmark::State& state) {
	Screen screen;
	FillWithLabels(screen.canvas.node(), 500);
	const std::vector<Text*> marks = FillWithLabels(screen.canvas.node(), 30);
	int frame = 0;
	for (auto _ : state) {
		++frame;
		for (Text* mark : marks) {
			mark->Transform().SetPosition(Vec2(frame % 200, frame % 70));
			mark->SetText(std::to_string(frame % 100) + " Nm");
		}
		DrawFrame();
	}
}
BENCHMARK(MovingMarks)->Unit(benchmark::kMillisecond);

void RefilledList(benchmark::State& state) {
	Screen screen;
	Image& view = Image::Create("Elenco", &screen.canvas.node(), Colour());
	view.node().Add<ClipRect>();
	view.Transform().Place(0.1f, 0.1f, 0.4f, 0.9f);
	UiTransform& content = UiTransform::Create("Contenuto", &view.node());
	content.SetPivot({0.5f, 1});
	content.SetPlace({0, 1}, {1, 1}, Vec2(0), Vec2(0));
	content.node().Add<VerticalGroup>().Set({.spacing = 4, .expandHeight = false});
	content.node().Add<FitContent>();
	view.node().Add<ScrollView>().content = content;
	for (auto _ : state) {
		content.node().DestroyChildren();
		for (int i = 0; i < 300; ++i) {
			Image& row = Image::Create("Riga", &content.node(), Colour(0.2f, 0.2f, 0.25f));
			row.node().Add<Button>();
			row.node().Add<LayoutElement>().SetPreferred({-1, 44});
			AddLabel(row.node(), i).Transform().Place(0, 0, 0.7f, 1);
			AddLabel(row.node(), i * 7).Transform().Place(0.7f, 0, 1, 1);
		}
		DrawFrame();
		SceneTree::FreeBuried();
	}
}
BENCHMARK(RefilledList)->Unit(benchmark::kMillisecond);

} // namespace
