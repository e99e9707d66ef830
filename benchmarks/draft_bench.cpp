// Whole drafts on the practice marketplace. One at the highest speed, and its correction: how long they take, and how
// many commands they send to the browser. And a shirt for all markets, and four garments, both in all languages, as the
// settings are at first: how much of its time are the pauses that spare the site, the browser's commands, mere waiting,
// and the look at the saved design. VANTRELLE_BENCH_DRIVER_LOG names a file that keeps the driver's own account of the
// commands.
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

// What somebody has chosen on the Templates page:

constexpr auto TEMPLATE = R"({"name": "Shirt, hoodie and tote bag", "products": {
    "STANDARD_TSHIRT": {"markets": ["US", "UK", "DE"], "colors": ["Black", "Navy", "White", "Dark Heather", "Asphalt"],
        "prices": {"US": 19.99, "UK": 17.99, "DE": 19.99}, "print_options": {"horizontal": true, "scale": 80}},
    "STANDARD_PULLOVER_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"],
        "prices": {"US": 35.99, "DE": 39.99}, "print_options": {"print_on_back": true}},
    "TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44", "prices": {"US": 18.99},
        "print_options": {"fill": true}}}})";

constexpr auto SHIRT_FOR_ALL_MARKETS = R"({"name": "Shirt everywhere", "products": {
    "STANDARD_TSHIRT": {"markets": ["US", "UK", "DE", "FR", "IT", "ES", "JP"], "fit_types": ["Men"],
        "colors": ["Black", "Navy", "White"], "print_options": {"horizontal": true, "scale": 80},
        "prices": {"US": 19.99, "UK": 17.99, "DE": 19.99, "FR": 19.99, "IT": 19.99, "ES": 19.99, "JP": 2500.0}}}})";

/// Each comes in one fit only.
constexpr auto FOUR_GARMENTS = R"({"name": "For cold days", "products": {
    "STANDARD_LONG_SLEEVE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "STANDARD_SWEATSHIRT": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "STANDARD_PULLOVER_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]},
    "ZIP_HOODIE": {"markets": ["US", "DE"], "colors": ["Black", "Navy"]}}})";

/// Chrome's driver, started so that it writes down every command.
class CountingDriver {
public:
    CountingDriver() {
        QFile script(program());
        if (!script.open(QIODevice::WriteOnly)) throw std::runtime_error("the driver's script cannot be written");
        script.write("#!/bin/sh\nexec chromedriver --readable-timestamp --log-path='" + log_.toLocal8Bit() +
                     "' \"$@\"\n");
        script.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    }

    static QString program() { return QDir::homePath() + u"/counting-driver"_s; }

    qsizetype commands() const { return log().count("] COMMAND "); }

    /// From each command to its answer. The lines begin with "[12-24-2026 10:15:02.123456]".
    double seconds_in_commands() const {
        double seconds = 0;
        double asked_at = 0;
        for (const QByteArray& line : log().split('\n')) {
            const double time =
                QTime::fromString(QString::fromLatin1(line.mid(12, 12))).msecsSinceStartOfDay() / 1000.0;
            if (line.contains("] COMMAND ")) asked_at = time;
            if (line.contains("] RESPONSE ")) seconds += time - asked_at;
        }
        return seconds;
    }

private:
    QByteArray log() const {
        QFile log(log_);
        if (!log.open(QIODevice::ReadOnly)) throw std::runtime_error("the driver keeps no log");
        return log.readAll();
    }

    const QString log_ = qEnvironmentVariable("VANTRELLE_BENCH_DRIVER_LOG", QDir::homePath() + u"/driver.log"_s);
};

CardJob make_job(const char* choices) {
    CardJob job;
    job.image_path = QDir::homePath() + u"/artwork.png"_s;
    QImage artwork(4500, 5400, QImage::Format_ARGB32);
    artwork.fill(Qt::darkCyan);
    artwork.save(job.image_path);
    job.template_data = made_on_page(json::parse(choices));
    for (int language = 0; language < LANGUAGE_COUNT; ++language)
        for (const Field field : FIELDS)
            job.listings_data.set_text(language, field, u"A text of a usual length for it"_s);
    return job;
}

