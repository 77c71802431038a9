// The chosen part, with the button that buys it.

#include "classic/garage/part_info.h"
#include "classic/shell/widgets.h"
#include "classic/shop/shop_screen.h"
#include "classic/shop/shop_styles.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;
using UiKit::Tone;

// Lays out picture, data and button from top to bottom. In a panel 558 high the list gets 280
// units and ends 12 above the button.
void ShopScreen::DrawDetail(Rect at, const PartData& part) {
	const float left = at.x + 14, width = at.width - 28;
	RenderSlot({left, at.y + 14, width, 168});
	{
		// The inner block closes the list before the buy button is drawn; otherwise the button
		// would count as part of the scrolled content.
		const PadList list(6, {left, at.y + 192, width, at.height - 278}, detailScroll);
		DrawData(part);
	}
	DrawBuyButton({left, at.Max().y - 74, width, 60}, part);
}

void ShopScreen::DrawData(const PartData& part) const {
	// A value of zero or less counts as unknown and its row is left out, so a part without a bore
	// shows no empty line.
	const auto row = [](const char* label, float value, const std::string& text) {
		if (value <= 0) return;
		const auto both = Gui::Row();
		Gui::Label(label, ShopStyles::RowLabel());
		Gui::Label(text, ShopStyles::RowValue());
	};
	Gui::Label(part.name, ShopStyles::Title());
	Gui::Label(part.brand + "   |   " + std::string(TabName(TabOf(part))), UiKit::Sub());
	Gui::Space(6);
	row("Prezzo indicativo", float(part.price), "~" + Number(part.price, "N0") + " €");
	if (part.price > 0 && !part.priceSrc.empty()) Gui::Label("Fonte: " + part.priceSrc, UiKit::Sub());
	row("Cilindrata", part.displacement, Number(part.displacement, "0") + " cc");
	row("Alesaggio", part.bore, Number(part.bore, "0.0#") + " mm");
	row("Corsa", part.stroke, Number(part.stroke, "0.0#") + " mm");
	// Parts without a system get the text from PartInfo; the others show their own note, if they
	// have one.
	if (part.system.empty()) {
		Gui::Label(PartInfo(part), GameApp::sSmall());
	} else if (!part.note.empty()) {
		Gui::Space(4);
		Gui::Label(part.note, GameApp::sSmall());
	}
	if (part.missing.empty()) return;
	Gui::Space(8);
	TintedLabel("DA CONFERMARE: " + part.missing, {1, 0.78f, 0.3f});
}

void ShopScreen::DrawBuyButton(Rect at, const PartData& part) {
	// Ownership is asked first, then whether the part can be sold. Of the parts not for sale, one
	// priced at 80 reads as lacking performance data and one priced at 0 as lacking a price.
	const bool owned = Owned(part), offered = !owned && part.Sellable();
	const std::string text = owned            ? "POSSEDUTO"
							 : offered        ? "ACQUISTA   ~" + Number(part.price, "N0") + " €"
							 : part.price > 0 ? "DATI PRESTAZIONALI MANCANTI"
											  : "PREZZO DA CONFERMARE";
	const EnabledIf enabled(offered);
	if (!PadNav::Btn(at, text, UiKit::Btn(offered ? Tone::Go : Tone::Subtle)) || !offered) return;
	// Copied first, so the message does not depend on `part` after the purchase and the save.
	const std::string name = part.name;
	// A refused purchase ends here, with nothing saved and the engine left as it was.
	if (!app.save->BuyPart(part.id)) return app.Say("Fondi insufficienti");
	app.Dirty();
	app.Say("Acquistato: " + name);
}

} // namespace Torvella
