// A seller's night on an unkind marketplace: listings of all kinds go through the whole queue in a real browser, while
// faults of the practice marketplace come and go by chance; then each is changed and sent again. Afterwards every
// listing is compared with what the marketplace holds. Arguments: how many listings (200), and the seed of an earlier
// night that is to come again. The exit code is not 0 if a listing is not what its card says, has failed on a site
// without faults, or if the queue keeps pausing.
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
    void (*put)(PracticeSwitches& site);
};

/// The first one stands for a kind site.
constexpr Trait FAULTS[] = {
    {"none", [](PracticeSwitches&) {}},
    {"saves 3 s later", [](PracticeSwitches& site) { site.check_time = 3s; }},
    {"refuses with status 200", [](PracticeSwitches& site) { site.refusal = R"({"error": "It is not allowed."})"; }},
    {"refuses politely",
     [](PracticeSwitches& site) { site.refusal = R"({"success": false, "message": "It is not allowed."})"; }},
    {"refuses in words of its own", [](PracticeSwitches& site) { site.refusal = R"({"result": "rejected"})"; }},
    {"refuses with status 400", [](PracticeSwitches& site) { site.save_status = 400; }},
    {"wants one more entry", [](PracticeSwitches& site) { site.required_field = practice::RequiredField::LastClick; }},
    {"server error", [](PracticeSwitches& site) { site.save_status = 503; }},
    {"one address", [](PracticeSwitches& site) { site.one_address = true; }},
    {"address first", [](PracticeSwitches& site) { site.address_first = true; }},
    {"answers by a page", [](PracticeSwitches& site) { site.answers_publication_by_a_page = true; }},
    {"publishes by number",
     [](PracticeSwitches& site) { site.publishes_by_number = practice::EarlierSave::BeforeLastClick; }},
    {"saves, but doesn't publish",
     [](PracticeSwitches& site) {
         site.publishes_by_number = practice::EarlierSave::AfterLastClick;
         site.publication_status = 409;
     }},
    {"redraws boxes", [](PracticeSwitches& site) { site.redraws_boxes = true; }},
    {"redraws products",
     [](PracticeSwitches& site) { site.redraws_products = practice::ProductRedraw::ForgetsNothing; }},
    {"resets products", [](PracticeSwitches& site) { site.redraws_products = practice::ProductRedraw::ForgetsPrices; }},
    {"adds a product", [](PracticeSwitches& site) { site.added_product = u"TUMBLER-US"_s; }},
    {"hidden twins", [](PracticeSwitches& site) { site.hidden_twins = true; }},
    {"title by the file's name", [](PracticeSwitches& site) { site.titles_by_file = true; }},
    {"own prices first", [](PracticeSwitches& site) { site.own_prices = 100ms; }},
    {"last listing's texts", [](PracticeSwitches& site) { site.offers_last_texts = true; }},
    {"keeps the front artwork", [](PracticeSwitches& site) { site.keeps_front_artwork = true; }},
    {"another host", [](PracticeSwitches& site) { site.other_host = true; }},
    {"notes all the time", [](PracticeSwitches& site) { site.note_pause = 300ms; }},
    {"notes clicks", [](PracticeSwitches& site) { site.notes_clicks = true; }},
    {"early kept fetch", [](PracticeSwitches& site) { site.request_way = practice::RequestWay::StoredFetch; }},
    {"Request objects", [](PracticeSwitches& site) { site.request_way = practice::RequestWay::Request; }},
    {"Blobs", [](PracticeSwitches& site) { site.request_way = practice::RequestWay::Blob; }},
    {"error: null", [](PracticeSwitches& site) { site.null_errors = true; }},
    {"old state for long", [](PracticeSwitches& site) { site.edit_delay = 1h; }},
    {"knows a new design late", [](PracticeSwitches& site) { site.new_design_delay = 10s; }},
    {"translates", [](PracticeSwitches& site) { site.translated_languages = {u"de"_s}; }},
    {"new picture addresses", [](PracticeSwitches& site) { site.new_picture_addresses = true; }},
    {"curls quotes", [](PracticeSwitches& site) { site.curls_quotes = true; }},
    {"leads drafts to the overview", [](PracticeSwitches& site) { site.leads_drafts_home = true; }},
    {"rounds prices", [](PracticeSwitches& site) { site.rounds_prices = true; }},
    {"published without a form", [](PracticeSwitches& site) { site.published_without_form = true; }},
    {"refuses the first upload", [](PracticeSwitches& site) { site.first_upload = practice::UploadFault::Refused; }},
    {"survey", [](PracticeSwitches& site) { site.survey = u".submission"_s; }},
};

