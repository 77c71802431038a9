/*
 * Tests the node tree and the scenes that fill it: look-ups, the order of children, transforms
 * below other transforms, and loading. Nodes are built directly and read back through references,
 * and TreeTest clears the tree and the notes after each test. A scene is a function registered by
 * name; LoadNow runs it inside the call, while Load leaves it to the start of the next
 * Loop::Frame. Probes made by a scene write their callbacks to heard, which gives the order to
 * check, and warnings or errors are collected in complaints.
 */
#include "probe.h"

using namespace Torvella::Engine;

namespace {
class Tree : public TreeTest {
protected:
	static void ExpectNear(Vec3 actual, Vec3 expected) {
		EXPECT_LT(glm::distance(actual, expected), 1e-4f)
			<< actual.x << ' ' << actual.y << ' ' << actual.z << " instead of " << expected.x << ' ' << expected.y
			<< ' ' << expected.z;
	}
};

TEST_F(Tree, LookUpsGoDepthFirst) {
	Node& root = Node::Create("root");
	Node& a = Node::Create("a", &root);
	Node& deep = Node::Create("x", &Node::Create("b", &a));
	Node& shallow = Node::Create("x", &root);
	// The paths are root/a/b/x and root/x: depth first meets the deep one before the nearer one,
	// while Child looks only one level down.
	EXPECT_EQ(root.Find("x"), &deep);
	EXPECT_EQ(root.Find("X"), nullptr);
	EXPECT_EQ(root.Child("x"), &shallow);
	EXPECT_EQ(root.ChildAt("a/b/x"), &deep);
	EXPECT_EQ(root.ChildAt("a/c/x"), nullptr);
	a.SetActive(false);
	EXPECT_EQ(root.Find("x"), &deep);
	// Switching off a hides all below it, though the deep x itself was never touched.
	EXPECT_EQ(root.Find("x", Node::Which::ActiveOnly), &shallow);
	EXPECT_EQ(Node::FindActive("x"), &shallow);

	Probe& below = deep.Add<Probe>();
	Probe& beside = shallow.Add<Probe>();
	EXPECT_EQ(root.GetBelow<Probe>(), &below);
	EXPECT_EQ(root.AllBelow<Probe>(), (std::vector<Probe*>{&below, &beside}));
	// Only the component in the active branch is listed, whereas GetBelow and AllBelow above also
	// return the inactive one.
	EXPECT_EQ(Scenes::All<Component>(), std::vector<Component*>{&beside});
	EXPECT_EQ(Node::Create("y", &deep).GetInParents<Probe>(), &below);
}

TEST_F(Tree, ChildrenKeepTheirOrder) {
	Node& root = Node::Create("root");
	Node& a = Node::Create("a", &root);
	Node& b = Node::Create("b", &root);
	Node& c = Node::Create("c", &root);
	c.SetSiblingIndex(0);
	// c, a, b becomes c, b, a: an index past the end means the last place.
	a.SetSiblingIndex(99);
	EXPECT_EQ(std::vector<Node*>(root.Children().begin(), root.Children().end()), (std::vector<Node*>{&c, &b, &a}));
	EXPECT_EQ(a.SiblingIndex(), 2);
	root.SetParent(&a); // refused: below itself
	EXPECT_EQ(root.Parent(), nullptr);
	EXPECT_EQ(complaints.size(), 1u);
	root.DestroyChildren();
	EXPECT_TRUE(root.Children().empty());
}

TEST_F(Tree, TransformsFollowTheParents) {
	Node& parent = Node::Create("p");
	Node& child = Node::Create("c", &parent);
	child.SetLocalPosition({0, 0, 2});
	ExpectNear(child.Position(), {0, 0, 2});
	// Moving the parent must change the child's version although its local pose stays the same;
	// merely reading it must not.
	const uint64_t before = child.TransformVersion();
	parent.SetLocalPose({10, 0, 0}, Euler(0, 90, 0));
	parent.SetLocalScale(3);
	// (0, 0, 2) times 3 is (0, 0, 6); the yaw makes it (6, 0, 0), and the parent's 10 gives 16.
	ExpectNear(child.Position(), {16, 0, 0}); // yaw turns +z towards +x
	EXPECT_NE(child.TransformVersion(), before);
	EXPECT_EQ(child.TransformVersion(), child.TransformVersion());
	ExpectNear(child.ForwardAxis(), Right);
	ExpectNear(child.ToLocal(child.ToWorld({1, 2, 3})), {1, 2, 3});
	child.SetPosition({1, 2, 3});
	ExpectNear(child.Position(), {1, 2, 3});
	child.LookAt({1, 2, -5});
	ExpectNear(child.ForwardAxis(), {0, 0, -1});
	// Turns the position about the given point, not just the axes: half a turn about the origin
	// negates x and z.
	child.RotateAbout({0, 0, 0}, Up, 180);
	ExpectNear(child.Position(), {-1, 2, -3});
}

TEST_F(Tree, MovingToAnotherParentKeepsThePose) {
	// An even scale, one mirrored axis, an uneven scale with two negative axes, and an even
	// negative one.
	for (const Vec3 scale : {Vec3(2), Vec3(-1, 1, 1), Vec3(1, -2, -2), Vec3(-0.5f)}) {
		SCOPED_TRACE(testing::Message() << scale.x << ' ' << scale.y);
		Node& parent = Node::Create("p");
		parent.SetLocalPose({1, 2, 3}, Euler(20, 130, 40));
		parent.SetLocalScale(scale);
		Node& child = Node::Create("c");
		child.SetLocalPose({5, 0, -4}, Euler(70, 10, 25));
		child.SetLocalScale({1, 2, 3});
		const auto expectSamePose = [&] {
			// The origin and one point on each axis fix the whole transform, so four points are
			// enough.
			for (const Vec3 point : {Vec3(0), Vec3(1, 0, 0), Vec3(0, 1, 0), Vec3(0, 0, 1)})
				ExpectNear(child.ToWorld(point), Vec3(5, 0, -4) + Euler(70, 10, 25) * (point * Vec3(1, 2, 3)));
		};
		// Squares leave out the signs: only uneven sizes, as in (1, -2, -2), skew a turned child.
		// Position, rotation and scale cannot express a skew, so then only the position and the
		// forward axis are checked.
		const bool skews = scale.x * scale.x != scale.y * scale.y || scale.y * scale.y != scale.z * scale.z;
		child.SetParent(&parent);
		if (!skews) expectSamePose();
		ExpectNear(child.Position(), {5, 0, -4});
		ExpectNear(child.ForwardAxis(), Euler(70, 10, 25) * Forward);
		child.SetRotation(Euler(0, 50, 0));
		ExpectNear(child.ForwardAxis(), Euler(0, 50, 0) * Forward);
		child.SetRotation(Euler(70, 10, 25));
		child.SetParent(nullptr);
		if (!skews) expectSamePose();
		child.SetParent(&parent, Node::Keep::LocalPose);
		// The local numbers stay as they were, so the child lands where the parent takes that
		// point.
		ExpectNear(child.Position(), parent.ToWorld({5, 0, -4}));
	}
}

TEST_F(Tree, AScaleOfZeroSpoilsNothing) {
	Node& parent = Node::Create("p");
	parent.SetLocalScale(0);
	Node& child = Node::Create("c");
	child.SetParent(&parent);
	child.SetPosition({1, 2, 3});
	parent.SetLocalScale(1);
	// Below a scale of zero no local position reaches (1, 2, 3). The child must stay at 0 instead
	// of taking on an infinity or NaN that would outlast the zero.
	ExpectNear(child.Position(), {0, 0, 0});
	ExpectNear(child.Scale(), {1, 1, 1});
}

TEST_F(Tree, ScenesChangeAtTheStartOfAFrame) {
	Scenes::Register("one", [] { AddProbe("one"); });
	Scenes::Register("two", [] { AddProbe("two"); });
	const Subscription filled(Scenes::Loaded, [](const std::string& name) { heard.push_back("loaded " + name); });
	Node& kept = Node::Create("kept");
	kept.KeepAcrossScenes();
	Node& inner = Node::Create("inner", &kept);
	inner.KeepAcrossScenes(); // only a root can
	Scenes::LoadNow("one");
	Loop::Frame(0);
	// Drops the notes of the first load, so that the list below holds only the change.
	TakeHeard();
	Scenes::Load("one");
	Scenes::Load("two"); // the last one counts
	EXPECT_EQ(Scenes::ActiveName(), "one");
	const int number = Scenes::ActiveNumber();
	Loop::Frame(0);
	// The old scene is gone before the new one is built. Loaded comes after enable and before
	// start, and the new probe gets its first frame at once.
	EXPECT_EQ(TakeHeard(), (Texts{"one.disable", "one.destroy", "two.create", "two.enable", "loaded two", "two.start",
								  "two.frame", "two.late"}));
	EXPECT_EQ(Scenes::ActiveNumber(), number + 1);
	// inner is still here because its root is kept.
	EXPECT_EQ(Node::FindActive("inner"), &inner);
	// No longer a root, kept now belongs to scene two and is destroyed with it, inner included.
	kept.SetParent(Node::FindActive("two")); // goes with its new root
	Scenes::LoadNow("one");
	EXPECT_EQ(Node::FindActive("inner"), nullptr);

	// An unregistered name is refused and the active scene stays.
	EXPECT_EQ(Scenes::LoadAsync("three"), nullptr);
	Scenes::LoadNow("three");
	EXPECT_EQ(complaints.size(), 2u);
	EXPECT_EQ(Scenes::ActiveName(), "one");
}

TEST_F(Tree, ALoadWaitsForItsActivation) {
	Scenes::Register("slow", [] {});
	const auto loading = Scenes::LoadAsync("slow");
	float last = -1;
	for (int i = 0; i < 3; ++i) {
		// Progress has to rise with each of these frames. It then rests at 0.9, with the old scene
		// still active, until Activate lets the next frame finish the load.
		EXPECT_GT(loading->progress, last);
		last = loading->progress;
		Loop::Frame(0);
	}
	for (int i = 0; i < 3; ++i) Loop::Frame(0);
	EXPECT_EQ(loading->progress, 0.9f);
	EXPECT_EQ(Scenes::ActiveName(), "");
	loading->Activate();
	Loop::Frame(0);
	EXPECT_TRUE(loading->done && loading->progress == 1);
	EXPECT_EQ(Scenes::ActiveName(), "slow");
}
} // namespace
