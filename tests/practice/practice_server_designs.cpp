#include "practice_json.h"
#include "practice_server.h"

using namespace Qt::StringLiterals;
using httplib::Request;
using httplib::Response;

namespace {

PracticeTexts with_curled_quotes(PracticeTexts texts) {
    for (QString* const text : {&texts.brand, &texts.title, &texts.bullet_1, &texts.bullet_2, &texts.description})
        text->replace(u'\'', u'’').replace(u'"', u'“');
    return texts;
}

/// Returns the design with the changes that the marketplace makes by itself when saving.
PracticeDesign adapted(PracticeDesign design, const PracticeSwitches& switches) {
    if (switches.rounds_prices)
        for (PracticeProduct& product : design.products)
            for (const QString& market : product.prices.keys())
                product.prices.set(market, QString::number(qRound(product.prices.value(market).toDouble())));
    if (switches.curls_quotes)
        for (const QString& language : design.texts.keys())
            design.texts.set(language, with_curled_quotes(design.texts.value(language)));
    for (const QString& language : switches.translated_languages)
        design.texts.set(language, {.brand = u"Brand (%1)"_s.arg(language), .title = u"Title (%1)"_s.arg(language)});
    return design;
}

}  // namespace

void PracticeSite::Server::route_designs() {
    http.Get("/api/catalog",
             when_signed_in([this](const Request&, Response& response) { respond(response, catalog); }));
    http.Get("/api/designs", when_signed_in([this](const Request&, Response& response) {
                 Json visible = Json::array();
                 for (const PracticeDesign& stored : designs.all())
                     if (const auto design = visible_design(stored.id))
                         visible.push_back(practice_json::from_design(*design, files));
                 respond(response, visible);
             }));
    http.Get("/api/designs/new", when_signed_in([this](const Request&, Response& response) {
                 PracticeDesign design = new_design;
                 if (switches.offers_last_texts && !designs.all().isEmpty()) design.texts = designs.all().last().texts;
                 respond(response, practice_json::from_design(design, files));
             }));
    const auto send_design = when_signed_in([this](const Request& request, Response& response) {
        const QString id = QString::fromStdString(request.matches[1]);
        ++page_loads[id];
        if (const auto design = visible_design(id))
            respond(response, practice_json::from_design(*design, files));
        else
            respond_with_error(response, NOT_FOUND, "There is no such design.");
    });
    http.Get("/api/designs/([^/]+)", delayed(&PracticeSwitches::form_delay, send_design));
    http.Post("/api/(designs|publications|analytics)/[^/]+", [this](const Request& request, Response& response) {
        handle_post(request, response, QString::fromStdString(request.path), Json::parse(request.body));
    });
    http.Post("/api/all", [this](const Request& request, Response& response) {
        const Json sent = Json::parse(request.body);
        handle_post(request, response, json::to_text(sent.at("address")), sent.at("content"));
    });
    http.Post("/api/survey", when_signed_in([this](const Request&, Response& response) {
                  ++answered_surveys;
                  respond(response, Json::object());
              }));
}

/// Handles a save, publication or analytics request. `path` identifies the kind of request. It differs from the
/// request's own path if the pages are set to use one URL for all kinds.
void PracticeSite::Server::handle_post(const Request& request, Response& response, const QString& path,
                                       const Json& content) {
    response.set_header("Access-Control-Allow-Origin", "*");  // for requests to the site's other host names
    const QString name = path.section(u'/', -1);
    if (path.startsWith(u"/api/analytics/")) {
        handle_analytics(name, response);
        return;
    }
    wait(&PracticeSwitches::save_delay);
    std::unique_lock lock(mutex);
    if (switches.save_fault) {
        changed.wait(lock, [this] { return is_closing || !switches.save_fault; });
        respond_with_error(response, SERVER_ERROR, "The request took too long.");
        return;
    }
    if (!check_signed_in(request, response)) return;
    if (path.startsWith(u"/api/publications/"))
        publish_design(name, response);
    else
        save_design(name, content, response);
}

void PracticeSite::Server::handle_analytics(const QString& kind, Response& response) {
    if (kind == practice::name_of(practice::AnalyticsOutcome::Refused)) {
        respond_with_error(response, BAD_REQUEST, "Analytics are disabled.");
    } else if (kind == practice::name_of(practice::AnalyticsOutcome::Unanswered)) {
        std::unique_lock lock(mutex);
        changed.wait(lock, [this] { return is_closing; });
    } else {
        respond(response, Json::object());
    }
}