/// What many sites do, with whatever fault.
constexpr Trait HABITS[] = {
    {"notes clicks by fetch", [](PracticeSwitches& site) { site.click_note_delay = 100ms; }},
    {"reports errors", [](PracticeSwitches& site) { site.reports_errors = true; }},
    {"controls texts", [](PracticeSwitches& site) { site.controls_texts = true; }},
};

/// What the seller has chosen on the Templates page.
constexpr auto TEMPLATES = R"({
"shirt": {"name": "Shirt", "products": {"STANDARD_TSHIRT": {"markets": ["US", "DE"], "colors": ["Black", "Navy"],
    "prices": {"US": 21.99, "DE": 20.99}, "print_options": {"horizontal": true}}}},
"hoodie": {"name": "Hoodie", "products": {"STANDARD_PULLOVER_HOODIE": {"markets": ["US"], "colors": ["Black"],
    "prices": {"US": 35.99}, "print_options": {"print_on_back": true}}}},
"bag": {"name": "Bag", "products": {"TOTE_BAG": {"markets": ["US"], "background_color": "#1f2a44",
    "prices": {"US": 18.99}}}}
})";
constexpr int TEMPLATE_COUNT = 3;

/// The same templates follow once more, with these for corrected listings.
const QString CORRECTED = u" corrected"_s;

/// What the seller has added to some designs on the marketplace itself: a product, and a country of another one. No
/// template has them, and no correction takes them out.
const QString ADDED_THERE = u"STANDARD_SWEATSHIRT"_s;
const QString ADDED_COUNTRY = u"FR"_s;

/// A corrected title goes on after its number.
QString title_of(int number) { return u"Night cat's %1"_s.arg(number, 4, 10, QChar(u'0')); }
QString name_in(const QString& title) { return title.left(title_of(0).size()); }

QString plain(QString text) { return text.replace(u'’', u'\'').replace(u'“', u'"'); }

/// Whole prices, which a site that rounds them leaves alone.
TemplateRecord corrected(Json record) {
    for (auto& [id, product] : record["products"].items())
        for (auto& [market, price] : product["prices"].items()) price = std::ceil(price.get<double>()) + 2;
    return TemplateRecord(record);
}

class Night {
public:
    explicit Night(unsigned seed) : chance_(seed) {
        StoredLogin(parts_.settings).save(PracticeSite::EMAIL, PracticeSite::PASSWORD);
        AUTOMATION_SPEED.write(parts_.settings, FASTEST_AUTOMATION);
        SAFETY_SLEEP_MS.write(parts_.settings, 50);
        PRICE_DELAY_MS.write(parts_.settings, 50);
        DEFAULT_TIMEOUT_SEC.write(parts_.settings, 10);
        UPLOAD_TIMEOUT_SEC.write(parts_.settings, 30);
        LOGIN_WAIT_SEC.write(parts_.settings, 0);
        QImage picture(artwork::RECOMMENDED_SIZE, QImage::Format_ARGB32);
        picture.fill(Qt::darkCyan);
        picture.save(artwork_);
        const Json templates = json::parse(TEMPLATES);
        for (const auto& [id, choices] : templates.items())
            parts_.templates.set(QString::fromStdString(id), made_on_page(choices));
        for (const auto& [id, choices] : templates.items())
            parts_.templates.set(QString::fromStdString(id) + CORRECTED, corrected(made_on_page(choices).json()));
        parts_.deck.set_templates(std::make_shared<const TemplateList>(*parts_.templates.templates()));
        QObject::connect(&parts_.deck, &CardDeck::card_changed, &parts_.deck, [this](Card* card, Card::Changes what) {
            if (what & Card::Run && card->run_phase() == Card::RunPhase::Running && card != running_) begin(card);
        });
    }

    /// Some go online at once, some as drafts. What has failed is tried again.
    void upload(int count) {
        for (const bool publishes : {true, false}) {
            SUBMIT_ACTION.write(parts_.settings, publishes ? u"publish"_s : u"draft"_s);
            for (int i = publishes ? 1 : 2; i <= count; i += 2) add_listing(i);
            for (int attempt = 0; attempt < 3; ++attempt) run([this] { queue_.on_run_all_clicked(); });
        }
    }

    /// Each listing is changed and sent again. What may be online without its address would be there twice then.
    void correct() {
        for (Card* const card : parts_.deck.cards()) {
            if (!card->is_edit_mode() && card->status() != CardStatus::Failed) continue;
            SUBMIT_ACTION.write(parts_.settings, chance_() % 2 == 0 ? u"publish"_s : u"draft"_s);
            change(*card);
            run([this, card] { queue_.handle_run_single_request(card); });
            ++corrected_;
        }
    }

