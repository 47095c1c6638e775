#include "hand/answers.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

// The files contain a heading, a question and the expected answer, each on a line of its own.
TEST(HandAnswers, MatchTheExamplesInTheTestData) {
    int questions = 0;
    for (const auto &file : std::filesystem::directory_iterator(TEST_DATA "hands")) {
        if (file.path().extension() != ".txt")
            continue;
        std::ifstream lines(file.path());
        std::string heading, question, expected;
        while (std::getline(lines, heading)) {
            if (!heading.starts_with('#'))
                continue;
            std::getline(lines, question);
            std::getline(lines, expected);
            EXPECT_EQ(answer(question), expected) << file.path().filename() << ": " << heading << "\n" << question;
            ++questions;
        }
    }
    EXPECT_GT(questions, 0);
}

} // namespace
