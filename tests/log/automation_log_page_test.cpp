#include "log/automation_log_page.h"
#include "foundation/app_paths.h"
#include "log/help_text.h"
#include "log/log_view.h"
#include "support/control.h"
#include "support/disk.h"
#include "support/fake_user.h"
#include "support/shown.h"
#include "support/wait.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QGuiApplication>
#include <QPushButton>
#include <QScrollBar>
#include <QToolTip>

#include <thread>

using namespace Qt::StringLiterals;

namespace {

class AutomationLogPageTest : public testing::Test {
protected:
    void open_page() {
        page = std::make_unique<AutomationLogPage>();
        page->resize(1000, 700);
        show_active(*page);
    }
    QComboBox& sessions() const { return *page->findChild<QComboBox*>(); }
    QStringList lines() const { return page->findChild<LogView*>()->text().split(u'\n'); }
    static void write(const QString& message) { AutomationLog::log(u"INFO"_s, u"Test"_s, message); }
    static QString write_earlier_session(const QByteArray& text) {
        const QString path = AppPaths::LOGS_DIR() + u"/log_2020.json"_s;
        put(path, text);
        return path;
    }

    FakeUser user;
    std::unique_ptr<AutomationLogPage> page;
};

}  // namespace

TEST_F(AutomationLogPageTest, ShowsEachNewEntryOnce) {
    write(u"before"_s);
    open_page();
    EXPECT_TRUE(lines().first().endsWith(u"| before"_s));
    std::thread([] { write(u"from a run"_s); }).join();
    // Switch to the log file of the current session, then back to the live log.
    sessions().setCurrentIndex(1);
    sessions().setCurrentIndex(0);
    write(u"a blank\u00a0that stays"_s);
    QCoreApplication::processEvents();
    EXPECT_EQ(lines().filter(u"from a run"_s).size(), 1);
    click(*page, u"Copy Displayed Log"_s);
    const QString copied = QGuiApplication::clipboard()->text();
    EXPECT_TRUE(copied.contains(u"a blank\u00a0that stays"_s));
    EXPECT_TRUE(copied.endsWith(u"User copied displayed log"_s));
    auto& view = *page->findChild<LogView*>();
    view.selectAll();
    view.copy();
    EXPECT_EQ(QGuiApplication::clipboard()->text(), view.text()) << "copied from a selection";

    user.chosen_path = QDir::homePath() + u"/log.txt"_s;
    click(*page, u"Save Displayed Log"_s);
    ASSERT_TRUE(wait_for([&] { return lines().last().contains(u"Log successfully saved to "_s); }));
    const QStringList shown = lines();
    EXPECT_EQ(QString::fromUtf8(contents(user.chosen_path)).split(u'\n'), shown.mid(0, shown.size() - 1));
    user.chosen_path = QDir::homePath() + u"/no folder/log.txt"_s;
    click(*page, u"Save Displayed Log"_s);
    EXPECT_TRUE(wait_for([&] { return lines().last().contains(u"Failed to save log to file: "_s); }));
    ASSERT_TRUE(wait_for([&] { return !user.dialogs.isEmpty(); }));
    EXPECT_EQ(user.dialogs.last().title, u"Log Not Saved");
}

TEST_F(AutomationLogPageTest, KeepsScrollPosition) {
    open_page();
    auto& view = *page->findChild<LogView*>();
    QScrollBar& bar = *view.verticalScrollBar();
    const auto is_at_end = [&] { return bar.value() == bar.maximum(); };
    page->hide();
    for (int i = 0; i < 300; ++i) write(u"a line of some length that may take more room when it is zoomed or narrow"_s);
    page->show();
    EXPECT_TRUE(is_at_end()) << "after entries were added to the hidden page";
    for (int i = 0; i < 4; ++i) click(*page, u"Increase Font Size"_s);
    EXPECT_TRUE(is_at_end()) << "after zooming";
    page->resize(700, 500);
    EXPECT_TRUE(is_at_end()) << "in a smaller window";
    bar.setValue(100);
    const int first_in_view = view.cursorForPosition({0, 0}).position();
    write(u"one more"_s);
    EXPECT_EQ(view.cursorForPosition({0, 0}).position(), first_in_view);
    QTest::keyClick(&view, Qt::Key_End, Qt::ControlModifier);
    EXPECT_TRUE(is_at_end());
    QTest::keyClick(&view, Qt::Key_Home, Qt::ControlModifier);
    EXPECT_EQ(bar.value(), 0);
}

