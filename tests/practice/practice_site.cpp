#include "practice_site.h"
#include "practice_catalogue.h"
#include "practice_certificate.h"
#include "practice_designs.h"
#include "practice_json.h"
#include "practice_sessions.h"

#include <httplib.h>

#include <QFile>

#include <condition_variable>
#include <mutex>
#include <stdexcept>
#include <thread>

using namespace Qt::StringLiterals;
using httplib::Request;
using httplib::Response;

namespace {

constexpr int bad_request = 400;
constexpr int unauthorized = 401;
constexpr int not_found = 404;
constexpr int server_error = 500;

/// Browsers keep more connections than they use, and each one takes a thread.
constexpr size_t connections = 16;

/// Takes a port that was just given up, but never one in use. Left to itself, the library would share it, and each
/// site would get some of the other's visitors.
void claim_port(socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, reinterpret_cast<const char*>(&yes), sizeof(yes));
}

QString session_cookie(const Request& request) {
    for (const QString& cookie : QString::fromStdString(request.get_header_value("Cookie")).split(u"; "_s))
        if (cookie.startsWith(u"session="_s)) return cookie.mid(8);
    return {};
}

/// Read anew for every visit: whoever changes the pages only has to reload them.
QByteArray application_page() {
    QFile file(QStringLiteral(PRACTICE_SITE_FOLDER "/index.html"));
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("The pages are not where they were built from.");
    return file.readAll();
}

void answer(Response& response, const Json& json) { response.set_content(json.dump(), "application/json"); }

void refuse(Response& response, int status, const char* reason) {
    response.status = status;
    answer(response, {{"error", reason}});
}

}  // namespace

struct PracticeSite::Server {
    Server(int wanted_port, const QString& folder);
    ~Server();

    void route_pages();
    void route_sign_in();
    void route_designs();
    void route_files();

    void wait(std::chrono::milliseconds PracticeSwitches::*time);
    void open_page(const Request& request, Response& response, bool for_members);
    void save_design(const Request& request, Response& response);
    Json page_settings(const QString& cookie) const;
    httplib::Server::Handler for_members(httplib::Server::Handler handler);

    PracticeCertificate certificate;
    httplib::SSLServer http{certificate.certificate(), certificate.key()};
    int port = 0;

    std::mutex mutex;  ///< guards everything below
    std::condition_variable closing_now;
    bool closing = false;
    PracticeSwitches switches;
    PracticeSessions sessions;
    PracticeFiles files;
    PracticeDesigns designs;
    const Json catalogue;
    const PracticeDesign new_design = practice_catalogue::new_design();

    std::thread thread;
};

PracticeSite::Server::Server(int wanted_port, const QString& folder)
    : files(folder.isEmpty() ? folder : folder + u"/files"_s),
      designs(folder, files),
      catalogue(practice_catalogue::to_json(files)) {
    http.new_task_queue = [] { return new httplib::ThreadPool(connections); };
    http.set_tcp_nodelay(true);
    http.set_socket_options(claim_port);
    http.set_keep_alive_max_count(1000);
    http.set_keep_alive_timeout(1);
    http.set_default_headers({{"Cache-Control", "no-store"}});
    http.set_exception_handler([](const Request&, Response& response, std::exception_ptr failure) {
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& error) {
            refuse(response, server_error, error.what());
        }
    });
    route_pages();
    route_sign_in();
    route_designs();
    route_files();

    port = wanted_port;
    if (wanted_port == 0) port = http.bind_to_any_port("127.0.0.1");
    if (port <= 0 || (wanted_port != 0 && !http.bind_to_port("127.0.0.1", wanted_port)))
        throw std::runtime_error("Port " + std::to_string(wanted_port) +
                                 " is taken, perhaps by a practice run that is still open.");
    thread = std::thread([this] { http.listen_after_bind(); });
    while (!http.is_running()) std::this_thread::yield();
}

PracticeSite::Server::~Server() {
    {
        const std::lock_guard lock(mutex);
        closing = true;
    }
    closing_now.notify_all();
    http.stop();
    thread.join();
}

/// Every page is the same small application; the browser's address tells it what to show.
void PracticeSite::Server::route_pages() {
    http.set_mount_point("/site", PRACTICE_SITE_FOLDER);
    const auto page = [this](bool for_members) {
        return [this, for_members](const Request& request, Response& response) {
            open_page(request, response, for_members);
        };
    };
    http.Get("/", page(true));
    http.Get("/designs/new", page(true));
    http.Get("/designs/([^/]+)/edit", page(true));
    http.Get("/signin(/[a-z-]+)?", page(false));
}

void PracticeSite::Server::open_page(const Request& request, Response& response, bool for_members) {
    wait(&PracticeSwitches::load_delay);
    const std::lock_guard lock(mutex);
    QString cookie = session_cookie(request);
    if (!sessions.knows(cookie)) {
        cookie = sessions.open();
        response.set_header("Set-Cookie", "session=" + cookie.toStdString() + "; Path=/; Secure; HttpOnly");
    }
    if (for_members && switches.needs_sign_in && !sessions.is_signed_in(cookie)) {
        response.set_redirect(sessions.first_page(cookie, switches).toStdString());
        return;
    }
    response.set_content(application_page().toStdString(), "text/html");
}

