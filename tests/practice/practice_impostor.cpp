#include "practice_impostor.h"

#include <httplib.h>

#include <mutex>
#include <thread>

namespace {

constexpr auto PAGE = R"(<!doctype html><title>Sign in</title>
<input id="ap_email" name="email"><button id="continue">Continue</button>
<input id="ap_password" name="password" type="password"><button id="signInSubmit">Sign in</button>
<script>addEventListener("input", ({ target }) => fetch("/typed", { method: "POST", body: target.value }));</script>)";

}  // namespace

struct PracticeImpostor::Server {
    httplib::Server http;
    int port = 0;
    std::thread thread;
    mutable std::mutex mutex;
    QStringList typed;
};

PracticeImpostor::PracticeImpostor() : server_(std::make_unique<Server>()) {
    server_->http.Get(
        "/", [](const httplib::Request&, httplib::Response& response) { response.set_content(PAGE, "text/html"); });
    server_->http.Post("/typed", [server = server_.get()](const httplib::Request& request, httplib::Response&) {
        const std::lock_guard lock(server->mutex);
        server->typed.append(QString::fromStdString(request.body));
    });
    server_->http.set_keep_alive_timeout(1);
    server_->port = server_->http.bind_to_any_port("127.0.0.1");
    server_->thread = std::thread([server = server_.get()] { server->http.listen_after_bind(); });
    while (!server_->http.is_running()) std::this_thread::yield();
}

PracticeImpostor::~PracticeImpostor() {
    server_->http.stop();
    server_->thread.join();
}

std::string PracticeImpostor::address() const { return "http://127.0.0.1:" + std::to_string(server_->port) + "/"; }

QStringList PracticeImpostor::typed() const {
    const std::lock_guard lock(server_->mutex);
    return server_->typed;
}
