#include "automation/steps/artwork_upload.h"

#include "automation/run/run_context.h"
#include "automation/steps/navigation.h"
#include "automation/steps/page_messages.h"
#include "automation/submission/upload_watch.h"
#include "foundation/console.h"
#include "store/artwork/artwork.h"
#include "webdriver/error.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>
#include <chrono>
#include <utility>

using namespace Qt::StringLiterals;
using webdriver::Locator;

namespace {

constexpr double PAUSE_BETWEEN_ATTEMPTS_SECONDS = 2.0;

/// The browser takes absolute paths only.
QString for_browser(const QString& file_path) {
    return file_path.isEmpty() ? file_path : QDir::toNativeSeparators(QFileInfo(file_path).absoluteFilePath());
}

bool is_page_too_slow(const std::exception& error) {
    const auto* const failure = dynamic_cast<const webdriver::WebDriverError*>(&error);
    return failure && failure->code() == u"timeout";
}

void send_file(RunContext& run, const QString& descriptor, const std::function<webdriver::Element()>& acquire_element,
               const QString& file_path) {
    for (int attempt = 1;; ++attempt) {
        try {
            run.check_cancelled();
            const webdriver::Element input = acquire_element();
            // The page hears nothing of a file that the field has already.
            run.browser().read_with_script(u"arguments[0].value = '';"_s, {input});
            run.send_file(input, for_browser(file_path));
            run.sleep(run.job.settings.safety_sleep_seconds());
            return;
        } catch (const std::exception& error) {
            run.notice(error);
            console::print(u"     - [%1] Upload attempt %2 failed: %3"_s.arg(descriptor)
                               .arg(attempt)
                               .arg(QString::fromUtf8(error.what())));
            if (attempt > run.job.settings.upload_retries || is_page_too_slow(error)) throw;
        }
        run.sleep(std::max(run.job.settings.safety_sleep_seconds(), PAUSE_BETWEEN_ATTEMPTS_SECONDS));
    }
}

/// Some marketplaces take only so many files in some time.
void wait_for_permission(RunContext& run, const steps::NewMessages& messages, int times) {
    constexpr int MOST_PAUSES = 5;
    if (times > MOST_PAUSES) {
        const QString said = messages.text();
        throw RunFailedError(u"The marketplace takes no more artwork for now. Press Resume Automation later."_s +
                                 (said.isEmpty() ? said : u"\nThe marketplace says: "_s + said),
                             FailureKind::LimitReached);
    }
    const int seconds = run.job.settings.upload_pause_sec;
    run.log.show(u"Waiting %1 seconds until the marketplace takes another file..."_s.arg(seconds));
    run.wait_out(std::chrono::seconds(seconds));
    run.log.show(u"Uploading the artwork again..."_s);
}

}  // namespace

namespace steps {

void require_artwork(const RunContext& run) {
    const QString& path = run.job.image_path;
    if (!run.job.is_edit_mode() && !artwork::is_file(path))
        throw RunFailedError(u"The artwork is no longer there: "_s + QDir::toNativeSeparators(path));
}

void perform_upload_with_retries(RunContext& run, const QString& descriptor,
                                 const std::function<webdriver::Element()>& acquire_element, const QString& file_path,
                                 const std::optional<Locator>& sign) {
    const NewMessages messages(run);
    bool is_unheard = false;
    bool has_failed = false;
    int pauses = 0;
    while (true) {
        try {
            const UploadWatch watch(run, QFileInfo(file_path).size());
            send_file(run, descriptor, acquire_element, file_path);
            if (watch.wait_for_arrival(sign, is_unheard)) return;
            is_unheard = true;
            run.log.note(u"%1 is sent once more: the page seems not to have heard of it."_s.arg(descriptor));
        } catch (const UploadFailedError& failure) {
            if (failure.is_too_early()) {
                wait_for_permission(run, messages, ++pauses);
                continue;
            }
            if (std::exchange(has_failed, true)) throw;
            run.log.note(u"%1 is sent once more: %2"_s.arg(descriptor, QString::fromUtf8(failure.what())));
            run.sleep(PAUSE_BETWEEN_ATTEMPTS_SECONDS);
        }
    }
}

void upload_primary_artwork(RunContext& run, DesignPage& page) {
    run.check_cancelled();
    if (run.job.is_edit_mode()) {
        run.log.emit_progress(60, u"Preparing edit workspace..."_s, {{"step", "workspace"}, {"mode", "edit"}});
        run.log.debug_edit(u"Skipping wait for artwork upload input; existing design already loaded."_s);
        run.log.emit_progress(70, u"Reusing existing artwork (skipping upload)..."_s,
                              {{"step", "artwork"}, {"mode", "edit"}});
        console::print(u"    - Edit mode detected: skipping image upload to keep the current design."_s);
        run.log.debug_edit(u"Skipping file upload because existing design should be reused."_s);
        return;
    }
    const auto find_input = [&run] {
        return run.wait_present(Locator::css(u"input[type='file']"_s), u"The page's artwork upload field"_s);
    };
    run.log.emit_progress(60, u"Waiting for upload page..."_s, {{"step", "workspace"}, {"mode", "create"}});
    find_input();
    page.keep();

    run.check_cancelled();
    run.log.emit_progress(70, u"Uploading image..."_s, {{"step", "artwork"}, {"mode", "create"}});
    console::print(u"    - Uploading primary artwork to create a new listing."_s);
    page.expect_artwork();
    try {
        perform_upload_with_retries(run, u"Primary artwork"_s, find_input, run.job.image_path);
    } catch (const UploadFailedError& failure) {
        if (failure.is_refusal()) throw RunFailedError(u"The marketplace did not take the artwork."_s);
        throw PageFailedError(u"The artwork did not get to the marketplace. "_s + QString::fromUtf8(failure.what()));
    }
}

}  // namespace steps
