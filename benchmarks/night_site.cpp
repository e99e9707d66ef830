/*
 * Draws the behavior of a practice site at random: a refusal, another fault or neither, plus
 * habits and, for edits, parts that load late. A trait couples a name with a function that sets
 * switches, so the report lists what was really applied. The maker collects both in one NightSite,
 * whose kind also limits the delays; a refusal or fault must therefore be added before the late
 * parts. The draws come from the caller's generator, so their number and order matter: an
 * additional draw changes the sites that follow.
 */
#include "night_site.h"

#include <iterator>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace {

struct Trait {
    const char* name;
    // A plain function pointer, so the lambdas in the tables below can't capture anything, and the
    // tables can be constexpr.
    void (*apply)(PracticeSwitches& site);
};

/// Reasons why a site saves nothing.
constexpr Trait REFUSALS[] = {
    {"refuses with status 400", [](PracticeSwitches& site) { site.save_status = 400; }},
    {"refuses with status 409", [](PracticeSwitches& site) { site.save_status = 409; }},
    {"server error 503", [](PracticeSwitches& site) { site.save_status = 503; }},
    {"refuses with status 200 and an error",
     [](PracticeSwitches& site) { site.refusal = R"({"error": "It is not allowed."})"; }},
    {"refuses with status 200 and a flag",
     [](PracticeSwitches& site) { site.refusal = R"({"success": false, "message": "It is not allowed."})"; }},
    {"refuses with status 200 and unknown words",
     [](PracticeSwitches& site) { site.refusal = R"({"result": "denied"})"; }},
    {"loses the connection", [](PracticeSwitches& site) { site.save_fault = practice::SaveFault::Lost; }},
    {"never responds", [](PracticeSwitches& site) { site.save_fault = practice::SaveFault::Unanswered; }},
};

/// Other faults. Some of these sites save nothing, either.
constexpr Trait FAULTS[] = {
    {"suggests the last listing's texts", [](PracticeSwitches& site) { site.offers_last_texts = true; }},
    {"error: null", [](PracticeSwitches& site) { site.null_errors = true; }},
    {"shows edits an hour later", [](PracticeSwitches& site) { site.edit_delay = 1h; }},
    {"finds new designs after 10 s", [](PracticeSwitches& site) { site.new_design_delay = 10s; }},
    {"translates", [](PracticeSwitches& site) { site.translated_languages = {u"de"_s}; }},
    {"curls quotes", [](PracticeSwitches& site) { site.curls_quotes = true; }},
    {"rounds prices", [](PracticeSwitches& site) { site.rounds_prices = true; }},
};

