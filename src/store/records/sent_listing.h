#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/card_fingerprints.h"
#include "store/records/template_fingerprints.h"

#include <QList>
#include <QString>
#include <QStringList>

/// How a run has placed the artwork on a product, where that stays until another way is chosen.
struct SentPrint {
    enum Artwork { Plain, Pattern, BothSides };

    Artwork artwork = Plain;
    int scale = 0;  ///< percent; 0: as the marketplace places it

    SentPrint() = default;
    explicit SentPrint(const PrintOptions& options);

    bool operator==(const SentPrint&) const = default;
};

/// What a listing remembers of its design on the marketplace: short names and marks, no copies. It holds nothing for a
/// design that the user has only named.
struct SentListing {
    // The picture on the design's front. An edit leaves it there.
    Mark front_path = 0;
    Mark front_file = 0;  ///< of what it held, as artwork::file_mark() gives it

    QList<Mark> texts{};  ///< see text()

    Mark template_id = 0;
    TemplateMarks template_marks{};

    /// What the card said then. Texts that have not gone online count as they were before.
    CardMarks typed{};

    // Whatever the design has ever got from this listing, since an edit takes nothing away.
    OrderedMap<QString> offers{};    ///< by product: "US,DE". To be read with offered_markets()
    QStringList back_prints{};       ///< products with a print on their back
    OrderedMap<SentPrint> prints{};  ///< by product, where it is not the marketplace's own way

    QString also_offered{};  ///< what the last run has left there though the template didn't have it, for people

    bool is_empty() const { return *this == SentListing(); }

    QStringList offered_markets(const QString& product) const;
    void add_offer(const QString& product, const QStringList& markets);
    void add_back_print(const QString& product);

    Mark text(int language, Field field) const;  ///< as the page held it; 0: none that came from this listing
    void set_text(int language, Field field, Mark mark);

    bool has_language(int language) const;  ///< any text of it

    Json to_json() const;
    static SentListing from_json(const Json& json);  ///< what makes no sense counts as not remembered

    bool operator==(const SentListing&) const = default;
};
