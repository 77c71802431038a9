/*
 * Shows and changes graphics quality, stick sensitivity, vibration and engine volume, and the
 * resolution and window mode where the display settings are available. Control goes round in a
 * loop: a click or a moved slider calls the setter of the value's owner, then Refresh reads the
 * values back and rewrites captions, sliders and the summary line. What is shown is thus what the
 * owner took, even if that differs from what was chosen.
 */
#include "engine/core/device.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "hub/menu/hub_manager.h"
#include "ui_input/adaptation/display_settings.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/input_adapter.h"
#include "visuals/engine/engine_sound.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Input = CrossPlatformInputAndUIAdapter;

namespace {

/// Nothing is kept here: every value is read from its owner and given to it, who also stores it.
class SettingsPage final : public HubPanel {
public:
	explicit SettingsPage(MainMenuAndGarageHubManager& hub);
	void Refresh() override;

private:
	void BuildSliders();
	void BuildDisplay();
	Button& Row(std::string_view name, std::string_view caption, Area area, std::string_view icon,
				std::function<void()> click); // which may change a setting

	Handle<Button> qualityBtn;
	Handle<Button> resBtn, modeBtn; // not on phones
	Handle<Slider> sensSlider, hapticSlider, volumeSlider;
	Handle<Text> settingsText;
};

SettingsPage::SettingsPage(MainMenuAndGarageHubManager& hub)
	: HubPanel(hub, "Impostazioni", "OPZIONI", "IMPOSTAZIONI") {
	qualityBtn = Row("Qualita", "", {0, 0.768f, 1, 0.84f}, "livello3", [] {
		const int presets = Device::IsMobile() ? 4 : 5;
		// Goes to the next preset and back to the first after the last. From preset 3 a phone goes
		// to (3 + 1) % 4 = 0, while a computer goes on to 4 and only then to 0.
		AdaptiveQualityManager::SetPreset(QualityPreset((int(AdaptiveQualityManager::Preset()) + 1) % presets));
		AdaptiveQualityManager::I().Apply();
	});
	panelFirst = qualityBtn;
	BuildSliders();
	Row("Rimappa", "Rimappa i comandi", {0, 0.218f, 1, 0.29f}, "mouse", [&hub] { hub.Show(pRemap); });
	Row("Diagnostica", "Diagnostica controller", {0, 0.132f, 1, 0.204f}, "mouse", [&hub] { hub.Show(pDiag); });
	// Where this is skipped, `resBtn` and `modeBtn` stay empty handles.
	if (PcDisplaySettings::Available()) BuildDisplay();
	BackButton();
}

Button& SettingsPage::Row(std::string_view name, std::string_view caption, Area area, std::string_view icon,
						  std::function<void()> click) {
	Button& row = HubKit::Row(*node, name, caption, area, icon);
	// The click comes first, so that Refresh sees the new value. Rows made here thus need no
	// refresh of their own, and the setters can be passed in as they are.
	row.clicked.Add([this, click = std::move(click)] {
		click();
		Refresh();
	});
	return row;
}

void SettingsPage::BuildSliders() {
	// `y` is the slider's lower edge: it takes the 0.05 above that, and its title the next 0.04.
	// With 0.64 the slider ends at 0.69 and the title at 0.73, below the quality row, which starts
	// at 0.768.
	const auto slider = [this](std::string_view title, std::string_view caption, std::string_view name, float y,
							   float min, float max, std::function<void(float)> set) {
		HubStyle::Label(*node, title, caption, 18, HubStyle::Dim, {0, y + 0.05f, 1, y + 0.09f});
		Slider& made = AllodolaUI::Slider(*node, name, {0, y, 1, y + 0.05f}, min, max, max);
		made.changed.Add([this, set = std::move(set)](float chosen) {
			set(chosen);
			Refresh();
		});
		return Handle(&made);
	};
	sensSlider =
		slider("SensTitolo", "Sensibilità degli stick", "Sensibilita", 0.64f, 0.3f, 2, Input::SetStickSensitivity);
	hapticSlider = slider("VibTitolo", "Intensità della vibrazione (joystick e telefono)", "Vibrazione", 0.52f, 0, 1,
						  [](float intensity) {
							  // Must come before the rumble, which is there to let the player feel
							  // the strength just chosen.
							  Input::SetHapticsIntensity(intensity);
							  Input::I().Rumble(0.4f, 0.4f, 0.15f); // so strong it is now
						  });
	volumeSlider = slider("VolTitolo", "Volume del motore 2 tempi", "Volume", 0.40f, 0, 1,
						  TwoStrokeProceduralAudio::SetMasterVolume);
	settingsText = HubStyle::Label(*node, "Valori", "", 18, HubStyle::Dim, {0, 0.31f, 1, 0.38f}, TextAnchor::UpperLeft);
}

void SettingsPage::BuildDisplay() {
	resBtn = Row("Risoluzione", "", {0, 0.056f, 0.49f, 0.118f}, "livello3", PcDisplaySettings::NextResolution);
	modeBtn = Row("Schermo", "", {0.51f, 0.056f, 1, 0.118f}, "livello3", PcDisplaySettings::ToggleFullscreen);
	// These two stand side by side, unlike the full-width rows above, so the pad has to find
	// neighbours to the left and right as well.
	for (const auto& button : {resBtn, modeBtn}) button->navigation.mode = Selectable::Navigation::Mode::Automatic;
}

void SettingsPage::Refresh() {
	HubStyle::SetText(qualityBtn.Get(),
					  "Qualità grafica: " + AdaptiveQualityManager::Label(AdaptiveQualityManager::Preset()));
	// No-break spaces keep a resolution from being split at the "×" on this half-width button.
	// This line and the next also run when the display buttons weren't built, so SetText has to
	// accept an empty button.
	HubStyle::SetText(resBtn.Get(), Replace(PcDisplaySettings::ResolutionLabel(), " × ", "\u00A0×\u00A0"));
	HubStyle::SetText(modeBtn.Get(), PcDisplaySettings::ModeLabel());
	// The sliders' `changed` handlers call Refresh, so an event raised from here would lead
	// straight back into this method; the `false` keeps these updates silent.
	sensSlider->Set(Input::StickSensitivity(), false);
	hapticSlider->Set(Input::HapticsIntensity(), false);
	volumeSlider->Set(TwoStrokeProceduralAudio::MasterVolume(), false);

	// Turns a share from 0 to 1 into whole percent: 0.456 becomes 45.6 and is shown as "46%".
	const auto percent = [](float share) { return std::to_string(RoundToInt(100 * share)) + "%"; };
	settingsText->SetText("Sensibilità stick " + Number(Input::StickSensitivity(), "0.00") + "  ·  vibrazione " +
						  percent(Input::HapticsIntensity()) + "  ·  volume motore " +
						  percent(TwoStrokeProceduralAudio::MasterVolume()));
}

} // namespace

HubPanels::Made HubPanels::Settings(MainMenuAndGarageHubManager& hub) { return std::make_unique<SettingsPage>(hub); }

} // namespace Torvella::AllodolaSim
