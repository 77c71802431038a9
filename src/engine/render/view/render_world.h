#pragma once

#include <functional>

#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/renderer.h"
#include "engine/render/view/look.h"

namespace Torvella::Engine {

/// One thing as the card reads it, see surface.glsl.
struct Instance {
	Vec4 rows[3]; // of its matrix, relative to the camera
	SurfaceValues surface;
	uint32_t lamps = 0;    // bits of the lights that reach it
	uint32_t receives = 1; // 1 = shadows; from the second bit on: which cube of reflections it mirrors

	void SetMatrix(const Vec4 (&worldRows)[3], DVec3 place, Vec3 eye) {
		for (int i = 0; i < 3; ++i)
			rows[i] = {worldRows[i].x, worldRows[i].y, worldRows[i].z, float(place[i] - double(eye[i]))};
	}
};
static_assert(sizeof(Instance) == 128);

/// Several instances of a submesh, drawn in one call.
struct DrawCall {
	const Mesh* mesh;
	uint32_t submesh;
	const Look* look;
	bool mirrored;
	uint32_t firstInstance, count;
	float distance;         // squared, to the nearest instance
	uint32_t level = 0;     // of detail, see `MeshLevels`
	bool bothSides = false; // of a shadow: back faces cast too, whatever the look says
	uint32_t question = 0;  // a query of the card's: does any of it show? 0 = nobody asks
};

/// What is drawn from one point: the colours of a camera, or the depths of a lamp.
struct Pass {
	Vec3 eye{0}; // positions are relative to it
	Vec3 right = Right, up = Up, forward = Forward;
	Camera::Frustum frustum;
	uint32_t layers = ~0u;
	bool shadows = false;  // only what casts
	bool mirrored = false; // left and right are exchanged
	/// What decides how finely a thing is drawn.
	struct Grain {
		Vec3 from{0};    // the camera or the lamp
		float pixel = 0; // its size in the world, m: at a distance of 1 m, or anywhere when `parallel`
		bool parallel = false;
		float afar = 1; // when `parallel`: so much larger is it for what stands over 10 m from there
		/// How far the box's surface may lie beside its true place without anybody's seeing it, m.
		float Unseen(const Box& box) const;
	} grain;
	/// Bits of the lights that reach a box on a layer.
	std::function<uint32_t(const Box&, int layer)> lampsOn;
	/// Which cube of reflections a thing mirrors; null = the first.
	std::function<uint32_t(const Box&)> mirrorOf;

	std::vector<DrawCall> calls; // in drawing order
	size_t solidCalls = 0;       // the first ones; through the rest one sees
	uint64_t content = 0;        // of shadows: equal as long as the same things stand in the same places; 0 = unknown
};

/// Where effects put what they show: small surfaces that depend on the view.
class EffectView {
public:
	Vec3 eye, right, up, forward; // of the camera
	void Add(const Mesh& mesh, uint32_t submesh, const Material& material, const Mat4& matrix, const Colour& colour);

private:
	friend class RenderWorld;
	struct Piece {
		DrawCall call;
		Instance instance;
	};
	std::vector<Piece>* pieces = nullptr;
};

/// All renderers, lights and cameras that are running, and what a pass sees of them. Renderers stand sorted by mesh and
/// look: a pass walks along them and joins equal neighbours into one call.
class RenderWorld {
public:
	static RenderWorld& Get();

	std::vector<Light*> lights; // in the order of their enabling, as the cameras
	std::vector<Camera*> cameras;

	void Add(MeshRenderer& renderer);
	void Remove(MeshRenderer& renderer);
	void AddEffect(Renderer& effect, std::function<void(EffectView&)> show);
	void RemoveEffect(Renderer& effect);

	/// For this frame only.
	struct Request {
		MeshPtr mesh;
		uint32_t submesh;
		MaterialPtr material;
		uint32_t first, count; // of `places`
		ShadowMode cast;
		bool receiveShadows;
		int layer;
		uint64_t key = 0;
	};
	void Add(Request request, std::span<const Mat4> matrices);
	void ForgetRequests();

	/// Takes note of everything that has changed; before the passes of a view.
	void Update();
	/// Fills the pass's calls and appends their instances.
	void Collect(Pass& pass, std::vector<Instance>& instances);

private:
	struct Rows {
		Vec4 rows[3];
	};
	struct Place { // of one thing that was asked for
		Rows matrix;
		Box bounds;
		bool mirrored;
	};
	/// A renderer as last seen.
	struct Entry {
		MeshRenderer* renderer;
		uint32_t changes = 0, meshVersion = 0;
		uint64_t transform = 0;
		uint32_t layerBit = 0; // 0 = hidden
		ShadowMode cast = ShadowMode::On;
		bool mirrored = false;
		Box localBox, bounds;
		Rows matrix;
		DVec3 place{0};             // its last column, exactly
		uint64_t castTransform = 0; // both as shadow maps know it: it has not visibly moved since
		Rows castMatrix{};
		float scale = 1;            // the largest
		bool manyTriangles = false; // it has levels of detail
		struct Own {                // with its own properties
			Look look;
			SurfaceValues surface;
			uint64_t hash = 0; // of the look
		};
		std::vector<std::unique_ptr<Own>> own; // one a material, or none
	};
	struct Item {
		uint64_t key;
		uint32_t entry;
		uint32_t group; // equal ones are drawn together
		const Mesh* mesh;
		uint32_t submesh;
		const Look* look;
		const SurfaceValues* surface;
	};
	struct Effect {
		Renderer* renderer;
		std::function<void(EffectView&)> show;
	};

	void UpdateEntry(Entry& entry, bool materialsChanged);
	void ResolveOwn(Entry& entry);
	void SortItems();
	void SortRequests();
	void ForgetOldRequests();
	void ChooseLevels(const Pass& pass);
	uint32_t ChooseLevels(const Pass& pass, const Request& request);
	uint32_t JoinLevels(const Request& request, uint32_t levels);
	void CollectItems(Pass& pass, std::vector<Instance>& instances);
	void CollectItem(Pass& pass, std::vector<Instance>& instances, const Item& item, bool joins);
	void CollectRequests(Pass& pass, std::vector<Instance>& instances);
	Instance& AddTo(Pass& pass, std::vector<Instance>& instances, const DrawCall& call, bool joins);
	void CollectEffects(Pass& pass);
	void FinishOrder(Pass& pass, std::vector<Instance>& instances);

	std::vector<Entry> entries;
	std::vector<Item> items;
	bool itemsStale = true;
	uint64_t materialChanges = 0, lookChanges = 0; // as last seen
	std::vector<Effect> effects;
	std::vector<Request> requests;
	std::vector<Place> places;
	size_t sortedRequests = 0;
	int64_t requestFrame = 0;
	std::vector<uint8_t> seen;               // by entry, in the pass under way
	std::vector<uint32_t> lampsOf, mirrorOf; // by entry
	std::vector<uint8_t> levelOf;            // by entry
	static constexpr uint8_t Unseen = 255;
	std::vector<uint8_t> levelOfPlace;         // or `Unseen`
	std::vector<EffectView::Piece> seeThrough; // of the pass under way
};

} // namespace Torvella::Engine