/// A marketplace and a browser that is signed in there.
class Workplace {
public:
    Workplace() {
        PracticeSwitches switches;
        switches.needs_sign_in = false;
        site_.set(switches);
        qputenv("VANTRELLE_MARKETPLACE_HOST", site_.host().toUtf8());
        webdriver::Options options = headless_options();
        options.driver_path = CountingDriver::program();
        options.arguments.append(site_.chrome_argument());
        browser_ = std::make_shared<BrowserSession>(std::make_unique<webdriver::Session>(options));
    }
    ~Workplace() {
        browser_->close();
        browser_->wait_closed(std::chrono::seconds(10));
    }

    void make_draft(const CardJob& job) { DivavAutomationWorker(browser_, job).run(); }

    void make_drafts(benchmark::State& state, const CardJob& job) {
        for (auto _ : state) {
            DivavAutomationWorker worker(browser_, job);
            const auto holder = worker.signal_holder();
            QElapsedTimer look;
            QObject::connect(holder.get(), &AutomationWorkerSignals::saved, [&look] { look.start(); });
            QObject::connect(holder.get(), &AutomationWorkerSignals::looked, [&](const DesignLook& found) {
                if (found.finding != DesignLook::AsSent) state.SkipWithError("the saved design is not as it was sent");
                state.counters["look_s"] = static_cast<double>(look.elapsed()) / 1000;
            });
            worker.run();
        }
        const qsizetype expected = job.is_edit_mode() ? 1 : static_cast<qsizetype>(state.iterations());
        if (site_.designs().size() != expected) state.SkipWithError("the marketplace did not get every draft");
    }

    QString address_of_first() const { return site_.address(u"/designs/%1/edit"_s.arg(site_.designs().first().id)); }

private:
    PracticeSite site_;
    std::shared_ptr<BrowserSession> browser_;
};

/// At the highest speed. A correction sends the same draft once more, with another price.
void count_commands(benchmark::State& state, bool corrects) {
    const Silence silence;
    const CountingDriver driver;
    Workplace workplace;
    CardJob job = make_job(TEMPLATE);
    job.settings.automation_speed = 2.0;
    if (corrects) {
        workplace.make_draft(job);
        job.design.edit_url = workplace.address_of_first();
        job.template_data = made_on_page(json::parse(QByteArray(TEMPLATE).replace("35.99", "36.99")));
    }
    const qsizetype before = driver.commands();
    workplace.make_drafts(state, job);
    state.counters["commands"] =
        benchmark::Counter(static_cast<double>(driver.commands() - before), benchmark::Counter::kAvgIterations);
}

void WholeDraft(benchmark::State& state) { count_commands(state, false); }
void WholeCorrection(benchmark::State& state) { count_commands(state, true); }

double seconds_paused(const QString& console) {
    QFile file(console);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("the run's console cannot be read");
    static const QRegularExpression line(u"pauses between the steps took ([\\d.]+)"_s);
    const QRegularExpressionMatch pauses = line.match(QString::fromUtf8(file.readAll()));
    if (!pauses.hasMatch()) throw std::runtime_error("the run does not say how long it paused");
    return pauses.captured(1).toDouble();
}

void account_for_time(benchmark::State& state, const char* choices) {
    const QString console = QDir::homePath() + u"/console.txt"_s;
    const Silence silence(console.toLocal8Bit().constData());
    const CountingDriver driver;
    Workplace workplace;
    const double before = driver.seconds_in_commands();
    QElapsedTimer whole;
    whole.start();
    workplace.make_drafts(state, make_job(choices));
    const double seconds = static_cast<double>(whole.elapsed()) / 1000;
    const double commands = driver.seconds_in_commands() - before;
    state.counters["pauses_s"] = seconds_paused(console);
    state.counters["commands_s"] = commands;
    state.counters["waits_s"] = seconds - seconds_paused(console) - commands;
}

void ShirtForAllMarkets(benchmark::State& state) { account_for_time(state, SHIRT_FOR_ALL_MARKETS); }
void FourGarments(benchmark::State& state) { account_for_time(state, FOUR_GARMENTS); }

}  // namespace

BENCHMARK(WholeDraft)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(3);
BENCHMARK(WholeCorrection)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);
BENCHMARK(ShirtForAllMarkets)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);
BENCHMARK(FourGarments)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);

int main(int argc, char* argv[]) {
    const TestHome home;
    const QCoreApplication app(argc, argv);
    AppPaths::init_dirs();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
