#pragma once

#include "foundation/json.h"
#include "foundation/ordered_map.h"
#include "practice_modes.h"

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <chrono>
#include <optional>

/// What a test can make the marketplace do. A page takes its switches over when it is opened; those that concern the
/// server (signing in, saving) act at once.
struct PracticeSwitches {
    std::chrono::milliseconds load_delay{0};       ///< before the server answers with a page
    std::chrono::milliseconds form_delay{0};       ///< before the server answers an edit page's request for its design
    std::chrono::milliseconds element_delay{100};  ///< before something new appears on a page
    std::chrono::milliseconds creation_time{300};  ///< how long "Creating products" takes after publishing

    bool needs_sign_in = true;
    bool refuse_sign_in = false;    ///< however right the password is
    bool redirects_guests = false;  ///< whatever somebody sends who is signed out ends at the sign-in page
    bool continue_shopping_page = false;
    bool code_page = false;
    bool offer_page = false;       ///< "Add a phone number?", when one is signed in already
    bool foreign_sign_in = false;  ///< guests are led to a plain http page of another host that asks for the login
    bool decoys = false;           ///< a link "Create" on the sign-in pages, a field named "email" on all others
    QString remembered_email;      ///< already in the field when the sign-in page opens
    bool asks_for_email = true;    ///< no: the site knows who signs in, and begins with the password

    QStringList missing;  ///< CSS selectors of what the pages leave out: "price-editor[data-market=DE]"
    QString alert;        ///< a message box that opens with every page and dialog

    std::chrono::milliseconds upload_time{0};    ///< for each file; meanwhile nothing can be saved
    std::chrono::milliseconds transfer_time{0};  ///< before a file that was sent, or each piece of it, has arrived
    std::chrono::milliseconds upload_pause{0};   ///< from one file that the server takes to the next
    bool deaf_at_first = false;                  ///< a page does not hear of the first file that it gets
    QString closed_publishing;                   ///< what the page says once texts are typed; its button stays off then
    std::chrono::milliseconds save_time{0};      ///< before the server answers
    int save_status = 200;                       ///< with which the server answers; from 400 on nothing is saved
    int creation_requests = 0;                   ///< that the page sends while it creates products, with pauses between
    int publication_status = 200;                ///< with which the server answers the number
    std::optional<practice::EarlierSave> publishes_by_number;

    std::optional<practice::PieceMethod> piece_method;  ///< for each file; none: it is sent whole
    std::chrono::milliseconds piece_pause{0};           ///< after each piece
    std::chrono::milliseconds join_time{0};             ///< before the server has joined them
    bool ends_early = false;                            ///< the end of publishing shows before the server has answered
    std::optional<practice::RequestWay> request_way;
    bool hides_requests = false;  ///< a design's page comes at another address and uses a stored `fetch`, too

    // What pages tell of their visitors.
    bool notes_clicks = false;                      ///< in beacons, which want no answer
    std::chrono::milliseconds click_note_delay{0};  ///< between a click and its note, a `fetch`; 0: there is none
    bool reports_errors = false;  ///< and clicks, to a foreign host, by a `fetch` that nobody has wrapped

    std::optional<practice::RequiredField> required_field;  ///< a new field, without which nothing is sent
    std::optional<practice::SideRequest> side_request;      ///< the page sends one beside each save

    std::chrono::milliseconds dialog_time{0};  ///< during which the boxes of the product dialog come, one by one
    bool lazy_boxes = false;                   ///< they come when the last one is scrolled to
    practice::BoxMark box_mark = practice::BoxMark::Box;
    std::chrono::milliseconds editor_stays{0};  ///< how long a product's editor stays when the next one is asked for
    std::chrono::milliseconds price_delay{0};   ///< between an editor and its price fields
    std::chrono::milliseconds own_prices{0};    ///< in which price fields show the site's own, before the design's
    std::chrono::milliseconds conversion{0};    ///< after which all prices follow the one typed for the US; 0: never
    bool formats_prices = false;                ///< "2,500" for 2500.0, but not while somebody types
    bool refuse_more_artwork = false;           ///< any but the design's own
    bool refuse_artwork = false;

