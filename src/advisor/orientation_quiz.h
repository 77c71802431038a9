#pragma once

#include "data/rules/blueprint.h"

namespace Torvella::AllodolaSim {

struct InstallResult;
class WorkshopSession;

/// Which way round a part goes: the master asks before it is mounted, for nodes with an orientation rule. A wrong
/// answer mounts it the wrong way round. Texts are Italian.
///
///     std::string right, wrong;
///     OrientationQuiz::Options(node, right, wrong);
///     const bool swap = OrientationQuiz::Swap(node); // then `wrong` stands on the first button
///     ...
///     const bool orientationOk = OrientationQuiz::Right(node, choice); // 0 = first button, 1 = second
///     ...
///     OrientationQuiz::Tell(session, node, name, session.Install(node, 0, orientationOk), orientationOk);
class OrientationQuiz {
public:
	static std::string Question(const PartNode& node);
	static void Options(const PartNode& node, std::string& right, std::string& wrong);
	static bool Swap(const PartNode& node);
	static bool Right(const PartNode& node, int choice);
	static std::string WhyWrong(const PartNode& node);
	/// What came of mounting it. What went wrong is also shown on the screen: the log may be closed. `name` is what the
	/// node was called before.
	static void Tell(WorkshopSession& session, const PartNode& node, const std::string& name,
					 const InstallResult& result, bool orientationOk);
	static std::string Key(const PartNode& node); // of the question: several nodes may share one
};

} // namespace Torvella::AllodolaSim
