/*
 * Checks whether the queue skips a listing, asks the user or runs it with the texts it has when
 * requested texts fail to arrive. A FakeService answers the requests sent through TextServices,
 * and has_answer() waits until the card has stopped waiting for texts, whether they came or not.
 * The fake service has to exist before a request is made. Listings are numbered by their place in
 * the deck, but workers throughout a test, so the tests keep the two counts apart.
 */
#include "foundation/clock.h"
#include "queue_harness.h"
#include "services/deepl_usage.h"
#include "services/service_settings.h"
#include "services/text_services.h"
#include "store/list/card_history.h"
#include "support/fake_service.h"

#include <future>

using enum Card::TextRequest;

namespace {

const int GERMAN = language_index(u"de"_s);

/// Tests of listings whose texts are generated or translated while they wait in the queue.
class QueueTexts : public QueueTest {
protected:
    // Both services get a key, so that a request fails because of the fake service's answer and
    // not for want of a key.
    QueueTexts() {
        keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        keys.store(ServiceKey::DeepL, u"deepl-key"_s);
        GEMINI_MODEL.write(harness.settings, u"models/chosen"_s);
    }

    // A clock source may refer to a local variable of the test body, which is gone by now, so it
    // has to be removed.
    ~QueueTexts() override { clock_time::set_source({}); }

    // Copies the English texts to the other languages so that the listing could run with its old
    // texts. If it's skipped, the failed request is the reason.
    Card& add_card() {
        Card& card = harness.add_card(u"us_de"_s);
        card.copy_texts(ENGLISH, Card::ALL_OTHER_LANGUAGES);
        return card;
    }
    void request_texts(Card& card, Card::TextRequest request) { texts.request_texts(card, request, ENGLISH); }
    // An error ends the waiting too, so true doesn't mean that new texts have arrived. False means
    // that the wait timed out.
    bool has_answer(const Card& card) {
        return wait_for([&card] { return !card.awaits_texts(); });
    }
    /// Ends the run without a submission, so that later listings aren't mistaken for resubmissions.
    void end_run(std::size_t number) { harness.worker(number).fail(u"The page changed."_s); }

    // The order matters: the later members are built from the earlier ones and are destroyed
    // before them.
    ServiceKeys keys{harness.settings};
    DeepLUsage usage{keys};
    CardHistory history{harness.deck};
    TextServices texts{harness.settings, keys, usage, history};
};

/// Returns a translation service's response with all languages except `but`.
FakeService::Answer translations(const QString& but) {
    Json answer;
    for (const QString& language : {u"de"_s, u"fr"_s, u"it"_s, u"es"_s, u"ja"_s})
        if (language != but) answer[language.toStdString()] = {{"Brand", "New"}, {"Title", "New"}};
    return fake::gemini_text(QString::fromStdString(answer.dump()));
}

}  // namespace

