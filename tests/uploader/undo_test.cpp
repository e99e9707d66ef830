#include "foundation/task_pools.h"
#include "services/service_settings.h"
#include "support/fake_service.h"
#include "uploader/uploader_page_fixture.h"
#include "widgets/undo_line.h"

#include <QComboBox>
#include <QLabel>

#include <future>

namespace {

constexpr int GERMAN = 1;

/// Somebody at three listings, who has entered the services' keys. The first listing is open.
class UndoTest : public UploaderPageTest {
protected:
    UndoTest() {
        store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
        if (!open_page_with(u"Tee, Mug, Cap"_s)) throw std::runtime_error("The listings are not there.");
        parts->keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        parts->keys.store(ServiceKey::DeepL, u"deepl-key"_s);
        GEMINI_MODEL.write(settings, u"models/chosen"_s);
        page->resize(1200, 1100);  // the open listing is in view as a whole
        click(widget(0), u"Expand or collapse this listing"_s);
        show_active(*page);
    }

    QString told() const {
        const auto& line = *page->findChild<UndoLine*>();
        return line.isVisible() ? line.findChild<QLabel*>()->text() : QString();
    }
    void press_undo() const {
        auto& button = control(*page, u"New Listing"_s);
        button.setFocus();
        QTest::keyClick(&button, Qt::Key_Z, Qt::ControlModifier);
    }
    void delete_last() const { parts->history.remove({cards().last()}); }
    QString german() const { return cards()[0]->text(GERMAN, Field::Title); }
    void ask_for_texts(const QString& button) const { click(widget(0), button); }
    bool has_ended() const {
        return wait_for([this] { return !cards()[0]->awaits_texts(); });
    }
};

}  // namespace

TEST_F(UndoTest, TakesBackWhatAServiceWrote) {
    const FakeService services([](const FakeService::Call& call) {
        if (call.target == "/v2/translate") return fake::deepl_translations({{}, {}, {}, {}, u"Hemd"_s});
        const bool has_picture = call.body["contents"][0]["parts"].size() > 1;
        return fake::gemini_text(has_picture ? u"Title (EN): Shirt"_s : uR"({"de": {"Title": "Leibchen"}})"_s);
    });
    const QString image = QDir::homePath() + u"/design.png"_s;
    put_picture(image);
    cards()[0]->set_artwork(ArtworkSide::Front, image);
    delete_last();
    struct Case {
        QString button, told, english, german;
    };
    for (const Case& service :
         {Case{u"Translate with DeepL"_s, u"Texts translated with DeepL in listing #1."_s, u"Tee"_s, u"Hemd"_s},
          Case{u"Translate with AI"_s, u"Texts translated with AI in listing #1."_s, u"Tee"_s, u"Leibchen"_s},
          Case{u"Generate Listing"_s, u"Texts generated in listing #1."_s, u"Shirt"_s, {}}}) {
        for (const bool by_key : {true, false}) {
            SCOPED_TRACE(service.button.toStdString());
            ask_for_texts(service.button);
            ASSERT_TRUE(has_ended());
            EXPECT_EQ(shown(), service.english + u", Mug"_s);
            EXPECT_EQ(german(), service.german);
            EXPECT_EQ(told(), service.told);
            by_key ? press_undo() : click(*page, u"Undo"_s);
            EXPECT_EQ(shown(), u"Tee, Mug") << "and what was done before stays";
            EXPECT_EQ(german(), QString());
        }
    }
    press_undo();
    EXPECT_EQ(shown(), u"Tee, Mug, Cap");
}

