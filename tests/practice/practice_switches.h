#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "practice_modes.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <chrono>
#include <optional>

/// Configurable behavior of the practice marketplace. Changes to the server's behavior, such as signing in and saving,
/// take effect immediately. Changes to the pages' behavior take effect when a page is loaded.
struct PracticeSwitches {
    std::chrono::milliseconds load_delay{0};       ///< delay before the server sends a page
    std::chrono::milliseconds form_delay{0};       ///< delay before the server sends the design to an edit page
    std::chrono::milliseconds element_delay{100};  ///< delay before new elements appear on a page
    std::chrono::milliseconds creation_time{300};  ///< how long pages show "Creating products" after publishing

    /// Shows designs on the page in `angular_page`. Of the switches that change the behavior of pages, it has only
    /// `missing` and those for language sections and artwork faults. The server's switches work as usual.
    bool angular_page = false;

    bool needs_sign_in = true;
    bool refuse_sign_in = false;    ///< rejects even the correct password
    bool redirects_guests = false;  ///< redirects API requests of signed-out users to sign-in instead of rejecting them
    bool asks_for_characters = false;  ///< also requires the characters in a picture once the password was submitted
    bool continue_shopping_page = false;
    bool code_page = false;
    bool offer_page = false;       ///< shows "Add a phone number?" after signing in
    bool foreign_sign_in = false;  ///< redirects signed-out users to a phishing page on another host
    bool decoys = false;           ///< adds a link "Create" to sign-in pages and a field named "email" to all others
    QString remembered_email;      ///< prefilled email on the sign-in page
    bool asks_for_email = true;    ///< if false, signing in starts with the password

    QStringList missing;  ///< CSS selectors of elements that the pages omit, such as "price-editor[data-market=DE]"
    QString alert;        ///< text of an alert that opens with every page and dialog

    std::chrono::milliseconds upload_delay{0};   ///< delay before a file is sent; saving is disabled until it arrives
    std::chrono::milliseconds transfer_time{0};  ///< time needed to transfer a file, or each piece of one
    std::chrono::milliseconds upload_pause{0};   ///< time after an upload during which the server rejects others
    bool ignores_first_file = false;             ///< each page ignores the first selected file
    QString publishing_error;  ///< error that appears when the user enters anything, and disables the Publish button
    std::chrono::milliseconds save_delay{0};  ///< delay before the server processes a save
    int save_status = 200;                    ///< HTTP status of the response to a save; from 400 on, nothing is saved
    std::optional<practice::SaveFault> save_fault;  ///< if set, saves and publications get no response
    int creation_requests = 0;     ///< number of analytics requests while pages show "Creating products"
    int publication_status = 200;  ///< HTTP status of the response to publishing if `publishes_by_id` is set
    /// If set, pages publish a design with two requests: the first one saves it, and the second one publishes it by its
    /// ID. The value determines when the first one is sent. If nullopt, a single request saves and publishes the
    /// design.
    std::optional<practice::SaveTime> publishes_by_id;

    /// HTTP method by which pages upload files in pieces. If nullopt, they upload each file as a whole.
    std::optional<practice::PieceMethod> piece_method;
    std::chrono::milliseconds piece_pause{0};  ///< pause after uploading each piece of a file
    std::chrono::milliseconds join_time{0};    ///< time that the server needs to join the pieces of a file
    bool confirms_early = false;               ///< pages confirm publishing before the server has responded
    /// How pages send requests with `fetch`. If nullopt, they use XMLHttpRequest instead.
    std::optional<practice::FetchVariant> fetch_variant;
    /// Prevents the program from recording requests. To record them, the program replaces the browser's `fetch`
    /// function as soon as a page under "/designs/" opens. Therefore, these pages open under "/?page=…" instead, copy
    /// the original function before it is replaced, and send their requests with the copy.
    bool hides_requests = false;

    bool sends_click_beacons = false;  ///< reports each click with sendBeacon(), which returns no response
    /// Delay before a page reports a click with an analytics request. If 0, pages don't report clicks this way.
    std::chrono::milliseconds click_report_delay{0};
    /// Pages report errors and clicks to another host. They send these reports with the browser's original `fetch`, not
    /// with the replacement by which the program records requests.
    bool reports_errors = false;

    /// If set, pages have a field that must be filled in before saving. The value determines how they report that it is
    /// empty.
    std::optional<practice::RequiredField> required_field;
    /// Outcome of the analytics request that pages send with each save. If nullopt, they send none.
    std::optional<practice::AnalyticsOutcome> analytics_outcome;

    std::chrono::milliseconds dialog_time{0};  ///< time that the product dialog takes to add its rows one by one
    bool lazy_boxes = false;                   ///< adds more checkboxes only when the last row is scrolled into view
    bool boxes_for_all_markets = false;        ///< adds a checkbox for all markets of a product
    practice::BoxMark box_mark = practice::BoxMark::Box;
    std::chrono::milliseconds editor_close_delay{0};  ///< delay before another product's editor replaces the open one
    std::chrono::milliseconds price_delay{0};         ///< delay before an editor shows its price fields
    /// Time during which price fields show default prices, not the design's.
    std::chrono::milliseconds default_prices_time{0};
    /// Time during which the editor of a saved design shows default artwork settings: no artwork, full size, and the
    /// product's default background color.
    std::chrono::milliseconds default_print_time{0};
    std::chrono::milliseconds texts_delay{0};  ///< time during which the text fields of a saved design are empty
    /// Delay before a new US price changes the prices of all other markets. If 0, those prices stay the same.
    std::chrono::milliseconds price_conversion_delay{0};
    bool formats_prices = false;          ///< shows "2,500" for 2500.0 except while the user types
    bool refuse_product_artwork = false;  ///< rejects artwork for individual products
    bool refuse_artwork = false;
    /// Fault of a design's own artwork. If set, products can't be selected until the design has artwork.
    std::optional<practice::ArtworkFault> artwork_fault;
    std::optional<practice::ArtworkFault> product_artwork_fault;  ///< fault of artwork for individual products
    std::chrono::milliseconds artwork_delay{10000};  ///< delay before artwork with the fault `Late` appears
    /// Time after which messages about uploaded artwork disappear. If 0, they stay.
    std::chrono::milliseconds artwork_message_time{0};

