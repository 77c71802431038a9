#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

/// Work that goes on over many frames, written as one function:
///
///     Routine Blink(Handle<Lamp> lamp) {
///         for (int i = 0; i < 3 && lamp; ++i) {
///             lamp->Toggle();
///             co_await Seconds(0.2f);
///         }
///     }
///     …
///     lamp->Run(Blink(lamp)); // the part before the first wait runs inside this call
///
/// Inside a routine, `co_await Other(…);` goes on when the other routine has ended; what that one throws comes out
/// there.
///
/// A routine belongs to the component that runs it. It ends quietly when the component is destroyed or its node goes
/// inactive, also through a parent; it goes on while only the component is disabled.
/// Pass what it needs as parameters, by value: captures of a lambda are gone at its first wait.
/// Name a closure or a brace-made record in the statement before a `co_await`, never inside it: g++ 12 frees such
/// temporaries twice. `check` refuses them.
namespace Torvella::Engine {

/// What a routine waits for; made by the functions below.
class Wait {
public:
	enum class Kind { Frames, GameTime, RealTime, Condition };
	Wait(Kind kind, double amount) : kind(kind), amount(amount) {}
	explicit Wait(std::function<bool()> condition) : kind(Kind::Condition), condition(std::move(condition)) {}

	Kind kind;
	double amount = 0; // frames, or seconds from now
	std::function<bool()> condition;
};

inline Wait NextFrame() { return {Wait::Kind::Frames, 1}; }
inline Wait Frames(int count) { return {Wait::Kind::Frames, double(count)}; }
inline Wait Seconds(double seconds) { return {Wait::Kind::GameTime, seconds}; }     // stands while the game is paused
inline Wait RealSeconds(double seconds) { return {Wait::Kind::RealTime, seconds}; } // unscaled
/// Until `condition()` is true; asked at once and then every frame.
template <class Condition>
Wait Until(const Condition& condition) {
	return Wait(std::function<bool()>(condition));
}

class Routine {
public:
	struct promise_type;
	using Frame = std::coroutine_handle<promise_type>;

	Routine() = default;
	explicit Routine(Frame frame) : frame(frame) {}
	Routine(Routine&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
	Routine& operator=(Routine&& other) noexcept {
		std::swap(frame, other.frame);
		return *this;
	}
	~Routine() {
		if (frame) frame.destroy();
	}

	/// For whoever drives it (Component::Run does): runs on as far as it can go. False once it has ended. What the
	/// routine throws comes out here.
	bool Resume();
	bool Done() const { return !frame || frame.done(); }

private:
	Frame frame = nullptr;
};

/// A routine that is under way. Others may ask whether it has ended, wait for it with `Until`, or stop it.
class RoutineRef {
public:
	RoutineRef() = default;
	bool Done() const { return !state || state->done || state->stop; }
	void Stop() { // it never goes on
		if (state) state->stop = true;
	}

	struct State {
		bool done = false;
		bool stop = false;
	};
	explicit RoutineRef(std::shared_ptr<State> state) : state(std::move(state)) {}

private:
	std::shared_ptr<State> state;
};

} // namespace Torvella::Engine

#include "engine/core/routine_implementation.h"
