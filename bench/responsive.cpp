// The responsive adapter's pass over 1,500 labels of which none changed. Wanted: below 1 ms.

#include <benchmark/benchmark.h>

#include "ui_input/adaptation/responsive_scaler.h"
#include "ui_input/kits/allodola_ui.h"

using namespace Torvella::AllodolaSim;

static void UnchangedLabels(benchmark::State& state) {
	Node& screen = Node::Create("Schermo");
	AllodolaUI::EnsureCanvas(screen, 10);
	Node& list = AllodolaUI::ScrollList(screen, "Elenco", {}).node();
	for (int row = 0; row < 500; ++row) { // each with a button, whose caption is the third label
		Node& made = AllodolaUI::Row(list, "Riga", 60, AllodolaUI::PanelBg2).node();
		AllodolaUI::Label(made, "Nome", "Dado testa " + std::to_string(row), AllodolaUI::TextSize, {0, 0, 0.5f, 1});
		AllodolaUI::Label(made, "Prezzo", "12,50 €", AllodolaUI::TextSize, {0.5f, 0, 0.7f, 1});
		AllodolaUI::Button(made, "Compra", "Compra", {0.7f, 0, 1, 1});
	}
	auto& scaler = Node::Create("Adattatore").Add<ResponsiveMobileUIScaler>();
	scaler.ApplyAll();
	for (auto _ : state) scaler.ApplyAll();
	scaler.node().DestroyNow();
	screen.DestroyNow();
}
BENCHMARK(UnchangedLabels)->Unit(benchmark::kMillisecond);
