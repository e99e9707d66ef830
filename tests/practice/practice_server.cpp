#include "practice_server.h"

#include <QFile>

#include <stdexcept>

using namespace Qt::StringLiterals;
using httplib::Request;
using httplib::Response;

namespace {

/// Number of the server's threads. Must be larger than the number of simultaneous requests, because browsers also keep
/// idle connections open, and each of them occupies a thread.
constexpr size_t THREAD_COUNT = 16;

/// Allows binding to a port that was just released, but not to one in use. By default, httplib shares the port, and
/// two sites would each receive some of the other's requests.
void disable_port_sharing(socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, reinterpret_cast<const char*>(&yes), sizeof(yes));
}

constexpr auto PLAIN_PAGES = PRACTICE_FOLDER "/site";
constexpr auto ANGULAR_PAGE = PRACTICE_FOLDER "/angular_page/bundle";

/// Reads index.html on every request, so that changes appear after a reload.
QByteArray read_index_page(const std::string& folder) {
    QFile file(QString::fromStdString(folder + "/index.html"));
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("The pages of the practice marketplace are missing from " + folder + ".");
    return file.readAll();
}

}  // namespace

/// Returns the session ID from the cookie, or from the URL for requests to another host name, which have no cookie.
QString session_id(const Request& request) {
    for (const QString& cookie : QString::fromStdString(request.get_header_value("Cookie")).split(u"; "_s))
        if (cookie.startsWith(u"session="_s)) return cookie.mid(8);
    return QString::fromStdString(request.get_param_value("session"));
}

void respond(Response& response, const Json& json) { response.set_content(json.dump(), "application/json"); }

void respond_with_error(Response& response, int status, const char* message) {
    response.status = status;
    respond(response, {{"error", message}});
}

PracticeSite::Server::Server(int requested_port, const QString& folder)
    : files(folder.isEmpty() ? folder : folder + u"/files"_s),
      designs(folder, files),
      catalog(practice_catalog::to_json(files)) {
    http.new_task_queue = [] { return new httplib::ThreadPool(THREAD_COUNT); };
    http.set_tcp_nodelay(true);
    http.set_socket_options(disable_port_sharing);
    http.set_keep_alive_max_count(1000);
    http.set_keep_alive_timeout(1);
    http.set_default_headers({{"Cache-Control", "no-store"}});
    http.set_exception_handler([](const Request&, Response& response, std::exception_ptr failure) {
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& error) {
            respond_with_error(response, SERVER_ERROR, error.what());
        }
    });
    route_pages();
    route_sign_in();
    route_designs();
    route_files();

    port = requested_port;
    open();
}

PracticeSite::Server::~Server() { close(); }

void PracticeSite::Server::open() {
    is_closing = false;
    const int requested_port = port;
    if (requested_port == 0) port = http.bind_to_any_port("127.0.0.1");
    if (port <= 0 || (requested_port != 0 && !http.bind_to_port("127.0.0.1", requested_port)))
        throw std::runtime_error("Port " + std::to_string(requested_port) +
                                 " is in use, possibly by another practice run. Close it and try again.");
    thread = std::thread([this] { http.listen_after_bind(); });
    while (!http.is_running()) std::this_thread::yield();
}

void PracticeSite::Server::close() {
    if (!thread.joinable()) return;
    {
        const std::lock_guard lock(mutex);
        is_closing = true;
    }
    changed.notify_all();
    http.stop();
    thread.join();
}

/// Serves the same application for every page. Its script selects the content by the URL.
void PracticeSite::Server::route_pages() {
    http.set_mount_point("/site", PLAIN_PAGES);
    http.set_mount_point("/angular_page", ANGULAR_PAGE);
    const auto page = [this](bool needs_session) {
        return [this, needs_session](const Request& request, Response& response) {
            send_page(request, response, needs_session);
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

void PracticeSite::Server::send_page(const Request& request, Response& response, bool needs_session) {
    wait(&PracticeSwitches::load_delay);
    const std::lock_guard lock(mutex);
    QString cookie = session_id(request);
    if (!sessions.contains(cookie)) {
        cookie = sessions.create();
        response.set_header("Set-Cookie", "session=" + cookie.toStdString() + "; Path=/; Secure; HttpOnly");
    }
    if (needs_session && switches.needs_sign_in && !sessions.is_signed_in(cookie)) {
        response.set_redirect(impostor ? impostor->address() : sessions.start_sign_in(cookie, switches).toStdString());
        return;
    }
    if (switches.hides_requests && request.path.starts_with("/designs/")) {
        response.set_redirect("/?page=" + request.path);
        return;
    }
    const bool is_angular = switches.angular_page && request.path.starts_with("/designs/");
    response.set_content(read_index_page(is_angular ? ANGULAR_PAGE : PLAIN_PAGES).toStdString(), "text/html");
}

void PracticeSite::Server::route_sign_in() {
    http.Post("/signin(/[a-z-]+)?", [this](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        const PracticeSessions::Answer result = sessions.submit(
            session_id(request), QString::fromStdString(request.path), Json::parse(request.body), switches);
        respond(response, {{"next", result.next.toStdString()}, {"error", result.error.toStdString()}});
    });
    http.Get("/api/page", [this](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        Json settings = settings_for_pages(switches);
        settings["email"] = sessions.email(session_id(request)).toStdString();
        settings["session"] = session_id(request).toStdString();
        respond(response, settings);
    });
}

/// Returns whether the user is signed in or doesn't need to be. If not, responds with a redirect or an error.
bool PracticeSite::Server::check_signed_in(const Request& request, Response& response) const {
    if (!switches.needs_sign_in || sessions.is_signed_in(session_id(request))) return true;
    if (switches.redirects_guests)
        response.set_redirect("/signin");
    else
        respond_with_error(response, UNAUTHORIZED, "You are signed out.");
    return false;
}

/// Returns a handler that locks the mutex and checks whether the user is signed in. If so, it calls `handler`.
/// Otherwise, it responds with a redirect or an error.
httplib::Server::Handler PracticeSite::Server::when_signed_in(httplib::Server::Handler handler) {
    return [this, handler = std::move(handler)](const Request& request, Response& response) {
        const std::lock_guard lock(mutex);
        if (check_signed_in(request, response)) handler(request, response);
    };
}

/// Returns a handler that waits before it calls `handler`. `time` is the switch that contains the delay.
httplib::Server::Handler PracticeSite::Server::delayed(std::chrono::milliseconds PracticeSwitches::*time,
                                                       httplib::Server::Handler handler) {
    return [this, time, handler = std::move(handler)](const Request& request, Response& response) {
        wait(time);
        handler(request, response);
    };
}

/// Blocks until the delay in the switch `time` is over or the server closes.
void PracticeSite::Server::wait(std::chrono::milliseconds PracticeSwitches::*time) {
    std::unique_lock lock(mutex);
    changed.wait_for(lock, switches.*time, [this] { return is_closing; });
}
