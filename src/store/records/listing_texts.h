#pragma once

#include "foundation/json.h"

#include <QList>
#include <QSharedData>
#include <QString>

#include <array>

/// The five texts of a listing, in the order in which a record holds them.
enum class Field { Bullet1, Bullet2, Description, Brand, Title };
inline constexpr std::array FIELDS{Field::Bullet1, Field::Bullet2, Field::Description, Field::Brand, Field::Title};

QString field_name(Field field);  ///< "Bullet 1", as users and records call it

/// A listing language by its place in the card's tabs.
inline constexpr int LANGUAGE_COUNT = 6;
inline constexpr int ENGLISH = 0;
QString language_code(int language);
QString language_name(int language);   ///< "German"
int language_index(QStringView code);  ///< -1 for an unknown code

/// Where a text stands among all of a listing.
inline constexpr qsizetype TEXT_COUNT = LANGUAGE_COUNT * FIELDS.size();
constexpr qsizetype place_of(int language, Field field) {
    return language * qsizetype(FIELDS.size()) + static_cast<qsizetype>(field);
}

/// The texts of one listing: five fields in each of the six languages. Texts are kept as typed, never trimmed. Copies
/// cost nothing until one of them is changed.
class ListingTexts {
public:
    ListingTexts();

    const QString& text(int language, Field field) const;
    void set_text(int language, Field field, const QString& text);
    void copy(int source, const QList<int>& targets);  ///< languages
    bool is_blank(int language) const;                 ///< no field holds more than white space

    Json to_json() const;  ///< all languages and fields, in their order

    /// Takes over what the JSON names and leaves the rest as it is; unknown languages and fields are passed over with
    /// one console line each. Throws std::invalid_argument, and changes nothing, when the shape is wrong.
    void load(const Json& texts);

    bool operator==(const ListingTexts& other) const;

private:
    struct Texts : QSharedData {
        std::array<std::array<QString, FIELDS.size()>, LANGUAGE_COUNT> texts;
    };
    QSharedDataPointer<Texts> shared_;
};
