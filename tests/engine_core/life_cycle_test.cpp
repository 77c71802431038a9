/*
 * Checks when components receive their callbacks, and that the tree survives whatever a callback
 * does to it. Probes note each callback in `heard`, and the tests drive `Loop::Frame`, `Pause` and
 * `Shutdown` by hand and compare the notes. The first tests fix the order, the handles and the
 * treatment of exceptions. The last one combines every deed in a table with every callback and
 * checks that each component's life is still complete.
 */
#include "probe.h"

using namespace Torvella::Engine;

namespace {
constexpr double Step = 1.0 / 120; // s, a frame with exactly one fixed step

class LifeCycle : public TreeTest {};

TEST_F(LifeCycle, CallbacksComeInOrder) {
	Probe& a = AddProbe("a");
	Probe& b = AddProbe("b");
	// Both callbacks come while the probe is being added, before any frame; only the start waits
	// for one.
	EXPECT_EQ(TakeHeard(), (Texts{"a.create", "a.enable", "b.create", "b.enable"}));
	Loop::Frame(Step);
	// Each phase runs through all components before the next phase begins.
	EXPECT_EQ(TakeHeard(),
			  (Texts{"a.start", "b.start", "a.fixed", "b.fixed", "a.frame", "b.frame", "a.late", "b.late"}));
	a.SetEnabled(false);
	// No time passes in this frame, so no fixed step is due.
	Loop::Frame(0);
	EXPECT_EQ(TakeHeard(), (Texts{"a.disable", "b.frame", "b.late"}));
	a.SetEnabled(true);
	Loop::Frame(0); // no second start; behind b, which was enabled before
	EXPECT_EQ(TakeHeard(), (Texts{"a.enable", "b.frame", "a.frame", "b.late", "a.late"}));
	Loop::Pause(true);
	b.Destroy();
	Loop::Shutdown();
	// `a` was switched on again after `b`, so the pause reaches `b` first. `b` is gone before the
	// shutdown and hears no quit.
	EXPECT_EQ(TakeHeard(), (Texts{"b.pause", "a.pause", "b.disable", "b.destroy", "a.quit", "a.disable", "a.destroy"}));
}

TEST_F(LifeCycle, GameTimeStandsWhilePaused) {
	AddProbe("a");
	Clock::SetTimeScale(0.5f);
	for (int i = 0; i < 2; ++i) Loop::Pause(true); // both the window and the system may tell
	Loop::Frame(1);
	EXPECT_EQ(Clock::GameTime(), 0);
	EXPECT_EQ(std::count(heard.begin(), heard.end(), "a.fixed"), 0);
	// Pauses are not counted: one call undoes both of those above.
	Loop::Pause(false);
	// 0.1 s at half speed gives 0.05 s, so the time scale has outlasted the pause.
	Loop::Frame(0.1);
	EXPECT_NEAR(Clock::GameTime(), 0.05, 1e-6) << "as fast as before";
}

TEST_F(LifeCycle, StartsBeforeItsFirstFrameWhereverItWasMade) {
	Probe& maker = AddProbe("m");
	for (const char* callback : {"start", "fixed", "frame"})
		maker.on[callback] = [&maker, callback] {
			// The child bears the name of the callback that made it, so a repeated callback finds
			// it and adds no second one.
			if (!maker.node().Find(callback)) AddProbe(callback, &maker.node());
		};
	Loop::Frame(Step);
	for (const char* made : {"start", "fixed", "frame"}) {
		const auto at = [&](const std::string& what) {
			return std::find(heard.begin(), heard.end(), std::string(made) + what);
		};
		// A text that was never heard has the position `end()` and would pass as the later one, so
		// the last check makes sure that the late callback really came.
		EXPECT_LT(at(".start"), at(".late")) << made;
		EXPECT_LT(at(".start"), at(".frame")) << made;
		EXPECT_NE(at(".late"), heard.end()) << made;
	}
}

TEST_F(LifeCycle, InactiveNodesRestAndStartLater) {
	Node& parent = Node::Create("p");
	parent.SetActive(false);
	AddProbe("c", &parent);
	Loop::Frame(Step);
	EXPECT_EQ(TakeHeard(), Texts{"c.create"});
	parent.SetActive(true);
	// Switching on what is already on must not bring a second enable.
	parent.SetActive(true);
	Loop::Frame(0);
	EXPECT_EQ(TakeHeard(), (Texts{"c.enable", "c.start", "c.frame", "c.late"}));
	parent.SetActive(false);
	Loop::Frame(0);
	EXPECT_EQ(TakeHeard(), Texts{"c.disable"});
	parent.Destroy();
	// The component was already disabled with its parent, so only the destroy is left.
	EXPECT_EQ(TakeHeard(), Texts{"c.destroy"});
}

// The order numbers are part of the type, so each pair of numbers makes a component class of its
// own.
template <int Frame, int Late>
class Ordered : public Component {
public:
	static constexpr int FrameOrder = Frame, LateOrder = Late;
	void OnFrame() override { heard.push_back("frame " + std::to_string(Frame)); }
	void OnLateFrame() override { heard.push_back("late " + std::to_string(Late)); }
};

TEST_F(LifeCycle, OrderNumbersRule) {
	Node& node = Node::Create("n");
	node.Add<Ordered<5, -5>>();
	node.Add<Ordered<-1, 1>>();
	Loop::Frame(0);
	// Added after a frame has run, so it has to be sorted in among components that are already
	// being called. Frame and late order are independent: the first component comes last in one
	// and first in the other.
	node.Add<Ordered<0, 0>>();
	heard.clear();
	Loop::Frame(0);
	EXPECT_EQ(heard, (Texts{"frame -1", "frame 0", "frame 5", "late -5", "late 0", "late 1"}));
}

TEST_F(LifeCycle, WhoLeavesInItsStartIsForgotten) {
	Probe& old = AddProbe("old");
	Loop::Frame(0);
	Probe& first = AddProbe("first");
	Probe& second = AddProbe("second");
	first.on["start"] = [&] { // joins the lists before `second`, which was enabled earlier
		old.SetEnabled(false);
		old.SetEnabled(true);
	};
	// Gone before the frame phase, so neither its frame nor its late callback may come.
	second.on["start"] = [&] { second.DestroyNow(); };
	heard.clear();
	Loop::Frame(0);
	EXPECT_EQ(heard, (Texts{"first.start", "old.disable", "old.enable", "second.start", "second.disable",
							"second.destroy", "first.frame", "old.frame", "first.late", "old.late"}));
}

TEST_F(LifeCycle, DestroyEmptiesHandlesInsideTheCall) {
	Probe& probe = AddProbe("a");
	Node& child = Node::Create("child", &probe.node());
	const Handle<Probe> handle = probe;
	const Handle<Node> node = probe.node(), below = child;
	bool readable = false;
	// During the destroy callback the handles still lead to their objects, but a search by name no
	// longer finds the node.
	probe.on["destroy"] = [&] { readable = handle && below && !Node::FindActive("a"); };
	probe.node().Destroy();
	EXPECT_TRUE(readable); // by its own callbacks, to the last
	EXPECT_FALSE(handle || node || below);
	EXPECT_TRUE(node == nullptr && node == Handle<Node>());
	EXPECT_EQ(Node::FindActive("a"), nullptr);
	EXPECT_TRUE(Scenes::Roots().empty());

	Probe& alone = AddProbe("b");
	// A handle to the base class must be emptied just like one to the exact type.
	const Handle<Component> other = alone;
	Node& staying = alone.node();
	alone.DestroyNow();
	EXPECT_FALSE(other);
	EXPECT_EQ(staying.Get<Probe>(), nullptr);
}

TEST_F(LifeCycle, ExceptionsAreLoggedAndTheOthersGoOn) {
	Probe& bad = AddProbe("bad");
	AddProbe("good");
	for (const char* callback : {"start", "frame", "disable"})
		bad.on[callback] = [] { throw std::runtime_error("broken"); };
	Loop::Frame(0);
	// Neither the other probe nor the later phases of the failing one are skipped after an
	// exception.
	EXPECT_EQ(std::count(heard.begin(), heard.end(), "good.late"), 1);
	EXPECT_EQ(std::count(heard.begin(), heard.end(), "bad.late"), 1);
	bad.node().Destroy();
	EXPECT_EQ(heard.back(), "bad.destroy");
	EXPECT_EQ(complaints, (Texts{"[Engine] OnStart of 'bad': broken", "[Engine] OnFrame of 'bad': broken",
								 "[Engine] OnDisable of 'bad': broken"}));
}

// What a callback may do to the tree it is called from, in every callback. The sanitizers watch.
struct Deed {
	const char* name;
	void (*act)(Probe& self);
	// Whether the actor must still exist after the frames, when the deed was done in a callback
	// that came by then.
	bool selfSurvives;
};
// googletest finds this by its name and prints the deed's name instead of its bytes.
void PrintTo(const Deed& deed, std::ostream* out) { *out << deed.name; }

const Deed Deeds[] = {
	{"DestroyOwnNode", [](Probe& self) { self.node().Destroy(); }, false},
	{"DestroyOwnNodeNow", [](Probe& self) { self.node().DestroyNow(); }, false},
	{"DestroyItself", [](Probe& self) { self.DestroyNow(); }, false},
	{"DestroyItselfThenNode",
	 [](Probe& self) {
		 // Goes on using the component after it has destroyed itself, so its memory must last
		 // until the callback returns.
		 self.DestroyNow();
		 self.node().DestroyNow();
	 },
	 false},
	{"DestroyParentNow", [](Probe& self) { self.node().Root().DestroyNow(); }, false},
	{"DestroySiblingsNow",
	 [](Probe& self) {
		 // In the early callbacks "last" has not been added yet, so a missing sibling is passed
		 // over.
		 for (const char* name : {"first", "last"})
			 if (Node* sibling = self.node().Root().Child(name)) sibling->DestroyNow();
	 },
	 true},
	{"AddComponents", [](Probe& self) { self.node().Root().Add<Ordered<0, 0>>(); }, true},
	{"CreateBelowItself", [](Probe& self) { Node::Create("new", &self.node()).Add<Ordered<0, 0>>(); }, true},
	{"Blink",
	 [](Probe& self) {
		 self.SetEnabled(false);
		 self.SetEnabled(true);
	 },
	 true},
	{"SwitchParentOff", [](Probe& self) { self.node().Root().SetActive(false); }, true},
	{"MoveToTheTop", [](Probe& self) { self.node().SetParent(nullptr); }, true},
	{"LoadScene", [](Probe&) { Scenes::LoadNow("empty"); }, false},
};

class Deeply : public TreeTest, public testing::WithParamInterface<Deed> {};
INSTANTIATE_TEST_SUITE_P(, Deeply, testing::ValuesIn(Deeds), [](const auto& info) { return info.param.name; });

TEST_P(Deeply, AnyCallbackMayDoIt) {
	Scenes::Register("empty", [] {});
	for (const std::string callback :
		 {"create", "enable", "start", "fixed", "frame", "late", "disable", "destroy", "pause", "quit"}) {
		SCOPED_TRACE(callback);
		bool acted = false;
		// Runs for every probe that is made and equips only the actor, early enough that its
		// create callback can act as well.
		Probe::prepare = [&](Probe& self) {
			if (self.node().name != "actor") return;
			self.on[callback] = [&] {
				// The flag is set before the deed is done. Otherwise a deed that brings on the
				// same callback, such as `Blink` inside enable, would repeat itself without end.
				if (!std::exchange(acted, true)) GetParam().act(self);
				EXPECT_EQ(self.node().name, "actor"); // still there to the end of the callback
			};
		};
		// Held by handles, because the deed may destroy the actor or the whole tree while the
		// probes are still being added.
		const Handle<Node> root = Node::Create("root");
		AddProbe("first", root.Get());
		const Handle<Probe> actor = AddProbe("actor", root.Get());
		if (root) AddProbe("last", root.Get());
		Loop::Frame(Step);
		Loop::Pause(true);
		Loop::Frame(Step);
		// These three come only when a component is switched off or the loop ends, so until then
		// the deed has not been done by the callback itself.
		const bool during = callback != "disable" && callback != "destroy" && callback != "quit";
		if (during) {
			EXPECT_EQ(bool(actor), GetParam().selfSurvives);
		}
		// Brings on the disable callback before the shutdown, so the deed meets a tree that is
		// still standing.
		if (actor && callback == "disable") actor->SetEnabled(false);
		Loop::Shutdown();
		EXPECT_TRUE(acted);
		EXPECT_FALSE(actor || root);
		EXPECT_TRUE(Scenes::Roots().empty());
		for (const char* name : {"first", "actor", "last"}) { // each life is whole, whatever happened
			const auto count = [&](const char* what) {
				return std::count(heard.begin(), heard.end(), std::string(name) + what);
			};
			// Create and destroy must balance, and so must enable and disable. Zero of each is
			// allowed, as for "last" when the root was gone before it could be added.
			EXPECT_EQ(count(".create"), count(".destroy")) << name;
			EXPECT_EQ(count(".enable"), count(".disable")) << name;
			EXPECT_LE(count(".start"), 1) << name;
		}
		heard.clear();
	}
}
} // namespace
