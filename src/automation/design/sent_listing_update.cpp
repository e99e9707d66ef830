#include "automation/design/sent_listing_update.h"

#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/design/entered_listing.h"
#include "store/records/text_rules.h"

#include <algorithm>

namespace {

/// Updates the stored print of a product. If the run left the artwork on the front unchanged, its earlier pattern and
/// scale still apply unless the template sets new ones.
void update_print(SentListing& sent, const EnteredProduct& product) {
    SentPrint print(product.settings.print_options);
    if (!product.artwork.is_on_front) {
        const SentPrint before = sent.prints.value(product.settings.product_id);
        if (print.artwork == SentPrint::Plain) print.artwork = before.artwork;
        if (print.scale == 0) print.scale = before.scale;
    }
    sent.prints.set(product.settings.product_id, print);
    if (print == SentPrint()) sent.prints.remove(product.settings.product_id);
}

void add_offers(SentListing& sent, const QList<EnteredProduct>& products) {
    for (const EnteredProduct& product : products) {
        sent.add_offer(product.settings.product_id, product.settings.markets);
        if (product.artwork.is_on_back.value_or(false)) sent.add_back_print(product.settings.product_id);
        update_print(sent, product);
    }
}

/// Returns whether a field on the page contains the card's text or its beginning.
bool contains_text(const QString& page_text, const QString& card_text) {
    const QString shown = text_rules::comparable(page_text);
    return !shown.isEmpty() && text_rules::comparable(card_text).startsWith(shown);
}

/// Updates the texts of one language. Texts that the page didn't accept still count as changes to submit, unless the
/// form has no field for them.
void update_section(SentListing& sent, const CardJob& job, int language, const Json& fields, const Json& old_fields,
                    bool was_filled) {
    const CardFingerprints before = job.design.sent.card_when_sent;
    for (const ListingField& details : LISTING_FIELDS) {
        const Field field = details.field;
        const char* const control = details.control;
        const QString& card_text = job.listings_data.text(language, field);
        if (!fields.contains(control)) {
            if (!card_text.isEmpty()) continue;
            if (was_filled)
                sent.set_text_fingerprint(language, field, 0);  // 0: the card doesn't contain the text online
            else
                sent.card_when_sent.keep_text(language, field, before);
            continue;
        }
        const QString text = json::to_text(fields.at(control));
        const bool keeps_old_text = old_fields.contains(control);
        const bool shows_card = text.isEmpty() ? card_text.trimmed().isEmpty() : contains_text(text, card_text);
        if (!keeps_old_text && (text.isEmpty() || shows_card))
            sent.set_text_fingerprint(language, field, fingerprint_of_text(text));
        if (keeps_old_text || !shows_card) sent.card_when_sent.keep_text(language, field, before);
    }
}

/// Updates the stored texts of each language whose texts the run has entered or the marketplace has translated. The
/// design's other languages keep their stored texts. Texts that could not be entered still count as changes to submit.
void update_texts(SentListing& sent, const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                  const EnteredTexts& old_texts) {
    const CardFingerprints before = sent.card_when_sent;
    sent.card_when_sent = {job.listings_data, job.template_id, job.image_path, job.secondary_image_path};
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString code = language_code(language);
        const bool has_failed = entered.failed_languages.contains(code);
        if (const auto fields = entered.texts.find(code))
            update_section(
                sent, job, language, *fields, old_texts.value(code, Json::object()),
                std::ranges::any_of(plan.before.texts.value(code), [](const Json& text) { return text != ""; }));
        else if (entered.is_translated && !has_failed)
            for (const Field field : FIELDS) sent.set_text_fingerprint(language, field, 0);
        else if (has_failed || sent.has_language(language))
            sent.card_when_sent.keep_language(language, before);
    }
}

/// Updates the fingerprints of the template. Prices and colors that "Skip Fields" protects keep their old fingerprints
/// unless the page already shows the template's values.
void update_template(SentListing& sent, const CardJob& job, const DesignPlan& plan,
                     const QList<EnteredProduct>& products) {
    if (!job.template_data) return;  // without a template, the run leaves the products unchanged
    const TemplateFingerprints before = sent.template_fingerprints;
    sent.template_id = fingerprint_of_name(job.template_id);
    sent.template_fingerprints = TemplateFingerprints(*job.template_data);
    if (plan.skips_prices() && !std::ranges::all_of(products, &EnteredProduct::has_template_prices))
        sent.template_fingerprints.prices = before.prices;
    if (plan.skips_colors() && !std::ranges::all_of(products, &EnteredProduct::has_template_colors))
        sent.template_fingerprints.colors = before.colors;
}

/// Returns whether the run has put the card's front artwork on every product that it has entered. That includes
/// garments whose template prints this artwork on the back. Always true for new designs. Edits may keep the design's
/// earlier artwork.
bool replaces_all_fronts(const CardJob& job, const QList<EnteredProduct>& products) {
    if (!job.is_edit_mode()) return true;
    return !products.isEmpty() && std::ranges::all_of(products, [](const EnteredProduct& product) {
        const bool moved_to_back = product.artwork.is_on_back == true && !product.settings.print_options.use_back_image;
        return product.artwork.is_on_front == true || moved_to_back;
    });
}

}  // namespace

SentListing expected_listing(const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                             const EnteredTexts& old_texts) {
    SentListing sent = job.is_edit_mode() ? job.design.sent : SentListing();
    add_offers(sent, entered.products.products);
    update_texts(sent, job, plan, entered, old_texts);
    update_template(sent, job, plan, entered.products.products);
    if (replaces_all_fronts(job, entered.products.products)) {
        sent.front_path = fingerprint_of_name(job.image_path);
        sent.front_file = entered.artwork;
    }
    sent.extra_offers_text = plan.extra_offers_text();
    return sent;
}
