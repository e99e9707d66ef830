// Stress test of the whole queue in a real browser, while the practice marketplace shows random faults. Each listing is
// uploaded, then edited and uploaded again. At the end, every card is compared with the design on the marketplace.
// Arguments: the number of listings (default 200), and the seed of an earlier night to repeat. The exit code is not 0
// if a design differs from its card, if a listing failed on a site without faults, or if the queue kept pausing.
#include "automation/design/product_market.h"
#include "automation/run/automation_settings.h"
#include "catalog/product_data.h"
#include "foundation/app_paths.h"
#include "foundation/task_pools.h"
#include "measure.h"
#include "practice/practice_site.h"
#include "queue/automation_queue.h"
#include "services/stored_login.h"
#include "store/artwork/artwork.h"
#include "store/list/unsent_changes.h"
#include "support/page_template.h"
#include "support/test_home.h"
#include "support/wait.h"
#include "uploader/app_context.h"

#include <QApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QImage>
#include <QMap>

#include <cmath>
#include <cstdio>
#include <optional>
#include <random>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Trait {
    const char* name;
    void (*apply)(PracticeSwitches& site);
};

/// The first entry is a site without faults.
constexpr Trait FAULTS[] = {
    {"none", [](PracticeSwitches&) {}},
    {"saves 3 s later", [](PracticeSwitches& site) { site.validation_time = 3s; }},
    {"refuses with status 200", [](PracticeSwitches& site) { site.refusal = R"({"error": "It is not allowed."})"; }},
    {"refuses politely",
     [](PracticeSwitches& site) { site.refusal = R"({"success": false, "message": "It is not allowed."})"; }},
    {"refuses with an unusual response", [](PracticeSwitches& site) { site.refusal = R"({"result": "rejected"})"; }},
    {"refuses with status 400", [](PracticeSwitches& site) { site.save_status = 400; }},
    {"requires another field",
     [](PracticeSwitches& site) { site.required_field = practice::RequiredField::LastClick; }},
    {"server error", [](PracticeSwitches& site) { site.save_status = 503; }},
    {"same URL for saves and analytics", [](PracticeSwitches& site) { site.uses_single_url = true; }},
    {"shows the edit URL before saving", [](PracticeSwitches& site) { site.address_first = true; }},
    {"responds with a page", [](PracticeSwitches& site) { site.redirects_publication = true; }},
    {"publishes by design ID",
     [](PracticeSwitches& site) { site.publishes_by_id = practice::SaveTime::BeforeLastClick; }},
    {"saves, but doesn't publish",
     [](PracticeSwitches& site) {
         site.publishes_by_id = practice::SaveTime::AfterLastClick;
         site.publication_status = 409;
     }},
    {"redraws boxes", [](PracticeSwitches& site) { site.redraws_boxes = true; }},
    {"redraws products",
     [](PracticeSwitches& site) { site.redraws_products = practice::ProductRedraw::ForgetsNothing; }},
    {"resets products", [](PracticeSwitches& site) { site.redraws_products = practice::ProductRedraw::ForgetsPrices; }},
    {"adds a product", [](PracticeSwitches& site) { site.added_product = u"TUMBLER-US"_s; }},
    {"hidden duplicates", [](PracticeSwitches& site) { site.hidden_duplicates = true; }},
    {"takes the title from the file name", [](PracticeSwitches& site) { site.suggests_title = true; }},
    {"shows default prices first", [](PracticeSwitches& site) { site.default_prices_time = 100ms; }},
    {"suggests the last listing's texts", [](PracticeSwitches& site) { site.offers_last_texts = true; }},
    {"keeps the front artwork", [](PracticeSwitches& site) { site.keeps_front_artwork = true; }},
    {"another host", [](PracticeSwitches& site) { site.other_host = true; }},
    {"sends analytics constantly", [](PracticeSwitches& site) { site.analytics_interval = 300ms; }},
    {"reports clicks", [](PracticeSwitches& site) { site.sends_click_beacons = true; }},
    {"keeps the original fetch()",
     [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::StoredFetch; }},
    {"Request objects", [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::Request; }},
    {"Blobs", [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::Blob; }},
    {"error: null", [](PracticeSwitches& site) { site.null_errors = true; }},
    {"shows edits an hour later", [](PracticeSwitches& site) { site.edit_delay = 1h; }},
    {"finds new designs after 10 s", [](PracticeSwitches& site) { site.new_design_delay = 10s; }},
    {"translates", [](PracticeSwitches& site) { site.translated_languages = {u"de"_s}; }},
    {"new picture addresses", [](PracticeSwitches& site) { site.new_picture_addresses = true; }},
    {"curls quotes", [](PracticeSwitches& site) { site.curls_quotes = true; }},
    {"redirects drafts to the overview", [](PracticeSwitches& site) { site.returns_home_after_draft = true; }},
    {"rounds prices", [](PracticeSwitches& site) { site.rounds_prices = true; }},
    {"published without a form", [](PracticeSwitches& site) { site.published_without_form = true; }},
    {"refuses the first upload", [](PracticeSwitches& site) { site.first_upload = practice::UploadFault::Refused; }},
    {"survey", [](PracticeSwitches& site) { site.survey_target = u".submission"_s; }},
};

