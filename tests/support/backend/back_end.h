#pragma once

#include <functional>
#include <memory>
#include <string>

#include "support/backend/world.h"

namespace Torvella::Tests {

/// A small back end of our own on 127.0.0.1: what the hosted one does for the game, and what it must refuse. Start one,
/// point the game at it, and make its calls fail at will:
///
///     BackEnd backEnd;
///     backEnd.Configure(contentFolder);
///     backEnd.Fail("wallet_apply", BackEnd::Fault::LoseReply);
///     backEnd.Change([](Online::World& world) { world.config["app_status"] = "manutenzione"; });
class BackEnd {
public:
	explicit BackEnd(int port = 0); // 0 = any that is free
	~BackEnd();
	BackEnd(const BackEnd&) = delete;

	std::string Url() const;
	/// Writes the game's "cloud_config" into this content folder.
	void Configure(const std::filesystem::path& contentFolder) const;

	/// Reads or changes what it remembers, while no call is under way.
	void Change(const std::function<void(Online::World&)>& change);
	/// An account that is there already; its id.
	std::string AddAccount(const std::string& email, const std::string& password, const std::string& name,
						   int64_t credits = 0);
	/// A file of the update host, below `UpdateBase`.
	void Publish(const std::string& path, std::string content);
	std::string UpdateBase() const { return Url() + "/updates"; }

	enum class Fault {
		Refuse,    // status 500, nothing done
		Expired,   // status 401 "JWT expired", nothing done
		Cut,       // no reply, nothing done
		LoseReply, // done, but the reply is lost
		Double,    // done twice, as when a request is sent again on the way
		Late,      // done; the reply takes a moment
		Hold,      // done; the reply comes when `Resume` is called
		Stall,     // nothing is done and no reply comes before `Resume` is called
		NoJson,    // done; the reply is a web page
		Empty,     // done; the reply is empty
		AsList,    // done; the reply stands in a list of one
	};
	/// `call`: the function's name, or the path's end ("login-code", "signup", "token", "app_config"); "" = any call.
	void Fail(const std::string& call, Fault fault, int times = 1);
	/// Loses, doubles, delays and cuts at random from now on, always the same for a seed. 0..1; 0 = never.
	void FailAtRandom(uint32_t seed, double chance);
	void AnswerAlways(std::string body); // whatever is asked; nothing is done
	void Resume();                       // ends every stall and forgets all faults

	int Count(const std::string& call) const;            // how often it has been called
	std::string LastBody(const std::string& call) const; // of the latest request

private:
	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::Tests
