#pragma once

#include "catalog/listing_fields.h"
#include "foundation/json.h"

#include <QList>
#include <QSharedData>
#include <QString>

#include <array>

/// Number of languages. Each language is identified by the index of its tab on the card.
inline constexpr int LANGUAGE_COUNT = 6;
inline constexpr int ENGLISH = 0;
QString language_code(int language);
QString language_name(int language);   ///< such as "German"
int language_index(QStringView code);  ///< returns -1 for an unknown code

/// Number of texts in a listing: each field in each language. text_index() returns the index of a text among them.
inline constexpr qsizetype TEXT_COUNT = LANGUAGE_COUNT * FIELDS.size();
constexpr qsizetype text_index(int language, Field field) {
    return language * qsizetype(FIELDS.size()) + static_cast<qsizetype>(field);
}

/// Texts of one listing: all fields in each language, exactly as they were set. Copies share their data until one of
/// them changes.
class ListingTexts {
public:
    ListingTexts();

    const QString& text(int language, Field field) const;
    void set_text(int language, Field field, const QString& text);
    void copy(int source, const QList<int>& targets);  ///< copies all fields; the parameters are language indices
    bool is_blank(int language) const;                 ///< whether all fields are empty or white space

    Json to_json() const;  ///< contains all languages and fields, even if they are empty

    /// Sets the texts that the JSON contains and keeps the others. Skips texts with an unknown language or field, and
    /// prints a warning for each. Throws std::invalid_argument, without changing anything, if the structure is wrong.
    void load(const Json& texts);

    bool operator==(const ListingTexts& other) const;

private:
    struct Texts : QSharedData {
        std::array<std::array<QString, FIELDS.size()>, LANGUAGE_COUNT> texts;
    };
    QSharedDataPointer<Texts> shared_;
};
