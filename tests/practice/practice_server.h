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

constexpr int bad_request = 400;
constexpr int unauthorized = 401;
constexpr int not_found = 404;
constexpr int too_many = 429;
constexpr int server_error = 500;

QString session_cookie(const httplib::Request& request);
void answer(httplib::Response& response, const Json& json);
void refuse(httplib::Response& response, int status, const char* reason);

struct PracticeSite::Server {
    using Request = httplib::Request;
    using Response = httplib::Response;

    /// The pages learn of a save only after a while, when a switch says so.
    struct Save {
        std::optional<PracticeDesign> shown_before;
        std::chrono::steady_clock::time_point time;
    };

    Server(int wanted_port, const QString& folder);
    ~Server();

    void route_pages();
    void route_sign_in();
    void route_designs();
    void route_files();

    void open();  ///< throws when the port is taken
    void close();

    void wait(std::chrono::milliseconds PracticeSwitches::*time);
    void open_page(const Request& request, Response& response, bool for_members);
    std::optional<PracticeDesign> shown(const QString& id) const;  ///< as the pages know it, if they do
    void take(const Request& request, Response& response, const QString& address, const Json& content);
    void take_note(const QString& kind, Response& response);
    void save_design(const QString& id, const Json& entry, Response& response);
    void publish_design(const QString& id, Response& response);
    bool lets_in(const Request& request, Response& response) const;  ///< refuses guests
    httplib::Server::Handler for_members(httplib::Server::Handler handler);
    httplib::Server::Handler after(std::chrono::milliseconds PracticeSwitches::*time, httplib::Server::Handler handler);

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
    QHash<QString, Save> last_saves;  ///< by the design's id
    QStringList script_errors;
    int answered_surveys = 0;
    QHash<QString, int> openings;  ///< by the design's id
    std::optional<std::chrono::steady_clock::time_point> last_upload;
    std::map<std::string, std::string> pieces;  ///< of files, by the names that pages give them
    std::optional<PracticeImpostor> impostor;
    const Json catalogue;
    const PracticeDesign new_design = practice_catalogue::new_design();

    std::thread thread;
};