/// The old texts may belong to another design: users duplicate a listing, replace its picture and generate new texts.
TEST_F(QueueTexts, SkipListingIfNewTextsAreMissing) {
    const FakeService::Answer used_up = fake::google_error(429, u"Quota exceeded"_s);
    const auto types_title = [](Card& card) { card.type_text(ENGLISH, Field::Title, u"Typed"_s); };
    // The cases differ in when the user acts. A title typed before or after the failed answer lets
    // the listing run, while typing only German doesn't replace the missing English texts. A text
    // missing for a language that isn't sold is no reason to skip.
    const struct {
        const char* name;
        Card::TextRequest request;
        FakeService::Answer answer;
        QString reason;                                   ///< why the listing is skipped; empty if it runs
        std::function<void(Card&)> before_response = {};  ///< called before the service responds
        // Called after the answer has arrived, while the listing still waits in the queue.
        std::function<void(Card&)> since = {};
    } cases[] = {
        {"none", Generation, used_up, u"Your Gemini quota is used up"_s},
        {"none, and the title is typed", Generation, used_up, {}, {}, types_title},
        {"none, and the title was typed already", Generation, used_up, {}, types_title},
        {"none, and another language is typed",
         Generation,
         used_up,
         u"quota"_s,
         {},
         [](Card& card) { card.type_text(GERMAN, Field::Title, u"Getippt"_s); }},
        {"for another picture", Generation, fake::gemini_text(u"Title (EN): New"_s), u"image was changed"_s,
         [](Card& card) { card.set_artwork(ArtworkSide::Front, QDir::homePath() + u"/other.png"_s); }},
        {"all", Generation, fake::gemini_text(u"Title (EN): New"_s), {}},
        {"all but German", GeminiTranslation, translations(u"de"_s), u"Translation incomplete: German"_s},
        {"all but Japanese, which is not sold", GeminiTranslation, translations(u"ja"_s), {}},
        {"no translation", GeminiTranslation, used_up, u"Your Gemini quota is used up"_s},
        {"no translation by DeepL", DeepLTranslation, {.status = 456}, u"Your DeepL character quota is used up"_s},
        {"no translation, and English copied",
         DeepLTranslation,
         {.status = 456},
         {},
         {},
         [](Card& card) { card.copy_texts(ENGLISH, Card::ALL_OTHER_LANGUAGES); }},
    };
    put_picture(QDir::homePath() + u"/other.png"_s);
    auto now = clock_time::now();
    // The source refers to the variable, so adding to it moves the program's clock without any
    // waiting.
    clock_time::set_source([&now] { return now; });
    std::size_t runs = 0;
    for (const auto& [name, request, answer, reason, before_response, since] : cases) {
        SCOPED_TRACE(name);
        // An empty deck makes the listings of each case 1 and 2 again, while the worker count goes
        // on.
        harness.deck.remove(harness.deck.cards());
        const FakeService service({answer});
        // This listing keeps the queue busy, so that the second one is still waiting when its
        // texts are requested.
        add_card();
        Card& card = add_card();
        harness.run_all();
        harness.worker(++runs);
        request_texts(card, request);
        if (before_response) before_response(card);
        ASSERT_TRUE(has_answer(card));
        if (since) since(card);
        now += std::chrono::seconds(30);  // long enough for typing to count as finished
        // Pause and resume the queue. This must not count as the user's consent to upload the listing's old texts.
        harness.queue.on_run_all_clicked();
        harness.queue.on_run_all_clicked();
        // Ends the first listing's run, after which the queue decides about the second.
        end_run(runs);
        if (!reason.isEmpty()) {
            ASSERT_TRUE(wait_until_idle());
            EXPECT_EQ(card.status(), CardStatus::Skipped);
            EXPECT_TRUE(card.status_note().contains(reason)) << card.status_note().toStdString();
            // No further worker means that the skipped listing wasn't started and then stopped.
            EXPECT_EQ(harness.workers.size(), runs);
            harness.run(2);  // the user decides to upload the listing with its old texts
        }
        // Either way the second listing has a worker by now, started by the queue or by the single
        // run above. Each case therefore uses two: 1 and 2 in the first case, 3 and 4 in the next.
        end_run(++runs);
        ASSERT_TRUE(wait_until_idle());
    }
}

TEST_F(QueueTexts, AllowSingleRunAfterEarlierFailure) {
    const FakeService service({fake::google_error(429, u"Quota exceeded"_s)});
    Card& card = add_card();
    request_texts(card, Generation);
    ASSERT_TRUE(has_answer(card));
    harness.run(1);
    end_run(1);
    ASSERT_TRUE(wait_until_idle());
    EXPECT_EQ(questions(), 0) << "the user has seen the failure";

    harness.run(1);
    harness.worker(2).succeed();
    ASSERT_TRUE(wait_until_idle());
    // The duplicate has a failed request of its own. Its number is read from the card, so the test
    // doesn't depend on where the deck puts it.
    Card& copy = *harness.deck.duplicate(card);
    request_texts(copy, Generation);
    ASSERT_TRUE(has_answer(copy));
    user.answer = [] { return false; };
    harness.run(copy.number());
    ASSERT_TRUE(wait_for_message(u"Run This Listing?"_s));
    // Declining the single run must not count as consent, so Run All has to name the listing
    // again.
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for_message(u"Run All?"_s));
    EXPECT_TRUE(message_of(u"Run All?"_s).contains(u"New texts for #%1 could not be created."_s.arg(copy.number())))
        << "the user declined to run it with the old texts";
}

/// Among hundreds of listings, the user may not have noticed that one got no texts.
TEST_F(QueueTexts, AreListedBeforeRunAllIfMissing) {
    std::promise<void> question;
    // The service holds back its answer until the promise is fulfilled. A shared_future can be
    // copied along with the function, which a plain future can't.
    const FakeService service([is_open = question.get_future().share()](const FakeService::Call&) {
        is_open.wait();
        return fake::google_error(429, u"Quota exceeded"_s);
    });
    Card& card = add_card();
    harness.queue.set_hidden_predicate([](const Card&) { return true; });
    // The first dialog releases the service, waits for its error and is then accepted, so the
    // texts fail while the user is still being asked. That leads to a second dialog, which is
    // declined. The size check also keeps set_value() from being called twice, which would throw.
    user.answer = [&] {
        if (user.dialogs.size() != 1) return false;
        question.set_value();
        return has_answer(card);
    };
    request_texts(card, Generation);
    harness.queue.on_run_all_clicked();
    ASSERT_TRUE(wait_for([this] { return user.dialogs.size() == 2; }));
    EXPECT_TRUE(user.dialogs.last().message.startsWith(
        u"New texts for #1 could not be created. The current ones will be uploaded."_s));
    EXPECT_FALSE(harness.queue.has_tasks());

    // Without an answer function the dialogs are accepted, and the listing runs with its current
    // texts.
    user.answer = {};
    harness.run_all();
    end_run(1);
    ASSERT_TRUE(wait_until_idle());
}
