/*
 * Makes upright blocks and piers at any angle out of flat quads, working out their corners from
 * the given axes and telling each quad which way to face.
 */
#include "coast/builders/masonry.h"

#include "coast/world/road_shape.h"

namespace Torvella::AllodolaSim {

using Engine::Up;

void Masonry::BoxOriented(MeshBuilder& mb, int sub, Vec3 center, Vec3 x, Vec3 z, Vec3 size) {
	constexpr float Tile = 2.5f;
	const Vec3 wide = x * size.x, deep = z * size.z, high = Up * size.y;
	// Sizes are in metres only if `x` and `z` are unit vectors.
	const Vec3 corner = center - (wide + deep + high) * 0.5f;
	Panel(mb, sub, corner, corner + wide, high, -z, Tile);
	Panel(mb, sub, corner + deep, corner + deep + wide, high, z, Tile);
	Panel(mb, sub, corner, corner + deep, high, -x, Tile);
	Panel(mb, sub, corner + wide, corner + wide + deep, high, x, Tile);
	Panel(mb, sub, corner + high, corner + high + wide, deep, Up, Tile);
}

void Masonry::PierBox(MeshBuilder& mb, Vec3 foot, Vec3 top, Vec3 right, Vec3 ahead, float halfW, float halfD) {
	constexpr float Sunk = 1.2f;
	foot -= Up * Sunk;
	// Taken after the foot is lowered, so that the pier still ends at `top`.
	const Vec3 high = top - foot;
	const Vec3 corners[] = {-right * halfW - ahead * halfD, right * halfW - ahead * halfD,
							right * halfW + ahead * halfD, -right * halfW + ahead * halfD};
	for (size_t i = 0; i < 4; ++i) {
		// Two neighbouring corners add up to a vector straight out through the face between them:
		// the first pair gives -2 * halfD * ahead.
		const Vec3 a = corners[i], b = corners[(i + 1) % 4];
		Panel(mb, CoastSub::Concrete, foot + a, foot + b, high, a + b);
	}
	for (const auto& [end, facing] : {std::pair(foot, -Up), std::pair(top, Up)})
		mb.Quad(CoastSub::Concrete, end + corners[0], end + corners[1], end + corners[2], end + corners[3], facing);
}

} // namespace Torvella::AllodolaSim
