#include "widgets/text_fields.h"
#include "support/shown.h"
#include "support/wait.h"

#include <QApplication>
#include <QClipboard>
#include <QMenu>
#include <QMimeData>
#include <QScrollBar>
#include <QSignalSpy>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(SearchLineEdit, EscEmptiesItAndTheFilterHears) {
    SearchLineEdit field;
    show_active(field);
    QTest::keyClicks(&field, u"mug"_s);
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

TEST(TextFields, ShowTheirBeginningOnceTheFocusHasMovedOn) {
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
    QTest::keyClicks(line, QString(100, u'm'));
    QTest::keyClick(line, Qt::Key_Tab);
    EXPECT_EQ(line->cursorPosition(), 0);

    for (int i = 0; i < 30; ++i) QTest::keyClick(description, Qt::Key_Return);
    QTest::keySequence(description, QKeySequence::SelectAll);
    ASSERT_GT(description->verticalScrollBar()->value(), 0);
    line->setFocus();
    EXPECT_EQ(description->verticalScrollBar()->value(), 0);
    EXPECT_EQ(description->textCursor().position(), 0);
    EXPECT_FALSE(description->textCursor().hasSelection());
}

TEST(TextFields, PasteFromTheirMenuWhereTheCursorIs) {
    CleanLineEdit line;
    PlainTextEdit description;
    for (QWidget* const field : {static_cast<QWidget*>(&line), static_cast<QWidget*>(&description)}) {
        show_active(*field);
        QTest::keyClicks(field, u"soft wool"_s);
        for (int i = 0; i < 4; ++i) QTest::keyClick(field, Qt::Key_Left, Qt::ShiftModifier);
        QGuiApplication::clipboard()->setText(u"cotton"_s);
        QTimer::singleShot(0, field, [] {
            auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            for (QAction* const action : menu->actions())
                if (action->text().contains(u"Paste"_s)) menu->setActiveAction(action);
            QTest::keyClick(menu, Qt::Key_Return);
        });
        QContextMenuEvent menu_key(QContextMenuEvent::Keyboard, {}, {});
        QApplication::sendEvent(field, &menu_key);
        ASSERT_TRUE(wait_for([] { return !QApplication::activePopupWidget(); }));
    }
    EXPECT_EQ(line.text(), u"soft cotton"_s);
    EXPECT_EQ(description.toPlainText(), u"soft cotton"_s);
}

TEST(PlainTextEdit, PastesNothingButPlainText) {
    PlainTextEdit field;
    show_active(field);
    const auto paste = [&field](QMimeData* data) {
        QGuiApplication::clipboard()->setMimeData(data);
        QTest::keySequence(&field, QKeySequence::Paste);
    };
    auto* web_page = new QMimeData;
    web_page->setHtml(u"<h1>Soft <b>cotton</b></h1>"_s);
    web_page->setText(u"Soft cotton"_s);
    paste(web_page);
    auto* picture = new QMimeData;
    picture->setImageData(QImage(5, 5, QImage::Format_RGB32));
    paste(picture);

    EXPECT_EQ(field.toPlainText(), u"Soft cotton"_s);
    EXPECT_FALSE(field.toHtml().contains(u"<h1"_s));
}
