// Measures complete uploads of drafts to the practice marketplace. A draft and an edit at the highest speed show the
// time and the number of browser commands. A shirt for all markets and four garments, both in all languages and with
// the default settings, show how the time is divided between deliberate pauses, browser commands, waiting, and the
// check of the saved design. VANTRELLE_BENCH_DRIVER_LOG can name a file in which the driver's log is kept.
#include "automation/automation_worker.h"
#include "foundation/app_paths.h"
#include "measure.h"
#include "practice/practice_site.h"
#include "support/browser_options.h"
#include "support/page_template.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QImage>
#include <QRegularExpression>
#include <QTime>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

// Templates, with the user's choices on the Templates page:

constexpr auto TEMPLATE = R"({"name": "Shirt, hoodie and tote bag", "products": {
    "STANDARD_TSHIRT": {"markets": ["US", "UK", "DE"], "colors": ["Black", "Navy", "White", "Dark Heather", "Asphalt"],
        "prices": {"US": 19.99, "UK": 17.99, "DE": 19.99}, "print_options": {"horizontal": true, "scale": 80}},
    "STANDARD_PULLOVER_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"],
        "prices": {"US": 35.99, "DE": 39.99}, "print_options": {"print_on_back": true}},
    "TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44", "prices": {"US": 18.99},
        "print_options": {"fill": true}}}})";

// One product with seven markets and a price for each. The four garments below are the opposite
// case: more products, but two markets and no prices of their own.
constexpr auto SHIRT_FOR_ALL_MARKETS = R"({"name": "Shirt everywhere", "products": {
    "STANDARD_TSHIRT": {"markets": ["US", "UK", "DE", "FR", "IT", "ES", "JP"], "fit_types": ["Men"],
        "colors": ["Black", "Navy", "White"], "print_options": {"horizontal": true, "scale": 80},
        "prices": {"US": 19.99, "UK": 17.99, "DE": 19.99, "FR": 19.99, "IT": 19.99, "ES": 19.99, "JP": 2500.0}}}})";

/// Template with garments that have only one fit type each.
constexpr auto FOUR_GARMENTS = R"({"name": "For cold days", "products": {
    "STANDARD_LONG_SLEEVE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "STANDARD_SWEATSHIRT": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "STANDARD_PULLOVER_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "ZIP_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]}}})";

/// Script that starts ChromeDriver with a log of every command.
class CountingDriver {
public:
    // The script passes all its arguments on to ChromeDriver and adds the log's path. Because of
    // exec, ChromeDriver takes the place of the shell, so whoever started the script deals
    // directly with the driver's process. The object has to exist before a browser session is
    // started with program() as its driver.
    CountingDriver() {
        QFile script(program());
        if (!script.open(QIODevice::WriteOnly)) throw std::runtime_error("The driver's script can't be written.");
        script.write("#!/bin/sh\nexec chromedriver --readable-timestamp --log-path='" + log_.toLocal8Bit() +
                     "' \"$@\"\n");
        script.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    }

    static QString program() { return QDir::homePath() + u"/counting-driver"_s; }

    // Counts from the beginning of the log, including the commands that start the session. For the
    // cost of an upload, take the difference between two calls.
    qsizetype commands() const { return log().count("] COMMAND "); }

    /// Adds up the times from each command to its response. Lines begin with "[12-24-2026 10:15:02.123456]".
    double seconds_in_commands() const {
        double seconds = 0;
        double sent_at = 0;
        for (const QByteArray& line : log().split('\n')) {
            // In the line above, the 12 characters from position 12 are "10:15:02.123", which
            // gives 36,902.123 seconds since midnight. Lines without a time give 0, which doesn't
            // matter because only commands and responses are used.
            const double time =
                QTime::fromString(QString::fromLatin1(line.mid(12, 12))).msecsSinceStartOfDay() / 1000.0;
            if (line.contains("] COMMAND ")) sent_at = time;
            // A response belongs to the latest command before it. This holds as long as the
            // commands are sent one after another.
            if (line.contains("] RESPONSE ")) seconds += time - sent_at;
        }
        return seconds;
    }

private:
    // Reads the whole file anew on each call. ChromeDriver creates it when it starts, so a
    // marketplace with its browser has to exist before the first call.
    QByteArray log() const {
        QFile log(log_);
        if (!log.open(QIODevice::ReadOnly)) throw std::runtime_error("The driver's log can't be read.");
        return log.readAll();
    }

