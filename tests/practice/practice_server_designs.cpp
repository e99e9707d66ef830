#include "practice_json.h"
#include "practice_server.h"

using namespace Qt::StringLiterals;
using httplib::Request;
using httplib::Response;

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
                 answer(response, practice_json::from_design(new_design, files));
             }));
    http.Get("/api/designs/([^/]+)", for_members([this](const Request& request, Response& response) {
                 const std::optional<PracticeDesign> known = shown(QString::fromStdString(request.matches[1]));
                 if (!known) return refuse(response, not_found, "There is no such design.");
                 answer(response, practice_json::from_design(*known, files));
             }));
    const auto save = for_members([this](const Request& request, Response& response) {
        save_design(QString::fromStdString(request.matches[1]), Json::parse(request.body), response);
    });
    http.Post("/api/designs/([^/]+)", [this, save](const Request& request, Response& response) {
        wait(&PracticeSwitches::save_time);
        save(request, response);
    });
    http.Post("/api/events/accepted", [](const Request&, Response& response) { answer(response, Json::object()); });
    http.Post("/api/events/refused",
              [](const Request&, Response& response) { refuse(response, bad_request, "We don't want to know."); });
    http.Post("/api/events/open", [this](const Request&, Response&) {
        std::unique_lock lock(mutex);
        closing_now.wait(lock, [this] { return closing; });
    });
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
    if (!switches.save_error.isEmpty()) return answer(response, {{"error", switches.save_error.toStdString()}});
    const PracticeDesign* const known = designs.find(id);
    if (!known && id != u"new"_s && !switches.address_first)
        return refuse(response, not_found, "There is no such design.");

    PracticeDesign design = practice_json::to_design(entry, files);
    design.id = id == u"new"_s ? QString() : id;
    design.saves = known ? known->saves + 1 : 1;
    const Save save{shown(id), std::chrono::steady_clock::now()};
    const PracticeDesign& kept = designs.keep(std::move(design));
    last_saves.insert(kept.id, save);
    answer(response, practice_json::from_design(kept, files));
}

void PracticeSite::Server::route_files() {
    http.Post(
        "/api/files", for_members([this](const Request& request, Response& response) {
            if (switches.refuse_artwork || (switches.refuse_more_artwork && !request.get_param_value("place").empty()))
                return refuse(response, bad_request, "We can't take this artwork.");
            const QString id = files.keep(QByteArray::fromStdString(request.body));
            answer(response, {{"id", id.toStdString()}, {"name", request.get_param_value("name")}});
        }));
    http.Get("/files/([^/]+)", for_members([this](const Request& request, Response& response) {
                 response.set_content(files.bytes(QString::fromStdString(request.matches[1])).toStdString(),
                                      "image/png");
             }));
}
