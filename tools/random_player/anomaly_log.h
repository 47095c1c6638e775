// AnomalyLog: prints what a random player finds, with the latest inputs that led to it.
#pragma once

#include <cstdio>
#include <deque>
#include <map>
#include <string>

class AnomalyLog {
public:
    // Describes something that the random player does.
    void addInput(const std::string &input) {
        constexpr std::size_t kMaxInputs = 16;
        latestInputs_.push_back(input);
        if (latestInputs_.size() > kMaxInputs)
            latestInputs_.pop_front();
    }
    // Prints an anomaly, unless the same kind has been found several times in this place.
    void report(const std::string &kind, const std::string &place, const std::string &details) {
        constexpr int kMaxPrinted = 2;
        ++counts_[kind];
        if (++countsByPlace_[kind + place] > kMaxPrinted)
            return;
        std::printf("%s: %s, %s\n   after", kind.c_str(), place.c_str(), details.c_str());
        for (const std::string &input : latestInputs_)
            std::printf(" %s;", input.c_str());
        std::printf("\n");
    }
    void printCounts() const {
        if (counts_.empty())
            std::printf("no anomalies\n");
        for (const auto &[kind, count] : counts_)
            std::printf("%d times: %s\n", count, kind.c_str());
    }

private:
    std::deque<std::string> latestInputs_;
    std::map<std::string, int> counts_, countsByPlace_;
};