std::optional<PracticeDesign> PracticeSite::Server::visible_design(const QString& id) const {
    const PracticeDesign* const stored = designs.find(id);
    if (!stored) return std::nullopt;
    const auto save = last_saves.constFind(id);
    if (save == last_saves.cend()) return *stored;
    const auto delay = save->previous ? switches.edit_delay : switches.new_design_delay;
    return std::chrono::steady_clock::now() - save->time < delay ? save->previous : *stored;
}

void PracticeSite::Server::save_design(const QString& id, const Json& entry, Response& response) {
    if (switches.save_status >= BAD_REQUEST) {
        respond_with_error(response, switches.save_status, "We could not save your design. Try again later.");
        return;
    }
    if (!switches.refusal.isEmpty()) {
        respond(response, json::parse(switches.refusal));
        return;
    }
    const PracticeDesign* const stored = designs.find(id);
    if (!stored && id != u"new"_s && !switches.address_first) {
        respond_with_error(response, NOT_FOUND, "There is no such design.");
        return;
    }
    if (switches.reviews_designs && stored && stored->action == u"publish") {
        respond_with_error(response, BAD_REQUEST, "This design is under review.");
        return;
    }

    PracticeDesign design = practice_json::to_design(entry, files);
    design.id = id == u"new"_s ? QString() : id;
    design.saves = stored ? stored->saves + 1 : 1;
    const Save save{visible_design(id), std::chrono::steady_clock::now()};
    const PracticeDesign& saved = designs.save(adapted(std::move(design), switches));
    last_saves.insert(saved.id, save);
    if (switches.redirects_publication && saved.action == u"publish") {
        response.set_redirect(u"/designs/%1/edit"_s.arg(saved.id).toStdString());
        return;
    }
    Json content = practice_json::from_design(saved, files);
    if (switches.null_errors) content["error"] = nullptr;
    respond(response, content);
}

void PracticeSite::Server::publish_design(const QString& id, Response& response) {
    if (switches.publication_status >= BAD_REQUEST) {
        respond_with_error(response, switches.publication_status, "We could not publish your design. Try again later.");
        return;
    }
    PracticeDesign design = *designs.find(id);
    design.action = u"publish"_s;
    designs.save(std::move(design));
    respond(response, Json::object());
}

void PracticeSite::Server::route_files() {
    const auto store_file = when_signed_in([this](const Request& request, Response& response) {
        const bool is_for_product = !request.get_param_value("place").empty();
        if (switches.refuse_artwork || (switches.refuse_product_artwork && is_for_product) ||
            request.get_param_value("fault") == practice::name_of(practice::UploadFault::Refused)) {
            respond_with_error(response, BAD_REQUEST, "We can't take this artwork.");
            return;
        }
        if (request.get_param_value("fault") == practice::name_of(practice::ArtworkFault::ServerRefuses)) {
            respond(response, {{"error", "The artwork must have a transparent background."}});
            return;
        }
        const auto now = std::chrono::steady_clock::now();
        if (last_upload && now - *last_upload < switches.upload_pause) {
            respond_with_error(response, TOO_MANY_REQUESTS, "You can upload one file a minute.");
            return;
        }
        last_upload = now;
        const std::string upload_name = request.get_param_value("pieces");
        const std::string& bytes = upload_name.empty() ? request.body : pieces[upload_name];
        const QString id = files.save(QByteArray::fromStdString(bytes));
        respond(response, {{"id", id.toStdString()}, {"name", request.get_param_value("name")}});
    });
    http.Post("/api/files", [this, store_file](const Request& request, Response& response) {
        if (request.get_param_value("pieces").empty()) wait(&PracticeSwitches::transfer_time);
        store_file(request, response);
    });
    const auto store_piece = when_signed_in([this](const Request& request, Response& response) {
        const bool is_form = request.has_file("piece");
        pieces[request.matches[1]] += is_form ? request.get_file_value("piece").content : request.body;
        respond(response, Json::object());
    });
    const auto handle_piece = delayed(&PracticeSwitches::transfer_time, store_piece);
    http.Put("/api/pieces/([^/]+)/.*", handle_piece);
    http.Post("/api/pieces/([^/]+)/.*", handle_piece);
    http.Post("/api/joined-pieces", delayed(&PracticeSwitches::join_time, [](const Request&, Response& response) {
                  respond(response, Json::object());
              }));
    http.Get("/files/([^/]+)", when_signed_in([this](const Request& request, Response& response) {
                 response.set_content(files.bytes(QString::fromStdString(request.matches[1])).toStdString(),
                                      "image/png");
             }));
}
