/*
 * Numbers objects from 1 upwards and lets the last holder free `Life`.
 */
#include "engine/core/object.h"

namespace Torvella::Engine {

static uint64_t lastId = 0;

Object::Object() : id(++lastId), life(new Detail::Life) {}

Object::~Object() {
	life->alive = false;
	if (--life->holders == 0) delete life;
}

} // namespace Torvella::Engine
