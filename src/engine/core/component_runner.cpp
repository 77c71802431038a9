/*
 * Keeps a sorted call list for each kind of callback and a list of all routines under way, and
 * guards each call against exceptions. An enabled component joins the lists with a fresh turn;
 * until `CallStarts` has handled it, it waits only for start, pause and quit. Lists and routines
 * may change in the middle of a walk, so leaving only marks an entry, and the clearing up waits
 * until no walk can trip over it.
 */
#include "engine/core/component_runner.h"

#include <bit>

#include "engine/core/log.h"

namespace Torvella::Engine {

static constexpr auto ByTurn = [](const auto& a, const auto& b) { return a.turn < b.turn; };

// Goes to `joining`, not `entries`, so that a walk in progress neither meets the newcomer nor
// loses its iterators.
void CallList::Add(Component& component, int order, uint64_t turn) {
	const Entry entry{order, turn, &component};
	// Nearly always the last: only a component that waited for its start comes behind a later one.
	joining.insert(std::upper_bound(joining.begin(), joining.end(), entry, ByTurn), entry);
}

// Needs the same order and turn as `Add`, since both searches are binary. The entry is only
// emptied: erasing it would shift the ones a walk has still to visit.
void CallList::Remove(int order, uint64_t turn) {
	const Entry wanted{order, turn, nullptr};
	const auto entry = std::lower_bound(entries.begin(), entries.end(), wanted);
	if (entry != entries.end() && entry->turn == turn) {
		entry->component = nullptr;
		hasGaps = true;
		return;
	}
	const auto joiner = std::lower_bound(joining.begin(), joining.end(), wanted, ByTurn);
	if (joiner != joining.end() && joiner->turn == turn) joiner->component = nullptr;
}

bool CallList::Empty() {
	// During a walk the list stays untouched, so emptied entries still count then.
	if (!walking) Tidy();
	return entries.empty() && joining.empty();
}

void CallList::Tidy() {
	if (hasGaps) std::erase_if(entries, [](const Entry& entry) { return !entry.component; });
	hasGaps = false;
	if (joining.empty()) return;
	std::erase_if(joining, [](const Entry& entry) { return !entry.component; });
	std::sort(joining.begin(), joining.end());
	const auto before = std::ptrdiff_t(entries.size());
	// Two sorted runs, one behind the other, are merged into one: orders 0 and 5 with a joining 3
	// become 0, 3, 5.
	entries.insert(entries.end(), joining.begin(), joining.end());
	std::inplace_merge(entries.begin(), entries.begin() + before, entries.end());
	joining.clear();
}

std::array<CallList, ComponentRunner::Kinds> ComponentRunner::lists;
static uint64_t lastTurn = 0;

// The callback's single bit gives the index: the value 4 has two zeros below it, so it is list 2.
CallList& ComponentRunner::List(uint32_t callback) { return lists[size_t(std::countr_zero(callback))]; }

int ComponentRunner::OrderIn(uint32_t callback, const Component& component) {
	if (callback == Callback::Frame || callback == Callback::FixedStep) return component.frameOrder;
	return callback == Callback::LateFrame ? component.lateOrder : 0;
}

void ComponentRunner::JoinLists(Component& component, uint32_t callbacks) {
	for (uint32_t callback = 1; callback < 1u << Kinds; callback <<= 1)
		if (callbacks & callback) List(callback).Add(component, OrderIn(callback, component), component.turn);
}

// What a component gets while it still waits for its start; the rest follows in `CallStarts`.
static constexpr uint32_t BeforeStart = Callback::Start | Callback::Pause | Callback::Quit;

void ComponentRunner::Join(Component& component) {
	if (!component.callbacks) return;
	component.turn = ++lastTurn;
	// `Start` goes in even when the type doesn't override it, because `CallStarts` is what puts
	// the component into its remaining lists.
	const uint32_t due = component.started ? component.callbacks & ~Callback::Start
										   : (component.callbacks & BeforeStart) | Callback::Start;
	JoinLists(component, due);
}

// Must run before the next `Join` changes the turn. It tries the lists the component may not have
// reached yet as well.
void ComponentRunner::Leave(Component& component) {
	if (!component.callbacks) return;
	for (uint32_t callback = 1; callback < 1u << Kinds; callback <<= 1)
		if ((component.callbacks | Callback::Start) & callback)
			List(callback).Remove(OrderIn(callback, component), component.turn);
}

std::string ComponentRunner::CaughtReason() {
	try {
		// Throws the current exception again to learn its type, so this may only be called while
		// one is being handled.
		throw;
	} catch (const std::exception& error) {
		return error.what();
	} catch (...) {
		return "unknown exception";
	}
}

void ComponentRunner::ReportException(const Component& component, const char* callback) {
	Log::Error("[Engine] " + std::string(callback) + " of '" + component.node().name + "': " + CaughtReason());
}

template <class Call>
void ComponentRunner::Guarded(Component& component, const char* callback, Call call) {
	const Component::InUse inUse(&component);
	try {
		call();
	} catch (...) {
		ReportException(component, callback);
	}
}

void ComponentRunner::Create(Component& component) {
	Guarded(component, "OnCreate", [&] { component.OnCreate(); });
}
void ComponentRunner::Enable(Component& component) {
	Guarded(component, "OnEnable", [&] { component.OnEnable(); });
}
void ComponentRunner::Disable(Component& component) {
	Guarded(component, "OnDisable", [&] { component.OnDisable(); });
}
void ComponentRunner::Destroy(Component& component) {
	Guarded(component, "OnDestroy", [&] { component.OnDestroy(); });
}

template <class Call>
void ComponentRunner::CallAll(uint32_t callback, const char* name, Call call) {
	// One guard serves the whole walk and is pointed at each component in turn; it still stands
	// while an exception is reported.
	Component::InUse inUse(nullptr);
	List(callback).ForEach([&](Component& component) {
		inUse.component = &component;
		try {
			call(component);
		} catch (...) {
			ReportException(component, name);
		}
	});
}

void ComponentRunner::CallStarts() {
	// An `OnStart` may enable further components, which the running walk doesn't see, so it goes
	// round until none is left.
	while (!List(Callback::Start).Empty())
		CallAll(Callback::Start, "OnStart", [](Component& component) {
			// Everything is settled before the callback. If `OnStart` throws, it isn't called
			// again; if it disables its component, `Leave` finds the entries just made and removes
			// them.
			List(Callback::Start).Remove(0, component.turn);
			component.started = true;
			JoinLists(component, component.callbacks & ~BeforeStart);
			component.OnStart();
		});
}
void ComponentRunner::CallFixedSteps() {
	CallAll(Callback::FixedStep, "OnFixedStep", [](Component& component) { component.OnFixedStep(); });
}
void ComponentRunner::CallFrames() {
	CallAll(Callback::Frame, "OnFrame", [](Component& component) { component.OnFrame(); });
}
void ComponentRunner::CallLateFrames() {
	CallAll(Callback::LateFrame, "OnLateFrame", [](Component& component) { component.OnLateFrame(); });
}
void ComponentRunner::CallGui(const std::function<void(Component&)>& runPasses) {
	CallAll(Callback::Gui, "OnGui", runPasses);
}
void ComponentRunner::CallPause(bool paused) {
	CallAll(Callback::Pause, "OnPause", [paused](Component& component) { component.OnPause(paused); });
}
void ComponentRunner::CallQuit() {
	CallAll(Callback::Quit, "OnQuit", [](Component& component) { component.OnQuit(); });
}

/// A routine under way.
struct ComponentRunner::Running {
	Component* component; // there until `state->done`
	Routine routine;
	std::shared_ptr<RoutineRef::State> state;
	bool resuming = false;

