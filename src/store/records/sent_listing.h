#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "store/records/card_fingerprints.h"
#include "store/records/template_fingerprints.h"

#include <QList>
#include <QString>
#include <QStringList>

/// Placement of a product's artwork, as last submitted by a run.
struct SentPrint {
    enum Artwork { Plain, Pattern, BothSides };

    Artwork artwork = Plain;
    int scale = 0;  ///< last scale set since the artwork was uploaded; 0 if none. Ignores runs that fill the area

    SentPrint() = default;
    explicit SentPrint(const PrintOptions& options);

    bool operator==(const SentPrint&) const = default;
};

/// Listing content that was submitted to the marketplace, mostly stored as fingerprints. Empty if the user has only
/// entered the ID of an existing design.
struct SentListing {
    // Fingerprints of the front picture that is online. It may differ from the card's picture, because most edits don't
    // replace it.
    Fingerprint front_path = 0;
    Fingerprint front_file = 0;  ///< result of artwork::file_fingerprint()

    QList<Fingerprint> texts{};  ///< fingerprints of the submitted texts; read them with text_fingerprint()

    /// Result of fingerprint_of_name(), so it can't be compared with CardFingerprints::template_id.
    Fingerprint template_id = 0;
    TemplateFingerprints template_fingerprints{};

    /// Content of the card when it was submitted. Texts that weren't uploaded may keep their earlier fingerprints, so
    /// that they still count as unsent changes.
    CardFingerprints card_when_sent{};

    // Products, markets and back prints from all submissions of this design: edits can add some, but remove none.
    OrderedMap<QString> offers{};    ///< markets by product, such as "US,DE"; see offered_markets()
    QStringList back_prints{};       ///< products with a print on the back
    OrderedMap<SentPrint> prints{};  ///< placement by product; the default placement is left out

    /// Message for the user about products, countries and prints that are online, although the template of the last run
    /// doesn't contain them.
    QString extra_offers_text{};

    bool is_empty() const { return *this == SentListing(); }

    QStringList offered_markets(const QString& product) const;
    void add_offer(const QString& product, const QStringList& markets);
    void add_back_print(const QString& product);

    /// Returns the fingerprint of the submitted text; 0 if the design's text is empty or not from this listing.
    Fingerprint text_fingerprint(int language, Field field) const;
    void set_text_fingerprint(int language, Field field, Fingerprint fingerprint);

    bool has_language(int language) const;  ///< whether a text in this language was submitted

    Json to_json() const;
    static SentListing from_json(const Json& json);  ///< skips invalid values

    bool operator==(const SentListing&) const = default;
};
