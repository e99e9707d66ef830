#pragma once

#include "automation/upload_watch.h"
#include "webdriver/element.h"

#include <optional>

class RunContext;

namespace steps {

/// The marketplace's page that takes the listing. One that is loaded again, or left, has lost all that was entered.
class DesignPage {
public:
    explicit DesignPage(RunContext& run) : run_(run) {}
    ~DesignPage();
    Q_DISABLE_COPY_MOVE(DesignPage)

    /// Opens the card's design, signing in on the way when the marketplace asks for it.
    void open();

    /// To be called before the listing is entered: from then on it must be this page.
    void keep();

    /// To be called before the page gets the design's artwork: from then on it must not have refused it.
    void expect_artwork() { artwork_.emplace(run_); }

    /// Throws RunFailedError when the page is not what it must be.
    void check() const;

    /// To be called before the last click: the page may be left then.
    void let_go();

private:
    void require_same() const;

    RunContext& run_;
    std::optional<webdriver::Element> document_;
    std::optional<UploadWatch> artwork_;
};

}  // namespace steps