	void End() {
		// Marked first, because what the routine frees may call `StopRoutines`, which has to skip
		// this one.
		state->done = true;
		const Routine ended = std::move(routine); // frees what it holds, which may call anything
	}
};

std::vector<std::unique_ptr<ComponentRunner::Running>>& ComponentRunner::AllRunning() {
	// Never deleted, so it is still there while static objects are destroyed at exit. The pointers
	// keep each `Running` at its address when the vector grows during a part.
	static auto& all = *new std::vector<std::unique_ptr<Running>>; // in the order in which they began
	return all;
}

void ComponentRunner::GoOn(Running& running) {
	// Stays false when the part throws, which ends the routine.
	bool more = false;
	running.resuming = true;
	Guarded(*running.component, "Routine", [&] { more = running.routine.Resume(); });
	running.resuming = false;
	if (!more || running.state->stop) running.End();
}

RoutineRef ComponentRunner::Run(Component& component, Routine routine) {
	if (component.destroyed || !component.node().Active()) {
		Log::Warning("[Engine] No routine on the inactive node '" + component.node().name + "'");
		return {};
	}
	component.hasRoutines = true;
	const auto state = std::make_shared<RoutineRef::State>();
	// Listed before its first part runs, so a `StopRoutines` from within that part finds it.
	AllRunning().push_back(std::make_unique<Running>(&component, std::move(routine), state));
	GoOn(*AllRunning().back());
	return RoutineRef(state);
}

void ComponentRunner::StopRoutines(Component& component) {
	if (!component.hasRoutines) return;
	component.hasRoutines = false;
	for (size_t i = 0; i < AllRunning().size(); ++i) {
		Running& running = *AllRunning()[i];
		if (running.component != &component || running.state->done) continue;
		running.state->stop = true;
		// A routine can't be freed while its own code is on the stack; `GoOn` sees `stop` when the
		// part returns.
		if (!running.resuming) running.End(); // otherwise its current part finishes first
	}
}

void ComponentRunner::ResumeRoutines() {
	const size_t count = AllRunning().size(); // who begins meanwhile goes on in the next frame
	for (size_t i = 0; i < count; ++i) {
		Running& running = *AllRunning()[i];
		if (running.state->done) continue;
		// A stop asked for since the last frame ends the routine without another part.
		if (running.state->stop)
			running.End();
		else
			GoOn(running);
	}
	// Only after the loop, as erasing earlier would shift the indexes in use.
	std::erase_if(AllRunning(), [](const auto& running) { return running->state->done; });
}

} // namespace Torvella::Engine
