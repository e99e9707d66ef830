#include "store/templates/template_history.h"

#include "store/templates/editable_template.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Takes a change back in what has become of its result since, value by value.
class Reversal {
public:
    Reversal(const Json& before, const Json& after, Json now) : result(std::move(now)) {
        put_back(result, before, after);
    }

    Json result;
    bool has_put_back = false;
    int left_count = 0;  ///< changed since to something else

private:
    void put_back(Json& now, const Json& before, const Json& after) {
        if (before == after || now == before) return;
        if (now == after) {
            now = before;
            has_put_back = true;
        } else if (now.is_object() && before.is_object() && after.is_object()) {
            for (const auto& [key, value] : before.items())
                if (now.contains(key) && after.contains(key)) put_back(now[key], value, after[key]);
        } else if (now.is_array() && before.is_array() && after.is_array()) {
            put_back_choice(now, before, after);
        } else {
            ++left_count;
        }
    }

    /// A list holds what is chosen, in any order: each item is a value of its own, there or not.
    void put_back_choice(Json& now, const Json& before, const Json& after) {
        const auto has = [](const Json& list, const Json& item) { return std::ranges::find(list, item) != list.end(); };
        Json choice = Json::array();
        for (const Json& item : now)
            if (has(before, item) || !has(after, item)) choice.push_back(item);
        for (const Json& item : before)
            if (!has(after, item) && !has(now, item)) choice.push_back(item);
        if (choice.empty() && !before.empty()) {  // without any color the marketplace would choose
            ++left_count;
            return;
        }
        has_put_back |= choice != now;
        now = std::move(choice);
    }
};

QString quoted_name(const TemplateRecord& record) { return u"'%1'"_s.arg(TemplateRecord::display_name(record.name())); }

}  // namespace

TemplateHistory::TemplateHistory(TemplateStore& templates, const UserPrices& catalogue)
    : templates_(templates), catalogue_(catalogue) {}

bool TemplateHistory::change(const QString& id, const TemplateRecord& record, const QString& what) {
    TemplateEditing before(catalogue_);  // fills in what the template lacks, as was done to the changed one
    before.open(templates_.templates()->value(id));
    templates_.set(id, record);
    if (before.record().json() == record.json()) return false;
    if (what.isEmpty()) {
        note_by_hand();
        return false;
    }
    remember({what, id, before.record(), record});
    return true;
}

void TemplateHistory::remove(const QString& id) {
    const Templates& templates = *templates_.templates();
    const TemplateRecord record = templates.value(id);
    const qsizetype place = templates.keys().indexOf(id);
    templates_.remove(id);
    remember({{}, id, record, {}, place});
}

void TemplateHistory::remember(Step step) {
    step.number = order_.next();
    steps_.push_back(std::move(step));
    if (steps_.size() > MOST_STEPS) steps_.pop_front();
    said_ = message_about(steps_.back());
    next_ = {};
}

QString TemplateHistory::ask_first() {
    if (!can_undo() || !order_.take_by_hand_since(steps_.back().number)) return {};
    next_ = message_about(steps_.back());
    return next();
}

QString TemplateHistory::undo() {
    const Step step = steps_.back();
    steps_.pop_back();
    templates_.follow_file();  // somebody else may have changed it
    said_ = {take_back(step), step.template_id, step.before};
    next_ = can_undo() ? message_about(steps_.back()) : Message();
    return step.template_id;
}

TemplateHistory::Message TemplateHistory::message_about(const Step& step) {
    if (!step.after) return {u"Template %1 deleted."_s.arg(quoted_name(step.before))};
    return {u"Template %1: "_s + step.what, step.template_id, step.before};
}

QString TemplateHistory::text(const Message& message) const {
    if (message.template_id.isEmpty()) return message.pattern;
    return message.pattern.arg(quoted_name(templates_.templates()->value(message.template_id, message.before)));
}

/// What came of it, with "%1" for the template.
QString TemplateHistory::take_back(const Step& step) {
    const std::optional<TemplateRecord> now = templates_.templates()->find(step.template_id);
    if (!step.after) {
        if (!now) templates_.put_back(step.template_id, step.before, step.place);
        return u"Template %1 is back."_s;
    }
    if (!now) return u"Template %1 is gone, so this is not taken back: "_s + step.what;
    const Reversal reversal(step.before.json(), step.after->json(), now->json());
    if (reversal.has_put_back) templates_.set(step.template_id, TemplateRecord(reversal.result));
    if (reversal.left_count == 0) return u"Taken back in template %1: "_s + step.what;
    if (!reversal.has_put_back) return u"Not taken back in template %1, because it was changed since: "_s + step.what;
    const QString left = reversal.left_count == 1
                             ? u" One value was changed since and stays."_s
                             : u" %1 values were changed since and stay."_s.arg(reversal.left_count);
    return u"Taken back in template %1: "_s + step.what + left;
}
