#pragma once

#include "practice_catalog.h"
#include "practice_certificate.h"
#include "practice_designs.h"
#include "practice_impostor.h"
#include "practice_sessions.h"
#include "practice_site.h"

#include <httplib.h>

#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

constexpr int BAD_REQUEST = 400;
constexpr int UNAUTHORIZED = 401;
constexpr int NOT_FOUND = 404;
constexpr int TOO_MANY_REQUESTS = 429;
constexpr int SERVER_ERROR = 500;

QString session_id(const httplib::Request& request);
void respond(httplib::Response& response, const Json& json);
void respond_with_error(httplib::Response& response, int status, const char* message);

struct PracticeSite::Server {
    using Request = httplib::Request;
    using Response = httplib::Response;

    /// Last save of a design, which pages may show only after a delay.
    struct Save {
        /// Version that pages still show for a while after the save; nullopt if they didn't show the design before.
        std::optional<PracticeDesign> previous;
        std::chrono::steady_clock::time_point time;
    };

    Server(int requested_port, const QString& folder);
    ~Server();

    void route_pages();
    void route_sign_in();
    void route_designs();
    void route_files();

    void open();  ///< throws std::runtime_error if the port is in use
    void close();

    void wait(std::chrono::milliseconds PracticeSwitches::*time);
    void send_page(const Request& request, Response& response, bool needs_session);
    /// Returns the version of a design that pages currently show; nullopt if they don't show the design.
    std::optional<PracticeDesign> visible_design(const QString& id) const;
    void handle_post(const Request& request, Response& response, const QString& path, const Json& content);
    void handle_analytics(const QString& kind, Response& response);
    void save_design(const QString& id, const Json& entry, Response& response);
    void publish_design(const QString& id, Response& response);
    bool check_signed_in(const Request& request, Response& response) const;
    httplib::Server::Handler when_signed_in(httplib::Server::Handler handler);
    httplib::Server::Handler delayed(std::chrono::milliseconds PracticeSwitches::*time,
                                     httplib::Server::Handler handler);

    PracticeCertificate certificate;
    httplib::SSLServer http{certificate.certificate(), certificate.key()};
    int port = 0;

    std::mutex mutex;                 ///< guards all members below except `thread`
    std::condition_variable changed;  ///< notified when the switches change or the server closes
    bool is_closing = false;
    PracticeSwitches switches;
    PracticeSessions sessions;
    PracticeFiles files;
    PracticeDesigns designs;
    QHash<QString, Save> last_saves;  ///< last save of each design, by ID
    QStringList script_errors;
    int answered_surveys = 0;
    QHash<QString, int> page_loads;  ///< number of page loads by design ID
    std::optional<std::chrono::steady_clock::time_point> last_upload;
    std::map<std::string, std::string> pieces;  ///< received parts of files, by upload name
    std::optional<PracticeImpostor> impostor;
    const Json catalog;
    const PracticeDesign new_design = practice_catalog::new_design();

    std::thread thread;
};