    int report() {
        QMap<QString, int> outcomes;
        int lies = 0;
        for (const Card* const card : parts_.deck.cards()) {
            const bool has_warning = !card->status_note().isEmpty();
            ++outcomes[card->status().text() + (has_warning ? u" with a note"_s : QString())];
            const QString fault = find_fault(*card, has_warning);
            if (fault.isEmpty()) continue;
            ++lies;
            std::printf("%s: %s (%s; its site: %s)\n", qPrintable(card->text(ENGLISH, Field::Title)), qPrintable(fault),
                        qPrintable(card->status().text()), qPrintable(faults_of_.value(card).join(u", then "_s)));
        }
        for (const auto& [outcome, count] : outcomes.asKeyValueRange())
            std::printf("%5d  %s\n", count, qPrintable(outcome.isEmpty() ? u"not run"_s : outcome));
        std::printf("%5d  corrected\n%5d  wrong\n", corrected_, lies);
        const QStringList script_errors = site_.script_errors();
        if (!script_errors.isEmpty())
            std::printf("Errors in the marketplace's own scripts:\n%s\n", qPrintable(script_errors.join(u'\n')));
        return lies == 0 && script_errors.isEmpty() ? EXIT_SUCCESS : EXIT_FAILURE;
    }

    void end() {
        parts_.close_browser();
        wait_for(pools::all_idle);
        parts_.saver.close();
    }

private:
    void add_listing(int number) {
        CardRecord record;
        record.image_path = artwork_;
        record.template_id = parts_.templates.templates()->keys().at(number % TEMPLATE_COUNT);
        for (const int language : {ENGLISH, language_index(u"de"_s)}) {
            record.texts.set_text(language, Field::Brand, u"Cat"_s);
            record.texts.set_text(language, Field::Title, title_of(number));
            if (number % 2 == 0) record.texts.set_text(language, Field::Bullet1, u"Bullet %1"_s.arg(number));
        }
        parts_.deck.add_new_cards(-1, {record});
    }

    void change(Card& card) {
        switch (chance_() % 3) {
            case 0:
                return card.choose_template(card.template_choice() + CORRECTED);
            case 1:
                return card.set_text(ENGLISH, Field::Brand, u"Owl"_s);
            default:
                return card.set_text(ENGLISH, Field::Title, card.text(ENGLISH, Field::Title) + u" \"again\""_s);
        }
    }

    void begin(Card* card) {
        running_ = card;
        saves_before_[card] = saves_of(*card);
        PracticeSwitches site;
        site.element_delay = 20ms;
        const Trait& fault = FAULTS[chance_() % 2 == 0 ? 0 : chance_() % std::size(FAULTS)];
        fault.put(site);
        faults_of_[card].append(QString::fromLatin1(fault.name));
        has_to_succeed_[card] = &fault == &FAULTS[0];
        for (const Trait& habit : HABITS) {
            if (chance_() % 3 != 0) continue;
            habit.put(site);
            faults_of_[card].last() += u" and "_s + QString::fromLatin1(habit.name);
        }
        // A page that shows an old state would save it without the new product, whoever uses it.
        if (card->is_edit_mode() && site.edit_delay == 0ms && chance_() % 3 == 0) learn_products_late(*card, site);
        site_.set(site);
    }

    /// As pages do that draw first and ask then, for everything or for a part of it. Some of this only the marketplace
    /// knows.
    void learn_products_late(const Card& card, PracticeSwitches& site) {
        const bool comes_in_waves = chance_() % 2 == 0;
        site.products_delay = 1500ms + chance_() % (comes_in_waves ? 5000 : 1500) * 1ms;
        faults_of_[&card].last() +=
            comes_in_waves ? u" and shows countries in two waves"_s : u" and learns products late"_s;
        for (PracticeDesign design : designs_of(card)) {
            if (!added_there_.contains(&card)) {
                const QStringList before = offers_of(design);
                add_there(design);
                site_.add_design(design);
                added_there_[&card] = offers_of(design);
                added_there_[&card].removeIf([&before](const QString& key) { return before.contains(key); });
            }
            if (!comes_in_waves) continue;
            site.late_boxes = offers_of(design);
            site.late_boxes.removeFirst();
        }
    }

    static void add_there(PracticeDesign& design) {
        for (PracticeProduct& product : design.products) {
            if (!ProductData::product(product.id)->markets.contains(ADDED_COUNTRY)) continue;
            product.markets.append(ADDED_COUNTRY);
            product.prices.set(ADDED_COUNTRY, u"40"_s);
        }
        design.products.append({.id = ADDED_THERE, .markets = {u"US"_s}, .prices = {{u"US"_s, u"40"_s}}});
    }

    /// By the keys of their boxes.
    static QStringList offers_of(const PracticeDesign& design) {
        QStringList keys;
        for (const PracticeProduct& product : design.products)
            for (const QString& market : product.markets) keys.append(ProductMarket::key(product.id, market));
        return keys;
    }