    OrderedMap<practice::OddField> odd_fields;     ///< of the listing form, by language and name: "de title"
    QString page_language = QStringLiteral("en");  ///< whose section comes first in the listing form
    bool keeps_address = false;                    ///< publishing a new design leaves the browser at "/designs/new"
    int design_links = 0;  ///< links to edit pages after publishing: to the new design first, then to others

    // Sites that let one believe in a save that never was.
    QByteArray refusal;                          ///< nothing is saved; this is the answer, with status 200
    bool saves_early = false;                    ///< a new design from its artwork on, at an address of its own
    bool address_first = false;                  ///< a new design has its address in the browser before it is saved
    std::chrono::milliseconds check_time{0};     ///< between the check of an entry, which is a note, and its save
    bool one_address = false;                    ///< the page sends saves and notes to the same address
    bool other_host = false;                     ///< it sends both to "api.localhost"
    std::chrono::milliseconds note_pause{0};     ///< between the notes that each page sends all the time
    bool answers_publication_by_a_page = false;  ///< the edit page, to which the request is led

    // Sites that change what was entered, or don't take it.
    bool redraws_boxes = false;                               ///< those of dialog and editor, after each click on one
    std::optional<practice::ProductRedraw> redraws_products;  ///< once texts were typed
    QString added_product;             ///< comes along when the product dialog closes first: "TOTE_BAG-US"
    bool hidden_twins = false;         ///< before each text and price field, with the same name
    bool controls_texts = false;       ///< as forms do that are made with React
    bool offers_last_texts = false;    ///< a new design begins with the texts of the last one
    bool titles_by_file = false;       ///< it begins with the name of its artwork's file as title
    bool keeps_front_artwork = false;  ///< its delete button does nothing
    bool digits_only = false;          ///< the price field for Japan takes nothing else: "2500.0" becomes "25000"
    std::optional<practice::UploadFault> first_upload;  ///< of a browser tab
    QString survey;                 ///< covers this part of a page, a CSS selector, until somebody closes it
    bool polite_survey = false;     ///< its button says "No, thanks"
    bool asks_for_cookies = false;  ///< the survey does, and only an answer closes it

    // Sites that are right, but show a save in their own way.
    bool null_errors = false;            ///< each answer to a save has an "error" that is null
    bool rounds_prices = false;          ///< to whole numbers
    bool curls_quotes = false;           ///< ’ for ' and “ for " in every text
    bool leads_drafts_home = false;      ///< to the overview of all designs, once one is saved
    bool new_picture_addresses = false;  ///< no picture is ever at the same address twice
    QStringList translated_languages;    ///< get the site's own texts after each save, whatever was written there
    std::chrono::milliseconds new_design_delay{0};  ///< before the pages know a new design
    std::chrono::milliseconds edit_delay{0};        ///< before they show an edit; until then its old state
    bool published_without_form = false;            ///< the edit page of a published design has nothing to edit

    // Sites that are right, but make it hard to correct a design.
    std::chrono::milliseconds products_delay{0};  ///< before an edit page knows its design's products: all look free
    std::chrono::milliseconds deaf_time{0};       ///< in which a design's page loses every click, from its opening on
    bool reviews_designs = false;                 ///< nobody can change a published one while this is on
    bool saves_only_changes = false;              ///< nothing can be saved while a design is as it was saved before
    std::optional<practice::PriceLock> saved_prices;
    std::optional<practice::PriceLock> added_prices;  ///< of countries that an edit adds, at the site's own price
    QStringList late_boxes;  ///< "ZIP_HOODIE-US": `products_delay` is only for these, and the others are there at once
};

/// What the pages have to know of them.
Json settings_for_pages(const PracticeSwitches& switches);
