/*
 * Checks how a search field, a single-line field and a multi-line field treat keys, loss of focus,
 * pasted data and dropped data. Helpers hide the differences between the field types: one reads
 * the text, one pastes through the context menu and one plays a whole drag. The last test runs the
 * same cases through dropping, the paste shortcut and the menu, and clears the field after each.
 * Clipboard and popup are shared by the whole application, so each step sets the clipboard anew
 * and waits for the menu to close.
 */
#include "widgets/text_fields.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QApplication>
#include <QClipboard>
#include <QDropEvent>
#include <QMenu>
#include <QMimeData>
#include <QScrollBar>
#include <QSignalSpy>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

QString text_of(const QWidget& field) {
    // Reads the property by name, because QTextEdit and QLineEdit share no text getter. A field
    // that is not a QTextEdit must have a "text" property.
    return field.property(field.inherits("QTextEdit") ? "plainText" : "text").toString();
}

void choose_paste_from_menu(QWidget& field) {
    // Queued before the menu is requested, so it runs from the event loop once the menu is open.
    // This works whether sending the event returns at once or blocks until the menu closes.
    QTimer::singleShot(0, &field, [] {
        auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        for (QAction* const action : menu->actions())
            if (action->text().contains(u"Paste"_s)) menu->setActiveAction(action);
        QTest::keyClick(menu, Qt::Key_Return);
        menu->close();  // needed if Paste is disabled, which leaves the menu open
    });
    QContextMenuEvent menu_key(QContextMenuEvent::Keyboard, {}, {});
    QApplication::sendEvent(&field, &menu_key);
    // A failed ASSERT leaves just this helper, which must return void for it; the calling test
    // goes on.
    ASSERT_TRUE(wait_for([] { return !QApplication::activePopupWidget(); }));
}

/// Drops data on a field and returns whether the field accepted the drag.
bool drop(QWidget& field, const QMimeData& data) {
    auto* const area = qobject_cast<QTextEdit*>(&field);
    // A text edit is a scroll area, and those receive drag events through their viewport.
    QWidget* const target = area ? area->viewport() : &field;
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QDragMoveEvent move({6, 6}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QDropEvent end({6, 6}, Qt::CopyAction, &data, Qt::LeftButton, {});
    // The order is that of a real drag: enter, move, drop. The casts give the list one element
    // type, as the events have three different classes.
    for (QDropEvent* const event : {static_cast<QDropEvent*>(&enter), static_cast<QDropEvent*>(&move), &end})
        QApplication::sendEvent(target, event);
    EXPECT_EQ(enter.isAccepted(), move.isAccepted());
    return move.isAccepted();
}

}  // namespace

TEST(SearchLineEdit, EscClearsTextAndEmitsSignal) {
    SearchLineEdit field;
    show_active(field);
    QTest::keyClicks(&field, u"mug"_s);
    // The spies start after the typing, so they record nothing of "mug". The first Esc clears the
    // text, and the second finds it empty and must not add a signal.
    const QSignalSpy changes(&field, &QLineEdit::textChanged);
    const QSignalSpy finished(&field, &QLineEdit::returnPressed);
    QTest::keyClick(&field, Qt::Key_Escape);
    QTest::keyClick(&field, Qt::Key_Escape);
    ASSERT_EQ(changes.count(), 1);
    EXPECT_EQ(changes.first().first().toString(), QString());
    EXPECT_EQ(finished.count(), 0);
    QTest::keyClick(&field, Qt::Key_Return);
    EXPECT_EQ(finished.count(), 1);
}

TEST(TextFields, ScrollToStartWhenFocusIsLost) {
    QWidget window;
    auto* line = new CleanLineEdit;
    auto* description = new PlainTextEdit;
    description->setTabChangesFocus(true);
    auto* layout = new QVBoxLayout(&window);
    layout->addWidget(line);
    layout->addWidget(description);
    window.resize(200, 150);
    show_active(window);

    line->setFocus();
    // A hundred letters do not fit into a window 200 wide, so the view has scrolled to the cursor
    // at the end. Tab then moves the focus on to the description, which the next keys rely on.
    QTest::keyClicks(line, QString(100, u'm'));
    QTest::keyClick(line, Qt::Key_Tab);
    EXPECT_EQ(line->cursorPosition(), 0);

    for (int i = 0; i < 30; ++i) QTest::keyClick(description, Qt::Key_Return);
    QTest::keySequence(description, QKeySequence::SelectAll);
    // Makes sure that the field is scrolled before it loses focus; otherwise the checks for 0
    // below would prove nothing.
    ASSERT_GT(description->verticalScrollBar()->value(), 0);
    line->setFocus();
    EXPECT_EQ(description->verticalScrollBar()->value(), 0);
    EXPECT_EQ(description->textCursor().position(), 0);
    EXPECT_FALSE(description->textCursor().hasSelection());
}

