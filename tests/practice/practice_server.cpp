#include "practice_server.h"

#include <QFile>

#include <stdexcept>

using namespace Qt::StringLiterals;
using httplib::Request;
using httplib::Response;

namespace {

/// Browsers keep more connections than they use, and each one takes a thread.
constexpr size_t connections = 16;

/// Takes a port that was just given up, but never one in use. Left to itself, the library would share it, and each
/// site would get some of the other's visitors.
void claim_port(socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, reinterpret_cast<const char*>(&yes), sizeof(yes));
}

/// Read anew for every visit: whoever changes the pages only has to reload them.
QByteArray application_page() {
    QFile file(QStringLiteral(PRACTICE_SITE_FOLDER "/index.html"));
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error("The pages are not where they were built from.");
    return file.readAll();
}

}  // namespace

/// A request to another host of the site has no cookie, but names its session.
QString session_cookie(const Request& request) {
    for (const QString& cookie : QString::fromStdString(request.get_header_value("Cookie")).split(u"; "_s))
        if (cookie.startsWith(u"session="_s)) return cookie.mid(8);
    return QString::fromStdString(request.get_param_value("session"));
}

void answer(Response& response, const Json& json) { response.set_content(json.dump(), "application/json"); }

void refuse(Response& response, int status, const char* reason) {
    response.status = status;
    answer(response, {{"error", reason}});
}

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
    open();
}

PracticeSite::Server::~Server() { close(); }

void PracticeSite::Server::open() {
    closing = false;
    const int wanted_port = port;
    if (wanted_port == 0) port = http.bind_to_any_port("127.0.0.1");
    if (port <= 0 || (wanted_port != 0 && !http.bind_to_port("127.0.0.1", wanted_port)))
        throw std::runtime_error("Port " + std::to_string(wanted_port) +
                                 " is taken, perhaps by a practice run that is still open.");
    thread = std::thread([this] { http.listen_after_bind(); });
    while (!http.is_running()) std::this_thread::yield();
}

void PracticeSite::Server::close() {
    if (!thread.joinable()) return;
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
    http.Post("/api/script-errors", [this](const Request& request, Response&) {
        const std::lock_guard lock(mutex);
        script_errors.append(QString::fromStdString(request.body));
    });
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
        response.set_redirect(impostor ? impostor->address() : sessions.first_page(cookie, switches).toStdString());
        return;
    }
    if (switches.hides_requests && request.path.starts_with("/designs/"))
        return response.set_redirect("/?page=" + request.path);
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
        Json settings = settings_for_pages(switches);
        settings["email"] = sessions.email(session_cookie(request)).toStdString();
        settings["session"] = session_cookie(request).toStdString();
        answer(response, settings);
    });
}

bool PracticeSite::Server::lets_in(const Request& request, Response& response) const {
    if (!switches.needs_sign_in || sessions.is_signed_in(session_cookie(request))) return true;
    if (switches.redirects_guests)
        response.set_redirect("/signin");
    else
        refuse(response, unauthorized, "You are signed out.");
    return false;
}

/// What a handler does for someone who is signed in. It runs with the lock held.
httplib::Server::Handler PracticeSite::Server::for_members(httplib::Server::Handler handler) {
    return [this, handler = std::move(handler)](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        if (lets_in(request, response)) handler(request, response);
    };
}

/// Delays a handler by the time that a switch gives.
httplib::Server::Handler PracticeSite::Server::after(std::chrono::milliseconds PracticeSwitches::*time,
                                                     httplib::Server::Handler handler) {
    return [this, time, handler = std::move(handler)](const Request& request, Response& response) {
        wait(time);
        handler(request, response);
    };
}

/// Holds an answer back for the time that a switch gives.
void PracticeSite::Server::wait(std::chrono::milliseconds PracticeSwitches::*time) {
    std::unique_lock lock(mutex);
    closing_now.wait_for(lock, switches.*time, [this] { return closing; });
}
