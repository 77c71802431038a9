/*
 * Turns a quality preset into renderer settings and picture effects. `Apply` reads the stored
 * choice, replaces the automatic one by a guess from the hardware, fills the shared `Quality` and
 * ends with `SetUpScene`, which runs again after each scene load because cameras change with the
 * scene. A single instance, made on first use, survives scene changes and owns the effects volume.
 */
#include "ui_input/adaptation/quality_manager.h"

#include "engine/core/device.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/card/graphics_memory.h"
#include "engine/render/environment.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr const char* Key = "AllodolaSim.Quality";
static Handle<AdaptiveQualityManager> inst;

namespace {

/// What a preset asks of the renderer.
struct Settings {
	float shadowDistance; // m
	int shadowCascades, samples;
	bool hdr, hdrOnPhones;
	float detailBias;
	int anisotropy;
	bool probes; // never on phones
};
// clang-format off
constexpr Settings ByPreset[] = {
	//shadows     MSAA  HDR           detail  anisotropy  probes
	{},
	{ 25, 1,      1,    false, false, 0.6f,    8,         false}, // MobilePerformance
	{120, 2,      1,    true,  false, 1,       8,         false}, // Balanced
	{120, 4,      4,    true,  true,  2,       8,         true},  // MaxPC
	{160, 4,      4,    true,  true,  3,      16,         true},  // UltraPC
};
// clang-format on

PostEffects EffectsOf(QualityPreset preset) {
	// Receives `Effective`, in which Ultra has already become MaxPC, so `high` covers both;
	// Balanced takes the values in between.
	const bool low = preset == QualityPreset::MobilePerformance, high = preset == QualityPreset::MaxPC;
	PostEffects effects;
	effects.toneMapping = low ? PostEffects::ToneMapping::Neutral : PostEffects::ToneMapping::Aces;
	effects.bloomThreshold = high ? 0.9f : 1.05f;
	effects.bloomIntensity = low ? 0 : high ? 0.55f : 0.35f;
	effects.bloomScatter = 0.65f;
	effects.exposure = 0.1f;
	effects.contrast = high ? 12.f : 6.f;
	effects.saturation = high ? 8.f : 4.f;
	effects.vignette = low ? 0 : 0.18f;
	effects.temperature = 8;
	effects.motionBlur = 0;
	return effects;
}

} // namespace

AdaptiveQualityManager& AdaptiveQualityManager::I() {
	if (!inst) {
		Node& node = Node::Create("AdaptiveQuality");
		node.KeepAcrossScenes();
		node.Add<AdaptiveQualityManager>();
	}
	// Adding the component runs `OnCreate`, which sets `inst`; hence the handle is filled here.
	return *inst;
}

void AdaptiveQualityManager::OnCreate() {
	// A second copy removes its own node before it subscribes or creates another volume.
	if (inst) return node().Destroy(); // there is one already
	inst = this;
	volume = Node::Create("PostProcessing_Adattivo", &node()).Add<PostVolume>();
	sceneLoaded = Subscription(Scenes::Loaded, [this](const std::string&) { SetUpScene(); });
	Apply();
}

QualityPreset AdaptiveQualityManager::Preset() {
	const int highest = int(Device::IsMobile() ? QualityPreset::MaxPC : QualityPreset::UltraPC);
	// A stored 4, Ultra, becomes 3 on a phone. The clamp also keeps damaged values within the rows
	// of `ByPreset`.
	return QualityPreset(std::clamp(Preferences::Int(Key), 0, highest));
}

void AdaptiveQualityManager::SetPreset(QualityPreset preset) {
	Preferences::SetInt(Key, int(preset));
	Preferences::Flush();
	// Without an instance the choice is only stored; `OnCreate` applies it later.
	if (inst) inst->Apply();
}

std::string AdaptiveQualityManager::Label(QualityPreset preset) {
	switch (preset) {
	case QualityPreset::MobilePerformance:
		return "Prestazioni (telefono)";
	case QualityPreset::Balanced:
		return "Bilanciato";
	case QualityPreset::MaxPC:
		return "Alta (PC)";
	case QualityPreset::UltraPC:
		return "Ultra (PC)";
	default:
		return "Automatico (dispositivo)";
	}
}

// Never answers Auto or Ultra, so Ultra has to be chosen by hand. A phone with 8000 MB and 8 cores
// gets Balanced, one with 5000 MB MobilePerformance; a PC with 4000 MB of graphics memory gets
// MaxPC, but Balanced if it has just two cores.
QualityPreset AdaptiveQualityManager::AutomaticFor(const Machine& machine) {
	if (machine.processorDraws) return QualityPreset::MobilePerformance;
	if (machine.mobile)
		return machine.memoryMB < 6000 || machine.cores < 8 ? QualityPreset::MobilePerformance
															: QualityPreset::Balanced;
	return machine.graphicsMB >= 3000 && machine.cores > 2 ? QualityPreset::MaxPC : QualityPreset::Balanced;
}

void AdaptiveQualityManager::Apply() {
	const bool mobile = Device::IsMobile();
	QualityPreset preset = Preset();
	if (preset == QualityPreset::Auto)
		preset = AutomaticFor(
			{mobile, Device::MemoryMB(), Graphics::MemoryMB(), Device::CoreCount(), Graphics::ProcessorDraws()});
	// Ultra differs from MaxPC in its table row only. Code that reads `Effective` sees MaxPC for
	// both, while the row below is chosen by `preset` itself.
	Ultra = preset == QualityPreset::UltraPC;
	Effective = Ultra ? QualityPreset::MaxPC : preset;

	const Settings& settings = ByPreset[int(preset)];
	Quality& quality = Quality::Current();
	quality.shadowDistance = settings.shadowDistance;
	quality.shadowCascades = settings.shadowCascades;
	quality.samples = settings.samples;
	// Balanced, for instance, has HDR on a PC but not on a phone.
	quality.hdr = mobile ? settings.hdrOnPhones : settings.hdr;
	quality.detailBias = settings.detailBias;
	quality.anisotropy = settings.anisotropy;
	quality.reflectionProbes = settings.probes && !mobile;
	quality.renderScale = 1;
	// Phones get a fixed target of 60; on a PC the target is 0 and vertical sync sets the pace.
	quality.targetFrameRate = mobile ? 60 : 0;
	quality.verticalSync = !mobile;
	// Comes last because it reads `Effective`, and a scene already open needs the new effects too.
	SetUpScene();
}

void AdaptiveQualityManager::SetUpScene() {
	if (Camera* camera = Camera::Main()) {
		camera->postEffects = camera->shadows = true;
		camera->smoothing = Effective == QualityPreset::MaxPC ? Camera::Smoothing::Fine : Camera::Smoothing::Fast;
	}
	if (volume) volume->effects = EffectsOf(Effective);
}

void AdaptiveQualityManager::SetRaceSharp(bool on) {
	// Switching off restores nothing: the effects removed below stay off until their volume is
	// filled again, as `SetUpScene` does for its own.
	if (!on) return;
	Quality::Current().renderScale = 1;
	// Includes inactive volumes, so one that is switched on later during the race brings no blur
	// with it.
	for (PostVolume* each : Scenes::All<PostVolume>(Node::Which::All)) {
		if (each->effects.motionBlur) each->effects.motionBlur = 0;
		if (each->effects.depthOfField) each->effects.depthOfField = false;
	}
}

} // namespace Torvella::AllodolaSim
