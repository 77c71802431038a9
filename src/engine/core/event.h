#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace Torvella::Engine {

/// Something that many may listen to. Listeners are called at once, in the order in which they joined; they may add and
/// remove listeners, raise the event again, or destroy whatever owns the event.
template <class... Args>
class Event {
public:
	using Listener = std::function<void(Args...)>;

	/// Returns the number with which `Remove` ends it. To end with an object, see `Subscription`.
	int Add(Listener listener) {
		state->listeners.push_back({++state->lastNumber, std::move(listener)});
		return state->lastNumber;
	}

	void Remove(int number) { RemoveFrom(*state, number); }
	void Clear() {
		for (Entry& entry : state->listeners) entry.number = 0;
		Tidy(*state);
	}
	bool Empty() const { return state->listeners.empty(); }

	void operator()(Args... args) const {
		const std::shared_ptr<State> alive = state;   // a listener may destroy this event
		const size_t count = alive->listeners.size(); // who joins during the call waits for the next one
		++alive->raising;
		struct End {
			State& state;
			~End() {
				--state.raising;
				Tidy(state);
			}
		} end{*alive};
		for (size_t i = 0; i < count; ++i) {
			if (alive->listeners[i].number == 0) continue;
			const Listener call = alive->listeners[i].call; // the list may grow under the call
			call(args...);
		}
	}

private:
	friend class Subscription;
	struct Entry {
		int number; // 0 = removed while the event was being raised
		Listener call;
	};
	struct State {
		std::vector<Entry> listeners;
		int lastNumber = 0;
		int raising = 0;
	};

	static void RemoveFrom(State& state, int number) {
		for (Entry& entry : state.listeners)
			if (entry.number == number) entry.number = 0;
		Tidy(state);
	}
	static void Tidy(State& state) {
		if (state.raising == 0) std::erase_if(state.listeners, [](const Entry& entry) { return entry.number == 0; });
	}

	std::shared_ptr<State> state = std::make_shared<State>();
};

/// Listens as long as it lives. Outliving the event does no harm.
class Subscription {
public:
	Subscription() = default;
	template <class... Args>
	Subscription(Event<Args...>& event, typename Event<Args...>::Listener listener) {
		const int number = event.Add(std::move(listener));
		end = [state = std::weak_ptr(event.state), number] {
			if (auto alive = state.lock()) Event<Args...>::RemoveFrom(*alive, number);
		};
	}
	Subscription(Subscription&& other) noexcept : end(std::exchange(other.end, nullptr)) {}
	Subscription& operator=(Subscription&& other) noexcept {
		if (this != &other) {
			End();
			end = std::exchange(other.end, nullptr);
		}
		return *this;
	}
	~Subscription() { End(); }

	void End() {
		if (auto call = std::exchange(end, nullptr)) call();
	}

private:
	std::function<void()> end;
};

/// What every hook is, whatever it calls. Hooks live as long as the process.
class HookBase {
public:
	HookBase(const HookBase&) = delete;
	static std::vector<std::string_view> Unset(); // names of the hooks that nobody has set

protected:
	explicit HookBase(std::string_view name);
	~HookBase() = default;
	virtual bool IsSet() const = 0;

private:
	std::string_view name;
	HookBase* next; // of all hooks
};

/// A call upward: lower code calls it, an upper folder sets it at start-up. While nobody has set it, it does nothing
/// and returns a default value. Its name tells which one was forgotten:
///
///     inline Hook<void()> OpenDremel{"OpenDremel"};
template <class Signature>
class Hook;
template <class Result, class... Args>
class Hook<Result(Args...)> final : public HookBase {
public:
	explicit Hook(std::string_view name) : HookBase(name) {}
	void Set(std::function<Result(Args...)> function) { call = std::move(function); }
	explicit operator bool() const { return static_cast<bool>(call); }
	Result operator()(Args... args) const {
		if (call) return call(std::forward<Args>(args)...);
		return Result();
	}

private:
	bool IsSet() const override { return static_cast<bool>(call); }

	std::function<Result(Args...)> call;
};

} // namespace Torvella::Engine
