#include "services/listing_generation.h"
#include "catalog/listing_fields.h"
#include "console_output.h"
#include "foundation/clock.h"
#include "services/retries.h"
#include "services/service_error.h"
#include "support/fake_service.h"

#include <QFile>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Answer = FakeService::Answer;

namespace {

constexpr auto MODEL = "models/gemini-2.0-flash"_L1;

class ListingGeneration : public testing::Test {
protected:
    ListingGeneration() {
        QFile image(image_path);
        if (!image.open(QIODevice::WriteOnly)) throw std::runtime_error("no image");
        image.write("artwork\0\xff", 9);
    }

    /// Generates a listing's texts. Returns them by field name, together with the console output.
    std::pair<OrderedMap<QString>, QString> generate() const {
        ConsoleOutput console;
        const auto result = result_of([this] { return listing_generation::generate_texts(KEY, MODEL, image_path); });
        const QString printed = console.end();
        if (result) return {*result, printed};
        ADD_FAILURE() << result.error().message.toStdString();
        return {};
    }
    QString problem() const {
        const ConsoleOutput console;
        const auto result = result_of([this] { return listing_generation::generate_texts(KEY, MODEL, image_path); });
        return result ? QString() : result.error().message;
    }

    QTemporaryDir folder;
    QString image_path = folder.filePath(u"cat.png"_s);
};

}  // namespace

TEST_F(ListingGeneration, SendsPromptWithArtworkAndParsesResponse) {
    const FakeService gemini(
        {fake::gemini_text(u"\n Brand (EN) :  Cat Club \n\nTitle (EN): Cats: a love \nthat lasts"_s)});
    EXPECT_EQ(generate(),
              std::pair(OrderedMap<QString>{{u"Brand"_s, u"Cat Club"_s}, {u"Title"_s, u"Cats: a love that lasts"_s}},
                        QString()));

    ASSERT_EQ(gemini.calls().size(), 1);
    const FakeService::Call call = gemini.calls().constFirst();
    EXPECT_EQ(call.method, "POST");
    EXPECT_EQ(call.target, "/v1beta/models/gemini-2.0-flash:generateContent?key=" + KEY.toUtf8());
    const Json parts = call.body["contents"][0]["parts"];
    EXPECT_EQ(json::to_text(parts[0]["text"]), listing_generation::prompt());
    EXPECT_EQ(json::dump_line(parts[1]), R"({"inline_data": {"mime_type": "image/png", "data": "YXJ0d29yawD/"}})");
}

TEST(ListingGenerationPrompt, RequestsEachFieldInReadableFormat) {
    const QStringList parts = listing_generation::prompt().split(u"OUTPUT FORMAT:\n"_s);
    ASSERT_EQ(parts.size(), 2);
    EXPECT_EQ(parts[0].size(), 878);
    EXPECT_EQ(parts[0].toUtf8().size(), 892);
    EXPECT_TRUE(parts[1].startsWith(u"Brand (EN): [The generated brand text here]\nTitle (EN): "_s));
    OrderedMap<QString> requested;
    for (const ListingField& field : LISTING_FIELDS)
        requested.set(field_name(field.field),
                      u"[The generated %1 text here]"_s.arg(field_name(field.field).toLower()));
    EXPECT_EQ(listing_generation::read_fields(parts[1]), requested);
}

TEST_F(ListingGeneration, ReportsFailuresWithoutTheKey) {
    const QString quoted_key = u"Bad key "_s + KEY;
    const struct {
        Answer answer;
        QString message;
    } cases[] = {
        {fake::google_error(400, u"API key not valid."_s, u"API_KEY_INVALID"_s),
         u"Gemini rejected the API key; please check it in the Settings page. Reason: API key not valid."_s},
        {fake::google_error(429, u"Quota exceeded for metric"_s),
         u"Your Gemini quota is used up; please try again later. Reason: Quota exceeded for metric"_s},
        {fake::google_error(400, quoted_key), u"API Error 400: Bad key ***"_s},
        {{.status = 400, .body = R"({"unknown": "form"})"}, u"API Error 400: Bad Request"_s},
        {{.body = R"({"candidates": [], "promptFeedback": {"blockReason": "SAFETY"}})"},
         u"No content generated. The prompt may have been blocked. Reason: SAFETY"_s},
        {{.body = "{}"}, u"No content generated. The prompt may have been blocked. Reason: Unknown reason"_s},
        {{.body = R"({"candidates": [{"finishReason": "OTHER"}]})"},
         u"Could not parse API response: \"content\" is missing. Reason: OTHER"_s},
        {{.body = "<html>" + quoted_key.toUtf8()},
         u"An unexpected error occurred: The service returned an invalid response."_s},
    };
    for (const auto& [answer, message] : cases) {
        const FakeService gemini{answer};
        EXPECT_EQ(problem(), message);
    }
}

