#include "worker_fixture.h"

using namespace Qt::StringLiterals;

class WorkerTexts : public Worker {
protected:
    WorkerTexts() {
        use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"]}})");
        job_.submit_action = u"publish"_s;
    }
};

TEST_F(WorkerTexts, ThatThePageRefusesAreNotPublished) {
    switches_.odd_fields = {{u"de title"_s, practice::OddField::Refuses},
                            {u"en brandName"_s, practice::OddField::Refuses}};
    site_.set(switches_);
    EXPECT_EQ(run().error, u"The marketplace did not take these texts: Brand (EN), Title (DE)"_s);
    EXPECT_TRUE(site_.designs().isEmpty());

    job_.submit_action = u"draft"_s;
    EXPECT_EQ(run().error, QString()) << "a draft can still be mended";
    EXPECT_EQ(site_.designs().size(), 1);
}

TEST_F(WorkerTexts, ThatThePageLacksLocksOrShortensAreToldOnly) {
    job_.listings_data.set_text(EN, Field::Bullet1, u"Soft\n  and warm"_s);
    switches_.missing = {u"#de [formcontrolname=brandName]"_s};
    job_.listings_data.set_text(EN, Field::Title, u"Cafe\u0301 cat"_s);
    switches_.odd_fields = {{u"en brandName"_s, practice::OddField::ReadOnly},
                            {u"de description"_s, practice::OddField::Truncates},
                            {u"en title"_s, practice::OddField::Composes}};
    site_.set(switches_);
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(warnings(), QStringList({u"Brand (EN) is not as the card says: The page has locked it."_s,
                                       u"Brand (DE) is not as the card says: The page has no such field."_s,
                                       u"Description (DE) is not as the card says: The page has shortened it."_s}));
    ASSERT_EQ(site_.designs().size(), 1);
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).description, QString(10, u'ä'));
}

TEST_F(WorkerTexts, WithoutATitleNothingNewIsPublished) {
    switches_.odd_fields = {{u"de title"_s, practice::OddField::ReadOnly}};
    site_.set(switches_);
    EXPECT_EQ(run().error, u"The title is missing on the marketplace's page: DE"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(WorkerTexts, AreTheCardsThoughThePageFillsItsFormLate) {
    PracticeTexts old_texts;
    old_texts.title = u"Old title"_s;
    PracticeDesign present;
    present.texts = {{u"de"_s, old_texts}};
    job_.design.edit_url = site_.add_design(present);
    const Result result = run(script_at(u"product_details"_s, R"(
        const title = document.querySelector('#de [formcontrolname=title]');
        const fill = () => {
            title.value = 'Old title';
            title.dispatchEvent(new Event('input', {bubbles: true}));
        };
        title.addEventListener('input', () => setTimeout(fill, 1000), {once: true});
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(site_.designs().first().texts.value(u"de"_s).title, job_.listings_data.text(DE, Field::Title));
}

TEST_F(WorkerTexts, AreTheCardsThoughThePageChangesOneInTheVeryLastMoment) {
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

TEST_F(WorkerTexts, OfTheLastListingDontGoOnline) {
    job_.listings_data.set_text(EN, Field::Bullet1, u"Soft"_s);
    // The site offers them when a section is opened, the last one even after the seller has typed.
    const Result result = run(script_at(u"product_details"_s, R"(
        const offer = (code, name, text) => {
            const field = document.querySelector(`#${code} [formcontrolname=${name}]`);
            field.value = text;
            field.dispatchEvent(new Event('input', {bubbles: true}));
        };
        for (const name of ['featureBullet1', 'featureBullet2']) offer('en', name, 'Last year');
        offer('fr', 'description', 'Nobody fills in French');
        document.querySelector('#de [formcontrolname=description]').addEventListener(
            'input', () => setTimeout(() => offer('de', 'featureBullet1', 'Letztes Jahr'), 1000), {once: true});
    )"));
    EXPECT_EQ(result.error, QString());
    EXPECT_EQ(warnings(), QStringList());
    ASSERT_EQ(site_.designs().size(), 1);
    const PracticeDesign design = site_.designs().first();
    EXPECT_EQ(design.texts.value(u"en"_s).bullet_1, u"Soft"_s);
    EXPECT_EQ(design.texts.value(u"en"_s).bullet_2, QString());
    EXPECT_EQ(design.texts.value(u"de"_s).bullet_1, QString());
    EXPECT_EQ(design.texts.value(u"fr"_s).description, u"Nobody fills in French"_s);

    job_.design.edit_url = site_.add_design(design);
    job_.listings_data.set_text(EN, Field::Bullet1, {});
    EXPECT_EQ(run().error, QString());
    EXPECT_EQ(site_.designs().last().texts.value(u"en"_s).bullet_1, u"Soft"_s) << "an edit keeps it";
}

TEST_F(WorkerTexts, AndPricesArriveWhateverTheFieldsAreLike) {
    use_template(R"({"RAGLAN": {"enabled": true, "markets": ["US", "DE"], "prices": {"US": 25.5, "DE": 26.5}}})");
    for (bool PracticeSwitches::*const way : {&PracticeSwitches::hidden_twins, &PracticeSwitches::controls_texts}) {
        PracticeSwitches switches = switches_;
        switches.*way = true;
        SCOPED_TRACE(switches.hidden_twins ? "hidden twins" : "controlled texts");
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
