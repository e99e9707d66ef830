#include "automation/design/sent_listing_update.h"

#include "automation/design/card_job.h"
#include "automation/design/design_plan.h"
#include "automation/design/entered_listing.h"
#include "automation/design/form_fields.h"
#include "store/records/text_rules.h"

#include <algorithm>

namespace {

/// An edit leaves the artwork as it is where its template doesn't place it otherwise.
void take_print(SentListing& sent, const EnteredProduct& product) {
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
        take_print(sent, product);
    }
}

/// Whether the page holds the card's text, or as much of it as it takes.
bool shows(const QString& page_text, const QString& card_text) {
    const QString shown = text_rules::comparable(page_text);
    return !shown.isEmpty() && text_rules::comparable(card_text).startsWith(shown);
}

/// Texts of one language in the page's form. What the page has kept as it was still waits to be sent, unless the page
/// has no place for it.
void take_section(SentListing& sent, const CardJob& job, int language, const Json& fields, const Json& old_fields,
                  bool was_filled) {
    const CardMarks before = job.design.sent.typed;
    for (const auto& [field, control] : FORM_FIELDS) {
        const QString& of_card = job.listings_data.text(language, field);
        if (!fields.contains(control.data())) {
            if (!of_card.isEmpty()) continue;
            if (was_filled)
                sent.set_text(language, field, 0);  // what stands there is somebody else's
            else
                sent.typed.keep_text(language, field, before);
            continue;
        }
        const QString text = json::to_text(fields.at(control.data()));
        const bool is_old = old_fields.contains(control.data());
        const bool shows_card = text.isEmpty() ? of_card.trimmed().isEmpty() : shows(text, of_card);
        if (!is_old && (text.isEmpty() || shows_card)) sent.set_text(language, field, mark_of_text(text));
        if (is_old || !shows_card) sent.typed.keep_text(language, field, before);
    }
}

/// A language that was online before and is not entered now stays as it is there.
void take_texts(SentListing& sent, const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                const EnteredTexts& old_texts) {
    const CardMarks before = sent.typed;
    sent.typed = {job.listings_data, job.template_id, job.image_path, job.secondary_image_path};
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const QString code = language_code(language);
        if (const auto fields = entered.texts.find(code))
            take_section(
                sent, job, language, *fields, old_texts.value(code, Json::object()),
                std::ranges::any_of(plan.before.texts.value(code), [](const Json& text) { return text != ""; }));
        else if (entered.is_translated)
            for (const Field field : FIELDS) sent.set_text(language, field, 0);
        else if (sent.has_language(language))
            sent.typed.keep_language(language, before);
    }
}

/// What "Skip Fields" holds back is only of interest where the design has something else.
void take_template(SentListing& sent, const CardJob& job, const DesignPlan& plan,
                   const QList<EnteredProduct>& products) {
    if (!job.template_data) return;  // the products stay as the design or the account has them
    const TemplateMarks before = sent.template_marks;
    sent.template_id = mark_of_name(job.template_id);
    sent.template_marks = TemplateMarks(*job.template_data);
    if (plan.skips_prices() && !std::ranges::all_of(products, &EnteredProduct::has_template_prices))
        sent.template_marks.prices = before.prices;
    if (plan.skips_colors() && !std::ranges::all_of(products, &EnteredProduct::has_template_colors))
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

SentListing after_submission(const CardJob& job, const DesignPlan& plan, const EnteredListing& entered,
                             const EnteredTexts& old_texts) {
    SentListing sent = job.is_edit_mode() ? job.design.sent : SentListing();
    add_offers(sent, entered.products.products);
    take_texts(sent, job, plan, entered, old_texts);
    take_template(sent, job, plan, entered.products.products);
    if (replaces_all_fronts(job, entered.products.products)) {
        sent.front_path = mark_of_name(job.image_path);
        sent.front_file = entered.artwork;
    }
    sent.also_offered = plan.also_offered();
    return sent;
}
