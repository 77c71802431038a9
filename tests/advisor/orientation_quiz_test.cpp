/*
 * Checks the two-button question on how a part goes in: which text counts as right, which button
 * carries it, and what a wrong answer is told.
 */
#include <gmock/gmock.h>

#include "advisor/orientation_quiz.h"

using namespace Torvella;
using AllodolaSim::OrientationQuiz;

// The default rule differs from the fixed answers in the table below, so a match there shows that
// the id decided and the node's own rule was passed over.
static PartNode Make(std::string id, std::string rule = "Labbro verso l'interno") {
	PartNode node;
	node.id = std::move(id);
	node.displayName = "Ingranaggio avviamento";
	node.orientationRule = std::move(rule);
	return node;
}

TEST(OrientationQuiz, TheRightAnswerIsNotAlwaysTheFirst) {
	const struct {
		const char *id, *right;
		int button;
	} cases[] = {
		{"pistone", "Freccia verso lo SCARICO", 0},
		{"fascia_inferiore", "Estremità sui grani di fermo", 1},
		{"fascia_superiore", "Estremità sui grani di fermo", 0},
		{"seeger_spinotto_1", "Apertura in alto / in basso", 0},
		{"seeger_spinotto_2", "Apertura in alto / in basso", 1},
		{"paraolio_volano", "Labbro verso la camera di manovella", 1},
	};
	for (const auto& c : cases) {
		const PartNode node = Make(c.id);
		std::string right, wrong;
		OrientationQuiz::Options(node, right, wrong);
		EXPECT_EQ(right, c.right);
		EXPECT_TRUE(OrientationQuiz::Right(node, c.button)) << c.id;
		// There are two buttons, 0 and 1, so 1 - c.button is the other one: for fascia_inferiore,
		// right on 1, it tries 0.
		EXPECT_FALSE(OrientationQuiz::Right(node, 1 - c.button)) << c.id;
	}
}

TEST(OrientationQuiz, OtherPartsAskByTheirRule) {
	const PartNode node = Make("ingranaggio_avviamento");
	std::string right, wrong;
	OrientationQuiz::Options(node, right, wrong);
	EXPECT_EQ(OrientationQuiz::Question(node), "Come monti Ingranaggio avviamento?");
	EXPECT_EQ(right, "Labbro verso l'interno");
	EXPECT_EQ(wrong, "Verso opposto");
	EXPECT_EQ(OrientationQuiz::WhyWrong(node), "La regola è: Labbro verso l'interno.");
}
