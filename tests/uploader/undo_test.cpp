/*
 * Tests undoing changes in the uploader, by Ctrl+Z and by the Undo button, and the line that names
 * the change to be undone. The tests work on a real page whose listings come from the database,
 * while a FakeService answers the requests for texts. They cover texts that arrive late or not at
 * all, the second key press needed when something else has changed since, listing numbers that
 * shift while a message is shown, and the place the line takes on the page.
 */
#include "foundation/task_pools.h"
#include "services/service_settings.h"
#include "support/fake_service.h"
#include "support/translated_title.h"
#include "uploader/uploader_footer.h"
#include "uploader/uploader_page_fixture.h"
#include "widgets/undo_line.h"

#include <QComboBox>
#include <QLabel>
#include <QScrollBar>

#include <future>

namespace {

constexpr int GERMAN = 1;

/// Fixture with three listings, the first of which is expanded, and with API keys for the text services.
class UndoTest : public UploaderPageTest {
protected:
    UndoTest() {
        // Stored before the page opens, because the page loads its listings from the database.
        store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
        if (!open_page_with(u"Tee, Mug, Cap"_s)) throw std::runtime_error("The listings were not loaded.");
        context->keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        context->keys.store(ServiceKey::DeepL, u"deepl-key"_s);
        GEMINI_MODEL.write(settings, u"models/chosen"_s);
        page->resize(1200, 1100);  // tall enough for the whole expanded listing
        click(widget(0), u"Expand or collapse this listing"_s);
        show_active(*page);
    }

    // Returns an empty string while the line is hidden, so a comparison with a message also checks
    // that the line is visible.
    QString undo_text() const {
        const auto& line = *page->findChild<UndoLine*>();
        return line.isVisible() ? line.findChild<QLabel*>()->text() : QString();
    }
    // Moves the focus to a button first, since a focused text field would take Ctrl+Z for its own
    // undo.
    void press_undo() const {
        auto& button = control(*page, u"New Listing"_s);
        button.setFocus();
        QTest::keyClick(&button, Qt::Key_Z, Qt::ControlModifier);
    }
    void delete_last_card() const { context->history.remove({cards().last()}); }
    QString german_title() const { return cards()[0]->text(GERMAN, Field::Title); }
    void request_texts(const QString& button) const { click(widget(0), button); }
    // Waits until the first listing no longer expects texts, which also happens after a failed
    // request, so callers check the texts or the message themselves.
    bool has_finished() const {
        return wait_for([this] { return !cards()[0]->awaits_texts(); });
    }
};

}  // namespace

TEST_F(UndoTest, UndoesTextsWrittenByServices) {
    const FakeService services([](const FakeService::Call& call) {
        if (call.target == "/v2/translate") return translated_title(u"Hemd"_s);
        // Both Gemini requests arrive here. More than one part means that a picture came with the
        // prompt, as when generating a listing; translating sends a single part.
        const bool has_picture = call.body["contents"][0]["parts"].size() > 1;
        return fake::gemini_text(has_picture ? u"Title (EN): Shirt"_s : uR"({"de": {"Title": "Leibchen"}})"_s);
    });
    const QString image = QDir::homePath() + u"/design.png"_s;
    put_picture(image);
    cards()[0]->set_artwork(ArtworkSide::Front, image);
    // Leaves an older undo step below those of the services. Undoing texts must not touch it, and
    // the last press_undo() brings Cap back.
    delete_last_card();
    struct Case {
        QString button, message, english, german;
    };
    for (const Case& service :
         {Case{u"Translate with DeepL"_s, u"Texts translated with DeepL for listing #1."_s, u"Tee"_s, u"Hemd"_s},
          Case{u"Translate with AI"_s, u"Texts translated with AI for listing #1."_s, u"Tee"_s, u"Leibchen"_s},
          Case{u"Generate Listing"_s, u"Texts generated for listing #1."_s, u"Shirt"_s, {}}}) {
        for (const bool by_key : {true, false}) {
            SCOPED_TRACE(service.button.toStdString());
            request_texts(service.button);
            ASSERT_TRUE(has_finished());
            EXPECT_EQ(shown_titles(), service.english + u", Mug"_s);
            EXPECT_EQ(german_title(), service.german);
            EXPECT_EQ(undo_text(), service.message);
            if (by_key)
                press_undo();
            else
                click(*page, u"Undo"_s);
            EXPECT_EQ(shown_titles(), u"Tee, Mug") << "earlier changes stay";
            EXPECT_EQ(german_title(), QString());
        }
    }
    press_undo();
    EXPECT_EQ(shown_titles(), u"Tee, Mug, Cap");
}

