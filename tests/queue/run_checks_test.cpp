/*
 * Checks what is settled before a run starts: which texts a listing lacks for the products its
 * template sells, and which settings and prices go into its job. TemplateFacts works out the
 * markets and languages from the template's JSON, and missing_texts() compares these with the
 * listing's texts. make_job() combines card, templates, catalog and settings into the job for the
 * worker and throws if it can't get the prices.
 */
#include "queue/run_checks.h"
#include "automation/run/automation_settings.h"
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "support/disk.h"

#include <QDir>

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

TEST(RunChecks, RequireTextsOnlyForEnabledProducts) {
    const TemplateFacts facts(TemplateRecord(json::parse(R"({"products": {
        "tee": {"enabled": true, "markets": ["DE", "AU"]},
        "mug": {"enabled": false, "markets": ["FR"]},
        "cap": {"enabled": true, "markets": ["US", "JP", "UK"]}}})")));
    // The markets of the disabled mug are listed too, hence FR, and the order isn't that of the
    // JSON.
    EXPECT_EQ(facts.markets_text, u"US, UK, DE, FR, JP, AU");
    // A listing without texts lacks everything that is needed. French isn't among it, because only
    // the disabled mug is sold in France.
    EXPECT_THAT(run_checks::missing_texts({}, facts.needs),
                ElementsAre(u"Brand & Title for the DE listing (Germany (.de))"_s,
                            u"Brand & Title for the EN listing (United Kingdom (.co.uk), United States (.com))"_s,
                            u"Brand & Title for the JA listing (Japan (.co.jp))"_s));

    EXPECT_THAT(run_checks::missing_texts({}, facts.required_languages(true)),
                ElementsAre(u"Brand & Title for the EN listing"_s))
        << "the marketplace translates";
    const TemplateFacts german(
        TemplateRecord(json::parse(R"({"products": {"tee": {"enabled": true, "markets": ["DE"]}}})")));
    // Translation doesn't make English necessary: a template that sells only in Germany still
    // needs just the German texts.
    EXPECT_THAT(run_checks::missing_texts({}, german.required_languages(true)),
                ElementsAre(u"Brand & Title for the DE listing (Germany (.de))"_s));

    // Without products there are no markets, but the English texts are still required.
    const TemplateFacts nothing{TemplateRecord()};
    EXPECT_EQ(nothing.markets_text, u"—");
    EXPECT_THAT(run_checks::missing_texts({}, nothing.needs), ElementsAre(u"Brand & Title for the EN listing"_s));
}

TEST(RunChecks, UseTheCurrentSettings) {
    QSettings settings(QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat);
    CardRecord record;
    record.template_id = CUSTOM_SETTINGS_ID;
    record.texts.set_text(ENGLISH, Field::Brand, u"Brand"_s);
    record.texts.set_text(ENGLISH, Field::Title, u"Title"_s);
    const Card card(u"card_1"_s, record, settings, std::make_shared<const TemplateList>());
    UserCatalog catalog;
    // Makes a new job at each call, so the same card shows the settings of that moment.
    const auto job = [&] { return run_checks::make_job(card, {}, catalog, settings); };
    EXPECT_FALSE(job().publishes());
    EXPECT_EQ(job().settings.page_load_timeout_ms, 80000);

    SUBMIT_ACTION.write(settings, u"publish"_s);
    SKIP_UPLOAD_PRICING.write(settings, true);
    UPLOAD_RETRIES.write(settings, 0);
    // Stores a text where a number belongs. The job then falls back to the default of 80000, as
    // checked below.
    settings.setValue(QString::fromLatin1(PAGE_LOAD_TIMEOUT_MS.key), u"soon"_s);
    EXPECT_TRUE(job().publishes());
    EXPECT_TRUE(job().settings.skip_pricing_on_edit);
    EXPECT_FALSE(job().settings.skip_colors_on_edit);
    // Zero retries is a valid choice and must not be taken for a missing value.
    EXPECT_EQ(job().settings.upload_retries, 0);
    EXPECT_EQ(job().settings.page_load_timeout_ms, 80000);
}

/// The template uses the user's default prices. A virus scanner may lock their file while the program starts.
TEST(RunChecks, FailIfDefaultPricesAreUnreadable) {
    ASSERT_TRUE(QDir().mkpath(AppPaths::PRICES_FILE()));  // a folder at this path simulates an unreadable file
    UserCatalog catalog;
    // The folder has to be there before this call, so that loading the prices fails.
    catalog.load();
    const QSettings settings(QDir::homePath() + u"/settings.conf"_s, QSettings::IniFormat);
    Templates templates;
    templates.set(
        u"t"_s,
        TemplateRecord(json::parse(R"({"products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"]}}})")));
    CardRecord record;
    record.template_id = u"t"_s;
    record.texts.set_text(ENGLISH, Field::Brand, u"Brand"_s);
    record.texts.set_text(ENGLISH, Field::Title, u"Title"_s);
    const Card card(u"card_1"_s, record, settings, std::make_shared<const TemplateList>(templates));
    // A job without the user's prices must not come about, so this is an error.
    EXPECT_THROW(run_checks::make_job(card, templates, catalog, settings), std::runtime_error);

    ASSERT_TRUE(QDir().rmdir(AppPaths::PRICES_FILE()));
    put(AppPaths::PRICES_FILE(), R"({"STANDARD_TSHIRT": {"default": {"US": 31.25}}})");
    // The catalog isn't loaded again here, so make_job() itself has to pick up the prices once the
    // file is readable.
    const CardJob job = run_checks::make_job(card, templates, catalog, settings);
    // The template names no prices, so 31.25 can come only from the file.
    EXPECT_EQ(job.template_data->json()["products"]["STANDARD_TSHIRT"]["prices"]["US"], 31.25);
}
