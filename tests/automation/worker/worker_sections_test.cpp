#include "worker_fixture.h"

using namespace Qt::StringLiterals;

/// Fixture for pages that contain only the fields of open language sections.
class WorkerOnClosedSections : public WorkerTest {
protected:
    WorkerOnClosedSections() { use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"]}})"); }
};

TEST_F(WorkerOnClosedSections, ConfirmsTexts) {
    const struct {
        const char* name;
        bool starts_closed;
        bool opens_one;
        bool keeps_closed;
        QString first_language = u"en"_s;
    } sites[] = {{"the first section is open", false, false, false},
                 {"one section at a time", true, true, false},
                 {"closed sections are hidden", true, true, true},
                 {"the first section is German", false, false, false, u"de"_s}};
    for (const auto& site : sites) {
        SCOPED_TRACE(site.name);
        switches_.starts_with_closed_sections = site.starts_closed;
        switches_.opens_one_section = site.opens_one;
        switches_.keeps_closed_sections = site.keeps_closed;
        switches_.page_language = site.first_language;
        site_.set(switches_);
        const Result uploaded = run();
        EXPECT_EQ(uploaded.check.finding, DesignCheck::AsSent) << uploaded.check.reason.toStdString();

        job_.design = job_.design.saved(uploaded.listing, uploaded.action, uploaded.edit_url);
        job_.listings_data.set_text(DE, Field::Title, QString::fromUtf8(site.name));
        const Result edited = run();
        EXPECT_EQ(edited.error, QString());
        EXPECT_TRUE(edited.check.confirms_save);
        EXPECT_EQ(site_.designs().last().texts.value(u"de"_s).title, QString::fromUtf8(site.name));
        job_.design = {};
    }
}

/// Otherwise, the listing would be published without its German texts.
TEST_F(WorkerOnClosedSections, PublishesNothingIfSectionDisappearsForAWhile) {
    job_.submit_action = u"publish"_s;
    job_.settings.default_timeout_sec = 5;
    switches_.needs_sign_in = false;
    site_.set(switches_);
    const Result result = run(script_at(u"product_details"_s, R"(
        document.querySelector('#en').addEventListener('input', () => {
            const section = document.querySelector('#de-header').parentElement;
            const place = section.nextElementSibling;
            section.remove();
            // The run lists all sections only after it has failed to open this one.
            document.querySelectorAll = selector => {
                if (selector.endsWith('button[aria-controls]')) place.before(section);
                return Document.prototype.querySelectorAll.call(document, selector);
            };
        }, {once: true});
    )"));
    EXPECT_EQ(result.error, u"The marketplace did not accept these texts: Brand (DE), Title (DE), Description (DE)"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

/// Otherwise, only the first German text would be published, although the run would end as a success.
TEST_F(WorkerOnClosedSections, EntersAllTextsIfPageClosesSection) {
    job_.design.edit_url = site_.add_design({.products = {{.id = u"RAGLAN"_s, .markets = {u"US"_s, u"DE"_s}}},
                                             .texts = {{u"de"_s, {.title = u"Alter Titel"_s}}}});
    job_.submit_action = u"publish"_s;
    const Result result = run(script_at(u"product_details"_s, R"(
        const renderAgain = ({target}) => {
            if (!target.closest('#de')) return;
            document.removeEventListener('input', renderAgain);
            document.dispatchEvent(new Event('new-address'));
        };
        document.addEventListener('input', renderAgain);
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    const PracticeTexts texts = site_.designs().last().texts.value(u"de"_s);
    EXPECT_EQ(texts.brand, u"Nachtkatze");
    EXPECT_EQ(texts.title, u"Katze auf dem Mond, für Größen");
    EXPECT_EQ(texts.description, QString(80, u'ä'));
}

TEST_F(WorkerOnClosedSections, RestoresTextInClosedSectionBehindDialog) {
    switches_.opens_one_section = true;
    site_.set(switches_);
    job_.submit_action = u"publish"_s;
    const Result result = run(script_at(u"product_details"_s, R"(
        const title = document.querySelector('#en [formcontrolname=title]');
        document.querySelector('#submit-button').addEventListener('click', () => {
            title.value = 'Old title';
            title.dispatchEvent(new Event('input', {bubbles: true}));
        });
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(site_.designs().last().texts.value(u"en"_s).title, u"Cat on the moon");
}

TEST_F(WorkerOnClosedSections, KeepsTextsThatEditSkips) {
    switches_.box_mark = practice::BoxMark::None;  // only the texts show which languages the design has
    site_.set(switches_);
    job_.design.edit_url = site_.add_design({.texts = {{u"de"_s, {.title = u"Alter Titel"_s}}}});
    job_.settings.skip_listing_on_edit = true;
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).title, u"Alter Titel");

    switches_.missing = {u"#de"_s};
    site_.set(switches_);
    job_.settings.default_timeout_sec = 10;
    EXPECT_EQ(run().error, QString()) << "the German section can't be opened";
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).title, u"Alter Titel");
}