    QList<PracticeDesign> designs_of(const Card& card) const {
        QList<PracticeDesign> designs = site_.designs();
        const QString name = name_in(card.text(ENGLISH, Field::Title));
        designs.removeIf(
            [&name](const PracticeDesign& design) { return plain(name_in(design.texts.value(u"en").title)) != name; });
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

    /// What is worse than it reads; empty: nothing.
    QString find_fault(const Card& card, bool has_warning) const {
        const QList<PracticeDesign> designs = designs_of(card);
        if (designs.size() > 1) return u"online %1 times"_s.arg(designs.size());
        if (!designs.isEmpty())
            for (const QString& added : added_there_.value(&card))
                if (!offers_of(designs.first()).contains(added)) return added + u" was taken out"_s;
        if (!faults_of_.contains(&card)) return u"never run"_s;
        if (card.status().kind() != CardStatus::Success)
            return has_to_succeed_.value(&card) ? u"no success on a site without faults"_s : QString();
        if (designs.isEmpty()) return u"not online"_s;
        if (saves_of(card) == saves_before_.value(&card)) return u"nothing was saved"_s;
        if (has_warning) return {};
        const PracticeDesign& design = designs.first();
        const QString title = card.text(ENGLISH, Field::Title);
        if (plain(design.texts.value(u"en").title) != title) return u"another title"_s;
        if (design.texts.value(u"en").brand != card.text(ENGLISH, Field::Brand)) return u"another brand"_s;
        if (design.texts.value(u"en").bullet_1 != card.text(ENGLISH, Field::Bullet1)) return u"another bullet"_s;
        const TemplateRecord record = parts_.templates.templates()->value(card.template_choice());
        if (const QString other = find_unnamed_offer(card, design); !other.isEmpty()) return other;
        for (const ProductSettings& wanted : record.products()) {
            if (!wanted.is_offered()) continue;
            const PracticeProduct product = design.product(wanted.product_id);
            const auto is_there = [&product](const QString& market) { return product.markets.contains(market); };
            if (!std::ranges::all_of(wanted.markets, is_there)) return u"a market is missing"_s;
            if (wanted.colors && product.colors != *wanted.colors) return u"other colors"_s;
            if (!product.front.artwork && !product.back.artwork) return u"no artwork"_s;
            for (const QString& market : wanted.markets)
                if (product.prices.value(market).toDouble() != wanted.prices.value(market).toDouble())
                    return u"another price"_s;
        }
        return {};
    }

    /// Beside the template is only what the seller has added there, and what the card names.
    QString find_unnamed_offer(const Card& card, const PracticeDesign& design) const {
        const QString named = UnsentChanges(card).extra_products();
        const QStringList known =
            wanted_keys(parts_.templates.templates()->value(card.template_choice())) + added_there_.value(&card);
        for (const QString& key : offers_of(design))
            if (!known.contains(key) && !named.contains(ProductData::title(ProductMarket::from_key(key).product)))
                return key + u" is not named"_s;
        return {};
    }

    std::mt19937 chance_;
    PracticeSite site_;
    const QByteArray host_ = site_.host().toUtf8();
    const bool is_known_ = qputenv("VANTRELLE_MARKETPLACE_HOST", host_) &&
                           qputenv("VANTRELLE_CHROME_ARGS",
                                   "--headless=new --no-first-run --disable-background-networking --disable-sync "
                                   "--disable-dev-shm-usage " +
                                       site_.chrome_argument().toUtf8());
    ProgramParts parts_;
    AutomationQueue queue_{parts_.settings,  *parts_.browser, parts_.deck,
                           parts_.templates, parts_.catalog,  [](const auto&) { return true; }};
    const QString artwork_ = QDir::homePath() + u"/artwork.png"_s;
    const Card* running_ = nullptr;
    QMap<const Card*, QStringList> faults_of_;
    QMap<const Card*, bool> has_to_succeed_;      ///< the latest run, on a site without faults
    QMap<const Card*, QStringList> added_there_;  ///< by the seller
    QMap<const Card*, int> saves_before_;         ///< the latest run
    int corrected_ = 0;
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
    std::optional<Silence> silence(std::in_place);
    Night night(seed);
    std::string failure;
    try {
        night.upload(count);
        night.correct();
    } catch (const std::exception& error) {
        failure = error.what();
    }
    night.end();
    std::fflush(stdout);
    silence.reset();
    std::printf("%.0f minutes\n", static_cast<double>(time.elapsed()) / 60000);
    const int code = night.report();
    if (failure.empty()) return code;
    std::printf("%s\n", failure.c_str());
    return EXIT_FAILURE;
}
