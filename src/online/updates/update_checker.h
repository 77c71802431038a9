#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/core/record.h"

/// Newer builds of the game: tells the player, and on Android downloads, verifies and installs them. Elsewhere the
/// browser opens.
namespace Torvella::Cloud {

class UpdateChecker final : public Engine::Component {
public:
	enum class Stato { Mai, InCorso, Aggiornato, Disponibile, Errore };

	/// "version.json" beside the update base.
	struct VersionInfo {
		int versionCode = 0;
		std::string versionName; // dotted
		std::string apkUrl, exeUrl, note;
		int64_t apkBytes = 0; // 0 = not given
		std::string apkSha256;
		RECORD_FIELDS(versionCode, versionName, apkUrl, exeUrl, note, apkBytes, apkSha256)
	};

	static void CheckNow();
	static void OpenDownload(); // of the newer build that was found

	static inline Stato State = Stato::Mai;
	static bool Available() { return State == Stato::Disponibile; }
	static inline std::string LatestName, Note;
	static inline Engine::Event<const std::string&> Message; // for the player

	static inline bool Downloading = false; // or installing
	static inline float Progress = 0;       // 0..1
	static inline std::string DownloadText; // the step that is under way

	static std::string VersionUrl(); // empty = no update service
	static bool TrustedUrl(std::string_view url);
	static void Forget(); // as at the start of the program

	void OnStart() override;
	void OnFrame() override;

private:
	static UpdateChecker& Instance();
	static void Refuse(const std::string& text);
	static void Fallback(const std::string& text); // the player goes on in the browser
	// The newer build that the last check found.
	static inline std::string buildUrl, apkSha256; // no address = none
	static inline int64_t apkBytes = 0;

	Engine::Routine Check(bool manual);
	Engine::Routine DownloadAndInstall();
	Engine::Routine Install(std::filesystem::path package);

	double nextCheck = 0; // unscaled s
};

} // namespace Torvella::Cloud