TEST_F(UndoTest, LateTextsAreUndoneAfterLaterChanges) {
    std::promise<void> answer;
    // Holds the translation back until the test sets the promise. share() makes the captured
    // future copyable; a plain std::future would make the lambda move-only.
    const FakeService deepl([wait = answer.get_future().share()](const FakeService::Call&) {
        wait.wait();
        return translated_title(u"Hemd"_s);
    });
    delete_last_card();
    request_texts(u"Translate with DeepL"_s);
    press_undo();
    EXPECT_EQ(shown_titles(), u"Tee, Mug") << "Ctrl+Z was meant for the translation";
    EXPECT_EQ(undo_text(), u"Press Ctrl+Z again to undo \"Listing #3 deleted.\"");
    // Deletes Mug while the translation is still pending. When the texts arrive, this deletion
    // stays the next step to undo, and the translation comes after it.
    delete_last_card();
    answer.set_value();
    ASSERT_TRUE(has_finished());
    EXPECT_EQ(german_title(), u"Hemd");
    EXPECT_EQ(undo_text(), u"Listing #2 deleted.");
    click(*page, u"Undo"_s);
    EXPECT_EQ(shown_titles(), u"Tee, Mug");
    EXPECT_EQ(german_title(), u"Hemd");
    press_undo();
    EXPECT_EQ(german_title(), u"");
    EXPECT_EQ(shown_titles(), u"Tee, Mug");
}

TEST_F(UndoTest, FailedRequestAddsNoUndoStep) {
    const FakeService deepl({{.status = 456}});
    delete_last_card();
    request_texts(u"Translate with DeepL"_s);
    ASSERT_TRUE(has_finished());
    EXPECT_EQ(undo_text(), u"Listing #3 deleted.");
    // One press is enough, because the failed request changed nothing after the deletion.
    press_undo();
    EXPECT_EQ(shown_titles(), u"Tee, Mug, Cap");
}

TEST_F(UndoTest, ShortcutAsksBeforeUndoingPastLaterChange) {
    const auto type = [this] { type_title(0, u"Shirt"_s); };
    const auto choose_color = [this] { control<QComboBox>(widget(0), u"Background Color"_s).setCurrentIndex(2); };
    const auto duplicate = [this] { click(widget(0), u"Duplicate this listing"_s); };
    for (const auto& change : std::initializer_list<std::function<void()>>{type, choose_color, duplicate}) {
        const qsizetype count = cards().size();
        const QString last = u"Listing #%1 deleted."_s.arg(count);
        delete_last_card();
        change();
        // Taken after the change, so the comparisons show that the first press undoes nothing and
        // the second restores Cap while the change stays.
        const QString changed = shown_titles();
        press_undo();
        EXPECT_EQ(shown_titles(), changed);
        EXPECT_EQ(undo_text(), u"Press Ctrl+Z again to undo \"%1\""_s.arg(last));
        press_undo();
        EXPECT_EQ(shown_titles(), changed + u", Cap"_s);

        delete_last_card();
        type_title(0, u"Shirt %1"_s.arg(count));
        click(*page, u"Undo"_s);
        EXPECT_TRUE(shown_titles().endsWith(u", Cap"_s)) << "the Undo button doesn't ask";
    }
    delete_last_card();
    click(widget(0), u"Expand or collapse this listing"_s);
    click(*page, u"Select All"_s);
    press_undo();
    EXPECT_TRUE(shown_titles().endsWith(u", Cap"_s)) << "expanding and selecting are not changes";
}

