#pragma once

#include "store/records/step_order.h"
#include "store/templates/template_store.h"

#include <deque>

class UserPrices;

/// What tools did to the templates, many values at once, so that it can be taken back, the newest first.
class TemplateHistory {
public:
    static constexpr std::size_t MOST_STEPS = 30;

    TemplateHistory(TemplateStore& templates, const UserPrices& catalogue);

    /// Both make the change, too. said() describes it afterwards. `what` is shown to the user: "All 18 products taken
    /// out of 53 markets." If it is empty, the user edited the template, which can't be undone here.
    bool change(const QString& id, const TemplateRecord& record, const QString& what);  ///< whether it can be undone
    void remove(const QString& id);

    void note_by_hand() { order_.note_by_hand(); }  ///< a new template
    bool can_undo() const { return !steps_.empty(); }
    QString ask_first();  ///< what an undo would take back although something was done by hand since; null: nothing
    QString undo();       ///< what was changed since stays; gives the template's id
    void forget() { steps_.clear(); }

    /// What was told last, and what another undo takes back, if that was told, too. Both name a template as it is
    /// called by now.
    QString said() const { return text(said_); }
    QString next() const { return text(next_); }

private:
    struct Step {
        QString what;
        QString template_id;
        TemplateRecord before;
        std::optional<TemplateRecord> after;  ///< none: deleted
        qsizetype place = 0;                  ///< where the deleted one stood
        int number = 0;
    };
    struct Message {
        QString pattern = {};  ///< "%1" stands for the template
        QString template_id = {};
        TemplateRecord before = {};  ///< names one that is gone
    };

    void remember(Step step);
    QString take_back(const Step& step);
    static Message message_about(const Step& step);
    QString text(const Message& message) const;

    TemplateStore& templates_;
    const UserPrices& catalogue_;
    std::deque<Step> steps_;
    StepOrder order_;
    Message said_;
    Message next_;
};
