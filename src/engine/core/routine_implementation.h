#pragma once

#include "engine/core/routine.h"

/// How routines work: included by routine.h, of no interest to those who write them.
///
/// `co_await` only notes what to do next - wait, or first run another routine - and returns to `Routine::Resume` of the
/// outermost one. That loop resumes whichever frame is innermost, so that nesting never grows the stack.
namespace Torvella::Engine {

struct Routine::promise_type {
	/// Set in the outermost routine only.
	struct Progress {
		Frame innermost = nullptr; // the one to go on with
		std::optional<Wait> wait;  // `amount` counts frames and seconds as a point in time
		int64_t restUntil = 0;     // frame count before which it does not go on
	};
	Progress own;
	Progress* progress = &own;
	Frame caller = nullptr;
	std::exception_ptr error;

	Routine get_return_object() {
		own.innermost = Frame::from_promise(*this);
		return Routine(own.innermost);
	}
	std::suspend_always initial_suspend() noexcept { return {}; }
	std::suspend_always final_suspend() noexcept { return {}; }
	void return_void() {}
	void unhandled_exception() { error = std::current_exception(); }

	struct WaitAwaiter {
		bool ready;
		bool await_ready() const { return ready; }
		void await_suspend(Frame) const {}
		void await_resume() const {}
	};
	WaitAwaiter await_transform(const Wait& wait) { return {!Begin(wait)}; }

	struct CallAwaiter {
		Frame called;
		bool await_ready() const { return !called || called.done(); }
		void await_suspend(Frame caller) const {
			called.promise().caller = caller;
			called.promise().progress = caller.promise().progress;
			called.promise().progress->innermost = called;
		}
		void await_resume() const {
			if (called && called.promise().error)
				std::rethrow_exception(std::exchange(called.promise().error, nullptr));
		}
	};
	CallAwaiter await_transform(Routine&& called) { return {called.frame}; }

private:
	bool Begin(const Wait& wait); // false when there is nothing to wait for
};

} // namespace Torvella::Engine