void PracticeSite::Server::route_sign_in() {
    http.Post("/signin(/[a-z-]+)?", [this](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        const PracticeSessions::Answer result = sessions.enter(
            session_cookie(request), QString::fromStdString(request.path), Json::parse(request.body), switches);
        answer(response, {{"next", result.next.toStdString()}, {"error", result.error.toStdString()}});
    });
    http.Get("/api/page", [this](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        answer(response, page_settings(session_cookie(request)));
    });
}

Json PracticeSite::Server::page_settings(const QString& cookie) const {
    Json odd_fields = Json::object();
    for (const auto& [field, oddity] : switches.odd_fields) odd_fields[field.toStdString()] = oddity.toStdString();
    return {{"element_delay", switches.element_delay.count()},
            {"creation_time", switches.creation_time.count()},
            {"email", sessions.email(cookie).toStdString()},
            {"remembered_email", switches.remembered_email.toStdString()},
            {"missing", practice_json::from_list(switches.missing)},
            {"alert", switches.alert.toStdString()},
            {"upload_time", switches.upload_time.count()},
            {"creation_requests", switches.creation_requests},
            {"side_request", switches.side_request.toStdString()},
            {"dialog_time", switches.dialog_time.count()},
            {"box_mark", switches.box_mark.toStdString()},
            {"editor_stays", switches.editor_stays.count()},
            {"price_delay", switches.price_delay.count()},
            {"formats_prices", switches.formats_prices},
            {"odd_fields", odd_fields},
            {"language", switches.page_language.toStdString()},
            {"keeps_address", switches.keeps_address},
            {"design_links", switches.design_links}};
}

/// What a handler does for someone who is signed in; others are refused. It runs with the lock held.
httplib::Server::Handler PracticeSite::Server::for_members(httplib::Server::Handler handler) {
    return [this, handler = std::move(handler)](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        if (!switches.needs_sign_in || sessions.is_signed_in(session_cookie(request)))
            handler(request, response);
        else if (switches.redirects_guests)
            response.set_redirect("/signin");
        else
            refuse(response, unauthorized, "You are signed out.");
    };
}

void PracticeSite::Server::route_designs() {
    http.Get("/api/catalogue",
             for_members([this](const Request&, Response& response) { answer(response, catalogue); }));
    http.Get("/api/designs", for_members([this](const Request&, Response& response) {
                 Json all = Json::array();
                 for (const PracticeDesign& design : designs.all())
                     all.push_back(practice_json::from_design(design, files));
                 answer(response, all);
             }));
    http.Get("/api/designs/([^/]+)", for_members([this](const Request& request, Response& response) {
                 const QString id = QString::fromStdString(request.matches[1]);
                 const PracticeDesign* const known = designs.find(id);
                 if (!known && id != u"new"_s) return refuse(response, not_found, "There is no such design.");
                 answer(response, practice_json::from_design(known ? *known : new_design, files));
             }));
    const auto save =
        for_members([this](const Request& request, Response& response) { save_design(request, response); });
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

/// Holds an answer back for the time that a switch gives.
void PracticeSite::Server::wait(std::chrono::milliseconds PracticeSwitches::*time) {
    std::unique_lock lock(mutex);
    closing_now.wait_for(lock, switches.*time, [this] { return closing; });
}

void PracticeSite::Server::save_design(const Request& request, Response& response) {
    if (switches.save_status >= bad_request)
        return refuse(response, switches.save_status, "We could not save your design. Try again later.");
    const QString id = QString::fromStdString(request.matches[1]);
    const PracticeDesign* const known = designs.find(id);
    if (!known && id != u"new"_s) return refuse(response, not_found, "There is no such design.");

    PracticeDesign design = practice_json::to_design(Json::parse(request.body), files);
    design.id = known ? known->id : QString();
    design.saves = known ? known->saves + 1 : 1;
    answer(response, practice_json::from_design(designs.keep(std::move(design)), files));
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

PracticeSite::PracticeSite(int port, const QString& folder) : server_(std::make_unique<Server>(port, folder)) {}

PracticeSite::~PracticeSite() = default;

QString PracticeSite::host() const { return u"localhost:%1"_s.arg(server_->port); }

QString PracticeSite::address(const QString& path) const { return u"https://"_s + host() + path; }

QString PracticeSite::chrome_argument() const {
    return u"--ignore-certificate-errors-spki-list="_s + QString::fromLatin1(server_->certificate.spki_hash());
}

void PracticeSite::set(const PracticeSwitches& switches) {
    const std::lock_guard lock(server_->mutex);
    server_->switches = switches;
}

void PracticeSite::sign_everyone_out() {
    const std::lock_guard lock(server_->mutex);
    server_->sessions.close_all();
}

QList<PracticeDesign> PracticeSite::designs() const {
    const std::lock_guard lock(server_->mutex);
    return server_->designs.all();
}

QStringList PracticeSite::sign_ins() const {
    const std::lock_guard lock(server_->mutex);
    return server_->sessions.sign_ins();
}

QString PracticeSite::add_design(const PracticeDesign& design) {
    const std::lock_guard lock(server_->mutex);
    return address(u"/designs/%1/edit"_s.arg(server_->designs.keep(design).id));
}
