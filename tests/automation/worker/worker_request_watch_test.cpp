#include "worker_fixture.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using testing::HasSubstr;

/// Fixture for detecting the request that saves the design among all requests of a page.
class WorkerRequestWatch : public WorkerTest {
protected:
    WorkerRequestWatch() {
        for (const Field field : FIELDS) job_.listings_data.set_text(DE, field, {});
        job_.settings.default_timeout_sec = 5;
    }
};

TEST_F(WorkerRequestWatch, DetectsSaveSentWithStoredFetchFunction) {
    switches_.save_delay = 8s;
    site_.set(switches_);
    EXPECT_EQ(run(script_at(u"submission"_s, R"(
                  import('/site/page.js').then(({ modes, settings }) => settings.fetch_variant = modes.FetchVariant.StoredFetch);
                  document.body.insertAdjacentHTML('beforeend', '<p role="status">40 of 60 letters</p>');
              )"))
                  .error,
              QString());
    EXPECT_EQ(site_.designs().size(), 1);
}

TEST_F(WorkerRequestWatch, DetectsRefusalHoweverListingWasSent) {
    switches_.save_status = 409;
    for (const auto fetch_variant : {practice::FetchVariant::Fetch, practice::FetchVariant::StoredFetch,
                                     practice::FetchVariant::Request, practice::FetchVariant::Blob}) {
        SCOPED_TRACE(practice::name_of(fetch_variant));
        switches_.fetch_variant = fetch_variant;
        site_.set(switches_);
        const Result result = run();
        EXPECT_EQ(result.kind, FailureKind::Failed);
        EXPECT_THAT(result.error.toStdString(), HasSubstr("The marketplace says: We could not save your design."));
    }
}

TEST_F(WorkerRequestWatch, DetectsResponseIfPageReloads) {
    switches_.fetch_variant = practice::FetchVariant::Fetch;
    site_.set(switches_);
    const Events reload_after_save = script_at(u"submission"_s, R"(
        const { fetch } = window;
        window.fetch = (...request) => fetch(...request).then(() => {
            location.reload();
            return new Promise(() => {});  // the page's own code never gets the response
        });
    )");
    job_.design.edit_url = site_.add_design({});
    EXPECT_EQ(run(reload_after_save).error, QString());
    EXPECT_EQ(site_.designs().first().saves, 1);

    switches_.save_status = 409;
    site_.set(switches_);
    EXPECT_EQ(run(reload_after_save).kind, FailureKind::Failed);
}

TEST_F(WorkerRequestWatch, DetectsMissingEntryDespiteAnalyticsRequests) {
    switches_.sends_click_beacons = true;
    switches_.required_field = practice::RequiredField::LastClick;
    site_.set(switches_);
    for (const QString& edit_url : {site_.add_design({}), QString()}) {
        SCOPED_TRACE(edit_url.toStdString());
        job_.design.edit_url = edit_url;
        const Result result = run();
        EXPECT_EQ(result.kind, FailureKind::Failed);
        EXPECT_THAT(result.error.toStdString(), HasSubstr("The marketplace says: Choose an age group."));
    }
}
