#include "worker_fixture.h"

using namespace Qt::StringLiterals;

class WorkerTexts : public WorkerTest {
protected:
    WorkerTexts() {
        use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"]}})");
        job_.submit_action = u"publish"_s;
    }
};

TEST_F(WorkerTexts, PublishesNothingIfPageRejectsTexts) {
    switches_.odd_fields = {{u"de title"_s, practice::OddField::Refuses},
                            {u"en brandName"_s, practice::OddField::Refuses}};
    site_.set(switches_);
    EXPECT_EQ(run().error, u"The marketplace did not accept these texts: Brand (EN), Title (DE)"_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    job_.submit_action = u"draft"_s;
    EXPECT_EQ(run().error, QString()) << "a draft can still be corrected";
    EXPECT_EQ(site_.designs().size(), 1);
}

TEST_F(WorkerTexts, OnlyWarnsOfMissingLockedAndShortenedFields) {
    job_.listings_data.set_text(EN, Field::Bullet1, u"Soft\n  and warm"_s);
    switches_.missing = {u"#de [formcontrolname=brandName]"_s};
    job_.listings_data.set_text(EN, Field::Title, u"Cafe\u0301 cat"_s);
    switches_.odd_fields = {{u"en brandName"_s, practice::OddField::ReadOnly},
                            {u"de description"_s, practice::OddField::Truncates},
                            {u"en title"_s, practice::OddField::Composes}};
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(warnings(), QStringList({u"Brand (EN) differs from the listing: The page has locked it."_s,
                                       u"Brand (DE) differs from the listing: The page has no such field."_s,
                                       u"Description (DE) differs from the listing: The page has shortened it."_s}));
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).description, QString(10, u'ä'));

    switches_.keeps_closed_sections = true;
    site_.set(switches_);
    const Result late_field = run(script_at(u"product_details"_s, R"(
        const description = document.querySelector('#de [formcontrolname=description]');
        const label = description.parentElement;
        description.remove();
        document.querySelector('#de').addEventListener('input', () => label.append(description), {once: true});
    )"));
    EXPECT_EQ(late_field.error, QString()) << "the shortened field appears only after the title was entered";
}

TEST_F(WorkerTexts, PublishesTextsThatPageAdaptsOrFirstIgnores) {
    switches_.keeps_closed_sections = true;
    site_.set(switches_);
    const QString title = job_.listings_data.text(DE, Field::Title);
    const struct {
        const char* name;
        const char* script;
        QString published_title;
        QStringList warnings;
    } cases[] = {{"the form is locked for a while",
                  R"(
                      const section = document.querySelector('#de');
                      const lock = (disabled) => section.querySelectorAll('[formcontrolname]').forEach(
                          (field) => Object.assign(field, {disabled}));
                      section.addEventListener('input', () => {
                          lock(true);
                          setTimeout(() => lock(false), 2000);
                      }, {once: true});
                  )",
                  title,
                  {}},
                 {"commas are removed",
                  R"(
                      const title = document.querySelector('#de [formcontrolname=title]');
                      title.addEventListener('input', () => (title.value = title.value.replace(',', '')));
                  )",
                  QString(title).remove(u','),
                  {u"Title (DE) differs from the listing: The page has changed it."_s}}};
    for (const auto& [name, script, published_title, expected_warnings] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(run(script_at(u"product_details"_s, script)).error, QString());
        EXPECT_EQ(warnings(), expected_warnings);
        ASSERT_FALSE(site_.designs().isEmpty());
        const PracticeTexts texts = site_.designs().last().texts.value(u"de"_s);
        EXPECT_EQ(texts.title, published_title);
        EXPECT_EQ(texts.description, job_.listings_data.text(DE, Field::Description));
    }
    EXPECT_EQ(site_.designs().size(), 2);
}

/// Texts that were not entered still count as changed since the last upload.
TEST_F(WorkerTexts, KeepsTextsPendingThatWereNotEntered) {
    job_.submit_action = u"draft"_s;
    const auto unsent_after_run = [this](const QStringList& missing) {
        job_.settings.default_timeout_sec = missing.isEmpty() ? 20 : 5;
        switches_.missing = missing;
        site_.set(switches_);
        const Result result = run();
        EXPECT_EQ(result.error, QString());
        job_.design = job_.design.saved(result.listing, result.action, result.edit_url);
        return CardFingerprints(job_.listings_data, job_.template_id, job_.image_path, job_.secondary_image_path)
            .languages_that_differ(result.listing.card_when_sent);
    };
    EXPECT_EQ(unsent_after_run({u"#de"_s}), QList<int>{DE}) << "the German section doesn't open";
    EXPECT_EQ(unsent_after_run({}), QList<int>());

    job_.listings_data.set_text(DE, Field::Title, u"Hund"_s);
    job_.use_marketplace_translation = true;
    EXPECT_EQ(unsent_after_run({u"#translation-request-yes"_s}), QList<int>{DE}) << "translation could not be chosen";

    job_.use_marketplace_translation = false;
    job_.design = {};
    EXPECT_EQ(unsent_after_run({u"button[aria-controls=de]"_s}), QList<int>()) << "the form has no German section";
}