/// Common behavior of sites, which can be combined with any fault.
constexpr Trait HABITS[] = {
    {"reports clicks by fetch()", [](PracticeSwitches& site) { site.click_report_delay = 100ms; }},
    {"reports errors", [](PracticeSwitches& site) { site.reports_errors = true; }},
    {"controls texts", [](PracticeSwitches& site) { site.controls_texts = true; }},
};

/// Templates, with the user's choices on the Templates page.
constexpr auto TEMPLATES = R"({
"shirt": {"name": "Shirt", "products": {"STANDARD_TSHIRT": {"markets": ["US", "DE"], "colors": ["Black", "Navy"],
    "prices": {"US": 21.99, "DE": 20.99}, "print_options": {"horizontal": true}}}},
"hoodie": {"name": "Hoodie", "products": {"STANDARD_PULLOVER_HOODIE": {"markets": ["US"], "colors": ["Black"],
    "prices": {"US": 35.99}, "print_options": {"print_on_back": true}}}},
"bag": {"name": "Bag", "products": {"TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44",
    "prices": {"US": 18.99}}}}
})";
constexpr int TEMPLATE_COUNT = 3;

/// Suffix for the IDs of the templates' changed copies, which edited listings use.
const QString EDITED = u" edited"_s;

/// Product and country that were added to some designs on the marketplace itself. They are in no template, and edits
/// must not remove them.
const QString ADDED_PRODUCT = u"STANDARD_SWEATSHIRT"_s;
const QString ADDED_COUNTRY = u"FR"_s;

/// Returns the beginning of the listing's title. Edits only append to it.
QString title_of(int number) { return u"Night cat's %1"_s.arg(number, 4, 10, QChar(u'0')); }
QString name_of(const QString& title) { return title.left(title_of(0).size()); }

QString with_plain_quotes(QString text) { return text.replace(u'’', u'\'').replace(u'“', u'"'); }

/// Returns the template with other prices. They are whole numbers, since some sites round prices.
TemplateRecord with_new_prices(Json record) {
    for (auto& [id, product] : record["products"].items())
        for (auto& [market, price] : product["prices"].items()) price = std::ceil(price.get<double>()) + 2;
    return TemplateRecord(record);
}

