#include "automation/sent_listing_update.h"

#include "automation/card_job.h"
#include "automation/entered_listing.h"
#include "automation/steps/listing_fields.h"

#include <algorithm>

namespace {

void add_offers(SentListing& sent, const QList<EnteredProduct>& products) {
    for (const EnteredProduct& product : products) {
        sent.add_offer(product.settings.product_id, product.settings.markets);
        if (product.artwork.is_on_back.value_or(false)) sent.add_back_print(product.settings.product_id);
    }
}

/// Whether the page holds the card's text, or as much of it as it takes.
bool shows(const QString& page_text, const QString& card_text) {
    const QString shown = steps::comparable(page_text);
    return !shown.isEmpty() && steps::comparable(card_text).startsWith(shown);
}

/// What the page has kept as it was keeps its mark.
void take_texts(SentListing& sent, const CardJob& job, const EnteredTexts& entered) {
    for (const auto& [code, fields] : entered) {
        const int language = language_index(code);
        if (language < 0) continue;
        for (const auto& [field, control] : steps::FORM_FIELDS) {
            if (!fields.contains(control.data())) continue;
            const QString text = json::to_text(fields.at(control.data()));
            if (text.isEmpty() || shows(text, job.listings_data.text(language, field)))
                sent.set_text(language, field, mark_of_text(text));
        }
    }
}

/// What "Skip Fields" holds back is only of interest where the design has something else.
void take_template(SentListing& sent, const CardJob& job, const QList<EnteredProduct>& products) {
    if (!job.template_data) return;  // the products stay as the design or the account has them
    const TemplateMarks before = sent.template_marks;
    sent.template_id = mark_of_name(job.template_id);
    sent.template_marks = TemplateMarks(*job.template_data);
    if (!job.is_edit_mode()) return;
    if (job.settings.skip_pricing_on_edit && !std::ranges::all_of(products, &EnteredProduct::has_template_prices))
        sent.template_marks.prices = before.prices;
    if (job.settings.skip_colors_on_edit && !std::ranges::all_of(products, &EnteredProduct::has_template_colors))
        sent.template_marks.colors = before.colors;
}

/// An edit leaves the front of most products alone. On the back may be the card's other picture.
bool replaces_all_fronts(const CardJob& job, const QList<EnteredProduct>& products) {
    if (!job.is_edit_mode()) return true;
    return !products.isEmpty() && std::ranges::all_of(products, [](const EnteredProduct& product) {
        const bool moved_to_back = product.artwork.is_on_back == true && !product.settings.print_options.use_back_image;
        return product.artwork.is_on_front == true || moved_to_back;
    });
}

}  // namespace

SentListing after_submission(const CardJob& job, const EnteredListing& entered, bool has_arrived) {
    SentListing sent = job.is_edit_mode() ? job.sent : SentListing();
    add_offers(sent, entered.products.products);
    if (!has_arrived) return sent;
    take_texts(sent, job, entered.texts);
    take_template(sent, job, entered.products.products);
    const bool holds_back = job.is_edit_mode() && job.settings.skip_listing_on_edit;
    sent.card = holds_back && sent.differs_from(job.listings_data)
                    ? 0
                    : SentListing::mark_of_card(job.listings_data, job.template_id, job.secondary_image_path);
    if (replaces_all_fronts(job, entered.products.products)) {
        sent.front_path = mark_of_name(job.image_path);
        sent.front_file = entered.artwork;
    }
    return sent;
}