    OrderedMap<practice::OddField> odd_fields;     ///< fields that change or reject input, by names such as "de title"
    QString page_language = QStringLiteral("en");  ///< language of the listing form's first section
    bool starts_with_closed_sections = false;      ///< even the form's first section is closed at first
    bool opens_one_section = false;                ///< opening a language's section closes the others
    bool keeps_closed_sections = false;            ///< closed sections stay in the page, but hidden
    bool keeps_address = false;                    ///< publishing a new design leaves the browser at "/designs/new"
    int design_links = 0;  ///< number of edit links shown after publishing; the first one is the new design's

    // Behavior that can make a design look saved although it isn't
    QByteArray refusal;          ///< JSON response that rejects saves with status 200; if empty, saves are accepted
    bool autosaves = false;      ///< autosaves a new design as a draft once it has artwork
    bool address_first = false;  ///< shows a new design's edit URL before saving it
    std::chrono::milliseconds validation_time{0};  ///< time from a validation request, which saves nothing, to the save
    bool uses_single_url = false;                  ///< uses the same URL for saving, publishing and analytics
    bool other_host = false;  ///< uses the host "api.localhost" for saving, publishing and analytics
    /// Interval at which pages send analytics requests. 0 disables these regular requests, but not those that other
    /// switches cause, such as `creation_requests`.
    std::chrono::milliseconds analytics_interval{0};
    bool redirects_publication = false;  ///< redirects the publishing request to the edit page

    // Behavior that changes or ignores input
    int min_scale = 1;              ///< lowest value of the slider for the artwork's scale, in percent
    bool scales_by_factor = false;  ///< the slider shows the scale as a factor up to 1, not in percent
    bool redraws_boxes = false;     ///< replaces all checkboxes on the page after each click on one of them
    /// If set, typing texts redraws all products. The value determines which of their settings are lost.
    std::optional<practice::ProductRedraw> redraws_products;
    /// Product and market that the page adds when the user selects products for the first time, such as "TOTE_BAG-US".
    QString added_product;
    bool resets_confirmed_products = false;  ///< confirming the product dialog resets the settings of all products
    bool resets_color_picker = false;        ///< the color picker always opens with the product's default color
    bool hidden_duplicates = false;          ///< puts a hidden field of the same name before each text and price field
    bool controls_texts = false;             ///< reverts texts set by scripts, as React's controlled inputs do
    bool offers_last_texts = false;          ///< fills a new design with the texts of the last one
    bool suggests_title = false;             ///< suggests the artwork's file name as the title
    bool keeps_front_artwork = false;        ///< the delete button for front artwork does nothing
    bool keeps_delete_buttons = false;       ///< each side has a delete button, even without artwork
    bool removes_used_fields = false;        ///< a side has no upload field while it has artwork
    bool digits_only = false;  ///< the price field for Japan accepts only digits: "2500.0" becomes "25000"
    std::optional<practice::UploadFault> first_upload;  ///< makes the first upload in each browser tab fail
    QString survey_target;       ///< CSS selector of an element covered by a survey that the user must close
    bool polite_survey = false;  ///< the survey is closed by "No, thanks" instead of "×"
    /// Shows a cookie prompt instead of the survey. Only an answer closes the prompt.
    bool shows_cookie_prompt = false;

    // Behavior that can make a correctly saved design look unsaved or different
    bool null_errors = false;               ///< adds `"error": null` to each response to a save
    bool rounds_prices = false;             ///< rounds prices to whole numbers
    bool curls_quotes = false;              ///< replaces ' with ’ and " with “ in all texts
    bool returns_home_after_draft = false;  ///< opens the overview of all designs after saving a draft
    bool new_picture_addresses = false;     ///< gives artwork a new URL whenever it is shown
    QStringList translated_languages;       ///< languages whose texts are replaced by translations after each save
    std::chrono::milliseconds new_design_delay{0};  ///< delay before pages show a new design
    std::chrono::milliseconds edit_delay{0};        ///< delay before pages show an edit instead of the previous version
    bool published_without_form = false;            ///< the edit page of a published design has no form

    // Behavior that hinders changes to a saved design
    std::chrono::milliseconds products_delay{0};      ///< delay before an edit page shows which products are selected
    std::chrono::milliseconds ignores_clicks_for{0};  ///< time during which a newly opened design page ignores clicks
    bool reviews_designs = false;                     ///< prevents changes to published designs, as during a review
    bool saves_only_changes = false;                  ///< disables saving while a design has no unsaved changes
    std::optional<practice::PriceLock> saved_price_lock;  ///< locks the prices of markets that the saved design has
    std::optional<practice::PriceLock> added_price_lock;  ///< locks the default prices of markets that an edit adds
    /// Checkboxes that `products_delay` affects, by product and market, such as "ZIP_HOODIE-US". If empty, it affects
    /// all checkboxes.
    QStringList late_boxes;
};

/// Returns the settings that the pages' scripts read.
Json settings_for_pages(const PracticeSwitches& switches);
