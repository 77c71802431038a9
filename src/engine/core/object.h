#pragma once

#include <cstdint>
#include <type_traits>
#include <utility>

namespace Torvella::Engine {

class Object;

namespace Detail {
/// Outlives its object as long as a handle looks at it.
struct Life {
	bool alive = true;
	uint32_t holders = 1; // the object and its handles
};
} // namespace Detail

/// Whatever can be destroyed while others still point to it: nodes and components.
class Object {
public:
	Object(const Object&) = delete;
	Object& operator=(const Object&) = delete;

	const uint64_t id; // never used again in this process

protected:
	Object();
	virtual ~Object();
	void EndLife() { life->alive = false; } // from here on every handle reads as empty

private:
	template <class T>
	friend class Handle;
	Detail::Life* life;
};

/// A checked reference: reads as empty once its object is destroyed. Reading costs no lock and no allocation. Main
/// thread only.
template <class T>
class Handle {
public:
	Handle() = default;
	Handle(std::nullptr_t) {}
	Handle(T* object) : pointer(object), life(object ? static_cast<const Object*>(object)->life : nullptr) { Hold(); }
	Handle(T& object) : Handle(&object) {}
	Handle(const Handle& other) : pointer(other.pointer), life(other.life) { Hold(); }
	Handle(Handle&& other) noexcept
		: pointer(std::exchange(other.pointer, nullptr)), life(std::exchange(other.life, nullptr)) {}
	template <class Other>
	requires std::is_convertible_v<Other*, T*> Handle(const Handle<Other>& other)
		: Handle(static_cast<T*>(other.Get())) {}
	Handle& operator=(Handle other) noexcept {
		std::swap(pointer, other.pointer);
		std::swap(life, other.life);
		return *this;
	}
	~Handle() { Release(); }

	T* Get() const { return life && life->alive ? pointer : nullptr; }
	T* operator->() const { return Get(); }
	T& operator*() const { return *Get(); }
	explicit operator bool() const { return Get() != nullptr; }
	bool operator==(const Handle& other) const { return Get() == other.Get(); }
	bool operator==(const T* other) const { return Get() == other; }

private:
	void Hold() {
		if (life) ++life->holders;
	}
	void Release() {
		if (life && --life->holders == 0) delete life;
	}

	T* pointer = nullptr;
	Detail::Life* life = nullptr;
};

} // namespace Torvella::Engine
