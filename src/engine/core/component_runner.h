#pragma once

#include <array>
#include <vector>

#include "engine/core/node.h"

namespace Torvella::Engine {

/// The components that get one kind of callback, in calling order. The list may change while they are called: who joins
/// is called from the next time on, who leaves is not called any more.
class CallList {
public:
	void Add(Component& component, int order, uint64_t turn);
	void Remove(int order, uint64_t turn); // harmless when it is not there
	bool Empty();

	template <class Call>
	void ForEach(Call call) {
		if (walking) return; // a callback raised its own kind again
		Tidy();
		walking = true;
		for (const Entry& entry : entries)
			if (entry.component) call(*entry.component);
		walking = false;
	}

private:
	struct Entry {
		int order;
		uint64_t turn;
		Component* component; // null = left
		bool operator<(const Entry& other) const {
			return order != other.order ? order < other.order : turn < other.turn;
		}
	};
	void Tidy();

	std::vector<Entry> entries; // sorted
	std::vector<Entry> joining; // by turn
	bool walking = false, hasGaps = false;
};

/// Calls the callbacks of all components and moves their routines on. What they throw is logged, and the others go on.
class ComponentRunner {
public:
	static void CallStarts(); // also those that become due meanwhile
	static void CallFixedSteps();
	static void CallFrames();
	static void CallLateFrames();
	static void CallGui(const std::function<void(Component&)>& runPasses);
	static void CallPause(bool paused);
	static void CallQuit();
	static void ResumeRoutines();

	static void Join(Component& component);
	static void Leave(Component& component);
	static void Create(Component& component);
	static void Enable(Component& component);
	static void Disable(Component& component);
	static void Destroy(Component& component);

	static RoutineRef Run(Component& component, Routine routine);
	static void StopRoutines(Component& component);

	static std::string CaughtReason(); // what the exception being handled says

private:
	static constexpr int Kinds = 7; // the bits of `Callback`
	static std::array<CallList, Kinds> lists;

	static CallList& List(uint32_t callback);
	static int OrderIn(uint32_t callback, const Component& component);
	static void JoinLists(Component& component, uint32_t callbacks);
	template <class Call>
	static void Guarded(Component& component, const char* callback, Call call);
	template <class Call>
	static void CallAll(uint32_t callback, const char* name, Call call);
	static void ReportException(const Component& component, const char* callback);

	struct Running;
	static std::vector<std::unique_ptr<Running>>& AllRunning();
	static void GoOn(Running& running);
};

} // namespace Torvella::Engine