/// Faults that only the plain design page has.
constexpr Trait PLAIN_PAGE_FAULTS[] = {
    {"saves 3 s later", [](PracticeSwitches& site) { site.validation_time = 3s; }},
    {"requires another field",
     [](PracticeSwitches& site) { site.required_field = practice::RequiredField::LastClick; }},
    {"same URL for saves and analytics", [](PracticeSwitches& site) { site.uses_single_url = true; }},
    {"shows the edit URL before saving", [](PracticeSwitches& site) { site.address_first = true; }},
    {"responds with a page", [](PracticeSwitches& site) { site.redirects_publication = true; }},
    {"publishes by design ID",
     [](PracticeSwitches& site) { site.publishes_by_id = practice::SaveTime::BeforeLastClick; }},
    {"saves, but doesn't publish",
     [](PracticeSwitches& site) {
         // This trait needs both switches: publication is a separate step after the last click,
         // and just that step gets the error status.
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
    {"keeps the front artwork", [](PracticeSwitches& site) { site.keeps_front_artwork = true; }},
    {"another host", [](PracticeSwitches& site) { site.other_host = true; }},
    {"sends analytics constantly", [](PracticeSwitches& site) { site.analytics_interval = 300ms; }},
    {"reports clicks", [](PracticeSwitches& site) { site.sends_click_beacons = true; }},
    {"fetch()", [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::Fetch; }},
    {"keeps the original fetch()",
     [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::StoredFetch; }},
    {"Request objects", [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::Request; }},
    {"Blobs", [](PracticeSwitches& site) { site.fetch_variant = practice::FetchVariant::Blob; }},
    {"new picture addresses", [](PracticeSwitches& site) { site.new_picture_addresses = true; }},
    {"redirects drafts to the overview", [](PracticeSwitches& site) { site.returns_home_after_draft = true; }},
    {"published without a form", [](PracticeSwitches& site) { site.published_without_form = true; }},
    {"refuses the first upload", [](PracticeSwitches& site) { site.first_upload = practice::UploadFault::Refused; }},
    {"survey", [](PracticeSwitches& site) { site.survey_target = u".submission"_s; }},
};

/// Common behavior of sites, which can be combined with any fault.
constexpr Trait HABITS[] = {
    {"closes all sections", [](PracticeSwitches& site) { site.starts_with_closed_sections = true; }},
    {"opens one section at a time", [](PracticeSwitches& site) { site.opens_one_section = true; }},
    {"keeps closed sections", [](PracticeSwitches& site) { site.keeps_closed_sections = true; }},
};

// Kept apart from the other habits because add_habits() skips them for the Angular page.
constexpr Trait PLAIN_PAGE_HABITS[] = {
    {"reports clicks by requests", [](PracticeSwitches& site) { site.click_report_delay = 100ms; }},
    {"reports errors", [](PracticeSwitches& site) { site.reports_errors = true; }},
    {"controls texts", [](PracticeSwitches& site) { site.controls_texts = true; }},
};

/// Chooses the traits of one site.
class SiteMaker {
public:
    // Keeps a reference to the generator, which must outlive the maker. The site starts as
    // Ordinary, and stays so unless a refusal or fault is added.
    SiteMaker(std::mt19937& random, bool is_angular) : random_(random) {
        site_.switches.element_delay = 20ms;
        site_.switches.angular_page = is_angular;
    }

    void add_refusal() {
        add(REFUSALS[random_() % std::size(REFUSALS)]);
        // The kind raises the time limits of parts that are added afterwards, but not of those
        // already drawn.
        site_.kind = NightSite::Refusing;
    }

    void add_fault() {
        // The Angular page draws from the 7 common faults, and the plain page from those and its
        // own 27. With index 7, the plain page gets the first of its own faults, "saves 3 s
        // later".
        const std::size_t count = std::size(FAULTS) + (is_angular() ? 0 : std::size(PLAIN_PAGE_FAULTS));
        const std::size_t index = random_() % count;
        add(index < std::size(FAULTS) ? FAULTS[index] : PLAIN_PAGE_FAULTS[index - std::size(FAULTS)]);
        site_.kind = NightSite::Odd;
    }

    void add_habits() {
        // Each habit is drawn separately with a chance of one in three, so a site may have none,
        // several or all of them.
        for (const Trait& habit : HABITS)
            if (one_in(3)) add(habit);
        if (is_angular()) return;
        for (const Trait& habit : PLAIN_PAGE_HABITS)
            if (one_in(3)) add(habit);
    }

    /// Makes some of the design's products or countries load later than the rest.
    void load_offers_late(const QStringList& offers) {
        // Must be the last trait added before the list of offers is appended to it below, since
        // that text extends the last trait.
        site_.switches.products_delay = random_time(u"offers"_s, max_part_time());
        const auto choice = random_();  // one value for all offers, since their number may depend on earlier runs
        // Bit i of the value decides on offer i: the value 5, binary 101, makes the offers 0 and 2
        // late. If no bit selects an offer, the list stays empty, and the report says "all".
        for (qsizetype i = 0; i < offers.size(); ++i)
            if (choice >> i & 1) site_.switches.late_boxes.append(offers[i]);
        site_.traits.last() +=
            u" (%1)"_s.arg(site_.switches.late_boxes.isEmpty() ? u"all"_s : site_.switches.late_boxes.join(u' '));
    }

    /// Makes any combination of the page's parts load later than the rest. The Angular page loads as a whole.
    void load_in_parts(const QStringList& offers) {
        if (is_angular()) {
            // The Angular page has this single delay for the whole form, with a chance of one in
            // two.
            if (one_in(2)) site_.switches.form_delay = random_time(u"the design"_s, max_part_time());
            return;
        }
        // A site that works doesn't replace prices while the user may already be typing others.
        const milliseconds max_price_time = site_.kind == NightSite::Ordinary ? 150ms : 1000ms;
        // Every part is drawn on its own, so a page may load with no late part or with all of
        // them. The chance is drawn first, and the delay just if the part is late.
        if (one_in(2)) load_offers_late(offers);
        if (one_in(4)) site_.switches.price_delay = random_time(u"price fields"_s, max_part_time());
        if (one_in(3)) site_.switches.default_prices_time = random_time(u"prices"_s, max_price_time);
        if (one_in(3)) site_.switches.texts_delay = random_time(u"texts"_s, max_part_time());
        if (one_in(3)) site_.switches.default_print_time = random_time(u"artwork settings"_s, max_part_time());
    }

    bool is_angular() const { return site_.switches.angular_page; }
    bool one_in(unsigned count) { return random_() % count == 0; }
    const NightSite& site() const { return site_; }

private:
    // Traits that are added later overwrite the same switch, but both names remain in the list.
    void add(const Trait& trait) {
        trait.apply(site_.switches);
        site_.traits.append(QString::fromLatin1(trait.name));
    }

    // A working site loads its parts within 1.5 s. Sites with a refusal or fault may take up to 6
    // s.
    milliseconds max_part_time() const { return site_.kind == NightSite::Ordinary ? 1500ms : 6000ms; }

    /// Returns how late a part loads. Half of the times are short, since some faults only occur if a part changes while
    /// the program reads it.
    milliseconds random_time(const QString& part, milliseconds max_time) {
        // The short limit applies to half of the draws, unless the maximum is shorter anyway:
        // prices of an ordinary site stay below 150 ms in both cases.
        const milliseconds limit = one_in(2) ? std::min<milliseconds>(800ms, max_time) : max_time;
        // Gives 50 to 799 ms for a limit of 800 ms. The limit must be above 50 ms, or the
        // remainder would be taken by zero.
        const milliseconds time = 50ms + random_() % (limit - 50ms).count() * 1ms;
        site_.traits.append(u"%1 after %2 ms"_s.arg(part).arg(time.count()));
        return time;
    }

    // Shared with the caller, who continues with the generator's state after the maker's draws.
    std::mt19937& random_;
    NightSite site_;
};

}  // namespace

NightSite random_site_for_upload(std::mt19937& random, bool is_angular) {
    SiteMaker maker(random, is_angular);
    // Of ten values, 0 gives a refusal, 1 to 4 give a fault, and 5 to 9 leave the site ordinary.
    // No parts load late here, apart from what a fault itself delays.
    const unsigned choice = random() % 10;
    if (choice == 0)
        maker.add_refusal();
    else if (choice < 5)
        maker.add_fault();
    maker.add_habits();
    return maker.site();
}

NightSite random_site_for_edit(std::mt19937& random, bool is_angular, const QStringList& offers) {
    SiteMaker maker(random, is_angular);
    // Half of the edits meet a refusal with late parts, a third an ordinary site with late parts,
    // and a sixth another fault.
    const unsigned choice = random() % 6;
    if (choice < 3) {
        // Comes before the late parts, so that they get the longer limits: 6 s, and 1 s for
        // prices.
        maker.add_refusal();
        maker.load_in_parts(offers);
    } else if (choice < 5) {
        // The kind is still Ordinary here, so prices are replaced within 150 ms and the other
        // parts arrive within 1.5 s.
        maker.load_in_parts(offers);
    } else {
        // A fault is combined with late offers at most, not with the other late parts. These could
        // overwrite its switches: "shows default prices first" uses the same delay as late prices.
        maker.add_fault();
        // Not with a page that shows an old state: it would always save the design without the added product.
        if (!is_angular && maker.site().switches.edit_delay == 0ms && maker.one_in(3)) maker.load_offers_late(offers);
    }
    maker.add_habits();
    // Returns a copy, since the maker and its site end with this function.
    return maker.site();
}
