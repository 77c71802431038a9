#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Torvella::AllodolaSim {

/// One line of the suite.
struct SelfTestResult {
	std::string name, detail; // Italian
	bool pass = false;
	bool info = false;            // a measurement without a bound; it always passes
	std::string ToString() const; // "[OK] name – detail"
};

/// The development suite: it builds scooters from the game's data, runs them on bench and road, and compares what comes
/// out with what the game promises. It is the judge of the catalogue, and runs without a window.
///
/// It plays with saves, settings and the live career: only in a process and a data folder of its own.
namespace AllodolaSimSelfTest {

SelfTestResult R(std::string n, bool ok, std::string d);
SelfTestResult I(std::string n, std::string d);
std::vector<SelfTestResult> RunAll();

// Reports to read, without a verdict.
std::string WheelieReport();   // which engine lifts the front wheel in which gear, and how far
std::string PowertrainAudit(); // reference builds: power, what it is made of, speeds, clutch load

/// Where riders leave their traces: second by second what they did.
std::filesystem::path LogFolder();
/// Writes one of them. A folder that can't be written costs the trace, not the results.
void WriteTrace(const std::string& fileName, const std::vector<std::string>& lines);

} // namespace AllodolaSimSelfTest

} // namespace Torvella::AllodolaSim
