/*
 * Checks the texts, sizes, buttons and results of the info and confirm dialogs, and how DialogText
 * prepares what they show. Dialogs that are only inspected are constructed directly and shown with
 * show_active. The blocking calls ask and show_message get their input from a when_open callback
 * that has to be registered before the call. Labels and buttons are looked up by names such as
 * OkButton, so these names must stay the same in the widgets.
 */
#include "support/fake_user.h"
#include "support/find.h"
#include "support/shown.h"
#include "support/when_open.h"
#include "widgets/confirm_dialog.h"
#include "widgets/info_dialog.h"

#include <QLabel>
#include <QPushButton>
#include <QTextDocument>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

void click(const QDialog& dialog, const char* button) {
    QTest::mouseClick(&find<QPushButton>(dialog, button), Qt::LeftButton);
}

/// Returns a label's text as the user reads it: without markup, and with normal spaces instead of non-breaking ones.
QString shown_text(const QLabel& label) {
    // Plain text must not go through setHtml, which would swallow anything that looks like a tag.
    // Rich text needs no replacement of its own, because toPlainText already turns non-breaking
    // spaces into normal ones.
    if (label.textFormat() == Qt::PlainText) return label.text().replace(QChar::Nbsp, u' ');
    QTextDocument document;
    document.setHtml(label.text());
    return document.toPlainText();
}

// Shows a dialog with an OK button and a secondary button, which each test closes in another way
// before it calls expect. The counter is initialized after the dialog that captures it, so the
// callback must not run during construction.
struct InfoDialogTest : testing::Test {
    InfoDialog dialog{nullptr,
                      u"Title"_s,
                      u"Message"_s,
                      {.secondary_button_text = u"Undo"_s, .secondary_button_callback = [this] { ++callbacks; }}};
    int callbacks = 0;

    void SetUp() override { show_active(dialog); }
    void expect(bool closed, int result, int called) const {
        EXPECT_EQ(dialog.isHidden(), closed);
        EXPECT_EQ(dialog.result(), result);
        EXPECT_EQ(callbacks, called);
    }
};

}  // namespace

TEST_F(InfoDialogTest, OkCloses) {
    click(dialog, "OkButton");
    expect(true, QDialog::Accepted, 0);
}

TEST_F(InfoDialogTest, EnterPressesOk) {
    // The key goes to the dialog, not to the button, so it reaches OK only through the dialog's
    // own handling of Enter.
    QTest::keyClick(&dialog, Qt::Key_Return);
    expect(true, QDialog::Accepted, 0);
}

TEST_F(InfoDialogTest, EscCloses) {
    QTest::keyClick(&dialog, Qt::Key_Escape);
    expect(true, QDialog::Rejected, 0);
}

TEST_F(InfoDialogTest, SecondaryButtonRunsCallbackOnceAndCloses) {
    click(dialog, "SecondaryButton");
    expect(true, QDialog::Accepted, 1);
}

TEST(DialogText, ShowsTextsFromOutsideLiterally) {
    // Contains a tag, a placeholder, an ampersand and an umlaut. The name fills both %1 and %2, so
    // the %2 inside the first inserted name must survive and not be replaced by the second
    // argument.
    const QString name = u"<img src=x> %2 & Söhne"_s;
    const InfoDialog dialog(nullptr, name, DialogText::markup(u"<b>%1</b><br>%2"_s, {name, name}),
                            {.details = name, .secondary_button_text = u"Cut & Go"_s});
    EXPECT_EQ(shown_text(find<QLabel>(dialog, "TitleLabel")), name);
    EXPECT_EQ(shown_text(find<QLabel>(dialog, "MessageLabel")), name + u'\n' + name);
    EXPECT_EQ(shown_text(find<QLabel>(dialog, "DetailsLabel")), name);
    // Qt takes a single ampersand in a button text as the mark of a shortcut key, so it has to be
    // doubled to appear literally.
    EXPECT_EQ(find<QPushButton>(dialog, "SecondaryButton").text(), u"Cut && Go"_s);
}

TEST(DialogText, TruncatesThousandsOfLines) {
    const auto shown = [](qsizetype lines) {
        QLabel label;
        DialogText(QStringList(lines, u"x"_s).join(u'\n')).show_in(label);
        return label.text().replace(QChar::Nbsp, u' ');
    };
    // 200 lines are the most that are shown in full. Of 5000 lines, the first 200 stay and the
    // notice counts the other 5000 - 200 = 4800.
    EXPECT_EQ(shown(200), QStringList(200, u"x"_s).join(u'\n'));
    EXPECT_EQ(shown(5000), QStringList(200, u"x"_s).join(u'\n') + u"\n...and 4800 more."_s);
}

TEST(DialogText, StepsOpenTheirLinks) {
    FakeUser user;
    // Has spaces, an umlaut, an ampersand, a tag and a percent sign followed by a digit. The link
    // must still lead to exactly this folder after it has been put into the markup of the label.
    const QUrl folder = QUrl::fromLocalFile(u"/home/Jörg & Co <b>/100%1/drivers"_s);
    InfoDialog dialog(nullptr, u"Title"_s, u"Message"_s, {.details = DialogText::steps({{u"<b>Open:"_s, folder}})});
    show_active(dialog);
    auto& label = find<QLabel>(dialog, "DetailsLabel");
    EXPECT_TRUE(shown_text(label).contains(u"<b>Open:\n/home/Jörg & Co <b>/100%1/drivers"_s));
    // Tab moves to the link inside the label and Return opens it, so the steps can be used without
    // a mouse.
    QTest::keyClick(&label, Qt::Key_Tab);
    QTest::keyClick(&label, Qt::Key_Return);
    EXPECT_EQ(user.links, QList{folder});
    EXPECT_TRUE(dialog.isVisible()) << "the user still needs the next steps";
}

