#include "uploader/uploader_page_fixture.h"
#include "widgets/undo_line.h"

#include <QComboBox>
#include <QLabel>

namespace {

/// Somebody at three listings.
class UndoTest : public UploaderPageTest {
protected:
    UndoTest() {
        store({u"Tee"_s, u"Mug"_s, u"Cap"_s});
        if (!open_page_with(u"Tee, Mug, Cap"_s)) throw std::runtime_error("The listings are not there.");
        show_active(*page);
    }

    QString told() const {
        const auto& line = *page->findChild<UndoLine*>();
        return line.isVisible() ? line.findChild<QLabel*>()->text() : QString();
    }
    void press_undo() const {
        auto& button = control<QPushButton>(*page, u"New Listing"_s);
        button.setFocus();
        QTest::keyClick(&button, Qt::Key_Z, Qt::ControlModifier);
    }
    void delete_last() const { parts->history.remove({cards().last()}); }
};

}  // namespace

TEST_F(UndoTest, TheKeyAsksBeforeItReachesPastALaterChange) {
    const auto type = [this] { type_title(0, u"Shirt"_s); };
    const auto choose_color = [this] { control<QComboBox>(widget(0), u"Background Color"_s).setCurrentIndex(2); };
    const auto duplicate = [this] { click(widget(0), u"Duplicate this listing"_s); };
    for (const auto& change : std::initializer_list<std::function<void()>>{type, choose_color, duplicate}) {
        const qsizetype count = cards().size();
        const QString last = u"Listing #%1 deleted"_s.arg(count);
        delete_last();
        change();
        const QString changed = shown();
        press_undo();
        EXPECT_EQ(shown(), changed);
        EXPECT_EQ(told(), u"Ctrl+Z again takes back: "_s + last);
        press_undo();
        EXPECT_EQ(shown(), changed + u", Cap"_s);

        delete_last();
        type_title(0, u"Shirt %1"_s.arg(count));
        click(u"Undo"_s);
        EXPECT_TRUE(shown().endsWith(u", Cap"_s)) << "the button does at once what the line says";
    }
    delete_last();
    click(widget(0), u"Expand or collapse this listing"_s);
    click(u"Select All"_s);
    press_undo();
    EXPECT_TRUE(shown().endsWith(u", Cap"_s)) << "nothing was changed";
}
