/*
 * Sends synthetic mouse, key and drop events to the clickable labels and frames and counts the
 * signals that result. Wanted and unwanted input is mixed before a count is checked, so the number
 * shows both that the right events were noticed and that the others were ignored. Widgets are
 * shown and activated before they get mouse or key input.
 */
#include "support/shown.h"
#include "widgets/clickable_frame.h"
#include "widgets/clickable_label.h"

#include <QCheckBox>
#include <QDropEvent>
#include <QMimeData>
#include <QPushButton>
#include <QSignalSpy>
#include <QUrl>
#include <QVBoxLayout>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(ClickableLabels, ReactOnlyToLeftButton) {
    ClickableLanguageLabel german(u"DE"_s, u"de"_s);
    InteractiveImageLabel image;
    const QSignalSpy language(&german, &ClickableLanguageLabel::clicked);
    const QSignalSpy upload(&image, &InteractiveImageLabel::clicked);
    for (QWidget* label : std::initializer_list<QWidget*>{&german, &image}) {
        show_active(*label);
        QTest::mouseClick(label, Qt::RightButton);
        QTest::mouseClick(label, Qt::LeftButton);
    }
    ASSERT_EQ(language.count(), 1);
    EXPECT_EQ(language.first().first().toString(), u"de"_s);
    EXPECT_EQ(upload.count(), 1);
    // Three of the four keys count as a click: 1 from the mouse plus Space, Return and Enter makes
    // 4, and A adds nothing.
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter, Qt::Key_A}) QTest::keyClick(&image, key);
    EXPECT_EQ(upload.count(), 4);
}

TEST(InteractiveImageLabel, AcceptsFirstDroppedFileButNoText) {
    InteractiveImageLabel label;
    const QSignalSpy dropped(&label, &InteractiveImageLabel::file_dropped);
    // Follows the order of a real drag: the drop is sent only if the label accepted the drag when
    // it entered.
    const auto drop = [&label](const QMimeData& data) {
        QDragEnterEvent enter(QPoint(1, 1), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&label, &enter);
        if (!enter.isAccepted()) return false;
        QDropEvent event(QPointF(1, 1), Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(&label, &event);
        return event.isAccepted();
    };
    QMimeData text;
    // This looks like the path of an image, but it is plain text without a URL.
    text.setText(u"/tmp/mug.png"_s);
    EXPECT_FALSE(drop(text));

    QMimeData files;
    // Two files give one signal with the first path. The space in its name must come back as a
    // space and not as %20.
    files.setUrls({QUrl::fromLocalFile(u"/art/mug 1.png"_s), QUrl::fromLocalFile(u"/b.png"_s)});
    EXPECT_TRUE(drop(files));
    ASSERT_EQ(dropped.count(), 1);
    EXPECT_EQ(dropped.first().first().toString(), u"/art/mug 1.png"_s);
}

TEST(ClickableFrame, ClicksButtonThatDeletesFrame) {
    QWidget window;
    auto* frame = new ClickableFrame(&window);
    auto* layout = new QVBoxLayout(frame);
    auto* label = new QLabel(u"Read more"_s);
    auto* button = new QPushButton(u"Open"_s);
    layout->addWidget(label);
    layout->addWidget(button);
    const QSignalSpy clicked(button, &QPushButton::clicked);
    const QPointer<ClickableFrame> alive(frame);
    show_active(window);

    // The button handles this click itself, and the frame must not add a second one.
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(clicked.count(), 1);
    // The window is the context object because it outlives the frame. Deleting the frame also
    // deletes the button, right in the middle of its own clicked signal, so the frame must not
    // touch its members after clicking the button.
    QObject::connect(button, &QPushButton::clicked, &window, [frame] { delete frame; });
    // Sends only a press, because the label is gone by the time a release could follow.
    QTest::mousePress(label, Qt::LeftButton);
    EXPECT_FALSE(alive);
}

TEST(ClickableHeaderFrame, IgnoresClicksOnButtonsAndCheckBoxes) {
    ClickableHeaderFrame header;
    auto* layout = new QHBoxLayout(&header);
    auto* label = new QLabel(u"Listing #1"_s);
    auto* button = new QPushButton(u"Run"_s);
    auto* disabled = new QPushButton(u"Cancel"_s);
    auto* check_box = new QCheckBox;
    disabled->setEnabled(false);
    for (QWidget* widget : std::initializer_list<QWidget*>{label, button, disabled, check_box})
        layout->addWidget(widget);
    const QSignalSpy clicked(&header, &ClickableHeaderFrame::clicked);
    show_active(header);

    // The events go to the header itself at positions above its children, so it has to find out
    // from the position what lies there.
    for (QWidget* widget : std::initializer_list<QWidget*>{button, disabled, check_box})
        QTest::mouseClick(&header, Qt::LeftButton, {}, widget->geometry().center());
    QTest::mouseClick(button, Qt::RightButton);
    EXPECT_EQ(clicked.count(), 0);
    QTest::mouseClick(label, Qt::LeftButton);
    // This point lies in the layout's margin, over no child, and counts like the label: 2 in all.
    QTest::mouseClick(&header, Qt::LeftButton, {}, QPoint(2, 2));
    EXPECT_EQ(clicked.count(), 2);
    // The first click raises the count from 2 to 3, and the double click after it must not raise
    // it again.
    QTest::mouseClick(label, Qt::LeftButton);
    QTest::mouseDClick(label, Qt::LeftButton);  // sends only the second click of a double click
    EXPECT_EQ(clicked.count(), 3);
}