TEST_F(WorkerTexts, PublishesNoNewDesignWithoutTitle) {
    switches_.odd_fields = {{u"de title"_s, practice::OddField::ReadOnly}};
    site_.set(switches_);
    EXPECT_EQ(run().error, u"The title is missing on the marketplace's page: DE"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerTexts, RestoresTextsIfPageFillsFormLate) {
    switches_.keeps_closed_sections = true;
    site_.set(switches_);
    PracticeTexts old_texts;
    old_texts.title = u"Old title"_s;
    PracticeDesign existing;
    existing.texts = {{u"de"_s, old_texts}};
    job_.design.edit_url = site_.add_design(existing);
    const Result result = run(script_at(u"submission"_s, R"(
        const title = document.querySelector('#de [formcontrolname=title]');
        title.value = 'Old title';
        title.dispatchEvent(new Event('input', {bubbles: true}));
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).title, job_.listings_data.text(DE, Field::Title));
}

TEST_F(WorkerTexts, RestoresTextThatChangesDuringFinalClick) {
    for (const QString& action : {u"publish"_s, u"draft"_s}) {
        job_.submit_action = action;
        const Result result = run(script_at(u"product_details"_s, R"(
            addEventListener('mousedown', ({target}) => {
                if (!target.matches('.btn-submit, #draft-button')) return;
                const title = document.querySelector('#de [formcontrolname=title]');
                title.value = 'Old title';
                title.dispatchEvent(new Event('input', {bubbles: true}));
            });
        )"));
        EXPECT_EQ(result.error, QString());
        EXPECT_EQ(site_.designs().last().texts.value(u"de"_s).title, job_.listings_data.text(DE, Field::Title));
    }
}

TEST_F(WorkerTexts, RemovesTextsOfPreviousListing) {
    switches_.keeps_closed_sections = true;
    site_.set(switches_);
    job_.listings_data.set_text(EN, Field::Bullet1, u"Soft"_s);
    // Simulates a page that fills in texts of the previous listing, one of them only after the run has entered the
    // listing's texts.
    Events events = script_at(u"product_details"_s, R"(
        window.offer = (code, name, text) => {
            const field = document.querySelector(`#${code} [formcontrolname=${name}]`);
            field.value = text;
            field.dispatchEvent(new Event('input', {bubbles: true}));
        };
        for (const name of ['featureBullet1', 'featureBullet2']) offer('en', name, 'Last year');
        offer('fr', 'description', 'Left over in French');
    )");
    events.insert(script_at(u"submission"_s, "offer('de', 'featureBullet1', 'Letztes Jahr')"));
    const Result result = run(events);
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeDesign design = site_.designs().first();
    EXPECT_EQ(design.texts.value(u"en"_s).bullet_1, u"Soft"_s);
    EXPECT_EQ(design.texts.value(u"en"_s).bullet_2, QString());
    EXPECT_EQ(design.texts.value(u"de"_s).bullet_1, QString());
    EXPECT_EQ(design.texts.value(u"fr"_s).description, u"Left over in French"_s);

    job_.design.edit_url = site_.add_design(design);
    job_.listings_data.set_text(EN, Field::Bullet1, {});
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(site_.designs().last().texts.value(u"en"_s).bullet_1, u"Soft"_s) << "an edit keeps the bullet";
}

TEST_F(WorkerTexts, EntersTextsAndPricesInUnusualFields) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"], "prices": {"US": 25.5, "DE": 26.5}}})");
    for (bool PracticeSwitches::*const field_switch :
         {&PracticeSwitches::hidden_duplicates, &PracticeSwitches::controls_texts}) {
        PracticeSwitches switches = switches_;
        switches.*field_switch = true;
        SCOPED_TRACE(switches.hidden_duplicates ? "hidden duplicates" : "controlled texts");
        site_.set(switches);
        EXPECT_EQ(run().error, QString());
        EXPECT_EQ(warnings(), QStringList());
        ASSERT_FALSE(site_.designs().isEmpty());
        const PracticeDesign design = site_.designs().last();
        EXPECT_EQ(design.product(u"RAGLAN").prices, OrderedMap<QString>({{u"US"_s, u"25.5"_s}, {u"DE"_s, u"26.5"_s}}));
        EXPECT_EQ(design.texts.value(u"de"_s).title, job_.listings_data.text(DE, Field::Title));
        EXPECT_EQ(design.texts.value(u"de"_s).description, job_.listings_data.text(DE, Field::Description));
    }
    EXPECT_EQ(site_.designs().size(), 2);
}