TEST(Dialogs, KeepButtonsOnScreenForLongTexts) {
    // 300 lines need far more than the 600 pixels allowed below, so the dialogs have to limit the
    // height of the text instead of growing with it.
    const QString lines = u"One more file that could not be deleted.\n"_s.repeated(300);
    InfoDialog info(nullptr, u"Title"_s, lines, {.details = lines});
    ConfirmDialog confirm(nullptr, u"Title"_s, DialogText::markup(u"%1"_s, {lines}));
    for (QDialog* dialog : std::initializer_list<QDialog*>{&info, &confirm}) {
        show_active(*dialog);
        EXPECT_LE(dialog->height(), 600);
    }

    // Offers no space at which a line could be wrapped, so only a break inside the word keeps the
    // dialog within 800 pixels.
    const QString word = u"o"_s.repeated(500);
    InfoDialog plain(nullptr, u"Title"_s, word);
    InfoDialog marked_up(nullptr, u"Title"_s, DialogText::markup(u"<b>%1</b>"_s, {word}));
    for (QDialog* dialog : {&plain, &marked_up}) {
        show_active(*dialog);
        EXPECT_LE(dialog->width(), 800);
    }
}

TEST(Dialogs, ShowAllLinesOfTextThatDoesNotScroll) {
    InfoDialog dialog(nullptr, u"Title"_s, u"words "_s.repeated(100), {.details = u"One more line.\n"_s.repeated(10)});
    show_active(dialog);
    EXPECT_LE(dialog.height(), 600);
    for (const char* name : {"MessageLabel", "DetailsLabel"}) {
        const auto& label = find<QLabel>(dialog, name);
        // heightForWidth returns the height that the wrapped text needs at the label's current
        // width. A lower label would cut off lines.
        EXPECT_GE(label.height(), label.heightForWidth(label.width())) << name;
    }
}

TEST(ConfirmDialogs, OnlyTheConfirmButtonConfirms) {
    const auto ask = [](int which) {
        return which == 0 ? ConfirmDialog::ask(nullptr, u"Delete?"_s, u"All of them"_s)
                          : ConfirmDialogde::ask(nullptr, u"Delete?"_s, u"All of them"_s);
    };
    // Both kinds of dialog get the same four answers, and only a click on ConfirmButton may return
    // true.
    for (int which : {0, 1}) {
        when_open([](QDialog& dialog) { click(dialog, "ConfirmButton"); });
        EXPECT_TRUE(ask(which));
        when_open([](QDialog& dialog) { click(dialog, "CancelButton"); });
        EXPECT_FALSE(ask(which));
        when_open([](QDialog& dialog) { QTest::keyClick(&dialog, Qt::Key_Escape); });
        EXPECT_FALSE(ask(which));
        when_open([](QDialog& dialog) { QTest::keyClick(&dialog, Qt::Key_Return); });
        EXPECT_FALSE(ask(which)) << "the Enter key that opened the dialog must not confirm it too";
    }
}

TEST(ConfirmDialogs, MarkButtonThatEnterPresses) {
    // Samples the pixel in the middle of the button's top edge, where the frame would run.
    const auto has_white_frame = [](const QDialog& dialog, const char* name) {
        auto& button = find<QPushButton>(dialog, name);
        return button.grab().toImage().pixelColor(button.width() / 2, 0) == QColor(AppConfig::LIGHT_TWO);
    };
    ConfirmDialog confirm(nullptr, u"Delete?"_s, u"All of them"_s);
    ConfirmDialogde confirm_deletion(nullptr, u"Delete?"_s, u"All of them"_s);
    for (QDialog* const dialog : std::initializer_list<QDialog*>{&confirm, &confirm_deletion}) {
        show_active(*dialog);
        EXPECT_TRUE(has_white_frame(*dialog, "CancelButton")) << "before any key is pressed";
        EXPECT_FALSE(has_white_frame(*dialog, "ConfirmButton"));
        // A single Tab leads from CancelButton to ConfirmButton, and the frame has to move along.
        QTest::keyClick(dialog, Qt::Key_Tab);
        EXPECT_TRUE(has_white_frame(*dialog, "ConfirmButton"));
    }
}

TEST(Dialogs, SurviveDeletionOfTheirParent) {
    const QString text = u"Text"_s;
    auto* page = new QWidget;
    when_open([page](QDialog&) { delete page; });
    EXPECT_FALSE(InfoDialog::show_message(page, text, text));

    page = new QWidget;
    // Even an accepted question counts as declined once its parent is gone, so the caller doesn't
    // carry on with a deleted page.
    when_open([page](QDialog& dialog) {
        dialog.accept();
        delete page;
    });
    EXPECT_FALSE(ConfirmDialog::ask(page, text, text));
}
