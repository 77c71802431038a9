/*
 * Takes pictures of catalogue parts one at a time with a single preview rig and hands them to
 * whoever asked. A request is answered at once from the cache, or it joins the waiters of its
 * part; the first waiter puts the part in the queue. One routine works through the queue, fills
 * the cache and then calls the waiters. It ends when nothing is queued, and the next new part
 * starts it again.
 */
#include "workshop_drawers/parts/part_thumbnails.h"

#include <deque>

#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "workshop_drawers/parts/part_preview.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// Keeps the pictures and takes new ones, across all scenes.
class Photographer final : public Component {
public:
	static Photographer& Ensure();

	std::map<std::string, TexturePtr> cache;                           // by part; null = no picture can be taken
	std::map<std::string, std::vector<PartThumbnails::Taken>> waiting; // by part
	std::deque<std::string> queue;                                     // parts that are waited for, each once
	Handle<ShopPreview3D> rig;
	bool running = false;
};

} // namespace

Photographer& Photographer::Ensure() {
	static Handle<Photographer> inst;
	if (inst) return *inst;
	UiTransform& place = UiTransform::Create("FotoPezzi", nullptr);
	place.SetSizeDelta(Vec2(400));
	place.node().KeepAcrossScenes();
	inst = place.node().Add<Photographer>();

	ShopPreview3D& rig = ShopPreview3D::Build(place.node(), {});
	rig.originOffset = {0, -600, 0};
	// Without an owner the stage would live with the scene, while this rig outlasts it.
	rig.stageOwner = place.node();
	rig.SetEnabled(false); // it draws on request
	inst->rig = rig;
	return *inst;
}

static void Try(const std::string& partId, const std::function<void()>& action) {
	try {
		action();
	} catch (const std::exception& error) {
		Log::Warning("[Marketplace] foto " + partId + ": " + error.what());
	}
}

static Routine TakeAll(Photographer& photographer) {
	photographer.running = true;
	while (!photographer.queue.empty()) {
		const std::string id = photographer.queue.front();
		photographer.queue.pop_front();
		TexturePtr picture;
		if (const PartPtr part = DatabaseManager::GetPart(id)) {
			Try(id, [&] { photographer.rig->Show(part); });
			co_await Frames(2);
			// If this throws, the picture stays null and is cached as such, so the part is not
			// tried again.
			Try(id, [&] { picture = photographer.rig->Snapshot(PartThumbnails::Size); });
		}
		photographer.cache[id] = picture;
		// The entry exists, since Request makes it before it queues the part. The cache is filled
		// first, so a waiter that asks again is answered from there.
		const auto waiters = photographer.waiting.extract(id); // one of them may ask again
		for (const PartThumbnails::Taken& done : waiters.mapped()) Try(id, [&] { done(picture); });
		co_await NextFrame();
	}
	photographer.running = false;
}

void PartThumbnails::Request(const std::string& partId, Taken done) {
	if (!done) return;
	if (partId.empty()) return done(nullptr);
	Photographer& photographer = Photographer::Ensure();
	if (const auto known = photographer.cache.find(partId); known != photographer.cache.end())
		return done(known->second);
	std::vector<Taken>& waiters = photographer.waiting[partId];
	// A part whose picture is being taken has left the queue but still has waiters, so it is not
	// queued twice.
	if (waiters.empty()) photographer.queue.push_back(partId);
	waiters.push_back(std::move(done));
	if (!photographer.running) photographer.Run(TakeAll(photographer));
}

void PartThumbnails::Into(Handle<Image> image, const std::string& partId) {
	if (!image) return;
	Request(partId, [image](const TexturePtr& picture) {
		if (!picture || !image) return;
		image->SetTexture(picture);
		image->SetColour({1, 1, 1});
	});
}

} // namespace Torvella::AllodolaSim
