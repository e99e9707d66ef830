#pragma once

#include "automation/run/run_context.h"
#include "automation/steps/autosaved_draft.h"
#include "automation/steps/page_messages.h"
#include "automation/submission/upload_watch.h"
#include "webdriver/element.h"

#include <optional>

namespace steps {

/// The marketplace's page on which the listing is entered. Reloading or leaving it loses all unsaved entries.
class DesignPage {
public:
    /// `is_last` means that the run won't try again if this page fails.
    DesignPage(RunContext& run, bool is_last) : run_(run), is_last_(is_last) {}
    ~DesignPage();
    Q_DISABLE_COPY_MOVE(DesignPage)

    /// Opens the design's page and signs in if necessary. Retries for some time while the marketplace is unavailable.
    void open();

    /// Remembers the current document, on the first call only. From then on, check() fails if the page was reloaded or
    /// left. Call it before entering the listing.
    void pin();

    /// Starts to observe the upload of the design's artwork, so that check() fails if the upload has failed. Call it
    /// before the upload.
    void expect_artwork();

    /// Throws RunFailedError if the pinned page is gone, an edit's page shows another design, or the upload has failed.
    void check() const;

    /// Call this after an error. Throws RunFailedError if it finds the cause, such as a lost connection.
    void throw_if_page_failed() const;

    /// Disables throw_if_page_failed(). Call this before the final click, after which the browser may leave the page.
    void unpin();
    bool is_unpinned() const { return is_unpinned_; }

    /// Returns the page's messages in one line, shortened if necessary. Leaves out those that were visible at the time
    /// of unpin() or, before that, of the first pin().
    QString new_messages() const;

private:
    void identify_design();
    void require_same_page() const;

    RunContext& run_;
    const bool is_last_;
    QString opened_design_;  ///< ID of an edited design in the address of its page
    std::optional<webdriver::Element> document_;
    std::optional<RequestWatch> requests_;
    std::optional<UploadWatch> artwork_;
    bool is_unpinned_ = false;
    std::optional<NewMessages> messages_;
};

/// Opens the page for the card's design and calls `enter`, which enters and submits the listing. If the page then fails
/// before the final click, repeats both steps on a new page, at most twice. But if the marketplace has autosaved a
/// draft, rethrows the error, since a retry would create a second design.
template <typename Enter>
auto run_on_design_page(RunContext& run, const Enter& enter) {
    constexpr int MAX_RETRIES = 2;
    for (int retries = 0;; ++retries) {
        DeferredWarnings warnings(run.log);
        DesignPage page(run, retries == MAX_RETRIES);
        try {
            page.open();
            try {
                return enter(page);
            } catch (const webdriver::WebDriverError&) {
                page.throw_if_page_failed();
                throw;
            }
        } catch (const PageFailedError& failure) {
            if (page.is_unpinned() || retries == MAX_RETRIES || !find_autosaved_draft(run).isNull()) throw;
            warnings.discard();
            run.log.log(QStringLiteral("INFO"), QStringLiteral("The page failed, so the listing will be entered again"),
                        {{"reason", failure.what()}});
        }
    }
}

}  // namespace steps
