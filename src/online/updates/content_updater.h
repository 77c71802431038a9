#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/core/record.h"

/// New game data without a new build: finds a newer set of files, downloads and checks it, and puts it in the place of
/// the one in use. Until that last step the data in use is not touched.
namespace Torvella::Cloud {

class InAppContentUpdater final : public Engine::Component {
public:
	enum class Stato { Mai, Controllo, Aggiornato, Disponibile, Download, Pronto, Errore };

	struct FileEntry {
		std::string path; // inside the set, with "/"
		std::string url;
		std::string type = "json"; // "bundle" goes into the platform's folder of bundles
		std::string platform;      // "android" or "windows"; empty = every one
		int64_t bytes = 0;         // 0 = not checked
		std::string sha256;        // hexadecimal; empty = not checked
		RECORD_FIELDS(path, url, type, platform, bytes, sha256)
	};
	struct Manifest {
		int contentVersion = 0; // from 1 on
		std::string versionName, description;
		std::string minAppVersion; // oldest game that may use the set, dotted; empty = any
		std::vector<FileEntry> files;
		RECORD_FIELDS(contentVersion, versionName, description, minAppVersion, files)
	};

	static void CheckNow(bool manual); // and for a new build of the game, too
	static void DownloadNow();         // what the last check found

	static inline Stato State = Stato::Mai;
	static inline std::string Message;              // for the player; may be empty
	static inline std::shared_ptr<Manifest> Remote; // the newer set that was last found
	static inline float Progress = 0;               // of the download, 0..1
	static inline Engine::Event<> Changed;          // state, message or progress

	static int64_t DownloadBytes();
	static std::string SizeText(); // "3,4 MB"
	static bool ForThisPlatform(const FileEntry& file);
	static std::string ManifestUrl(); // empty = no update service
	static std::string DefaultManifestUrl();
	static void Forget(); // as at the start of the program

private:
	static InAppContentUpdater& Instance();
	static void Set(Stato state, std::string message);
	static void ApplyNow();
	Engine::Routine Check(bool manual);
	Engine::Routine Download(std::shared_ptr<Manifest> set);
};

} // namespace Torvella::Cloud
