/*
 * Keeps a listing's texts in a shared block that is copied only on write, and converts them to and
 * from JSON. A language is a position in LANGUAGES_MAPPING, so the order of that map decides which
 * row of the array a JSON key belongs to. load() writes through set_text(), which detaches the
 * block from other copies, while copy() swaps in a new block. load() fills a copy that replaces
 * the object at the end, so an exception leaves the old texts in place.
 */
#include "store/records/listing_texts.h"

#include "catalog/languages.h"
#include "foundation/console.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

using namespace Qt::StringLiterals;

// The index is added to the iterator unchecked, so it must be at least 0 and less than the size of
// the map.
QString language_code(int language) { return (languages::LANGUAGES_MAPPING().begin() + language)->first; }

QString language_name(int language) { return (languages::LANGUAGES_MAPPING().begin() + language)->second; }

// The position in keys() must match the iterator offset in language_code(), so that codes and
// indices convert back and forth.
int language_index(QStringView code) { return static_cast<int>(languages::LANGUAGES_MAPPING().keys().indexOf(code)); }

ListingTexts::ListingTexts() {
    // New listings share this one empty block. The static pointer remains an owner of it, so the
    // first write to a new listing detaches instead of changing the block for all.
    static const QSharedDataPointer<Texts> EMPTY(new Texts);
    shared_ = EMPTY;
}

bool ListingTexts::operator==(const ListingTexts& other) const {
    return shared_ == other.shared_ || shared_->texts == other.shared_->texts;
}

const QString& ListingTexts::text(int language, Field field) const {
    // A negative index becomes a huge std::size_t, so at() throws std::out_of_range for it too.
    // The reference points into the block and may dangle after the listing is changed.
    return shared_->texts.at(static_cast<std::size_t>(language)).at(static_cast<std::size_t>(field));
}

void ListingTexts::set_text(int language, Field field, const QString& text) {
    shared_->texts.at(static_cast<std::size_t>(language)).at(static_cast<std::size_t>(field)) = text;
}

/// Builds a new set of texts instead of changing the shared one. A change would first copy all texts, even those to be
/// replaced, which takes time when users change thousands of listings at once.
void ListingTexts::copy(int source, const QList<int>& targets) {
    QSharedDataPointer<Texts> copies(new Texts);
    // With source 0 and targets {2, 3}, rows 2 and 3 receive row 0, and the others keep their own.
    // Rows are read from the old block, through constData() because a plain `->` could detach it
    // here.
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        copies->texts.at(static_cast<std::size_t>(language)) =
            shared_.constData()->texts.at(static_cast<std::size_t>(targets.contains(language) ? source : language));
    shared_ = std::move(copies);
}

bool ListingTexts::is_blank(int language) const {
    return std::ranges::all_of(FIELDS, [&](Field field) { return text(language, field).trimmed().isEmpty(); });
}

Json ListingTexts::to_json() const {
    Json result = Json::object();
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        Json& fields = result[language_code(language).toStdString()] = Json::object();
        for (const Field field : FIELDS) fields[details_of(field).name] = json::from_text(text(language, field));
    }
    return result;
}

void ListingTexts::load(const Json& texts) {
    if (!texts.is_object()) throw std::invalid_argument("the texts of a listing are not an object");
    ListingTexts loaded = *this;
    for (const auto& [key, fields] : texts.items()) {
        if (!fields.is_object()) throw std::invalid_argument("the texts of a language are not an object");
        const QString code = QString::fromStdString(key);
        // An unknown language isn't skipped here, so that the inner loop still checks the types of
        // its values and prints a warning for each.
        const int language = language_index(code);
        for (const auto& [name, value] : fields.items()) {
            if (!value.is_string()) throw std::invalid_argument("a listing text is not a string");
            const auto* const field = std::ranges::find(LISTING_FIELDS, std::string_view(name), &ListingField::name);
            if (language >= 0 && field != std::end(LISTING_FIELDS))
                loaded.set_text(language, field->field, json::to_text(value));
            else
                console::print(u"Warning: Could not set text for field '%1' in lang '%2'"_s.arg(
                    QString::fromStdString(name), code));
        }
    }
    *this = std::move(loaded);
}
