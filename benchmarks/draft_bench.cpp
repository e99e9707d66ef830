// A whole draft on the practice marketplace at the highest speed: how long it takes, and how many commands it sends to
// the browser. VANTRELLE_BENCH_DRIVER_LOG names a file that keeps the driver's own account of them.
#include "automation/automation_worker.h"
#include "foundation/app_paths.h"
#include "measure.h"
#include "practice/practice_site.h"
#include "support/browser_options.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QImage>

#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

constexpr auto TEMPLATE = R"({"name": "Shirt, hoodie and tote bag", "products": {
    "STANDARD_TSHIRT": {"enabled": true, "markets": ["US", "UK", "DE"], "fit_types": ["Men", "Women"],
        "colors": ["Black", "Navy", "White", "Dark Heather", "Asphalt"],
        "prices": {"US": 19.99, "UK": 17.99, "DE": 19.99}, "print_options": {"horizontal": true, "scale": 80}},
    "STANDARD_PULLOVER_HOODIE": {"enabled": true, "markets": ["US", "DE"], "colors": ["Black", "Navy"],
        "prices": {"US": 35.99, "DE": 39.99}, "print_options": {"print_on_back": true}},
    "TOTE_BAG": {"enabled": true, "markets": ["US"], "background_color": "#1f2a44", "prices": {"US": 18.99},
        "print_options": {"fill": true}}}})";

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

    qsizetype commands() const {
        QFile log(log_);
        if (!log.open(QIODevice::ReadOnly)) throw std::runtime_error("the driver keeps no log");
        return log.readAll().count("] COMMAND ");
    }

private:
    const QString log_ = qEnvironmentVariable("VANTRELLE_BENCH_DRIVER_LOG", QDir::homePath() + u"/driver.log"_s);
};

CardJob make_job() {
    CardJob job;
    job.image_path = QDir::homePath() + u"/artwork.png"_s;
    QImage artwork(4500, 5400, QImage::Format_ARGB32);
    artwork.fill(Qt::darkCyan);
    artwork.save(job.image_path);
    job.template_data = TemplateRecord(json::parse(TEMPLATE));
    for (const int language : {0, 1})
        for (const Field field : FIELDS)
            job.listings_data.set_text(language, field, u"A text of a usual length for it"_s);
    job.settings.automation_speed = 2.0;
    return job;
}

void WholeDraft(benchmark::State& state) {
    const Silence silence;
    PracticeSite site;
    PracticeSwitches switches;
    switches.needs_sign_in = false;
    site.set(switches);
    qputenv("VANTRELLE_MARKETPLACE_HOST", site.host().toUtf8());

    const CountingDriver driver;
    webdriver::Options options = headless_options();
    options.driver_path = CountingDriver::program();
    options.arguments.append(site.chrome_argument());
    const auto browser = std::make_shared<BrowserSession>(std::make_unique<webdriver::Session>(options));

    const CardJob job = make_job();
    const qsizetype before = driver.commands();
    for (auto _ : state) DivavAutomationWorker(browser, job).run();
    const qsizetype commands = driver.commands() - before;

    if (site.designs().size() != static_cast<qsizetype>(state.iterations()))
        state.SkipWithError("the marketplace did not get every draft");
    state.counters["commands"] = benchmark::Counter(static_cast<double>(commands), benchmark::Counter::kAvgIterations);
    browser->close();
    browser->wait_closed(std::chrono::seconds(10));
}

}  // namespace

BENCHMARK(WholeDraft)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(3);

int main(int argc, char* argv[]) {
    const TestHome home;
    const QCoreApplication app(argc, argv);
    AppPaths::init_dirs();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
