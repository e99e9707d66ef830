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

/// What the marketplace makes of an entry by itself.
PracticeDesign adapted(PracticeDesign design, const PracticeSwitches& switches) {
    for (PracticeProduct& product : design.products)
        for (const QString& market : product.prices.keys())
            if (switches.rounds_prices)
                product.prices.set(market, QString::number(qRound(product.prices.value(market).toDouble())));
    for (const QString& language : design.texts.keys())
        if (switches.curls_quotes) design.texts.set(language, with_curled_quotes(design.texts.value(language)));
    for (const QString& language : switches.translated_languages)
        design.texts.set(language, {.brand = u"Brand (%1)"_s.arg(language), .title = u"Title (%1)"_s.arg(language)});
    return design;
}

}  // namespace

void PracticeSite::Server::route_designs() {
    http.Get("/api/catalogue",
             for_members([this](const Request&, Response& response) { answer(response, catalogue); }));
    http.Get("/api/designs", for_members([this](const Request&, Response& response) {
                 Json all = Json::array();
                 for (const PracticeDesign& design : designs.all())
                     if (const auto known = shown(design.id)) all.push_back(practice_json::from_design(*known, files));
                 answer(response, all);
             }));
    http.Get("/api/designs/new", for_members([this](const Request&, Response& response) {
                 PracticeDesign design = new_design;
                 if (switches.offers_last_texts && !designs.all().isEmpty()) design.texts = designs.all().last().texts;
                 answer(response, practice_json::from_design(design, files));
             }));
    const auto show_design = for_members([this](const Request& request, Response& response) {
        const QString id = QString::fromStdString(request.matches[1]);
        ++openings[id];
        const std::optional<PracticeDesign> known = shown(id);
        if (!known) return refuse(response, not_found, "There is no such design.");
        answer(response, practice_json::from_design(*known, files));
    });
    http.Get("/api/designs/([^/]+)", after(&PracticeSwitches::form_delay, show_design));
    http.Post("/api/(designs|publications|notes)/[^/]+", [this](const Request& request, Response& response) {
        take(request, response, QString::fromStdString(request.path), Json::parse(request.body));
    });
    http.Post("/api/all", [this](const Request& request, Response& response) {
        const Json sent = Json::parse(request.body);
        take(request, response, json::to_text(sent.at("address")), sent.at("content"));
    });
    http.Post("/api/survey", for_members([this](const Request&, Response& response) {
                  ++answered_surveys;
                  answer(response, Json::object());
              }));
}

/// An entry or a note, however it came.
void PracticeSite::Server::take(const Request& request, Response& response, const QString& address,
                                const Json& content) {
    response.set_header("Access-Control-Allow-Origin", "*");  // it may have come from another host's page
    const QString name = address.section(u'/', -1);
    if (address.startsWith(u"/api/notes/")) return take_note(name, response);
    wait(&PracticeSwitches::save_time);
    const std::lock_guard lock(mutex);
    if (!lets_in(request, response)) return;
    if (address.startsWith(u"/api/publications/")) return publish_design(name, response);
    save_design(name, content, response);
}

void PracticeSite::Server::take_note(const QString& kind, Response& response) {
    if (kind == practice::name_of(practice::SideRequest::Refused))
        return refuse(response, bad_request, "We don't want to know.");
    if (kind != practice::name_of(practice::SideRequest::Unanswered)) return answer(response, Json::object());
    std::unique_lock lock(mutex);
    closing_now.wait(lock, [this] { return closing; });
}

std::optional<PracticeDesign> PracticeSite::Server::shown(const QString& id) const {
    const PracticeDesign* const known = designs.find(id);
    if (!known) return std::nullopt;
    const auto save = last_saves.constFind(id);
    if (save == last_saves.cend()) return *known;
    const auto delay = save->shown_before ? switches.edit_delay : switches.new_design_delay;
    return std::chrono::steady_clock::now() - save->time < delay ? save->shown_before : *known;
}

void PracticeSite::Server::save_design(const QString& id, const Json& entry, Response& response) {
    if (switches.save_status >= bad_request)
        return refuse(response, switches.save_status, "We could not save your design. Try again later.");
    if (!switches.refusal.isEmpty()) return answer(response, json::parse(switches.refusal));
    const PracticeDesign* const known = designs.find(id);
    if (!known && id != u"new"_s && !switches.address_first)
        return refuse(response, not_found, "There is no such design.");
    if (switches.reviews_designs && known && known->action == u"publish")
        return refuse(response, bad_request, "This design is under review.");

    PracticeDesign design = practice_json::to_design(entry, files);
    design.id = id == u"new"_s ? QString() : id;
    design.saves = known ? known->saves + 1 : 1;
    const Save save{shown(id), std::chrono::steady_clock::now()};
    const PracticeDesign& kept = designs.keep(adapted(std::move(design), switches));
    last_saves.insert(kept.id, save);
    if (switches.answers_publication_by_a_page && kept.action == u"publish")
        return response.set_redirect(u"/designs/%1/edit"_s.arg(kept.id).toStdString());
    Json saved = practice_json::from_design(kept, files);
    if (switches.null_errors) saved["error"] = nullptr;
    answer(response, saved);
}

void PracticeSite::Server::publish_design(const QString& id, Response& response) {
    if (switches.publication_status >= bad_request)
        return refuse(response, switches.publication_status, "We could not publish your design. Try again later.");
    PracticeDesign design = *designs.find(id);
    design.action = u"publish"_s;
    designs.keep(std::move(design));
    answer(response, Json::object());
}

void PracticeSite::Server::route_files() {
    const auto keep_file = for_members([this](const Request& request, Response& response) {
        if (switches.refuse_artwork ||
            request.get_param_value("fault") == practice::name_of(practice::UploadFault::Refused) ||
            (switches.refuse_more_artwork && !request.get_param_value("place").empty()))
            return refuse(response, bad_request, "We can't take this artwork.");
        const auto now = std::chrono::steady_clock::now();
        if (last_upload && now - *last_upload < switches.upload_pause)
            return refuse(response, too_many, "You can upload one file a minute.");
        last_upload = now;
        const std::string name = request.get_param_value("pieces");
        const QString id = files.keep(QByteArray::fromStdString(name.empty() ? request.body : pieces[name]));
        answer(response, {{"id", id.toStdString()}, {"name", request.get_param_value("name")}});
    });
    http.Post("/api/files", [this, keep_file](const Request& request, Response& response) {
        if (request.get_param_value("pieces").empty()) wait(&PracticeSwitches::transfer_time);
        keep_file(request, response);
    });
    const auto keep_piece = for_members([this](const Request& request, Response& response) {
        const bool is_form = request.has_file("piece");
        pieces[request.matches[1]] += is_form ? request.get_file_value("piece").content : request.body;
        answer(response, Json::object());
    });
    const auto take_piece = after(&PracticeSwitches::transfer_time, keep_piece);
    http.Put("/api/pieces/([^/]+)/.*", take_piece);
    http.Post("/api/pieces/([^/]+)/.*", take_piece);
    http.Post("/api/joined-pieces", after(&PracticeSwitches::join_time, [](const Request&, Response& response) {
                  answer(response, Json::object());
              }));
    http.Get("/files/([^/]+)", for_members([this](const Request& request, Response& response) {
                 response.set_content(files.bytes(QString::fromStdString(request.matches[1])).toStdString(),
                                      "image/png");
             }));
}
