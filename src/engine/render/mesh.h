#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// Triangles with one list of corners for each material slot. Fill the arrays, call the Recalculate… that you need,
/// then `Changed`. The arrays stay readable.
class Mesh {
public:
	explicit Mesh(std::string name = "");
	~Mesh();
	Mesh(const Mesh&) = delete;
	Mesh& operator=(const Mesh&) = delete;

	std::string name;
	const uint64_t id; // never used again in this process

	std::vector<Vec3> vertices;
	std::vector<Vec3> normals;  // one a vertex
	std::vector<Vec4> tangents; // empty, or one a vertex; w = side of the second one, ±1
	std::vector<Vec2> uv;       // empty, or one a vertex
	std::vector<Colour>
		colours; // empty, or one a vertex: multiplied into the base colour; alpha = occlusion (1 = open)
	std::vector<std::vector<uint32_t>> submeshes; // three indices a triangle; drawn as 16-bit when they fit
	Box bounds;
	bool edgesAreShared = false; // with neighbours: it keeps them however coarsely it is drawn

	/// Smooth where triangles share a vertex, hard where vertices stand twice.
	void RecalculateNormals();
	void RecalculateTangents(); // needs uv and normals
	void RecalculateBounds();
	/// `Changed` leaves these as they are: for a mesh whose shader moves it, or which is always in view.
	void SetBounds(const Box& own);
	/// The renderer takes the arrays anew at the next drawing. Also recalculates the bounds.
	void Changed();
	uint32_t Version() const { return version; }
	size_t TriangleCount() const;

	std::shared_ptr<Mesh> Copy(std::string newName) const;

	/// One mesh from many. Merged: all triangles in one submesh; else the submeshes one after another.
	struct Piece {
		std::shared_ptr<const Mesh> mesh;
		Mat4 transform{1};
		int submesh = -1; // all of them
	};
	static std::shared_ptr<Mesh> Combine(std::string name, const std::vector<Piece>& pieces, bool merged);

	// Shared unit shapes.
	static std::shared_ptr<Mesh> Cube();     // edge 1
	static std::shared_ptr<Mesh> Sphere();   // diameter 1
	static std::shared_ptr<Mesh> Cylinder(); // diameter 1, height 2 along y
	static std::shared_ptr<Mesh> Capsule();  // diameter 1, height 2 along y
	static std::shared_ptr<Mesh> Quad();     // 1 x 1, seen from -z
	static std::shared_ptr<Mesh> Plane();    // 10 x 10, facing +y

	struct Card; // what the renderer keeps of it
	mutable std::unique_ptr<Card> card;

private:
	uint32_t version = 1;
	bool hasOwnBounds = false;
};
using MeshPtr = std::shared_ptr<Mesh>;

} // namespace Torvella::Engine
