#include "store/records/text_rules.h"

#include "foundation/text.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int MIN_DESCRIPTION_LENGTH = 75;

FieldLimits limits_of(Field field) { return FIELD_LIMITS().value(field_name(field)); }

/// Returns the minimum length of a text. Empty texts are allowed, too.
int min_length(Field field) { return field == Field::Description ? MIN_DESCRIPTION_LENGTH : limits_of(field).min; }

bool is_too_long(Field field, const QString& text) { return text::length(text) > limits_of(field).max; }

bool is_too_short(Field field, const QString& text) {
    return !text.isEmpty() && text::length(text) < min_length(field);
}

/// Returns a line such as "Title (EN) is too long" for each field that has the problem.
QStringList list_problems(const ListingTexts& texts, bool (*has_problem)(Field, const QString&),
                          const QString& problem) {
    QStringList lines;
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            if (has_problem(field, texts.text(language, field)))
                lines.append(u"%1 (%2) %3"_s.arg(field_name(field), language_code(language).toUpper(), problem));
    return lines;
}

}  // namespace

namespace text_rules {

bool is_error(Field field, const QString& text) { return is_too_long(field, text) || is_too_short(field, text); }

QString error_text(Field field, const QString& text) {
    if (is_too_long(field, text)) return u"Too long: at most %1 characters."_s.arg(limits_of(field).max);
    if (is_too_short(field, text)) return u"Too short: at least %1 characters, or empty."_s.arg(min_length(field));
    return {};
}

QString counter_text(Field field, const QString& text) {
    const FieldLimits limits = limits_of(field);
    const QString counter = u"%1 characters remaining"_s.arg(limits.max - text::length(text));
    return limits.min > 0 ? counter + u" (minimum %1)"_s.arg(limits.min) : counter;
}

QString truncated(Field field, const QString& text) { return text::first(text, limits_of(field).max); }

QString comparable(const QString& text) {
    static const QString single_quotes = u"\u2018\u2019\u201a\u201b"_s;
    static const QString double_quotes = u"\u201c\u201d\u201e\u201f"_s;
    QString plain = text.normalized(QString::NormalizationForm_C);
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
    return text.replace("\r\n"_L1, " "_L1).replace(u'\n', u' ').replace(u'\r', u' ');
}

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

QStringList too_long_messages(const ListingTexts& texts) { return list_problems(texts, is_too_long, u"is too long"_s); }

QStringList too_short_messages(const ListingTexts& texts) {
    return list_problems(texts, is_too_short, u"is too short"_s);
}

bool has_error(const ListingTexts& texts) {
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        if (language_status(texts, language) == LanguageStatus::Error) return true;
    return false;
}

}  // namespace text_rules
