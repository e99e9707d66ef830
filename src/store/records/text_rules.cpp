/*
 * Checks listing texts against the limits of their fields and adapts them. is_too_long() and
 * is_too_short() hold the two rules, and the error messages and language_status() derive from
 * them, so that they cannot contradict each other. cleaned() and truncated() produce texts for
 * use, whereas the result of comparable() is fit only for comparisons.
 */
#include "store/records/text_rules.h"

#include "foundation/text.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int MIN_DESCRIPTION_LENGTH = 75;

FieldLimits limits_of(Field field) { return FIELD_LIMITS().value(field_name(field)); }

/// Returns the minimum length of a text. Empty texts are allowed, too.
int min_length(Field field) { return field == Field::Description ? MIN_DESCRIPTION_LENGTH : limits_of(field).min; }

// The limit itself is still allowed: with a maximum of 60, the 61st character is the first one too
// many.
bool is_too_long(Field field, const QString& text) { return text::length(text) > limits_of(field).max; }

bool is_too_short(Field field, const QString& text) {
    return !text.isEmpty() && text::length(text) < min_length(field);
}

/// Returns a text such as "too long: at most 60 characters."; null if the field has no error.
QString describe_error(Field field, const QString& text) {
    if (is_too_long(field, text)) return u"too long: at most %1 characters."_s.arg(limits_of(field).max);
    if (is_too_short(field, text)) return u"too short: at least %1 characters, or empty."_s.arg(min_length(field));
    return {};
}

/// Returns a line such as "Title (EN) is too long" for each field for which `describe` returns a problem.
QStringList list_problems(const ListingTexts& texts, QString (*describe)(Field, const QString&)) {
    // The lines are grouped by language, then by field. `describe` must return a null string for a
    // valid text, because an empty one would still add a line.
    QStringList lines;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            if (const QString problem = describe(field, texts.text(language, field)); !problem.isNull())
                lines.append(u"%1 (%2) is %3"_s.arg(field_name(field), language_code(language).toUpper(), problem));
    return lines;
}

}  // namespace

namespace text_rules {

bool is_error(Field field, const QString& text) { return is_too_long(field, text) || is_too_short(field, text); }

QString error_text(Field field, const QString& text) {
    QString error = describe_error(field, text);
    // The first character exists only if there is an error, hence the check.
    if (!error.isNull()) error[0] = error[0].toUpper();
    return error;
}

QString counter_text(Field field, const QString& text) {
    const FieldLimits limits = limits_of(field);
    // The number becomes negative for a text that is too long: 63 characters with a maximum of 60
    // give -3.
    const QString counter = u"%1 characters remaining"_s.arg(limits.max - text::length(text));
    return limits.min > 0 ? counter + u" (minimum %1)"_s.arg(limits.min) : counter;
}

QString truncated(Field field, const QString& text) { return text::first(text, limits_of(field).max); }

QString comparable(const QString& text) {
    static const QString single_quotes = u"\u2018\u2019\u201a\u201b"_s;
    static const QString double_quotes = u"\u201c\u201d\u201e\u201f"_s;
    // Composes accents first, so that an "e" followed by a combining accent equals the single
    // letter "é".
    QString plain = text.normalized(QString::NormalizationForm_C);
    // White space is removed rather than collapsed, so "T-Shirt" and "T- Shirt" compare as equal.
    plain.removeIf([](QChar character) { return character.isSpace(); });
    for (QChar& character : plain) {
        if (single_quotes.contains(character)) character = u'\'';
        if (double_quotes.contains(character)) character = u'"';
    }
    return plain;
}

QString cleaned(Field field, QString text) {
    text.replace(u'\t', u' ');
    if (field == Field::Description) return text;
    // Remove trailing line breaks: cells copied from a spreadsheet end with one.
    while (text.endsWith(u'\n') || text.endsWith(u'\r')) text.chop(1);
    // The pair must be replaced first, or it would leave two spaces: "Red\r\nShirt" becomes "Red
    // Shirt".
    return text.replace("\r\n"_L1, " "_L1).replace(u'\n', u' ').replace(u'\r', u' ');
}

// One error decides the result at once. Ok requires some content and the minimum length in each
// field. An empty field that has a minimum is no error, but keeps the language Neutral, as does a
// language without any text.
LanguageStatus language_status(const ListingTexts& texts, int language) {
    bool has_content = false;
    bool complete = true;
    for (const Field field : FIELDS) {
        const QString& text = texts.text(language, field);
        if (is_error(field, text)) return LanguageStatus::Error;
        has_content = has_content || !text.isEmpty();
        complete = complete && text::length(text) >= limits_of(field).min;
    }
    return has_content && complete ? LanguageStatus::Ok : LanguageStatus::Neutral;
}

QStringList error_messages(const ListingTexts& texts) { return list_problems(texts, describe_error); }

// The lambda captures nothing, which lets it convert to the function pointer that list_problems()
// takes.
QStringList too_long_messages(const ListingTexts& texts) {
    return list_problems(
        texts, [](Field field, const QString& text) { return is_too_long(field, text) ? u"too long"_s : QString(); });
}

QStringList too_short_messages(const ListingTexts& texts) {
    return list_problems(
        texts, [](Field field, const QString& text) { return is_too_short(field, text) ? u"too short"_s : QString(); });
}

}  // namespace text_rules