TEST_F(ListingGeneration, RetriesAfterOverloadAndLostConnection) {
    const FakeService gemini{{.status = 503}, {.cut = true}, fake::gemini_text(u"Title (EN): Cat"_s)};
    EXPECT_EQ(generate(), std::pair(OrderedMap<QString>{{u"Title"_s, u"Cat"_s}},
                                    u"[Listing Generator] API overloaded (503). Retrying in 1 second(s)...\n"
                                    "[Listing Generator] Network error: The connection was lost; please try again. "
                                    "Retrying in 2 second(s)...\n"_s));
}

TEST_F(ListingGeneration, GivesUpAfterThreeAttempts) {
    const FakeService gemini{{.status = 503, .body = "overloaded"}};
    EXPECT_EQ(problem(), u"API Error 503: Service Unavailable"_s);
    EXPECT_EQ(gemini.calls().size(), 3);

    qputenv("VANTRELLE_GEMINI_URL", "http://127.0.0.1:1");
    EXPECT_EQ(problem(),
              u"Network error after multiple retries: The service cannot be reached; please "
              "check your internet connection."_s);
}

TEST(Retries, StopRetryingAfterTwoMinutes) {
    for (const auto& [response_timeout, expected_calls] : {std::pair(120s, 1), {60s, 2}, {1s, 3}}) {
        clock_time::TimePoint now{};
        clock_time::set_source([&now] { return now; });
        int calls = 0;
        const auto time_out = [&]() -> http::Response {
            ++calls;
            now += response_timeout;
            throw ServiceError(http::Error(http::Failure::TimedOut, {}));
        };
        EXPECT_THROW(send_with_retries(time_out, [](int) { return false; }), ServiceError);
        EXPECT_EQ(calls, expected_calls);
        clock_time::set_source({});
    }
}

TEST_F(ListingGeneration, SendsNothingWithoutImage) {
    const FakeService gemini{fake::gemini_text(u"Title (EN): Cat"_s)};
    image_path = folder.filePath(u"gone.png"_s);
    EXPECT_TRUE(problem().startsWith(u"An unexpected error occurred: The image file cannot be read: "_s));
    EXPECT_TRUE(gemini.calls().isEmpty());
}

TEST(ListingFields, AreParsedByTheirExactLabels) {
    const struct {
        QString text;
        OrderedMap<QString> fields;
    } cases[] = {
        {u"Sure!\nTitle (EN):Cats: a love\nBrand (EN):Cat Club"_s,
         {{u"Title"_s, u"Cats: a love"_s}, {u"Brand"_s, u"Cat Club"_s}}},
        {u"Note: dropped\nBullet 1 (EN):Soft\nNote: dropped\nand warm\nDescription (EN): One: two\n"
         "Perfect for: birthdays \nKeywords (EN): dropped\n**title (en): dropped\nThree"_s,
         {{u"Bullet 1"_s, u"Soft and warm"_s}, {u"Description"_s, u"One: two\nPerfect for: birthdays\nThree"_s}}},
        {u"Description (EN): For: all\nTitle (EN): Cat"_s, {{u"Description"_s, u"For: all"_s}, {u"Title"_s, u"Cat"_s}}},
        {u"```text\nDescription (EN):Soft\nand warm\n```"_s, {{u"Description"_s, u"Soft\nand warm"_s}}},
        {u"Title (EN):Dog\nBrand (EN):Club\nTitle (EN):Cat"_s, {{u"Title"_s, u"Cat"_s}, {u"Brand"_s, u"Club"_s}}},
        {u"Brand (EN):\nCat Club\nTitle (EN):"_s, {{u"Brand"_s, u"Cat Club"_s}}},
        {u"**Title (EN):** Cat\ntitle (en): Cat"_s, {}},
    };
    for (const auto& [text, fields] : cases)
        EXPECT_EQ(listing_generation::read_fields(text), fields) << text.toStdString();
}
