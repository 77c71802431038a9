/*
 * Asks the back end for its one row of settings and turns it into a verdict on this build. Check
 * sends the request and hands the answer to Judge, which first keeps the row's useful values
 * through Remember and then looks for maintenance and for a version that is too old. Any error or
 * unusable reply gives a default Result, whose verdict is Offline.
 */
#include "online/account/app_version_gate.h"

#include "data/online/cloud_api.h"
#include "data/online/mini_json.h"
#include "engine/core/preferences.h"
#include "online/reply.h"

namespace Torvella::Cloud {

using namespace Engine;

static constexpr std::string_view UpdateBaseKey = "TV.UpdateBase";
static constexpr std::string_view Maintenance = "manutenzione";
static constexpr size_t LongestMessage = 600; // characters that a card has room for

std::string AppVersionGate::UpdateBase() { return Preferences::Text(UpdateBaseKey); }
void AppVersionGate::SetUpdateBase(const std::string& url) {
	Preferences::SetText(UpdateBaseKey, url);
	Preferences::Flush();
}

/// Only what is a text there; a number or a list is none.
static std::string TextColumn(const JsonValue& row, std::string_view column, std::string_view otherwise = "") {
	const auto* text = std::get_if<std::string>(&row[column].content);
	return text ? *text : std::string(otherwise);
}
static int NumberColumn(const JsonValue& row, std::string_view column) {
	// MiniJson::Int is asked only for a real number; a text or a missing column counts as 0, which
	// sets no minimum version.
	return std::holds_alternative<double>(row[column].content) ? MiniJson::Int(row, column) : 0;
}

// A missing download address or a credit of 0 leaves the old value alone. The update address is
// different: an empty one replaces the stored one, which switches the service off.
static void Remember(const JsonValue& row) {
	if (const std::string apk = TextColumn(row, "apk_url"); !apk.empty()) AppVersionGate::LastApkUrl = apk;
	if (const int credits = NumberColumn(row, "starter_credits"); credits > 0) AppVersionGate::StarterCredits = credits;
	const std::string base = TextColumn(row, "update_base_url");
	if (base != AppVersionGate::UpdateBase()) AppVersionGate::SetUpdateBase(base);
}

static AppVersionGate::Result Judge(const std::string& body) {
	using AppVersionGate::Verdict, AppVersionGate::VersionCode;
	const JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
	if (reply.Items().empty() || reply.Items().front().IsNone()) return {};
	const JsonValue& row = reply.Items().front();
	Remember(row);

	const std::string message = Cut(TextColumn(row, "message"), LongestMessage);
	// Comes before the version check, so during maintenance nobody is sent to download. A missing
	// status counts as "beta" and lets the player through.
	if (TextColumn(row, "app_status", "beta") == Maintenance)
		return {Verdict::Blocked, "MANUTENZIONE IN CORSO",
				message.empty() ? "Stiamo aggiornando i server. Riprova fra poco." : message, "Riprova", ""};
	const int minimum = NumberColumn(row, "min_version_code");
	// The minimum itself is still good enough: with build 41, a minimum of 41 passes and 42
	// blocks.
	if (minimum > VersionCode)
		return {Verdict::Blocked, "AGGIORNAMENTO OBBLIGATORIO",
				"Questa versione (" + std::to_string(VersionCode) + ") non e' piu' supportata: serve almeno la " +
					std::to_string(minimum) + ".\n" + message,
				"Scarica l'aggiornamento", TextColumn(row, "apk_url")};
	return {.verdict = Verdict::Ok, .title = "", .text = "", .button = "", .url = ""};
}

Routine AppVersionGate::Check(std::function<void(const Result&)> done) {
	const CloudApi::Replied judge = [&done](const std::string& body, const std::string& error) {
		done(error.empty() ? Judge(body) : Result());
	};
	co_await CloudApi::Send("GET", "/rest/v1/app_config?id=eq.1&select=*", "", false, judge);
}

} // namespace Torvella::Cloud
