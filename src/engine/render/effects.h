#pragma once

#include "engine/render/renderer.h"
#include "engine/text/font.h"

namespace Torvella::Engine {

class EffectView;

/// A source of small camera-facing puffs: smoke, steam, dust. Rate, colour and speed may change every frame; what is in
/// the air keeps what it was born with.
class ParticleEmitter final : public Renderer {
public:
	float lifetime = 1;                     // s
	float startSize = 0.1f, endSize = 0.1f; // m, whatever the node's scale
	float startSpeed = 1;                   // m/s
	Colour startColour{1, 1, 1};            // with opacity, which fades to 0 over the lifetime
	float rate = 0;                         // a second; 0 lets the rest die out
	int maxCount = 400;
	float gravity = 0; // times 9.81 m/s² downwards; negative rises
	enum class Shape { Cone, Sphere };
	Shape shape = Shape::Cone;
	float coneAngle = 12; // degrees from the axis, which is the node's +z
	float radius = 0.01f; // m; of the cone's base, or of the sphere
	MaterialPtr material; // unlit and blended; null = a soft white disc

	int LiveCount() const;
	void Clear();
	Box MeshBounds() const override;
	void OnEnable() override;
	void OnDisable() override;
	void OnLateFrame() override;
	ParticleEmitter();
	~ParticleEmitter() override;

private:
	void Show(EffectView& view) const;
	void Birth(float age);
	struct Live;
	std::unique_ptr<Live> live;
};

/// A line in the world, always turned to the camera.
class LineRenderer final : public Renderer {
public:
	std::vector<Vec3> points; // in the world
	float width = 0.01f;      // m
	int capVertices = 4;      // roundness of the ends; 0 = cut off
	Colour colour{1, 1, 1};
	MaterialPtr material; // null = unlit in `colour`

	Box MeshBounds() const override;
	void OnEnable() override;
	void OnDisable() override;

private:
	void Show(EffectView& view);
	MeshPtr ribbon; // as last seen
};

/// Text standing in the world, read from its node's -z. A line is fontSize × characterSize / 10 metres high.
class TextMesh final : public Renderer {
public:
	enum class Align { Left, Centre, Right };
	std::string text; // several lines with "\n"
	int fontSize = 13;
	float characterSize = 1;
	TextAnchor anchor = TextAnchor::UpperLeft;
	Align align = Align::Left;
	Colour colour{1, 1, 1}; // above 1 it glows
	bool bold = false;

	Box MeshBounds() const override;
	void OnEnable() override;
	void OnDisable() override;

private:
	void Show(EffectView& view) const;
	void Build() const; // when a field or the glyph atlas has changed
	struct Built {
		std::string text;
		TextStyle style;
		TextAnchor anchor = TextAnchor::UpperLeft;
		float height = 0; // of the em, m
		uint32_t atlas = 0;
		MeshPtr mesh;
		std::vector<MaterialPtr> materials; // one a page of the atlas
	};
	mutable Built built;
};

} // namespace Torvella::Engine
