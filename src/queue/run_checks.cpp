#include "queue/run_checks.h"

#include "automation/run/automation_settings.h"
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "store/artwork/artwork.h"
#include "store/templates/editable_template.h"

#include <QFileInfo>

#include <stdexcept>
#include <utility>

using namespace Qt::StringLiterals;

namespace {

/// Returns the markets' names, such as "United Kingdom (.co.uk), United States (.com)".
QString format_market_display(QStringList markets) {
    markets.sort();
    QStringList names;
    for (const QString& code : std::as_const(markets)) {
        const Market market = ProductData::ALL_MARKETS().value(code);
        names.append(u"%1 (%2)"_s.arg(market.country, market.domain));
    }
    return names.join(u", "_s);
}

QStringList missing_fields(const ListingTexts& texts, const TemplateFacts::Need& need) {
    QStringList missing;
    for (const Field field : {Field::Brand, Field::Title})
        if (texts.text(language_index(need.language), field).trimmed().isEmpty()) missing.append(field_name(field));
    return missing;
}

}  // namespace

/// Checks the card's artwork files. An edit can run without a usable front image: the design usually keeps its own.
RunBlocker run_checks::check_artworks(const CardRecord& record) {
    if (!record.is_edit_mode() && !QFileInfo::exists(record.image_path)) return {RunBlocker::NoArtwork};
    QStringList warnings;
    for (const QString& path : {record.image_path, record.second_image_path}) {
        if (path.isEmpty() || !QFileInfo::exists(path)) continue;
        artwork::Inspection inspection = artwork::inspect(path);
        if (inspection.verdict != artwork::Verdict::Rejected && artwork::is_truncated(path))
            inspection = {artwork::Verdict::Rejected, u"The file is incomplete."_s, path};
        if (inspection.verdict == artwork::Verdict::Good) continue;
        const QString warning = u"%1: %2"_s.arg(QFileInfo(path).fileName(), inspection.message);
        const bool is_image_kept = record.is_edit_mode() && path == record.image_path;
        if (inspection.verdict != artwork::Verdict::Rejected)
            warnings.append(warning);
        else if (!is_image_kept)
            return {RunBlocker::UnusableArtwork, warning};
    }
    return {RunBlocker::None, warnings.join(u'\n')};
}

QStringList run_checks::incomplete_languages(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs) {
    QStringList languages;
    for (const TemplateFacts::Need& need : needs)
        if (!missing_fields(texts, need).isEmpty()) languages.append(need.language);
    return languages;
}

QStringList run_checks::missing_texts(const ListingTexts& texts, const QList<TemplateFacts::Need>& needs) {
    QStringList lines;
    for (const TemplateFacts::Need& need : needs) {
        const QStringList missing = missing_fields(texts, need);
        if (missing.isEmpty()) continue;
        const QString line = u"%1 for the %2 listing"_s.arg(missing.join(u" & "_s), need.language.toUpper());
        lines.append(need.markets.isEmpty() ? line : u"%1 (%2)"_s.arg(line, format_market_display(need.markets)));
    }
    return lines;
}

CardJob run_checks::make_job(const Card& card, const Templates& templates, UserCatalog& catalog,
                             const QSettings& settings) {
    const CardRecord& record = card.record();
    CardJob job;
    job.card_number = card.number();
    job.use_marketplace_translation = USE_MARKETPLACE_TRANSLATION.read(settings);
    // With "Custom settings", the run enters no products.
    if (card.template_choice() != CUSTOM_SETTINGS_ID) {
        const TemplateRecord chosen = templates.find(card.template_choice()).value();
        const bool are_prices_known = catalog.retry_failed_reads();
        job.template_data = with_shown_prices(chosen, catalog.prices);
        // with_shown_prices() has replaced missing prices and those beyond the limits. Don't upload the new ones if the
        // user's default prices couldn't be read, because they may then be the built-in ones.
        if (!are_prices_known && job.template_data->json() != chosen.json())
            throw std::runtime_error("Your default prices cannot be read. Another program may be using this file: " +
                                     AppPaths::PRICES_FILE().toStdString());
    }
    job.template_id = record.template_id;
    job.image_path = record.image_path;
    job.secondary_image_path = record.second_image_path;
    job.listings_data = record.texts;
    job.design = record.design;
    job.submit_action = SUBMIT_ACTION.read(settings);
    job.settings = read_worker_settings(settings);
    return job;
}