TEST_F(UndoTest, TextsThatComeLateStandBehindWhatWasDoneMeanwhile) {
    std::promise<void> answer;
    const FakeService deepl([wait = answer.get_future().share()](const FakeService::Call&) {
        wait.wait();
        return fake::deepl_translations({{}, {}, {}, {}, u"Hemd"_s});
    });
    delete_last();
    ask_for_texts(u"Translate with DeepL"_s);
    press_undo();
    EXPECT_EQ(shown(), u"Tee, Mug") << "it was meant for the translation";
    EXPECT_EQ(told(), u"Press Ctrl+Z again to undo \"Listing #3 deleted.\"");
    delete_last();
    answer.set_value();
    ASSERT_TRUE(has_ended());
    EXPECT_EQ(german(), u"Hemd");
    EXPECT_EQ(told(), u"Listing #2 deleted.");
    click(*page, u"Undo"_s);
    EXPECT_EQ(shown(), u"Tee, Mug");
    EXPECT_EQ(german(), u"Hemd");
    press_undo();
    EXPECT_EQ(german(), u"");
    EXPECT_EQ(shown(), u"Tee, Mug");
}

TEST_F(UndoTest, ARequestThatBringsNothingLeavesNoStep) {
    const FakeService deepl({{.status = 456}});
    delete_last();
    ask_for_texts(u"Translate with DeepL"_s);
    ASSERT_TRUE(has_ended());
    EXPECT_EQ(told(), u"Listing #3 deleted.");
    press_undo();
    EXPECT_EQ(shown(), u"Tee, Mug, Cap");
}

TEST_F(UndoTest, TheKeyAsksBeforeItReachesPastALaterChange) {
    const auto type = [this] { type_title(0, u"Shirt"_s); };
    const auto choose_color = [this] { control<QComboBox>(widget(0), u"Background Color"_s).setCurrentIndex(2); };
    const auto duplicate = [this] { click(widget(0), u"Duplicate this listing"_s); };
    for (const auto& change : std::initializer_list<std::function<void()>>{type, choose_color, duplicate}) {
        const qsizetype count = cards().size();
        const QString last = u"Listing #%1 deleted."_s.arg(count);
        delete_last();
        change();
        const QString changed = shown();
        press_undo();
        EXPECT_EQ(shown(), changed);
        EXPECT_EQ(told(), u"Press Ctrl+Z again to undo \"%1\""_s.arg(last));
        press_undo();
        EXPECT_EQ(shown(), changed + u", Cap"_s);

        delete_last();
        type_title(0, u"Shirt %1"_s.arg(count));
        click(*page, u"Undo"_s);
        EXPECT_TRUE(shown().endsWith(u", Cap"_s)) << "the button does at once what the line says";
    }
    delete_last();
    click(widget(0), u"Expand or collapse this listing"_s);
    click(*page, u"Select All"_s);
    press_undo();
    EXPECT_TRUE(shown().endsWith(u", Cap"_s)) << "nothing was changed";
}

TEST_F(UndoTest, NamesAListingByTheNumberThatItHasByNow) {
    const struct {
        std::function<void()> act;
        QString done, outcome;
    } cases[] = {
        {[this] { click(widget(0), u"Copy Listing"_s); }, u"Texts in 5 languages replaced in listing #%1"_s,
         u"Taken back in listing #%1."_s},
        {[this] { parts->history.remove({cards()[0]}); }, u"Listing #1 deleted"_s, u"Listing #%1 is back."_s},
        {[this] { parts->history.note_import({cards()[0]}); }, u"Listing #%1 imported"_s,
         u"One imported listing removed."_s},
    };
    const auto with_number = [](QString text, int number) { return text.replace(u"%1"_s, QString::number(number)); };
    const auto lose_new_listing = [this] { parts->deck.remove({cards()[0]}); };  // no step, as when its run has ended
    for (const auto& [act, done, outcome] : cases) {
        act();
        EXPECT_EQ(told(), with_number(done, 1) + u'.');
        click(*page, u"New Listing"_s);
        EXPECT_EQ(told(), with_number(done, 2) + u'.');
        press_undo();
        EXPECT_EQ(told(), u"Press Ctrl+Z again to undo \"%1.\""_s.arg(with_number(done, 2)));
        lose_new_listing();
        EXPECT_EQ(told(), u"Press Ctrl+Z again to undo \"%1.\""_s.arg(with_number(done, 1)));
        press_undo();
        EXPECT_EQ(told(), with_number(outcome, 1));
        click(*page, u"New Listing"_s);
        EXPECT_EQ(told(), with_number(outcome, 2));
        lose_new_listing();
    }
}
