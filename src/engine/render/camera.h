#pragma once

#include <optional>

#include "engine/core/node.h"
#include "engine/render/texture.h"

namespace Torvella::Engine {

/// Looks along its node's +z. Cameras without a target draw on the screen, by order. Screen positions are pixels from
/// the bottom left.
class Camera final : public Component {
public:
	float fieldOfView = 60;                // degrees, vertical
	float nearPlane = 0.1f;                // m
	float farPlane = 1000;                 // m
	std::optional<float> orthographicSize; // half the height, m

	enum class Clear { Sky, Colour, Nothing };
	Clear clear = Clear::Sky;
	Colour clearColour{0.1f, 0.1f, 0.1f};
	uint32_t layers = ~0u; // which nodes it sees
	int order = 0;
	TexturePtr target;     // null = the screen
	bool automatic = true; // drawn every frame while running; else only by `Render`

	bool hdr = true; // false = cheaper light, see `Quality::hdr`
	bool msaa = true;
	bool postEffects = true;
	bool shadows = true;
	bool fog = true;
	bool detailLevels = true; // far and small things are drawn with fewer triangles
	enum class Smoothing {
		Off,
		Fast,
		Fine
	} smoothing = Smoothing::Fast; // of edges, in the finished picture, where MSAA does not do it

	/// Replaces the projection that the fields above give (right-handed clip conventions of `glm::perspective` do not
	/// apply: left-handed, z forward, depth 0..1). World-to-screen and rays use it too.
	std::optional<Mat4> projection;

	/// Draws at once into its target.
	void Render();

	/// x, y in pixels, z = distance along the camera's axis (negative behind it).
	Vec3 WorldToScreen(Vec3 point) const;
	Vec3 WorldToViewport(Vec3 point) const; // 0..1
	Ray ScreenToRay(Vec2 pixel) const;
	Vec3 ScreenToWorld(Vec3 pixelAndDepth) const;
	Vec2 PixelSize() const; // of the target, or of the screen
	Mat4 Projection() const;
	void CopySettings(const Camera& from);

	struct Frustum {
		Vec4 planes[6];                  // inward normals
		bool Sees(const Box& box) const; // also when it only touches
	};
	Frustum GetFrustum() const;

	/// The first running screen camera, preferring a node called "MainCamera".
	static Camera* Main();

	void OnEnable() override;
	void OnDisable() override;
};

} // namespace Torvella::Engine
