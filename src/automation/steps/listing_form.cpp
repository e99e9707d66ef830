#include "automation/steps/listing_form.h"

#include "automation/run/run_context.h"
#include "automation/steps/language_sections.h"
#include "automation/steps/listing_fields.h"
#include "automation/steps/listing_languages.h"
#include "automation/steps/navigation.h"
#include "foundation/text.h"
#include "store/records/text_rules.h"
#include "webdriver/error.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using steps::enter_texts;
using text_rules::comparable;

namespace {

void require_texts(RunContext& run, int language) {
    if (!run.job.listings_data.is_blank(language)) return;
    const QString code = language_code(language);
    run.log.log(u"ERROR"_s, u"Missing listing data detected for enabled language"_s,
                {{"language", json::from_text(code)}});
    throw RunFailedError(u"Some required fields for language %1 are empty or missing."_s.arg(code.toUpper()));
}

/// Returns the card's texts in one language by field name, except empty ones. Truncates them to the fields' maximum
/// lengths if the user has enabled that.
Json texts_to_enter(const RunContext& run, int language) {
    Json texts = Json::object();
    for (const ListingField& field : LISTING_FIELDS) {
        const QString text = run.job.listings_data.text(language, field.field).trimmed();
        const QString cut = run.job.settings.truncate_over_limit ? text_rules::truncated(field.field, text) : text;
        if (cut != text)
            run.log.debug_edit(u"Truncated %1 from %2 to %3 characters."_s.arg(field_name(field.field))
                                   .arg(text::length(text))
                                   .arg(text::length(cut)));
        if (!cut.isEmpty()) texts[field.control] = json::from_text(cut);
    }
    return texts;
}

bool must_match_card(const RunContext& run, int language, const ListingField& field) {
    return run.plan.text_action(language, field.field) != DesignPlan::Action::Keep;
}

/// Returns the entered texts that the page has changed. Ignores fields that the page no longer has.
Json lost_texts(const Json& entered, const Json& shown) {
    Json lost = Json::object();
    for (const auto& [name, text] : entered.items())
        if (shown.contains(name) && shown.at(name) != text) lost[name] = text;
    return lost;
}

/// Helper that enters the card's texts into the page's listing form.
class ListingTextsEntry {
public:
    ListingTextsEntry(RunContext& run, EnteredListing& entered) : run_(run), entered_(entered) {}

    void fill(int language);
    void require_texts_for_publishing() const;

private:
    void fill_section(int language, const Json& texts);
    void wait_for_sent_texts(int language, const Json& texts);
    void restore_texts(const QString& code, const Json& texts);
    Json clear_remaining_texts(int language, const Json& texts);
    void check_field(int language, const ListingField& field, const QString& text, const Json& before,
                     const Json& after);

