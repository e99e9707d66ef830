/*
 * Records what was submitted for a design and converts the record to and from JSON. Offers and
 * back prints grow through the add functions, which drop duplicates; from_json() uses them too, so
 * loaded data follows the same rules. Text fingerprints lie in one flat list addressed by
 * text_index(). A fingerprint of 0 means that there is none, and to_json() leaves out such single
 * values.
 */
#include "store/records/sent_listing.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

SentPrint read_print(const Json& json) {
    SentPrint print;
    // The enum is stored as a number, so the order of its values must stay the same: 0 is Plain, 1
    // Pattern and 2 BothSides. Larger numbers are reduced before the cast, so 7 becomes BothSides.
    print.artwork =
        static_cast<SentPrint::Artwork>(std::min<Fingerprint>(read_fingerprint(json, "artwork"), SentPrint::BothSides));
    print.scale = static_cast<int>(std::min<Fingerprint>(read_fingerprint(json, "scale"), 100));
    return print;
}

}  // namespace

// With `fill`, the scale is recorded as 0, whatever the options contain. A pattern takes
// precedence over the two options for both sides, which share one value here. If none is set, the
// artwork stays Plain.
SentPrint::SentPrint(const PrintOptions& options) : scale(options.fill ? 0 : options.scale) {
    if (options.pattern_enabled)
        artwork = Pattern;
    else if (options.dual_design || options.duplicate_design)
        artwork = BothSides;
}

// --- Products --------------------------------------------------------------------------------------------------------

QStringList SentListing::offered_markets(const QString& product) const {
    // Without SkipEmptyParts, an empty string would give a list with one empty market instead of
    // an empty list.
    return offers.value(product).split(u',', Qt::SkipEmptyParts);
}

void SentListing::add_offer(const QString& product, const QStringList& markets) {
    QStringList all = offered_markets(product) + markets;
    // The first occurrence is kept, so known markets stay in place and new ones follow: "US,DE"
    // with {"DE", "FR"} becomes "US,DE,FR". A product that still has no market gets no entry.
    all.removeDuplicates();
    if (!all.isEmpty()) offers.set(product, all.join(u','));
}

void SentListing::add_back_print(const QString& product) {
    if (!back_prints.contains(product)) back_prints.append(product);
}

// --- Texts -----------------------------------------------------------------------------------------------------------

Fingerprint SentListing::text_fingerprint(int language, Field field) const {
    // value() returns 0 if the index is outside the list, so a list that was never allocated needs
    // no special case.
    return texts.value(text_index(language, field));
}

/// Allocates the list only when the first fingerprint is set. This saves memory, because there can be thousands of
/// listings that were never submitted.
void SentListing::set_text_fingerprint(int language, Field field, Fingerprint fingerprint) {
    // Clearing a text in an empty list changes nothing that can be read. Allocating zeros for it
    // would also make is_empty() return false.
    if (fingerprint == 0 && texts.isEmpty()) return;
    // Fills new entries with 0 and has no effect once the list has its full size. A language's
    // fields are adjacent: those of language 2 start at 2 * FIELDS.size().
    texts.resize(TEXT_COUNT);
    texts[text_index(language, field)] = fingerprint;
}

bool SentListing::has_language(int language) const {
    return std::ranges::any_of(FIELDS, [&](Field field) { return text_fingerprint(language, field) != 0; });
}

// --- JSON ------------------------------------------------------------------------------------------------------------

Json SentListing::to_json() const {
    Json json = Json::object();
    const auto write = [](Json& object, const char* key, Fingerprint fingerprint) {
        if (fingerprint != 0) object[key] = fingerprint;
    };
    write(json, "front_path", front_path);
    write(json, "front_file", front_file);
    if (const Json by_language = text_fingerprints_to_json(texts); !by_language.empty()) json["texts"] = by_language;
    write(json, "template_id", template_id);
    write(json, "products", template_fingerprints.products);
    write(json, "prices", template_fingerprints.prices);
    write(json, "colors", template_fingerprints.colors);
    // Some keys differ from the names of the fields, such as "typed" here, so to_json() and
    // from_json() must be changed together.
    if (card_when_sent.are_known()) json["typed"] = card_when_sent.to_json();
    // The first access through [] turns the missing entry into an object, and push_back() below
    // turns one into an array. Without any products, these keys are therefore absent.
    for (const auto& [product, markets] : offers) json["offers"][product.toStdString()] = json::from_text(markets);
    for (const QString& product : back_prints) json["back_prints"].push_back(json::from_text(product));
    for (const auto& [product, print] : prints)
        json["prints"][product.toStdString()] = {{"artwork", int(print.artwork)}, {"scale", print.scale}};
    // The key is a former name of `extra_offers_text`. It must stay, because stored listings contain it.
    if (!extra_offers_text.isEmpty()) json["still_offered"] = json::from_text(extra_offers_text);
    return json;
}

SentListing SentListing::from_json(const Json& json) {
    SentListing sent;
    // value() throws for anything but an object, so such JSON gives an empty record instead.
    if (!json.is_object()) return sent;
    sent.front_path = read_fingerprint(json, "front_path");
    sent.front_file = read_fingerprint(json, "front_file");
    sent.texts = text_fingerprints_from_json(json.value("texts", Json()));
    sent.template_id = read_fingerprint(json, "template_id");
    sent.template_fingerprints.products = read_fingerprint(json, "products");
    sent.template_fingerprints.prices = read_fingerprint(json, "prices");
    sent.template_fingerprints.colors = read_fingerprint(json, "colors");
    sent.card_when_sent = CardFingerprints::from_json(json.value("typed", Json()));
    // The named copy keeps the value alive during the loop, because items() only refers to it. The
    // type is checked first, so a value of another type is skipped and the rest is still read.
    if (const Json offers = json.value("offers", Json()); offers.is_object())
        for (const auto& [product, markets] : offers.items())
            sent.add_offer(QString::fromStdString(product), json::to_text(markets).split(u',', Qt::SkipEmptyParts));
    if (const Json products = json.value("back_prints", Json()); products.is_array())
        for (const Json& product : products) sent.add_back_print(json::to_text(product));
    if (const Json prints = json.value("prints", Json()); prints.is_object())
        for (const auto& [product, print] : prints.items())
            sent.prints.set(QString::fromStdString(product), read_print(print));
    sent.extra_offers_text = json::to_text(json.value("still_offered", Json()));
    return sent;
}
