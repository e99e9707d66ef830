#pragma once

#include <set>

/// Order of undo steps and of the manual edits between them. Ctrl+Z asks for confirmation before it undoes a step that
/// is older than a manual edit.
class StepOrder {
public:
    int next() { return ++last_; }  ///< returns the number for a new undo step
    void record_manual_edit() { manual_edits_.insert(last_); }

    /// Returns whether the user has edited anything manually since the undo step with this number. Forgets these edits,
    /// so that the user is asked about them only once.
    bool take_manual_edit_since(int step) {
        const auto first = manual_edits_.lower_bound(step);
        const bool has_edits = first != manual_edits_.end();
        manual_edits_.erase(first, manual_edits_.end());
        return has_edits;
    }

private:
    int last_ = 0;
    std::set<int> manual_edits_;  ///< numbers of the undo steps that were followed by a manual edit
};
