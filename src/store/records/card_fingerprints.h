#pragma once

#include "foundation/json.h"
#include "store/records/fingerprint.h"
#include "store/records/listing_texts.h"

#include <QList>
#include <QString>

/// What a card says, in short marks: they show what has changed since, and once more when it is changed back.
struct CardMarks {
    QList<Mark> texts{};  ///< of each language, one after the other; empty: nobody knows what the card said
    Mark template_id = 0;
    Mark front = 0;  ///< its path: what the file holds is of no interest here
    Mark back = 0;

    CardMarks() = default;
    CardMarks(const ListingTexts& texts, const QString& template_id, const QString& front, const QString& back);

    bool are_known() const { return !texts.isEmpty(); }
    QList<int> languages_that_differ(const CardMarks& other) const;

    /// A text that has not gone where the others went counts as it was before.
    void keep_text(int language, Field field, const CardMarks& before);
    void keep_language(int language, const CardMarks& before);

    Json to_json() const;
    static CardMarks from_json(const Json& json);  ///< not known where it makes no sense

    bool operator==(const CardMarks&) const = default;
};
