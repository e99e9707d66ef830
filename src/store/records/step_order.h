#pragma once

#include <set>

/// The order in which things are done: the steps that a history can take back, and what people do by hand between them.
/// Ctrl+Z never reaches past that unasked.
class StepOrder {
public:
    int next() { return ++last_; }  ///< the number of a new step
    void note_by_hand() { by_hand_.insert(last_); }

    /// Whether something was done by hand since that step. Nobody is asked about it twice.
    bool take_by_hand_since(int step) {
        const auto first = by_hand_.lower_bound(step);
        const bool is_any = first != by_hand_.end();
        by_hand_.erase(first, by_hand_.end());
        return is_any;
    }

private:
    int last_ = 0;
    std::set<int> by_hand_;  ///< the steps after which it was done
};
