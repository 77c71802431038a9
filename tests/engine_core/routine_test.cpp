/*
 * Tests the routines that a component runs: when they go on, what they wait for, how they call
 * each other and how they end. Run carries a routine to its first wait inside the call, and each
 * Loop::Frame takes it further. Routines write to the shared list heard, and Tracked locals add an
 * "end" note when their frame is freed, so one comparison proves order and release together. The
 * probe's own callbacks land in the same list, so a test either filters them with TakeNotes or
 * clears the list before it reads it raw.
 */
#include "probe.h"

using namespace Torvella::Engine;

namespace {
/// Notes when it is freed: routines must free what they hold, exactly once.
struct Tracked {
	std::string name;
	explicit Tracked(std::string name) : name(std::move(name)) {}
	// A copy would note an end of its own and make one release look like two.
	Tracked(const Tracked&) = delete;
	~Tracked() { heard.push_back("end " + name); }
};

class Routines : public TreeTest {
protected:
	// Made while the fixture is constructed, before SetUp, which therefore clears the notes of its
	// creation.
	Probe& probe = AddProbe("p");
	void SetUp() override {
		TreeTest::SetUp();
		probe.node().KeepAcrossScenes();
		heard.clear();
	}
	static Texts FrameNotes(double seconds = 0) {
		Loop::Frame(seconds);
		return TakeNotes();
	}
	static Texts TakeNotes() { // without the probes' own
		Texts notes = TakeHeard();
		// Works by name: probes here must be called "p", and no routine's note may begin with
		// "p.".
		std::erase_if(notes, [](const std::string& note) { return note.starts_with("p."); });
		return notes;
	}
};

// The name is taken by value because the coroutine outlives the caller's temporary. After its last
// note it needs one more frame to end: two frames give "r 0", "r 1", "end r".
Routine Count(std::string name, int frames) {
	const Tracked tracked(name);
	for (int i = 0; i < frames; ++i) {
		heard.push_back(name + " " + std::to_string(i));
		co_await NextFrame();
	}
}

TEST_F(Routines, GoOnOnceAFrame) {
	const RoutineRef ref = probe.Run(Count("r", 2));
	EXPECT_EQ(TakeHeard(), Texts{"r 0"}); // inside the call
	EXPECT_EQ(FrameNotes(), Texts{"r 1"});
	EXPECT_FALSE(ref.Done());
	EXPECT_EQ(FrameNotes(), Texts{"end r"});
	EXPECT_TRUE(ref.Done());
	// Begun inside a frame callback: its second part belongs to the next frame.
	probe.on["frame"] = [&] { probe.Run(Count("f", 2)); };
	EXPECT_EQ(FrameNotes(), Texts{"f 0"});
	// Otherwise the callback would begin another routine in the next frame.
	probe.on.clear();
	EXPECT_EQ(FrameNotes(), Texts{"f 1"});
}

// Holds a reference, so it sees the flag change between frames; the test's variable must outlive
// it.
Routine WaitAll(const bool& flag) {
	co_await Seconds(0.2);
	heard.push_back("game");
	co_await RealSeconds(0.2);
	heard.push_back("real");
	co_await Frames(2);
	heard.push_back("frames");
	const auto isSet = [&flag] { return flag; };
	co_await Until(isSet);
	heard.push_back("condition");
	co_await Until(isSet); // already true: no wait
	heard.push_back("at once");
}

TEST_F(Routines, WaitForTimeFramesAndConditions) {
	bool flag = false;
	probe.Run(WaitAll(flag));
	Clock::SetTimeScale(0);
	// At time scale 0 these frames add no game time, though half a real second goes by.
	for (int i = 0; i < 5; ++i) EXPECT_EQ(FrameNotes(0.1), Texts{});
	Clock::SetTimeScale(1);
	EXPECT_EQ(FrameNotes(0.09), Texts{});
	EXPECT_EQ(FrameNotes(0.09), Texts{});
	// 0.09, 0.18, 0.27: the third frame is the first past 0.2.
	EXPECT_EQ(FrameNotes(0.09), Texts{"game"});
	Clock::SetTimeScale(0);
	// RealSeconds takes no notice of the time scale.
	EXPECT_EQ(FrameNotes(0.3), Texts{"real"});
	EXPECT_EQ(FrameNotes(), Texts{});
	EXPECT_EQ(FrameNotes(), Texts{"frames"});
	EXPECT_EQ(FrameNotes(), Texts{});
	flag = true;
	EXPECT_EQ(FrameNotes(), (Texts{"condition", "at once"}));
}

// Depth 1 awaits depth 0, which waits a frame and throws. The exception passes through depth 1 at
// its await, so that one never reaches its own NextFrame.
Routine Fail(int depth) {
	const Tracked tracked("fail " + std::to_string(depth));
	if (depth > 0) co_await Fail(depth - 1);
	co_await NextFrame();
	throw std::runtime_error("broken");
}
Routine Nest() {
	const Tracked tracked("nest");
	co_await Count("inner", 1);
	heard.push_back("between");
	try {
		co_await Fail(1);
	} catch (const std::exception& error) {
		heard.push_back(error.what());
	}
	// Nobody catches this one: it ends the routine and becomes the single complaint, whereas the
	// one caught above leaves none.
	co_await Fail(0);
}

TEST_F(Routines, CallEachOtherAndPassExceptionsOn) {
	probe.Run(Nest());
	EXPECT_EQ(TakeHeard(), Texts{"inner 0"});
	EXPECT_EQ(FrameNotes(), (Texts{"end inner", "between"}));
	// Frames are freed from the inside out before the handler runs, and the last Fail begins in
	// this same frame.
	EXPECT_EQ(FrameNotes(), (Texts{"end fail 0", "end fail 1", "broken"}));
	EXPECT_EQ(FrameNotes(), (Texts{"end fail 0", "end nest"}));
	EXPECT_EQ(complaints, Texts{"[Engine] Routine of 'p': broken"});
}

Routine Deep(int depth) {
	if (depth > 0)
		co_await Deep(depth - 1);
	else
		co_await NextFrame();
}
Routine Quick() { co_return; }
Routine Loop100000() {
	for (int i = 0; i < 100000; ++i) co_await Quick();
}
TEST_F(Routines, NestingNeedsNoStack) {
	EXPECT_TRUE(probe.Run(Loop100000()).Done());
	const RoutineRef deep = probe.Run(Deep(10000));
	// One frame must finish all 10000 levels. Neither that nor 100000 awaits in a row, which never
	// wait, may take stack for each step.
	Loop::Frame(0);
	EXPECT_TRUE(deep.Done());
}

// Waits inside a called routine, so that ending it has to free two frames, the inner one first.
Routine Outer(std::string name) {
	const Tracked tracked(name);
	co_await Count(name + "'s", 100);
}

TEST_F(Routines, EndWithTheirComponent) {
	struct Case {
		const char* name;
		void (*act)(Probe&);
		bool ends;
	};
	const Case cases[] = {
		{"stop", [](Probe& p) { p.StopRoutines(); }, true},
		{"component destroyed", [](Probe& p) { p.DestroyNow(); }, true},
		{"node destroyed", [](Probe& p) { p.node().DestroyNow(); }, true},
		{"parent inactive", [](Probe& p) { p.node().Parent()->SetActive(false); }, true},
		{"component disabled", [](Probe& p) { p.SetEnabled(false); }, false},
		{"disabled, then inactive",
		 [](Probe& p) {
			 // Disabling alone lets the routine go on, as the case above shows; the inactive node
			 // must end it even though the component is already off.
			 p.SetEnabled(false);
			 p.node().SetActive(false);
		 },
		 true},
	};
	for (const Case& each : cases) {
		SCOPED_TRACE(each.name);
		const Handle<Node> parent = Node::Create("parent");
		Probe& owner = AddProbe("p", parent.Get());
		const RoutineRef ref = owner.Run(Outer("o"));
		heard.clear();
		each.act(owner);
		EXPECT_EQ(ref.Done(), each.ends);
		EXPECT_EQ(TakeNotes(), each.ends ? (Texts{"end o's", "end o"}) : Texts{});
		EXPECT_EQ(FrameNotes(), each.ends ? Texts{} : Texts{"o's 1"});
		parent->Destroy();
	}
}

Routine EndsItself(Handle<Probe> owner, void (*act)(Probe&)) {
	const Tracked tracked("suicide");
	co_await NextFrame();
	Probe& self = *owner;
	act(self);
	heard.push_back("finished on " + self.node().name); // neither the frame nor the component is freed yet
	// A routine that has been ended still runs to its next wait, where its frame is freed.
	co_await NextFrame();
	heard.push_back("never");
}

TEST_F(Routines, FinishTheirPartWhenTheyEndThemselves) {
	// The plus turns each lambda into a plain function pointer, which gives the list a single
	// type.
	for (const auto act : {+[](Probe& p) { p.node().DestroyNow(); }, +[](Probe& p) { p.DestroyNow(); },
						   +[](Probe& p) { p.node().SetActive(false); }, +[](Probe& p) { p.StopRoutines(); }}) {
		Probe& owner = AddProbe("p");
		owner.Run(EndsItself(owner, act));
		EXPECT_EQ(FrameNotes(), (Texts{"finished on p", "end suicide"}));
		EXPECT_EQ(FrameNotes(), Texts{});
	}
}

Routine StopOther(RoutineRef other) {
	other.Stop();
	co_return;
}
TEST_F(Routines, CanBeStoppedAndRefused) {
	const RoutineRef victim = probe.Run(Count("v", 9));
	probe.Run(StopOther(victim));
	EXPECT_TRUE(victim.Done());
	heard.clear();
	// Done is true as soon as Stop is called, but the victim's locals are freed only in the next
	// frame.
	EXPECT_EQ(FrameNotes(), Texts{"end v"});

	probe.node().SetActive(false);
	heard.clear();
	// An inactive node refuses: the reference is done from the start, with one complaint and not
	// even an "end x", as the body was never entered.
	EXPECT_TRUE(probe.Run(Count("x", 9)).Done());
	EXPECT_EQ(heard, Texts{}); // it did not even begin
	EXPECT_EQ(complaints.size(), 1u);
}
} // namespace