TEST_F(AutomationLogPageTest, LogGetsMostSpaceInSmallWindow) {
    open_page();
    const auto& view = *page->findChild<LogView*>();
    auto& help = *page->findChild<HelpText*>();
    EXPECT_EQ(help.verticalScrollBar()->maximum(), 0) << "the complete text is visible";
    page->resize(550, 560);
    QCoreApplication::processEvents();
    EXPECT_GE(view.height(), 2 * help.height() - 1);
    help.setFocus();
    QTest::keyClick(&help, Qt::Key_PageDown);
    QTest::keyClick(&help, Qt::Key_PageDown);
    EXPECT_TRUE(help.widget()->visibleRegion().contains(help.widget()->rect().bottomLeft()))
        << "the rest can be scrolled into view";
}

/// Searching for word boundaries in such a long line would freeze the window.
TEST_F(AutomationLogPageTest, ShowsVeryLongLineQuickly) {
    open_page();
    write(QString(1'000'000, u'x'));
    EXPECT_EQ(lines().last().count(u'x'), 1'000'000);
}

TEST_F(AutomationLogPageTest, ShowsEarlierSessionWhileLoggingContinues) {
    AppPaths::init_dirs();
    write_earlier_session(
        R"({"timestamp": "t", "level": "INFO", "source": "Old", "message": "long ago", "details": {}})"
        "\n");
    open_page();
    sessions().setCurrentText(u"log_2020"_s);
    ASSERT_TRUE(wait_for([&] { return lines().value(0).endsWith(u"| long ago"_s); }));
    write(u"meanwhile"_s);
    EXPECT_EQ(lines().size(), 1);
    click(*page, u"Copy Displayed Log"_s);
    EXPECT_EQ(QToolTip::text(), u"Log copied.") << "confirms the copy, because the earlier session shows no new entry";
    user.chosen_path = QDir::homePath() + u"/log.txt"_s;
    click(*page, u"Save Displayed Log"_s);
    EXPECT_TRUE(wait_for([] { return QToolTip::text() == u"Log saved."; }));

    write_earlier_session("{\n{}");
    sessions().setCurrentIndex(0);
    EXPECT_EQ(lines().filter(u"meanwhile"_s).size(), 1);
    sessions().setCurrentText(u"log_2020"_s);
    EXPECT_TRUE(wait_for([&] { return lines().value(0) == u"Error: Could not load or parse log file."_s; }));

    click(*page, u"Delete Selected Log"_s);
    EXPECT_EQ(sessions().currentIndex(), 0);
    EXPECT_EQ(sessions().findText(u"log_2020"_s), -1);
    EXPECT_TRUE(lines().last().endsWith(u"Successfully deleted log file: log_2020.json"_s));
}

TEST_F(AutomationLogPageTest, ClearsAndDeletesOnlyAfterConfirmation) {
    open_page();
    write(u"private"_s);
    user.answer = [](QDialog&) { return QDialog::Rejected; };
    click(*page, u"Delete Selected Log"_s);
    click(*page, u"Delete ALL Log Files"_s);
    EXPECT_EQ(lines().filter(u"private"_s).size(), 1);
    user.answer = {};
    click(*page, u"Delete Selected Log"_s);
    EXPECT_EQ(lines().size(), 1);
    const QString file = AutomationLog::instance().session_file();
    EXPECT_EQ(contents(file).count('\n'), 1);
    write(u"after"_s);
    EXPECT_EQ(lines().size(), 2);
    QFile::remove(file);
    click(*page, u"Delete Selected Log"_s);
    EXPECT_EQ(lines().size(), 1) << "clearing works although the file is missing";

    write_earlier_session("");
    put(AppPaths::LOGS_DIR() + u"/notes.txt"_s, "mine");
    click(*page, u"Delete ALL Log Files"_s);
    EXPECT_TRUE(lines().last().endsWith(u"2 log file(s) deleted successfully."_s)) << lines().last().toStdString();
    EXPECT_EQ(lines().size(), 2) << "the start of the new session and the deletion";
    EXPECT_EQ(QDir(AppPaths::LOGS_DIR()).entryList(QDir::Files).size(), 2);
}

TEST_F(AutomationLogPageTest, ShowsReasonIfLogIsUnavailable) {
    AppPaths::init_dirs();
    QDir(AppPaths::LOGS_DIR()).removeRecursively();
    put(AppPaths::LOGS_DIR(), "a file in the folder's place");
    open_page();
    EXPECT_EQ(page->findChild<LogView*>(), nullptr);
    EXPECT_TRUE(page->findChild<QPlainTextEdit*>()->toPlainText().startsWith(u"Initialization error:\n"_s));
    write(u"must not crash"_s);
}
