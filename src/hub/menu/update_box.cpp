/*
 * Draws the update box of the main page from the state of the content updater and the app's update
 * checker. Step asks Current for a Notice in each frame and shows, fills or hides the panel by it,
 * so the box keeps no state of its own. The button goes to TakeUpdate, which looks at the same
 * state again when it is tapped.
 */
#include "hub/menu/update_box.h"

#include "data/catalogue/content_store.h"
#include "engine/core/device.h"
#include "engine/core/text.h"
#include "online/reply.h"
#include "online/updates/content_updater.h"
#include "online/updates/update_checker.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Content = Cloud::InAppContentUpdater;
using Cloud::UpdateChecker;

static constexpr size_t LongestNote = 70; // characters; with more the rest of the text leaves the box

namespace {
/// What the box says; an empty text hides it.
struct Notice {
	std::string text;
	bool offersDownload = false;
	float progress = -1; // 0..1; -1 = no bar
};
} // namespace

// The first case that fits wins, so the order is the priority: content on offer, content on its
// way, then the app's own download and its new build. While content downloads, a new build is not
// mentioned.
static Notice Current() {
	using Stato = Content::Stato;
	if (Content::State == Stato::Disponibile && Content::Remote) {
		const Content::Manifest& set = *Content::Remote;
		const std::string name = set.versionName.empty() ? std::to_string(set.contentVersion) : set.versionName;
		return {"<b>Nuovo aggiornamento disponibile (v" + name + ")</b>\n" + Cloud::Cut(set.description, LongestNote) +
					" — Dimensione: " + Content::SizeText(),
				true};
	}
	if (Content::State == Stato::Download || Content::State == Stato::Pronto) {
		// Rounded to whole percent: a progress of 0.456 reads 46%.
		const std::string percent = std::to_string(int(std::nearbyint(Content::Progress * 100)));
		return {"<b>" + Content::Message + "</b>  " + percent + "%", false, Content::Progress};
	}
	if (UpdateChecker::Downloading)
		return {"<b>" + UpdateChecker::DownloadText + "</b>", false, UpdateChecker::Progress};
	if (UpdateChecker::Available())
		return {"<b>Nuova versione dell'app " + UpdateChecker::LatestName + "</b>\n" +
					Cloud::Cut(UpdateChecker::Note, LongestNote) +
					" — si installa sopra quella attuale, i salvataggi restano",
				true};
	if (Content::State == Stato::Controllo) return {"Controllo aggiornamenti…"};
	// In the remaining states the updater's message decides: an empty one hides the box.
	return {Content::Message};
}

static void TakeUpdate() {
	// Content on offer goes before a new build, as in Current. Change both orders together, or the
	// button starts something other than what the text offers.
	if (UpdateChecker::Available() && Content::State != Content::Stato::Disponibile)
		UpdateChecker::OpenDownload();
	else
		Content::DownloadNow();
}

UpdateBox::UpdateBox(Node& page) {
	Node& panel =
		AllodolaUI::Panel(page, "RiquadroAggiornamento", {0, 0.27f, 1, 0.445f}, {0.1f, 0.08f, 0.03f, 0.96f}).node();
	AllodolaUI::Panel(panel, "BordoOro", {0, 0, 0.012f, 1}, HubStyle::Gold);
	text = HubStyle::Label(panel, "Testo", "", HubStyle::Desc, HubStyle::Text, {0.04f, 0.36f, 0.97f, 0.97f},
						   TextAnchor::UpperLeft);
	Button& now = HubStyle::Button(panel, "AggiornaOra", "Aggiorna Ora", {0.04f, 0.05f, 0.52f, 0.32f}, true);
	now.clicked.Add(TakeUpdate);
	button = now.node();
	track = AllodolaUI::Panel(panel, "Barra", {0.56f, 0.12f, 0.97f, 0.25f}, {1, 1, 1, 0.15f}).node();
	// A child of the track, so its area is a fraction of the track's width and not of the panel's.
	bar = AllodolaUI::Panel(*track, "Avanzamento", {0, 0, 0, 1}, HubStyle::Gold).Transform();
	box = panel;
	panel.SetActive(false);
}

void UpdateBox::Step(Text& version) {
	const Notice notice = Current();
	box->SetActive(!notice.text.empty());
	if (notice.text.empty()) return;
	text->SetText(notice.text);
	button->SetActive(notice.offersDownload);
	track->SetActive(notice.progress >= 0);
	// A progress of 0 shows an empty track, while -1 hides it; 1.2 is held at 1 so the bar can't
	// run past the end.
	if (notice.progress >= 0) AllodolaUI::Place(*bar, {0, 0, std::clamp(notice.progress, 0.0f, 1.0f), 1});
	const int content = ContentStore::LocalVersion();
	version.SetText("v" + Device::Version() + (content > 0 ? "  ·  contenuti " + std::to_string(content) : ""));
}

} // namespace Torvella::AllodolaSim
