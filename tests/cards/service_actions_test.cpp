/*
 * Drives the service buttons of a card and checks what the widget shows while a request runs and
 * after it ends. The fixture shows an expanded card, and the tests click buttons or set messages,
 * then read the status label and the button texts. Requests finish asynchronously, so a test first
 * checks the waiting state and then uses wait_for until the card no longer awaits texts.
 */
#include "cards/card_fixture.h"
#include "foundation/app_config.h"
#include "foundation/task_pools.h"
#include "services/service_settings.h"
#include "support/fake_service.h"
#include "support/find.h"

#include <QTextDocumentFragment>

namespace {

using Message = Card::ServiceMessage;

/// Fixture with an expanded card that has an English title, and with a stored Gemini key.
class ServiceActionsTest : public CardTest {
protected:
    ServiceActionsTest() {
        keys.store(ServiceKey::Gemini, u"gemini-key"_s);
        GEMINI_MODEL.write(settings, u"models/chosen"_s);
        CardRecord record;
        record.texts.set_text(ENGLISH, Field::Title, u"Cats"_s);
        show(record);
        open();
    }
    // Runs before the base class destroys the card and the widget, so no pool task is still
    // working when they go away.
    ~ServiceActionsTest() override { wait_for(pools::all_idle); }

    const QLabel& status() const { return find<QLabel>(widget, "TranslationStatusLabel"); }
    /// Returns the texts of the buttons. Those of disabled buttons are in parentheses.
    QString buttons() const {
        QStringList all;
        for (const auto* const button : widget.findChildren<QPushButton*>(u"TranslateButton"_s))
            all.append((button->isEnabled() ? u"%1"_s : u"(%1)"_s).arg(button->text().trimmed()));
        return all.join(u", "_s);
    }

    const QString all_buttons = u"Translate with DeepL, Translate with AI, Generate Listing"_s;
};

}  // namespace

TEST_F(ServiceActionsTest, PendingTextsDoNotAffectNextCardInWidget) {
    // The reply holds only an English title. The other target languages get nothing, which is why
    // the status later reports an incomplete translation.
    const FakeService gemini({fake::gemini_text(uR"({"en": {"Title": "Dogs"}})"_s)});
    EXPECT_EQ(buttons(), all_buttons);
    click_language(u"de"_s);
    EXPECT_EQ(control(widget, u"Translate with DeepL"_s).toolTip(),
              u"Translate the German texts into English, French, Italian, Spanish and Japanese, replacing any "
              "existing texts there.");
    type(u"Title"_s, u"Hunde"_s);
    click(widget, u"Translate with AI"_s);
    // All three buttons are disabled during a request, but only the one that was clicked changes
    // its text.
    const QString waiting = u"(Translate with DeepL), (Translating...), (Generate Listing)"_s;
    EXPECT_EQ(buttons(), waiting);
    EXPECT_EQ(status().text(), u"Translating with AI...");

    // Keeps the first card alive while the widget moves on to another one, so that its request can
    // still deliver its texts.
    const std::unique_ptr<Card> waiting_card = std::move(card);
    show({});
    EXPECT_EQ(buttons(), all_buttons);
    EXPECT_EQ(status().text(), u"");
    EXPECT_TRUE(wait_for([&] { return !waiting_card->awaits_texts(); }));
    EXPECT_EQ(waiting_card->text(ENGLISH, Field::Title), u"Dogs");
    EXPECT_EQ(shown(u"Title"_s), u"");
    EXPECT_EQ(status().text(), u"");
    widget.show_card(*waiting_card);
    EXPECT_EQ(buttons(), all_buttons);
    EXPECT_TRUE(status().text().contains(u"Translation incomplete: French"_s));
    // Takes waiting_card off the widget before that local is destroyed at the end of the test.
    widget.show_card(*card);
}

TEST_F(ServiceActionsTest, SecondSpaceOnButtonDoesNotChangeText) {
    auto& button = control(widget, u"Generate Listing"_s);
    button.setFocus();
    // Looks up the focus again for each key press. If the first press moves the focus to a text
    // field, the second space would be typed there and change "Cats".
    for (int i = 0; i < 2; ++i) QTest::keyClick(QApplication::focusWidget(), Qt::Key_Space);
    EXPECT_EQ(card->text(ENGLISH, Field::Title), u"Cats");
    EXPECT_TRUE(wait_for([this] { return !card->awaits_texts(); }));
}

TEST_F(ServiceActionsTest, ShowsServiceMessageWithoutItsMarkup) {
    card->set_service_message({u"Error: <b>5 & 6</b>"_s, Message::Failure});
    EXPECT_EQ(status().text(), u"<font color='#EF4444'>Error: &lt;b&gt;5 &amp; 6&lt;/b&gt;</font>");
    // The message fits into the label, so there is no tooltip to repeat it.
    EXPECT_EQ(status().toolTip(), u"");
    card->set_service_message({u"Done"_s, Message::Success});
    EXPECT_EQ(status().text(), u"<font color='#10B981'>Done</font>");

    // Counting an emoji as one character, the message has 3 + 148 = 151. The label shows 3 + 146
    // and the ellipsis, which makes 150, and no emoji is cut in half.
    const QString message = u"<i>"_s + u"😀"_s.repeated(148);
    card->set_service_message({message, Message::Warning});
    EXPECT_EQ(status().text(), u"<font color='#F59E0B'>&lt;i&gt;"_s + u"😀"_s.repeated(146) + u"…</font>"_s);
    EXPECT_EQ(QTextDocumentFragment::fromHtml(status().toolTip()).toPlainText().trimmed(), message);
    EXPECT_EQ(status().accessibleDescription(), message) << "screen readers must not read out markup";
}
