#pragma once

#include "foundation/json.h"
#include "support/local_server.h"

#include <QByteArray>
#include <QList>

#include <functional>
#include <mutex>

/// Local server that replaces Gemini, DeepL and the search service. The constructor redirects their URLs to it.
/// Responds as the test specifies, and records all requests.
class FakeService {
public:
    struct Call {
        QByteArray method;
        QByteArray target;  ///< path and query string
        QByteArray authorization;
        Json body;  ///< null if the request had none
    };
    struct Answer {
        int status = 200;
        QByteArray body = {};
        bool cut = false;     ///< closes the connection in the middle of the response
        bool silent = false;  ///< doesn't respond until the test ends
    };

    explicit FakeService(std::function<Answer(const Call&)> answer);
    FakeService(std::initializer_list<Answer> answers);  ///< sends these responses in order, then repeats the last one

    QList<Call> calls() const;

private:
    void serve(const httplib::Request& request, httplib::Response& response);

    std::function<Answer(const Call&)> answer_;
    mutable std::mutex mutex_;
    QList<Call> calls_;
    LocalServer server_;
};

/// Functions that create responses in the formats of the services.
namespace fake {

FakeService::Answer gemini_text(const QString& text);
FakeService::Answer google_error(int status, const QString& message, const QString& reason = {});
FakeService::Answer deepl_translations(const QStringList& texts);

}  // namespace fake