    RunContext& run_;
    EnteredListing& entered_;
    QStringList refused_fields_;  ///< fields that seem to refuse the card's text, such as "Title (DE)"
    QStringList languages_with_title_;
    QStringList languages_without_title_;
};

void ListingTextsEntry::fill(int language) {
    constexpr std::chrono::seconds RENDER_TIMEOUT{10};  // applies only if the default timeout is shorter
    const QString code = language_code(language);
    const Json texts = texts_to_enter(run_, language);
    const auto end = run_.now() + RENDER_TIMEOUT;
    const bool is_filled =
        run_.attempt(u"Could not fill in the texts for "_s + code.toUpper(), [&] { fill_section(language, texts); });
    if (is_filled || steps::lacks_section(run_, code, end - run_.now())) return;
    entered_.failed_languages.append(code);
    for (const ListingField& field : LISTING_FIELDS)
        if (texts.contains(field.control))
            refused_fields_.append(u"%1 (%2)"_s.arg(field_name(field.field), code.toUpper()));
}

void ListingTextsEntry::fill_section(int language, const Json& texts) {
    const QString code = language_code(language);
    run_.delay_with_safety(0.5);
    if (steps::open_section(run_, code)) run_.delay_with_safety(0.5);
    wait_for_sent_texts(language, texts);
    const Json before = steps::read_texts(run_, code);
    run_.plan.before.texts.set(code, steps::texts_of(before));
    for (const auto& [name, text] : texts.items()) {
        enter_texts(run_, code, {{name, text}});
        run_.delay_with_safety(0.1);
    }
    restore_texts(code, texts);
    const Json after = clear_remaining_texts(language, texts);
    Json entered = Json::object();
    for (const ListingField& field : LISTING_FIELDS) {
        const char* const name = field.control;
        check_field(language, field, json::to_text(texts.value(name, Json())), before, after);
        if (must_match_card(run_, language, field) && after.contains(name)) entered[name] = after.at(name).at("text");
    }
    entered_.texts.set(code, entered);
}

/// If old texts of the design may have to be cleared, gives the page time to load them. Texts that load later would not
/// be cleared.
void ListingTextsEntry::wait_for_sent_texts(int language, const Json& texts) {
    constexpr int FILL_TIMEOUT = 5;
    const bool matters =
        run_.job.is_edit_mode() && std::ranges::any_of(LISTING_FIELDS, [&](const ListingField& field) {
            return run_.job.design.sent.text_fingerprint(language, field.field) != 0 && !texts.contains(field.control);
        });
    if (!matters) return;
    run_.attempt_quietly(u"The form has no texts yet"_s, [&] {
        const auto is_filled = [&] {
            const Json shown = steps::texts_of(steps::read_texts(run_, language_code(language)));
            return std::ranges::any_of(shown, [](const Json& text) { return text != ""; });
        };
        run_.wait_for(u"The design's texts"_s, is_filled, FILL_TIMEOUT);
    });
}

/// Enters texts again that the page has not taken: it may have loaded the design's texts late, or have locked the whole
/// form for a moment, for example while saving a draft.
void ListingTextsEntry::restore_texts(const QString& code, const Json& texts) {
    constexpr int UNLOCK_TIMEOUT = 5;
    Json fields;
    run_.attempt_quietly(u"The form stays locked"_s, [&] {
        const auto is_usable = [&] {
            fields = steps::read_texts(run_, code);
            return fields.empty() ||
                   std::ranges::any_of(fields, [](const Json& field) { return !field.at("locked").get<bool>(); });
        };
        run_.wait_for(u"A field that isn't locked"_s, is_usable, UNLOCK_TIMEOUT);
    });
    if (const Json lost = lost_texts(texts, steps::texts_of(fields)); !lost.empty()) enter_texts(run_, code, lost);
}

/// Clears the form's fields in one language if the card has no text for them, except fields whose text the run should
/// keep. Returns all fields in this language, as read_texts() does.
Json ListingTextsEntry::clear_remaining_texts(int language, const Json& texts) {
    const QString code = language_code(language);
    const Json fields = steps::read_texts(run_, code);
    Json blank = Json::object();
    for (const ListingField& field : LISTING_FIELDS) {
        const char* const name = field.control;
        if (!texts.contains(name) && must_match_card(run_, language, field) && fields.contains(name) &&
            fields.at(name).at("text") != "")
            blank[name] = "";
    }
    return blank.empty() ? fields : enter_texts(run_, code, blank);
}

void ListingTextsEntry::check_field(int language, const ListingField& field, const QString& text, const Json& before,
                                    const Json& after) {
    const QString code = language_code(language).toUpper();
    const char* const name = field.control;
    const Json state = after.value(name, Json());
    const QString shown = state.is_null() ? QString() : comparable(json::to_text(state.at("text")));
    if (field.field == Field::Title) (shown.isEmpty() ? languages_without_title_ : languages_with_title_).append(code);

    const QString expected = comparable(text);
    if (shown == expected || !must_match_card(run_, language, field)) return;
    // A page that accepts a text may still shorten or adapt it. But a field that hasn't changed has refused the text,
    // unless the text was too long and the field shows its beginning.
    const Json old = before.value(name, Json());
    const bool has_changed = !shown.isEmpty() && (old.is_null() || old.at("text") != state.at("text"));
    const bool is_beginning = !shown.isEmpty() && expected.startsWith(shown);
    const bool is_too_long = text_rules::truncated(field.field, text) != text;
    QString reason = u"The page does not accept it."_s;
    if (state.is_null()) {
        reason = u"The page has no such field."_s;
    } else if (state.at("locked").get<bool>()) {
        reason = u"The page has locked it."_s;
    } else if (is_beginning && (is_too_long || has_changed)) {
        reason = u"The page has shortened it."_s;
    } else if (has_changed) {
        reason = u"The page has changed it."_s;
    } else {
        refused_fields_.append(u"%1 (%2)"_s.arg(field_name(field.field), code));
    }
    run_.log.warn(u"%1 (%2) differs from the listing: %3"_s.arg(field_name(field.field), code, reason));
}

void ListingTextsEntry::require_texts_for_publishing() const {
    if (!run_.job.publishes()) return;
    if (!refused_fields_.isEmpty())
        throw RunFailedError(u"The marketplace did not accept these texts: "_s + refused_fields_.join(u", "_s));
    if (run_.job.is_edit_mode() || (languages_without_title_.isEmpty() && !languages_with_title_.isEmpty())) return;
    throw RunFailedError(languages_without_title_.isEmpty() ? u"The marketplace's page has no field for the title."_s
                                                            : u"The title is missing on the marketplace's page: "_s +
                                                                  languages_without_title_.join(u", "_s));
}

/// Records shown texts as the original ones where the form was empty before: the page may have loaded them late.
void record_late_texts(RunContext& run, const QString& code, const Json& lost, const Json& shown) {
    Json before = run.plan.before.texts.value(code, Json::object());
    for (const auto& [name, text] : lost.items())
        if (before.value(name, Json("")) == "") before[name] = shown.at(name);
    run.plan.before.texts.set(code, before);
}

}  // namespace

namespace steps {

void handle_listings(RunContext& run, DesignPage& page, const QStringList& enabled_markets, bool translates,
                     EnteredListing& entered) {
    run.check_cancelled();
    const QList<int> languages = languages_to_fill(run, enabled_markets, translates);
    if (languages.isEmpty()) return;
    page.pin();
    ListingTextsEntry entry(run, entered);
    for (const int language : languages) {
        run.check_cancelled();
        require_texts(run, language);
        entry.fill(language);
    }
    run.check_cancelled();
    entry.require_texts_for_publishing();
}

void ensure_texts(RunContext& run, const EnteredTexts& texts) {
    QStringList lost_languages;
    for (const auto& [code, entered] : texts) {
        Json shown = Json::object();
        try {
            shown = texts_of(read_texts(run, code));
        } catch (const webdriver::WaitTimeout&) {
            run.log.print_info(u"Could not check the texts for "_s + code.toUpper());
        }
        const Json lost = lost_texts(entered, shown);
        if (lost.empty()) continue;
        record_late_texts(run, code, lost, shown);
        if (!lost_texts(lost, texts_of(enter_texts(run, code, lost))).empty()) lost_languages.append(code.toUpper());
        run.delay_with_safety();  // in reaction to the texts, the page may render its products again
    }
    if (lost_languages.isEmpty()) return;
    const QString change = u"The marketplace's page changed the texts for "_s + lost_languages.join(u", "_s);
    if (run.job.publishes()) throw RunFailedError(change + u", so the listing was not submitted. Run it again."_s);
    run.log.warn(change + u". Check them in the draft."_s);
}

}  // namespace steps