    const QString log_ = qEnvironmentVariable("VANTRELLE_BENCH_DRIVER_LOG", QDir::homePath() + u"/driver.log"_s);
};

// Creates the job for a template's choices. The job holds only the path of the picture, so the
// file has to stay in the home folder until the upload is over. All languages and fields get the
// same text, so no language is skipped for being empty.
CardJob make_job(const char* choices) {
    CardJob job;
    job.image_path = QDir::homePath() + u"/artwork.png"_s;
    QImage artwork(4500, 5400, QImage::Format_ARGB32);
    artwork.fill(Qt::darkCyan);
    artwork.save(job.image_path);
    job.template_data = template_from_choices(json::parse(choices));
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            job.listings_data.set_text(language, field, u"A text of a usual length for it"_s);
    return job;
}

/// Practice marketplace with a signed-in browser.
class SignedInMarketplace {
public:
    // The order matters: the site has to run before its host and its Chrome argument can be passed
    // on, and both have to be set before the session starts the browser. Signing in is switched
    // off so that it doesn't count as part of an upload.
    SignedInMarketplace() {
        PracticeSwitches switches;
        switches.needs_sign_in = false;
        site_.set(switches);
        qputenv("VANTRELLE_MARKETPLACE_HOST", site_.host().toUtf8());
        webdriver::Options options = headless_options();
        options.driver_path = CountingDriver::program();
        options.arguments.append(site_.chrome_argument());
        browser_ = std::make_shared<BrowserSession>(std::make_unique<webdriver::Session>(options));
    }
    ~SignedInMarketplace() {
        // The browser is closed while the site still exists, since the members are destroyed only
        // after this body. The wait ends after 10 seconds at the latest.
        browser_->close();
        browser_->wait_until_closed(std::chrono::seconds(10));
    }

    // Uploads without measuring or checking anything. It provides the design that an edit needs.
    void upload_draft(const CardJob& job) { DivavAutomationWorker(browser_, job).run(); }

    void upload_drafts(benchmark::State& state, const CardJob& job) {
        for (auto _ : state) {
            DivavAutomationWorker worker(browser_, job);
            const auto holder = worker.signal_holder();
            QElapsedTimer check_timer;
            // The slots have no context object, so they run directly during run(), without an
            // event loop, and may refer to local variables. The timer starts again with each
            // response, so check_s is the time from the last response to the end of the run. With
            // several iterations, the counter keeps the value of the last one.
            QObject::connect(holder.get(), &AutomationWorkerSignals::response_received,
                             [&check_timer] { check_timer.start(); });
            QObject::connect(holder.get(), &AutomationWorkerSignals::finished, [&](const RunResult& result) {
                if (result.check.finding != DesignCheck::AsSent)
                    state.SkipWithError("The saved design differs from the submitted one.");
                state.counters["check_s"] = static_cast<double>(check_timer.elapsed()) / 1000;
            });
            worker.run();
        }
        // Each new draft adds a design, so three iterations have to leave three. An edit saves the
        // design that is already there, so one remains.
        const qsizetype expected = job.is_edit_mode() ? 1 : static_cast<qsizetype>(state.iterations());
        if (site_.designs().size() != expected) state.SkipWithError("The marketplace didn't receive every draft.");
    }

    // Needs a design on the site, so a draft has to be uploaded first.
    QString first_edit_url() const { return site_.address(u"/designs/%1/edit"_s.arg(site_.designs().first().id)); }

private:
    PracticeSite site_;
    std::shared_ptr<BrowserSession> browser_;
};

