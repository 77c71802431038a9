#pragma once

#include <optional>

#include "engine/render/card/gl_context.h"
#include "engine/render/texture.h"

namespace Torvella::Engine {

/// What the renderer keeps of a texture: its pixels in memory and, once it was drawn with, its name on the card.
struct Texture::Card {
	std::string name;
	int width = 1, height = 1;
	int channels = 4; // 4 or 1
	Options options;
	std::function<Bytes()> unpack; // none = `pixels` are kept
	std::optional<Target> target;  // drawn into by cameras
	uint64_t id = 0;               // never used again in this process

	~Card();
	const Bytes& Pixels(); // empty for targets
	/// The texture's name on the card, made or brought up to date if need be. 0 without a context.
	GLuint Use();
	/// New pixels of the texture's own kind for whole rows, from `first` on: all that is sent to the card then.
	void UpdateRows(int first, ByteView rows);
	/// For the flat pictures of the user interface the colours are taken as they are stored; for surfaces as light.
	void ReadAsLight(bool light);
	bool IsReadAsLight() const { return srgb && readAsLight; } // some phones know no other way
	/// Binds it to be drawn into. Its own depth buffer is not included.
	GLuint Framebuffer();
	void MakeMipmaps();
	/// A surface will be cut out where the opacity is lower. The first one decides.
	void CutOutBelow(float opacity);

private:
	friend class Texture;
	void Make();
	void Send();
	void SendSmaller(); // mipmaps
	void Forget();
	void AllChanged() { changedFrom = 0, changedTo = height; }
	float WantedSharpness() const;
	void SetSharpness(float wanted);

	Bytes pixels; // empty while only the card has them
	GLuint texture = 0, framebuffer = 0;
	uint32_t generation = 0;               // of the context in which it was made
	int changedFrom = 0, changedTo = 0;    // rows that the card doesn't have yet
	bool srgb = false, readAsLight = true; // on the card: kept as seen, read with the conversion to light
	float sharpness = 1;
	float cutoff = 0; // 0 = nobody cuts it out
};

} // namespace Torvella::Engine
