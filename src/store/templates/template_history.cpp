#include "store/templates/template_history.h"

#include "store/templates/editable_template.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Reversal of a change, value by value. Keeps values that have since been changed again.
class Reversal {
public:
    Reversal(const Json& before, const Json& after, Json now) : result(std::move(now)) {
        revert(result, before, after);
    }

    Json result;
    bool has_reverted = false;
    int kept_count = 0;  ///< number of values not reverted, because they were edited again after the change

private:
    void revert(Json& now, const Json& before, const Json& after) {
        if (before == after || now == before) return;
        if (now == after) {
            now = before;
            has_reverted = true;
        } else if (now.is_object() && before.is_object() && after.is_object()) {
            for (const auto& [key, value] : before.items())
                if (now.contains(key) && after.contains(key)) revert(now[key], value, after[key]);
        } else if (now.is_array() && before.is_array() && after.is_array()) {
            revert_choice(now, before, after);
        } else {
            ++kept_count;
        }
    }

    /// Reverts the change from `before` to `after` in a list of chosen items, such as colors: removes the items that
    /// the change added, and restores those that it removed. Keeps later changes to other items. The order of the items
    /// has no meaning.
    void revert_choice(Json& now, const Json& before, const Json& after) {
        const auto has = [](const Json& list, const Json& item) { return std::ranges::find(list, item) != list.end(); };
        Json choice = Json::array();
        for (const Json& item : now)
            if (has(before, item) || !has(after, item)) choice.push_back(item);
        for (const Json& item : before)
            if (!has(after, item) && !has(now, item)) choice.push_back(item);
        if (choice.empty() && !before.empty()) {  // for example, without any color, the marketplace would choose one
            ++kept_count;
            return;
        }
        if (choice != now) has_reverted = true;
        now = std::move(choice);
    }
};

QString quoted_name(const TemplateRecord& record) { return u"'%1'"_s.arg(TemplateRecord::display_name(record.name())); }

}  // namespace

TemplateHistory::TemplateHistory(TemplateStore& templates, const UserPrices& catalog_prices)
    : templates_(templates), catalog_prices_(catalog_prices) {}

bool TemplateHistory::change(const QString& id, const TemplateRecord& record, const QString& description) {
    EditableTemplate before(catalog_prices_);  // fills in missing values, so that they don't count as changes
    before.open(templates_.templates()->value(id));
    templates_.set(id, record);
    if (before.record().json() == record.json()) return false;
    if (description.isEmpty()) {
        record_manual_edit();
        return false;
    }
    remember({description, id, before.record(), record});
    return true;
}

void TemplateHistory::remove(const QString& id) {
    const Templates& templates = *templates_.templates();
    const TemplateRecord record = templates.value(id);
    const qsizetype index = templates.keys().indexOf(id);
    templates_.remove(id);
    remember({{}, id, record, {}, index});
}

void TemplateHistory::remember(Step step) {
    step.number = order_.next();
    steps_.push_back(std::move(step));
    if (steps_.size() > MAX_STEPS) steps_.pop_front();
    message_ = describe(steps_.back());
    next_undo_ = {};
}

QString TemplateHistory::take_undo_confirmation() {
    if (!can_undo() || !order_.take_manual_edit_since(steps_.back().number)) return {};
    next_undo_ = describe(steps_.back());
    return next_undo();
}

QString TemplateHistory::undo() {
    const Step step = steps_.back();
    steps_.pop_back();
    templates_.reload_if_changed();  // another program may have changed the templates
    message_ = {undo_step(step), step.template_id, step.before};
    next_undo_ = can_undo() ? describe(steps_.back()) : Message();
    return step.template_id;
}

void TemplateHistory::forget() {
    steps_.clear();
    message_ = next_undo_ = {};
}

TemplateHistory::Message TemplateHistory::describe(const Step& step) {
    if (!step.after) return {u"Template %1 deleted."_s.arg(quoted_name(step.before))};
    return {u"Template %1: "_s + step.description, step.template_id, step.before};
}

QString TemplateHistory::text(const Message& message) const {
    if (message.template_id.isEmpty()) return message.pattern;
    return message.pattern.arg(quoted_name(templates_.templates()->value(message.template_id, message.before)));
}

/// Undoes the step and returns a message in which "%1" stands for the template's name.
QString TemplateHistory::undo_step(const Step& step) {
    const std::optional<TemplateRecord> now = templates_.templates()->find(step.template_id);
    if (!step.after) {
        if (!now) templates_.restore(step.template_id, step.before, step.index);
        return u"Template %1 restored."_s;
    }
    if (!now) return u"Template %1 was deleted, so this was not undone: "_s + step.description;
    const Reversal reversal(step.before.json(), step.after->json(), now->json());
    if (reversal.has_reverted) templates_.set(step.template_id, TemplateRecord(reversal.result));
    if (reversal.kept_count == 0) return u"Undone in template %1: "_s + step.description;
    if (!reversal.has_reverted) return u"Template %1 has newer changes, so this was not undone: "_s + step.description;
    const QString kept = reversal.kept_count == 1
                             ? u" One value has a newer change, which was kept."_s
                             : u" %1 values have newer changes, which were kept."_s.arg(reversal.kept_count);
    return u"Undone in template %1: "_s + step.description + kept;
}