TEST(TextFields, PasteFromMenuAtCursor) {
    CleanLineEdit line;
    PlainTextEdit description;
    for (QWidget* const field : {static_cast<QWidget*>(&line), static_cast<QWidget*>(&description)}) {
        show_active(*field);
        QTest::keyClicks(field, u"soft wool"_s);
        // Selects "wool", the last four letters, which the paste must replace. If opening the menu
        // reset the cursor as other losses of focus do, "cotton" would land in front of the text
        // instead.
        for (int i = 0; i < 4; ++i) QTest::keyClick(field, Qt::Key_Left, Qt::ShiftModifier);
        QGuiApplication::clipboard()->setText(u"cotton"_s);
        choose_paste_from_menu(*field);
    }
    EXPECT_EQ(line.text(), u"soft cotton"_s);
    EXPECT_EQ(description.toPlainText(), u"soft cotton"_s);
}

TEST(PlainTextEdit, PastesOnlyPlainText) {
    PlainTextEdit field;
    show_active(field);
    const auto paste = [&field](QMimeData* data) {
        QGuiApplication::clipboard()->setMimeData(data);
        QTest::keySequence(&field, QKeySequence::Paste);
    };
    // Offers the same content as HTML and as text, of which the field must take the text. The
    // clipboard takes ownership of the data, hence the plain new.
    auto* web_page = new QMimeData;
    web_page->setHtml(u"<h1>Soft <b>cotton</b></h1>"_s);
    web_page->setText(u"Soft cotton"_s);
    paste(web_page);
    // A picture without text must add nothing, so the text from the first paste stays as it is.
    auto* picture = new QMimeData;
    picture->setImageData(QImage(5, 5, QImage::Format_RGB32));
    paste(picture);

    EXPECT_EQ(field.toPlainText(), u"Soft cotton"_s);
    EXPECT_FALSE(field.toHtml().contains(u"<h1"_s));
}

/// File managers copy a file together with its path as text. Fields must reject the path, because it may contain the
/// seller's name. Browsers copy a link together with its address as text, which fields accept.
TEST(TextFields, AcceptTextsAndLinksButNoFiles) {
    const QString link = u"https://example.com/dog"_s;
    const QString file = u"file:///home/anna/dog.png"_s;
    // One file among the URLs is enough for a refusal, even if a link comes with it and the text
    // is harmless, as in the last case. A file without text must not be turned into text either.
    const struct {
        QStringList urls;
        QString text;
        bool is_accepted;
    } cases[] = {
        {{}, u"soft"_s, true},
        {{link}, link, true},
        {{file}, u"/home/anna/dog.png"_s, false},
        {{file}, {}, false},
        {{link, file}, u"soft"_s, false},
    };
    SearchLineEdit search;
    CleanLineEdit line;
    PlainTextEdit description;
    for (QWidget* const field :
         {static_cast<QWidget*>(&search), static_cast<QWidget*>(&line), static_cast<QWidget*>(&description)})
        for (const auto& [urls, text, is_accepted] : cases) {
            SCOPED_TRACE(field->metaObject()->className() + (urls.join(u' ') + u' ' + text).toStdString());
            // Builds new data for each use: the clipboard keeps and deletes what it gets, while
            // the data of a drop ends with its statement.
            const auto make_data = [&] {
                auto data = std::make_unique<QMimeData>();
                if (!urls.isEmpty()) data->setUrls(QUrl::fromStringList(urls));
                if (!text.isEmpty()) data->setText(text);
                return data;
            };
            const QString expected = is_accepted ? text : QString();
            const auto expect_accepted = [&] {
                EXPECT_EQ(text_of(*field), expected);
                // Called by name, since the fields have no common base class with clear(). Each
                // way of inserting thus starts with an empty field, and text left by one cannot
                // hide a failure of the next.
                QMetaObject::invokeMethod(field, "clear");
            };
            show_active(*field);
            EXPECT_EQ(drop(*field, *make_data()), is_accepted);
            expect_accepted();
            QGuiApplication::clipboard()->setMimeData(make_data().release());
            QTest::keySequence(field, QKeySequence::Paste);
            expect_accepted();
            choose_paste_from_menu(*field);
            expect_accepted();
        }
}
