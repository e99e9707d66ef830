// Stress test of the whole queue in a real browser, while the practice marketplace shows random faults. Two thirds of
// the listings are uploaded, then edited and uploaded again. The others edit designs that the program has never seen:
// their Design ID is typed in. Half of the listings use the marketplace's plain design page, the others the one made
// with Angular. At the end, every card is compared with the design on the marketplace. Arguments: the number of
// listings (default 200), the seed of an earlier night to repeat, and the number of a single listing to run. Each
// listing's page and faults depend only on the seed and its number. The exit code is not 0 if a design differs from its
// card, if a listing failed on a site without faults, or if the queue kept pausing.
#include "automation/run/automation_settings.h"
#include "foundation/app_paths.h"
#include "foundation/task_pools.h"
#include "measure.h"
#include "night_listings.h"
#include "night_site.h"
#include "practice/practice_site.h"
#include "queue/automation_queue.h"
#include "services/stored_login.h"
#include "support/test_home.h"
#include "support/wait.h"
#include "uploader/app_context.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMap>

#include <algorithm>
#include <cstdio>
#include <numeric>
#include <optional>
#include <random>

using namespace Qt::StringLiterals;

namespace {

/// Part of the night that random choices belong to.
enum class Stage : unsigned { Content, Upload, Change, Edit };

struct Listing {
    int number = 0;
    Card* card = nullptr;
    QString edited_part{};
    QList<NightSite> sites{};    ///< the site's behavior in each run
    QStringList added_offers{};  ///< checkboxes of offers added on the marketplace
    int saves_before_run = 0;    ///< number of the design's saves before the latest run
    unsigned runs_in_stage = 0;

    bool is_angular = false;  ///< whether the marketplace shows the listing's design on its Angular page

