#include "catalog/product_data.h"
#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Fixture for edits that only replace the artwork on the back.
class WorkerReplacedArtwork : public WorkerTest {
protected:
    WorkerReplacedArtwork() {
        // The price differs from the marketplace's default, which a page may show before it loads the design's price.
        use_template(R"({"STANDARD_PULLOVER_HOODIE": {"enabled": true, "markets": ["US"], "colors": ["Black"],
            "prices": {"US": 45.5}, "print_options": {"print_on_back": true, "use_back_image": true, "scale": 80}}})");
        job_.settings.default_timeout_sec = 10;
        job_.settings.upload_timeout_sec = 15;
        job_.secondary_image_path = draw(u"back.png"_s, Qt::blue);
        job_.design.edit_url = run().edit_url;
    }

    Result run_on(const PracticeSwitches& switches) {
        site_.set(switches);
        return run();
    }
};

TEST_F(WorkerReplacedArtwork, IsComparedWithSavedDesign) {
    PracticeSwitches refusing = switches_;
    refusing.refusal = R"({"result": "denied"})";
    PracticeSwitches slow_and_refusing = switches_;
    slow_and_refusing.default_prices_time = 400ms;
    slow_and_refusing.save_status = 409;
    const QList<QColor> colors{Qt::yellow, Qt::green};
    for (const bool publishes : {false, true}) {
        SCOPED_TRACE(publishes ? "published" : "draft");
        job_.submit_action = publishes ? u"publish"_s : u"draft"_s;
        job_.secondary_image_path = draw(u"back %1.png"_s.arg(publishes), colors[publishes]);

        const Result refused_in_other_words = run_on(refusing);
        EXPECT_EQ(refused_in_other_words.check.finding, DesignCheck::Unchanged);
        EXPECT_EQ(refused_in_other_words.kind, FailureKind::Unconfirmed);
        EXPECT_TRUE(refused_in_other_words.error.contains(u"This title is not allowed."_s))
            << refused_in_other_words.error.toStdString();

        const Result refused = run_on(slow_and_refusing);
        EXPECT_EQ(refused.kind, FailureKind::Failed);
        EXPECT_NE(refused.error, QString()) << "the price that appeared late is no proof of a saved edit";

        const Result saved = run_on(switches_);
        EXPECT_EQ(saved.check.finding, DesignCheck::AsSent) << saved.check.text().toStdString();
        EXPECT_TRUE(saved.check.confirms_save);
    }
}

/// Many upload widgets disappear once they have a file, so the old artwork must be deleted first.
TEST_F(WorkerReplacedArtwork, IsUploadedIfPageRemovesUsedFields) {
    switches_.removes_used_fields = true;
    const auto back_color = [this] {
        const std::optional<PracticeFile> artwork =
            site_.designs().first().product(u"STANDARD_PULLOVER_HOODIE").back.artwork;
        return artwork ? artwork->image().pixelColor(100, 100) : QColor();
    };
    job_.secondary_image_path = draw(u"yellow.png"_s, Qt::yellow);
    const Result replaced = run_on(switches_);
    EXPECT_EQ(replaced.error, QString());
    EXPECT_EQ(replaced.check.finding, DesignCheck::AsSent) << replaced.check.text().toStdString();
    EXPECT_EQ(back_color(), QColor(Qt::yellow));
    EXPECT_EQ(warnings(), QStringList());

    const Events keep_artwork = script_at(u"product_details"_s, R"(
        document.addEventListener('click', event => {
            if (event.target.matches('.delete-button')) event.stopPropagation();
        }, true);
    )");
    job_.design = job_.design.saved(replaced.listing, replaced.action, replaced.edit_url);
    EXPECT_EQ(run(keep_artwork).error, QString());
    EXPECT_EQ(back_color(), QColor(Qt::yellow));
    EXPECT_EQ(warnings(),
              QStringList{u"The artwork on the back of %1 could not be replaced, so it stays as it is."_s.arg(
                  ProductData::title(u"STANDARD_PULLOVER_HOODIE"_s))});

    job_.secondary_image_path = draw(u"green.png"_s, Qt::green);
    EXPECT_EQ(run(keep_artwork).kind, FailureKind::Failed) << "the new picture would not be online";
}

/// The message may mean that the new artwork has arrived, or that the old one stays.
TEST_F(WorkerReplacedArtwork, QuotesMessageIfPageLooksAsBefore) {
    // Shows the old artwork again when the new one is scaled.
    const Events restore_old_artwork = script_at(u"product_details"_s, R"(
        let old;
        document.addEventListener('change', ({ target }) => {
            if (target.type === 'file') old = document.querySelector('img.print').src;
        }, true);
        document.addEventListener('keydown', () => {
            document.querySelector('img.print').src = old;
            const message = document.body.appendChild(document.createElement('p'));
            message.role = 'alert';
            message.textContent = 'The old artwork is back.';
        }, { once: true });
    )");
    const QString quote = ProductData::title(u"STANDARD_PULLOVER_HOODIE"_s) + u": The marketplace says: "_s;
    job_.secondary_image_path = draw(u"yellow.png"_s, Qt::yellow);
    switches_.product_artwork_fault = practice::ArtworkFault::KeepsOld;
    site_.set(switches_);
    const Result result = run(restore_old_artwork);
    EXPECT_EQ(result.error, QString());
    EXPECT_FALSE(result.check.is_critical()) << result.check.text().toStdString();
    EXPECT_EQ(warnings(), QStringList{quote + u"The new artwork can't be used, so the old one stays."_s});

    switches_.product_artwork_fault.reset();
    site_.set(switches_);
    EXPECT_EQ(run(restore_old_artwork).error, QString());
    EXPECT_EQ(warnings().mid(1), QStringList{quote + u"The old artwork is back."_s});
}