TEST_F(UndoTest, MessagesUseCurrentListingNumbers) {
    // In these texts, %1 stands for the listing's current number; a text without it stays the same
    // when the listing moves, as for a deleted listing.
    const struct {
        std::function<void()> act;
        QString done, outcome;
    } cases[] = {
        {[this] { click(widget(0), u"Copy Listing"_s); }, u"Texts in 5 languages replaced in listing #%1"_s,
         u"Undone in listing #%1."_s},
        {[this] { context->history.remove({cards()[0]}); }, u"Listing #1 deleted"_s, u"Listing #%1 restored."_s},
        {[this] { context->history.record_import({cards()[0]}); }, u"Listing #%1 imported"_s,
         u"One imported listing removed."_s},
    };
    const auto with_number = [](QString text, int number) { return text.replace(u"%1"_s, QString::number(number)); };
    // Removes the listing without adding an undo step. The queue does the same at the end of a run if the user has
    // deleted the listing during the run.
    const auto remove_new_listing = [this] { context->deck.remove({cards()[0]}); };
    for (const auto& [act, done, outcome] : cases) {
        act();
        EXPECT_EQ(undo_text(), with_number(done, 1) + u'.');
        // A new listing goes to the top, so the one at #1 becomes #2, and a message that names its
        // current number has to follow. Adding it also counts as a later change, hence the request
        // for a second press.
        click(*page, u"New Listing"_s);
        EXPECT_EQ(undo_text(), with_number(done, 2) + u'.');
        press_undo();
        EXPECT_EQ(undo_text(), u"Press Ctrl+Z again to undo \"%1.\""_s.arg(with_number(done, 2)));
        // Brings the number back to #1 without cancelling the pending confirmation, so the next
        // press undoes.
        remove_new_listing();
        EXPECT_EQ(undo_text(), u"Press Ctrl+Z again to undo \"%1.\""_s.arg(with_number(done, 1)));
        press_undo();
        EXPECT_EQ(undo_text(), with_number(outcome, 1));
        click(*page, u"New Listing"_s);
        EXPECT_EQ(undo_text(), with_number(outcome, 2));
        remove_new_listing();
    }
}

TEST_F(UploaderPageTest, UndoLineMovesNoListing) {
    store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
    ASSERT_TRUE(open_page_with(u"Tee, Mug, Cap"_s));
    QScrollBar& scroll_bar = *find_list().verticalScrollBar();
    // Gives positions relative to the page, so that widgets with different parents can be
    // compared.
    const auto rect_of = [this](const QWidget& part) { return QRect(part.mapTo(page.get(), QPoint()), part.size()); };
    const auto last_card = [&] {
        QTest::qWait(100);  // for the layout
        return rect_of(widget(2));
    };
    const auto last_card_at_end = [&] {
        scroll_bar.setValue(scroll_bar.maximum());
        return last_card();
    };
    last_card_at_end();  // replaces the estimated heights of the cards
    const QRect before = last_card_at_end();
    context->history.apply({cards()[2]}, u"Title replaced in %1."_s,
                           [](Card& card) { card.set_text(ENGLISH, Field::Title, u"Hat"_s); });
    const auto& line = *page->findChild<UndoLine*>();
    ASSERT_TRUE(line.isVisible());
    EXPECT_EQ(last_card_at_end(), before);
    EXPECT_GT(rect_of(line).top(), before.bottom());
    for (const QWidget* const part : std::initializer_list<QWidget*>{&scroll_bar, page->findChild<UploaderFooter*>()})
        EXPECT_FALSE(rect_of(line).intersects(rect_of(*part)));
    click(line, u"Hide this message"_s);
    // Not scrolled again here, so this also shows that hiding the line leaves the scroll position
    // alone.
    EXPECT_EQ(last_card(), before);
}