    /// Whether the design was created on the marketplace, and the user types in its Design ID.
    bool has_typed_id() const { return number % 3 == 0; }
};

class Night {
public:
    Night(unsigned seed, const QList<int>& numbers) : seed_(seed) {
        StoredLogin(context_.settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(context_.settings, MAX_AUTOMATION_SPEED);
        SAFETY_SLEEP_MS.write(context_.settings, 50);
        PRICE_DELAY_MS.write(context_.settings, 50);
        DEFAULT_TIMEOUT_SEC.write(context_.settings, 10);
        UPLOAD_TIMEOUT_SEC.write(context_.settings, 30);
        LOGIN_WAIT_SEC.write(context_.settings, 0);
        for (const auto& [id, record] : night::templates()) context_.templates.set(id, record);
        context_.deck.set_templates(std::make_shared<const TemplateList>(night::templates()));
        // Both pages get drafts and publications, which are the even and the odd numbers.
        for (const int number : numbers)
            listings_.append(Listing{.number = number, .is_angular = (number / 2 + seed) % 2 == 0});
        QObject::connect(&context_.deck, &CardDeck::card_changed, &context_.deck,
                         [this](Card* card, Card::Changes what) {
                             if (what & Card::Run && card->run_phase() == Card::RunPhase::Running && card != running_)
                                 begin(card);
                         });
    }

    /// Publishes half of the new designs and saves the others as drafts. Failed listings are retried.
    void upload() {
        stage_ = Stage::Upload;
        for (const bool publishes : {true, false}) {
            SUBMIT_ACTION.write(context_.settings, publishes ? u"publish"_s : u"draft"_s);
            for (Listing& listing : listings_)
                if (!listing.has_typed_id() && (listing.number % 2 == 1) == publishes) add_card(listing);
            for (int attempt = 0; attempt < 3; ++attempt) run([this] { queue_.on_run_all_clicked(); });
        }
    }

    /// Changes each listing and uploads it again. Skips listings that may be online but have no edit URL, since they
    /// would be created twice.
    void edit() {
        stage_ = Stage::Edit;
        for (Listing& listing : listings_) {
            if (listing.has_typed_id()) add_card_with_typed_id(listing);
            Card* const card = listing.card;
            if (!card->is_edit_mode() && card->status() != CardStatus::Failed) continue;
            listing.runs_in_stage = 0;
            std::mt19937 random = random_for(listing, Stage::Change);
            SUBMIT_ACTION.write(context_.settings, random() % 2 == 0 ? u"publish"_s : u"draft"_s);
            if (random() % 3 == 0) add_offers(listing);
            listing.edited_part = night::edit(*card, random);
            run([this, card] { queue_.handle_run_single_request(card); });
            ++edited_;
        }
    }

    int report() {
        QMap<QString, QMap<QString, int>> outcomes;  ///< number of listings by the latest site's kind and by status
        int faults = 0;
        for (const Listing& listing : std::as_const(listings_)) {
            if (!listing.card) continue;
            const bool has_warning = !listing.card->status_note().isEmpty();
            const QString status = listing.card->status().text();
            ++outcomes[listing.sites.isEmpty() ? u"not run"_s : name_of(listing.sites.last().kind)][status];
            const QString fault = find_fault(listing, has_warning);
            if (fault.isEmpty()) continue;
            ++faults;
            print_fault(listing, fault);
        }
        for (const auto& [kind, counts] : outcomes.asKeyValueRange())
            for (const auto& [status, count] : counts.asKeyValueRange())
                std::printf("%5d  %s: %s\n", count, qPrintable(kind), qPrintable(status));
        std::printf("%5d  edited\n%5d  wrong\n", edited_, faults);
        const QStringList script_errors = site_.script_errors();
        if (!script_errors.isEmpty())
            std::printf("Errors in the marketplace's scripts:\n%s\n", qPrintable(script_errors.join(u'\n')));
        return faults == 0 && script_errors.isEmpty() ? EXIT_SUCCESS : EXIT_FAILURE;
    }

    void end() {
        context_.close_browser();
        wait_for(pools::all_idle);
        context_.saver.close();
    }

private:
    static QString name_of(NightSite::Kind kind) {
        switch (kind) {
            case NightSite::Ordinary:
                return u"site without faults"_s;
            case NightSite::Refusing:
                return u"site that saves nothing"_s;
            default:
                return u"site with another fault"_s;
        }
    }

    /// Returns a generator whose values don't depend on the outcome of other runs, so that two versions of the program
    /// meet the same faults.
    std::mt19937 random_for(const Listing& listing, Stage stage) const {
        std::seed_seq seeds{seed_, unsigned(listing.number), unsigned(stage), listing.runs_in_stage};
        return std::mt19937(seeds);
    }

    void add_card(Listing& listing) {
        std::mt19937 random = random_for(listing, Stage::Content);
        listing.card = context_.deck.add_new_cards(-1, {night::new_listing(listing.number, random)}).first();
    }

    /// Creates the listing's design on the marketplace, and a card into which the user types the Design ID.
    void add_card_with_typed_id(Listing& listing) {
        add_card(listing);
        site_.add_design(night::design_for(listing.card->record()));
        listing.card->set_typed_design_id(site_.designs().last().id);
        listing.card->apply_typed_design_id();
    }

    /// Adds offers to the listing's design that only the marketplace knows.
    void add_offers(Listing& listing) {
        for (PracticeDesign design : designs_of(listing)) {
            const QStringList before = night::offers_of(design);
            night::add_offers(design);
            site_.add_design(design);
            listing.added_offers = night::offers_of(design);
            listing.added_offers.removeIf([&before](const QString& key) { return before.contains(key); });
        }
    }

    void begin(const Card* card) {
        running_ = card;
        Listing& listing = *std::ranges::find(listings_, card, &Listing::card);
        listing.saves_before_run = saves_of(listing);
        std::mt19937 random = random_for(listing, stage_);
        ++listing.runs_in_stage;
        const QList<PracticeDesign> designs = designs_of(listing);
        listing.sites.append(stage_ == Stage::Edit && !designs.isEmpty()
                                 ? random_site_for_edit(random, listing.is_angular, night::offers_of(designs.first()))
                                 : random_site_for_upload(random, listing.is_angular));
        site_.set(listing.sites.last().switches);
    }

    QList<PracticeDesign> designs_of(const Listing& listing) const {
        QList<PracticeDesign> designs = site_.designs();
        designs.removeIf([&](const PracticeDesign& design) { return !night::is_design_of(listing.number, design); });
        return designs;
    }

    int saves_of(const Listing& listing) const {
        int saves = 0;
        for (const PracticeDesign& design : designs_of(listing)) saves += design.saves;
        return saves;
    }

    /// Resumes the queue whenever it pauses. Throws if it keeps pausing.
    void run(const std::function<void()>& start) {
        constexpr int MAX_PAUSES = 20;
        int pauses = 0;
        running_ = nullptr;
        start();
        wait_for([this] { return queue_.is_about_to_run() || queue_.state() != AutomationQueue::State::Idle; }, 5);
        while (queue_.is_about_to_run() || queue_.state() != AutomationQueue::State::Idle) {
            wait_for([this] { return !queue_.is_about_to_run() && queue_.state() != AutomationQueue::State::Running; },
                     600);
            if (queue_.state() != AutomationQueue::State::Paused) continue;
            if (++pauses > MAX_PAUSES) {
                queue_.on_cancel_all_clicked();
                throw std::runtime_error("The queue keeps pausing.");
            }
            queue_.on_run_all_clicked();
        }
    }

    /// Returns how the design is worse than the card's status says, or an empty text.
    QString find_fault(const Listing& listing, bool has_warning) const {
        const QList<PracticeDesign> designs = designs_of(listing);
        if (designs.size() > 1) return u"is online %1 times"_s.arg(designs.size());
        if (!designs.isEmpty())
            for (const QString& added : listing.added_offers)
                if (!night::offers_of(designs.first()).contains(added)) return added + u" was removed"_s;
        if (listing.sites.isEmpty()) return u"was never run"_s;
        if (listing.card->status().kind() != CardStatus::Success)
            return listing.sites.last().kind == NightSite::Ordinary ? u"failed on a site without faults"_s : QString();
        if (designs.isEmpty()) return u"is not online"_s;
        if (saves_of(listing) == listing.saves_before_run) return u"nothing was saved"_s;
        return has_warning ? QString() : night::find_difference(*listing.card, designs.first(), listing.added_offers);
    }

    static void print_fault(const Listing& listing, const QString& fault) {
        QStringList sites;
        for (const NightSite& site : listing.sites)
            sites.append(site.traits.isEmpty() ? u"no faults"_s : site.traits.join(u", "_s));
        std::printf("Listing %d: %s (%s)\n", listing.number, qPrintable(fault),
                    qPrintable(listing.card->status().text()));
        std::printf("    %s page; %s; template: %s; edited: %s\n", listing.is_angular ? "Angular" : "plain",
                    listing.has_typed_id() ? "typed Design ID" : "uploaded before",
                    qPrintable(listing.card->template_choice()), qPrintable(listing.edited_part));
        std::printf("    site: %s\n", qPrintable(sites.join(u"; then "_s)));
        const QString note = listing.card->status_note();
        if (!note.isEmpty()) std::printf("    note: %s\n", qPrintable(note));
    }

    const unsigned seed_;
    QList<Listing> listings_;
    Stage stage_ = Stage::Upload;
    PracticeSite site_;
    const QByteArray host_ = site_.host().toUtf8();
    const bool is_environment_set_ =
        qputenv("VANTRELLE_MARKETPLACE_HOST", host_) &&
        qputenv("VANTRELLE_CHROME_ARGS",
                "--headless=new --no-first-run --disable-background-networking --disable-sync "
                "--disable-dev-shm-usage " +
                    site_.chrome_argument().toUtf8());
    AppContext context_;
    AutomationQueue queue_{context_.settings,  *context_.browser, context_.deck,
                           context_.templates, context_.catalog,  [](const auto&) { return true; }};
    const Card* running_ = nullptr;
    int edited_ = 0;
};

}  // namespace

int main(int argc, char* argv[]) {
    const TestHome home;
    if (!qEnvironmentVariableIsSet("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    AppPaths::init_dirs();
    const QApplication app(argc, argv);
    const int count = argc > 1 ? std::atoi(argv[1]) : 200;
    const unsigned seed = argc > 2 ? static_cast<unsigned>(std::atol(argv[2])) : std::random_device()();
    QList<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 1);
    if (argc > 3) numbers = {std::atoi(argv[3])};
    std::printf("%d listings, seed %u\n", int(numbers.size()), seed);
    std::fflush(stdout);
    QElapsedTimer time;
    time.start();
    std::optional<ConsoleRedirect> redirect(std::in_place);
    Night night(seed, numbers);
    std::string failure;
    try {
        night.upload();
        night.edit();
    } catch (const std::exception& error) {
        failure = error.what();
    }
    night.end();
    std::fflush(stdout);
    redirect.reset();
    std::printf("%.0f minutes\n", static_cast<double>(time.elapsed()) / 60000);
    const int code = night.report();
    if (failure.empty()) return code;
    std::printf("%s\n", failure.c_str());
    return EXIT_FAILURE;
}