class Night {
public:
    explicit Night(unsigned seed) : random_(seed) {
        StoredLogin(context_.settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(context_.settings, MAX_AUTOMATION_SPEED);
        SAFETY_SLEEP_MS.write(context_.settings, 50);
        PRICE_DELAY_MS.write(context_.settings, 50);
        DEFAULT_TIMEOUT_SEC.write(context_.settings, 10);
        UPLOAD_TIMEOUT_SEC.write(context_.settings, 30);
        LOGIN_WAIT_SEC.write(context_.settings, 0);
        QImage picture(artwork::RECOMMENDED_SIZE, QImage::Format_ARGB32);
        picture.fill(Qt::darkCyan);
        picture.save(artwork_);
        const Json templates = json::parse(TEMPLATES);
        for (const auto& [id, choices] : templates.items())
            context_.templates.set(QString::fromStdString(id), template_from_choices(choices));
        for (const auto& [id, choices] : templates.items())
            context_.templates.set(QString::fromStdString(id) + EDITED,
                                   with_new_prices(template_from_choices(choices).json()));
        context_.deck.set_templates(std::make_shared<const TemplateList>(*context_.templates.templates()));
        QObject::connect(&context_.deck, &CardDeck::card_changed, &context_.deck,
                         [this](Card* card, Card::Changes what) {
                             if (what & Card::Run && card->run_phase() == Card::RunPhase::Running && card != running_)
                                 begin(card);
                         });
    }

    /// Publishes half of the listings and saves the others as drafts. Failed listings are retried.
    void upload(int count) {
        for (const bool publishes : {true, false}) {
            SUBMIT_ACTION.write(context_.settings, publishes ? u"publish"_s : u"draft"_s);
            for (int i = publishes ? 1 : 2; i <= count; i += 2) add_listing(i);
            for (int attempt = 0; attempt < 3; ++attempt) run([this] { queue_.on_run_all_clicked(); });
        }
    }

    /// Changes each listing and uploads it again. Skips listings that may be online but have no edit URL, since they
    /// would be created twice.
    void edit() {
        for (Card* const card : context_.deck.cards()) {
            if (!card->is_edit_mode() && card->status() != CardStatus::Failed) continue;
            SUBMIT_ACTION.write(context_.settings, random_() % 2 == 0 ? u"publish"_s : u"draft"_s);
            change(*card);
            run([this, card] { queue_.handle_run_single_request(card); });
            ++edited_;
        }
    }

    int report() {
        QMap<QString, int> outcomes;
        int faults = 0;
        for (const Card* const card : context_.deck.cards()) {
            const bool has_warning = !card->status_note().isEmpty();
            ++outcomes[card->status().text() + (has_warning ? u" with a note"_s : QString())];
            const QString fault = find_fault(*card, has_warning);
            if (fault.isEmpty()) continue;
            ++faults;
            std::printf("%s: %s (%s; its site: %s)\n", qPrintable(card->text(ENGLISH, Field::Title)), qPrintable(fault),
                        qPrintable(card->status().text()), qPrintable(faults_of_.value(card).join(u", then "_s)));
        }
        for (const auto& [outcome, count] : outcomes.asKeyValueRange())
            std::printf("%5d  %s\n", count, qPrintable(outcome.isEmpty() ? u"not run"_s : outcome));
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
    void add_listing(int number) {
        CardRecord record;
        record.image_path = artwork_;
        record.template_id = context_.templates.templates()->keys().at(number % TEMPLATE_COUNT);
        for (const int language : {ENGLISH, language_index(u"de"_s)}) {
            record.texts.set_text(language, Field::Brand, u"Cat"_s);
            record.texts.set_text(language, Field::Title, title_of(number));
            if (number % 2 == 0) record.texts.set_text(language, Field::Bullet1, u"Bullet %1"_s.arg(number));
        }
        context_.deck.add_new_cards(-1, {record});
    }

    void change(Card& card) {
        switch (random_() % 3) {
            case 0:
                card.choose_template(card.template_choice() + EDITED);
                break;
            case 1:
                card.set_text(ENGLISH, Field::Brand, u"Owl"_s);
                break;
            default:
                card.set_text(ENGLISH, Field::Title, card.text(ENGLISH, Field::Title) + u" \"again\""_s);
        }
    }

    void begin(Card* card) {
        running_ = card;
        saves_before_[card] = saves_of(*card);
        PracticeSwitches site;
        site.element_delay = 20ms;
        const Trait& fault = FAULTS[random_() % 2 == 0 ? 0 : random_() % std::size(FAULTS)];
        fault.apply(site);
        faults_of_[card].append(QString::fromLatin1(fault.name));
        must_succeed_[card] = &fault == &FAULTS[0];
        for (const Trait& habit : HABITS) {
            if (random_() % 3 != 0) continue;
            habit.apply(site);
            faults_of_[card].last() += u" and "_s + QString::fromLatin1(habit.name);
        }
        // Not with a page that shows an old state: it would always save the design without the added product.
        if (card->is_edit_mode() && site.edit_delay == 0ms && random_() % 3 == 0) load_products_late(*card, site);
        site_.set(site);
    }

    /// Makes the page load the design's products late, at once or in two waves, and first adds some that only the
    /// marketplace has.
    void load_products_late(const Card& card, PracticeSwitches& site) {
        const bool comes_in_waves = random_() % 2 == 0;
        site.products_delay = 1500ms + random_() % (comes_in_waves ? 5000 : 1500) * 1ms;
        faults_of_[&card].last() +=
            comes_in_waves ? u" and loads countries in two waves"_s : u" and loads products late"_s;
        for (PracticeDesign design : designs_of(card)) {
            if (!added_offers_.contains(&card)) {
                const QStringList before = offers_of(design);
                add_offers(design);
                site_.add_design(design);
                added_offers_[&card] = offers_of(design);
                added_offers_[&card].removeIf([&before](const QString& key) { return before.contains(key); });
            }
            if (!comes_in_waves) continue;
            site.late_boxes = offers_of(design);
            site.late_boxes.removeFirst();
        }
    }

    static void add_offers(PracticeDesign& design) {
        for (PracticeProduct& product : design.products) {
            if (!ProductData::product(product.id)->markets.contains(ADDED_COUNTRY)) continue;
            product.markets.append(ADDED_COUNTRY);
            product.prices.set(ADDED_COUNTRY, u"40"_s);
        }
        design.products.append({.id = ADDED_PRODUCT, .markets = {u"US"_s}, .prices = {{u"US"_s, u"40"_s}}});
    }

    /// Returns the keys of the design's checkboxes, one for each product and market.
    static QStringList offers_of(const PracticeDesign& design) {
        QStringList keys;
        for (const PracticeProduct& product : design.products)
            for (const QString& market : product.markets) keys.append(ProductMarket::key(product.id, market));
        return keys;
    }

    QList<PracticeDesign> designs_of(const Card& card) const {
        QList<PracticeDesign> designs = site_.designs();
        const QString name = name_of(card.text(ENGLISH, Field::Title));
        designs.removeIf([&name](const PracticeDesign& design) {
            return with_plain_quotes(name_of(design.texts.value(u"en").title)) != name;
        });
        return designs;
    }

    int saves_of(const Card& card) const {
        int saves = 0;
        for (const PracticeDesign& design : designs_of(card)) saves += design.saves;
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
    QString find_fault(const Card& card, bool has_warning) const {
        const QList<PracticeDesign> designs = designs_of(card);
        if (designs.size() > 1) return u"is online %1 times"_s.arg(designs.size());
        if (!designs.isEmpty())
            for (const QString& added : added_offers_.value(&card))
                if (!offers_of(designs.first()).contains(added)) return added + u" was removed"_s;
        if (!faults_of_.contains(&card)) return u"was never run"_s;
        if (card.status().kind() != CardStatus::Success)
            return must_succeed_.value(&card) ? u"failed on a site without faults"_s : QString();
        if (designs.isEmpty()) return u"is not online"_s;
        if (saves_of(card) == saves_before_.value(&card)) return u"nothing was saved"_s;
        if (has_warning) return {};
        const PracticeDesign& design = designs.first();
        const QString title = card.text(ENGLISH, Field::Title);
        if (with_plain_quotes(design.texts.value(u"en").title) != title) return u"has another title"_s;
        if (design.texts.value(u"en").brand != card.text(ENGLISH, Field::Brand)) return u"has another brand"_s;
        if (design.texts.value(u"en").bullet_1 != card.text(ENGLISH, Field::Bullet1))
            return u"has another bullet point"_s;
        const TemplateRecord record = context_.templates.templates()->value(card.template_choice());
        if (const QString other = find_unexpected_offer(card, design); !other.isEmpty()) return other;
        for (const ProductSettings& expected : record.products()) {
            if (!expected.is_offered()) continue;
            const PracticeProduct product = design.product(expected.product_id);
            const auto is_there = [&product](const QString& market) { return product.markets.contains(market); };
            if (!std::ranges::all_of(expected.markets, is_there)) return u"lacks a market"_s;
            if (expected.colors && product.colors != *expected.colors) return u"has other colors"_s;
            if (!product.front.artwork && !product.back.artwork) return u"has no artwork"_s;
            for (const QString& market : expected.markets)
                if (product.prices.value(market).toDouble() != expected.prices.value(market).toDouble())
                    return u"has another price"_s;
        }
        return {};
    }

    /// Returns a product that is neither in the template, nor added on the marketplace, nor mentioned on the card.
    QString find_unexpected_offer(const Card& card, const PracticeDesign& design) const {
        const QStringList known = template_market_keys(context_.templates.templates()->value(card.template_choice())) +
                                  added_offers_.value(&card);
        for (const QString& key : offers_of(design))
            if (!known.contains(key) && !UnsentChanges(card).extra_products().contains(
                                            ProductData::title(ProductMarket::from_key(key).product)))
                return key + u" is not mentioned on the card"_s;
        return {};
    }

    std::mt19937 random_;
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
    const QString artwork_ = QDir::homePath() + u"/artwork.png"_s;
    const Card* running_ = nullptr;
    QMap<const Card*, QStringList> faults_of_;
    QMap<const Card*, bool> must_succeed_;         ///< whether the latest run was on a site without faults
    QMap<const Card*, QStringList> added_offers_;  ///< checkboxes of offers added on the marketplace
    QMap<const Card*, int> saves_before_;          ///< number of saves before the latest run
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
    std::printf("%d listings, seed %u\n", count, seed);
    std::fflush(stdout);
    QElapsedTimer time;
    time.start();
    std::optional<ConsoleRedirect> redirect(std::in_place);
    Night night(seed);
    std::string failure;
    try {
        night.upload(count);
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
