#include "services/update_check.h"
#include "foundation/app_meta.h"
#include "foundation/json.h"
#include "foundation/task_result.h"
#include "support/local_server.h"

#include <gtest/gtest.h>

#include <QMessageAuthenticationCode>
#include <QStringList>

#include <atomic>

using namespace Qt::StringLiterals;

namespace {

class UpdateCheckTest : public testing::Test {
protected:
    UpdateCheckTest() {
        service.site.Post("/api/check_updates.php", [this](const httplib::Request& asked, httplib::Response& answer) {
            request = asked;
            answer.status = status;
            answer.set_content(reply, "application/json");
        });
        service.start();
        qputenv("VANTRELLE_VENDOR_URL", service.url({}).toUtf8());
        qputenv("VANTRELLE_VENDOR_KEY", KEY);
    }

    /// Returns the available update's fields, "none" if there is no update, or the error message.
    static QString check() {
        try {
            const std::optional<Update> update = update_check::find();
            return update ? u"%1|%2|%3"_s.arg(update->latest_version, update->changelog, update->download_url)
                          : u"none"_s;
        } catch (const TaskFailure& failure) {
            return failure.error().message;
        }
    }

    static constexpr char KEY[] = "a secret key";
    int status = 200;
    std::string reply = "{}";
    httplib::Request request;
    LocalServer service;
};

}  // namespace

TEST_F(UpdateCheckTest, SignsRequest) {
    EXPECT_EQ(check(), u"none"_s);
    const std::string version = QString(AppMeta::VERSION).toStdString();
    EXPECT_EQ(request.get_header_value("User-Agent"), "Vantrelle Loomwright/" + version);
    EXPECT_EQ(request.get_header_value("Content-Type"), "application/json");
    const Json body = json::parse(QByteArray::fromStdString(request.body));
    QStringList keys;
    for (const auto& [key, value] : body.items()) keys.append(QString::fromStdString(key));
    EXPECT_EQ(keys.join(u' '), u"app_name current_version timestamp nonce signature system_info"_s);
    const auto text = [&](const char* key) { return QByteArray::fromStdString(body[key].get<std::string>()); };
    EXPECT_EQ(text("nonce").size(), 32);
    const QByteArray message = QByteArray(KEY) + ':' + text("timestamp") + ':' + text("nonce") + ':' + version.c_str();
    EXPECT_EQ(text("signature"), QMessageAuthenticationCode::hash(message, KEY, QCryptographicHash::Sha256).toHex());
}

TEST_F(UpdateCheckTest, ParsesResponse) {
    struct Case {
        int status;
        const char* reply;
        QString expected;
    };
    const Case cases[] = {
        {200,
         R"({"update_available": true, "latest_version": "2.0", "changelog": "<b>", "download_url": "https://a.b/c"})",
         u"2.0|<b>|https://a.b/c"_s},
        {200, R"({"update_available": "false", "latest_version": 2.1, "download_url": "file:///bin/sh"})", u"2.1||"_s},
        {200, R"({"update_available": 1, "latest_version": "2.0", "download_url": "http://a.b/c"})", u"2.0||"_s},
        {200, R"({"update_available": 1})", u"The update server reported no version number"_s},
        {200, R"({"update_available": [], "latest_version": "2.0"})", u"none"_s},
        {200, "[]", u"Unexpected error: "_s},
        {200, "<html>", u"Invalid server response format: "_s},
        {204, "", u"Server error: HTTP 204"_s},
        {500, "{}", u"Server error: HTTP 500"_s},
    };
    for (const Case& each : cases) {
        status = each.status;
        reply = each.reply;
        const QString outcome = check();
        EXPECT_TRUE(outcome.startsWith(each.expected)) << each.reply << ": " << outcome.toStdString();
    }
    qputenv("VANTRELLE_VENDOR_URL", "http://127.0.0.1:1");
    EXPECT_EQ(check(), u"Connection error - please check your internet connection"_s);
    qputenv("VANTRELLE_VENDOR_KEY", "");
    EXPECT_TRUE(check().startsWith(u"Update check is not configured"_s));
}

TEST_F(UpdateCheckTest, StopsReadingEndlessResponse) {
    constexpr std::size_t ENDLESS = 100'000'000;
    std::atomic<std::size_t> sent = 0;
    service.site.Post("/endless/api/check_updates.php", [&](const httplib::Request&, httplib::Response& answer) {
        answer.set_content_provider(ENDLESS, "application/json",
                                    [&](std::size_t at, std::size_t, httplib::DataSink& sink) {
                                        sent = at;
                                        return sink.write(std::string(10'000, ' ').data(), 10'000);
                                    });
    });
    qputenv("VANTRELLE_VENDOR_URL", service.url(u"/endless"_s).toUtf8());
    EXPECT_EQ(check(), u"Unexpected error: The service's response was too large."_s);
    EXPECT_LT(sent, ENDLESS / 10) << "the program must stop reading early; some data is still in buffers";
}
