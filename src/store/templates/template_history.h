#pragma once

#include "store/records/step_order.h"
#include "store/templates/template_store.h"

#include <deque>

class UserPrices;

/// Undo history of bulk actions on templates and of deleted templates.
class TemplateHistory {
public:
    static constexpr std::size_t MAX_STEPS = 30;

    TemplateHistory(TemplateStore& templates, const UserPrices& catalog_prices);

    /// Changes a template and returns whether undo() can revert that. `description` is shown to the user, for example
    /// "All 18 products removed from 53 markets." It is empty for manual edits, which undo() doesn't revert.
    bool change(const QString& id, const TemplateRecord& record, const QString& description);
    void remove(const QString& id);

    /// Records an edit that bypasses change(), such as adding a template.
    void record_manual_edit() { order_.record_manual_edit(); }
    bool can_undo() const { return !steps_.empty(); }
    /// Call this before undo(). If the user has edited templates manually since the latest step, returns the step's
    /// description, so that the user can confirm. Returns null if there are no such edits, or if an earlier call has
    /// already reported them.
    QString take_undo_confirmation();
    /// Undoes the latest step, but keeps values that were changed later without a step of their own, see
    /// record_manual_edit(). Returns the template's ID.
    QString undo();
    void forget();  ///< discards all steps

    // The texts from message() and next_undo() contain the template's current name, even if it was renamed after the
    // change.

    QString message() const { return text(message_); }  ///< describes the last recorded step or undo
    /// Describes the step that the next undo() reverts. Null after a new step: message() already describes it.
    QString next_undo() const { return text(next_undo_); }

private:
    struct Step {
        QString description;
        QString template_id;
        TemplateRecord before;
        std::optional<TemplateRecord> after;  ///< nullopt if the template was deleted
        qsizetype index = 0;                  ///< position of a deleted template in the list
        int number = 0;
    };
    /// Text for the user, in which "%1" stands for the template's current name.
    struct Message {
        QString pattern = {};
        QString template_id = {};
        TemplateRecord before = {};  ///< template before the change; provides its name if it no longer exists
    };

    void remember(Step step);
    QString undo_step(const Step& step);
    static Message describe(const Step& step);
    QString text(const Message& message) const;

    TemplateStore& templates_;
    const UserPrices& catalog_prices_;
    std::deque<Step> steps_;
    StepOrder order_;
    Message message_;
    Message next_undo_;
};
