#pragma once

#include "automation/run/run_context.h"
#include "automation/steps/autosaved_draft.h"
#include "automation/steps/page_messages.h"
#include "automation/submission/upload_watch.h"
#include "webdriver/element.h"

#include <optional>

namespace steps {

/// The marketplace's page that takes the listing. One that is loaded again, or left, has lost all that was entered.
class DesignPage {
public:
    /// `is_last`: no other page follows when this one fails.
    DesignPage(RunContext& run, bool is_last) : run_(run), is_last_(is_last) {}
    ~DesignPage();
    Q_DISABLE_COPY_MOVE(DesignPage)

    /// Opens the card's design, signing in on the way when the marketplace asks for it. It waits for a marketplace that
    /// is away for a moment.
    void open();

    /// To be called before the listing is entered: from then on it must be this page.
    void keep();

    /// To be called before the page gets the design's artwork: from then on it must not have refused it.
    void expect_artwork();

    /// Throws RunFailedError when the page is not what it must be.
    void check() const;

    /// To be called when something has failed: throws RunFailedError when the page or the connection is the reason.
    void explain_failure() const;

    /// To be called before the last click: the page may be left then.
    void let_go();
    bool is_let_go() const { return is_let_go_; }

    /// What the page has told people since it is kept, or let go, in one line; empty when it was nothing.
    QString latest_message() const;

private:
    void require_same() const;
    void require_connection() const;

    RunContext& run_;
    const bool is_last_;
    std::optional<webdriver::Element> document_;
    std::optional<RequestWatch> requests_;
    std::optional<UploadWatch> artwork_;
    bool is_let_go_ = false;
    std::optional<NewMessages> messages_;  ///< that may have to do with what comes next
};

/// Opens the card's design and lets `enter` do the rest. When the page fails before the last click, the listing begins
/// anew on a fresh one, unless that would make a second design of it.
template <typename Enter>
auto on_design_page(RunContext& run, const Enter& enter) {
    constexpr int MOST_REPETITIONS = 2;
    for (int repetitions = 0;; ++repetitions) {
        HeldWarnings warnings(run.log);
        DesignPage page(run, repetitions == MOST_REPETITIONS);
        try {
            page.open();
            try {
                return enter(page);
            } catch (const webdriver::WebDriverError&) {
                page.explain_failure();
                throw;
            }
        } catch (const PageFailedError& failure) {
            if (page.is_let_go() || repetitions == MOST_REPETITIONS || !find_early_draft(run).isNull()) throw;
            warnings.drop();
            run.log.log(QStringLiteral("INFO"), QStringLiteral("The page has failed, so the listing begins anew"),
                        {{"reason", failure.what()}});
        }
    }
}

}  // namespace steps
