#pragma once

#include "foundation/json.h"
#include "support/local_server.h"

#include <QByteArray>
#include <QList>

#include <functional>
#include <mutex>

/// Speaks for Gemini, DeepL and the search service: from its construction on, their addresses lead here.
/// What it answers is up to the test; what it was asked is kept.
class FakeService {
public:
    struct Call {
        QByteArray method;
        QByteArray target;  ///< path and query
        QByteArray authorization;
        Json body;  ///< null when there was none
    };
    struct Answer {
        int status = 200;
        QByteArray body = {};
        bool cut = false;     ///< the connection ends in the middle of the answer
        bool silent = false;  ///< no answer as long as the test runs
    };

    explicit FakeService(std::function<Answer(const Call&)> answer);
    FakeService(std::initializer_list<Answer> answers);  ///< one after the other, the last one again and again

    QList<Call> calls() const;

private:
    void serve(const httplib::Request& request, httplib::Response& response);

    std::function<Answer(const Call&)> answer_;
    mutable std::mutex mutex_;
    QList<Call> calls_;
    LocalServer server_;
};

/// The services' own forms.
namespace fake {

FakeService::Answer gemini_text(const QString& text);
FakeService::Answer google_error(int status, const QString& message, const QString& reason = {});
FakeService::Answer deepl_translations(const QStringList& texts);

}  // namespace fake
