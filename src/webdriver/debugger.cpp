#include "webdriver/debugger.h"

#include "foundation/http_client.h"
#include "foundation/json.h"

using namespace Qt::StringLiterals;

namespace webdriver::debugger {

void close_page(const QString& address, const QString& id, std::chrono::steady_clock::time_point deadline) {
    http::Request request;
    request.timeout = http::time_left(deadline);
    request.url = u"http://%1/json/close/%2"_s.arg(address, id);
    http::Client().send(request);
}

void close_pages(const QString& address, std::chrono::steady_clock::time_point deadline) {
    http::Client client;
    http::Request request;
    request.timeout = http::time_left(deadline);
    request.url = u"http://%1/json/list"_s.arg(address);
    for (const Json& target : json::parse(client.send(request).body))
        if (target.at("type") == "page") close_page(address, json::to_text(target.at("id")), deadline);
}

}  // namespace webdriver::debugger