/// Uploads a draft at the highest speed. An edit uploads the same draft again, with another price.
void count_commands(benchmark::State& state, bool is_edit) {
    const ConsoleRedirect redirect;
    // Declared before the marketplace, whose browser session starts this script.
    const CountingDriver driver;
    SignedInMarketplace marketplace;
    CardJob job = make_job(TEMPLATE);
    job.settings.automation_speed = 2.0;
    if (is_edit) {
        marketplace.upload_draft(job);
        job.design.edit_url = marketplace.first_edit_url();
        // "35.99" occurs once in the template, as the hoodie's price in the US. The edit therefore
        // differs from the saved design in exactly one price.
        job.template_data = template_from_choices(json::parse(QByteArray(TEMPLATE).replace("35.99", "36.99")));
    }
    // Read after the browser has started and, for an edit, after the first upload, so that neither
    // is counted.
    const qsizetype before = driver.commands();
    marketplace.upload_drafts(state, job);
    // The counter is divided by the number of iterations: 900 commands in three drafts are shown
    // as 300.
    state.counters["commands"] =
        benchmark::Counter(static_cast<double>(driver.commands() - before), benchmark::Counter::kAvgIterations);
}

void WholeDraft(benchmark::State& state) { count_commands(state, false); }
void WholeEdit(benchmark::State& state) { count_commands(state, true); }

// Takes the duration from the first match in the output, for example 41.5 from "pauses between the
// steps took 41.5". The output should therefore contain a single upload. A missing line throws,
// since a silent 0 would be counted as waiting.
double seconds_paused(const QString& console) {
    QFile file(console);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("The run's console output can't be read.");
    static const QRegularExpression line(u"pauses between the steps took ([\\d.]+)"_s);
    const QRegularExpressionMatch pauses = line.match(QString::fromUtf8(file.readAll()));
    if (!pauses.hasMatch()) throw std::runtime_error("The console output doesn't contain the duration of the pauses.");
    return pauses.captured(1).toDouble();
}

void break_down_time(benchmark::State& state, const char* choices) {
    const QString console = QDir::homePath() + u"/console.txt"_s;
    // Opening the file empties it, so the pauses found later belong to this benchmark and not to
    // the one before.
    const ConsoleRedirect redirect(console.toLocal8Bit().constData());
    const CountingDriver driver;
    SignedInMarketplace marketplace;
    const double before = driver.seconds_in_commands();
    QElapsedTimer whole;
    whole.start();
    marketplace.upload_drafts(state, make_job(choices));
    const double seconds = static_cast<double>(whole.elapsed()) / 1000;
    const double commands = driver.seconds_in_commands() - before;
    state.counters["pauses_s"] = seconds_paused(console);
    state.counters["commands_s"] = commands;
    // Waiting is what remains: of 60 seconds with 20 of pauses and 25 in commands, 15 are left.
    // This includes the program's own work. The time of the check, check_s, isn't subtracted,
    // because it overlaps with these parts.
    state.counters["waits_s"] = seconds - seconds_paused(console) - commands;
}

void ShirtForAllMarkets(benchmark::State& state) { break_down_time(state, SHIRT_FOR_ALL_MARKETS); }
void FourGarments(benchmark::State& state) { break_down_time(state, FOUR_GARMENTS); }

}  // namespace

// Real time is used because most of the work happens in the browser and the driver, whose
// processor time isn't part of this process.
BENCHMARK(WholeDraft)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(3);
BENCHMARK(WholeEdit)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);
// A single iteration, because seconds_paused reads the pauses of only one upload.
BENCHMARK(ShirtForAllMarkets)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);
BENCHMARK(FourGarments)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);

int main(int argc, char* argv[]) {
    // The temporary home comes first, because the folders, the driver's script and the artwork are
    // all created in the home folder.
    const TestHome home;
    const QCoreApplication app(argc, argv);
    AppPaths::init_dirs();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
