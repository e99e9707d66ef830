#include "support/browser_options.h"
#include "webdriver/error.h"
#include "webdriver/keys.h"
#include "webdriver/process_group.h"

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QFile>
#include <QTcpServer>

#include <csignal>
#include <thread>

using namespace Qt::StringLiterals;
using namespace webdriver;
using std::chrono::milliseconds;
using std::chrono::seconds;

namespace {

QString page(const QString& body) { return u"data:text/html;charset=utf-8,"_s + body; }

/// The process ids of this test's own children that are alive, by what their command lines hold.
QStringList running(const QString& part) {
    QStringList found;
    for (const QString& pid : QDir(u"/proc"_s).entryList({u"[0-9]*"_s}, QDir::Dirs)) {
        QFile command(u"/proc/%1/cmdline"_s.arg(pid));
        if (command.open(QIODevice::ReadOnly) && command.readAll().contains(part.toUtf8()) &&
            ProcessGroup::is_running(pid.toLongLong()))
            found.append(pid);
    }
    return found;
}

bool wait_until_gone(const QString& part) {
    for (int i = 0; i < 100 && !running(part).isEmpty(); ++i) std::this_thread::sleep_for(milliseconds(100));
    return running(part).isEmpty();
}

const QString PROFILE = u"/profile"_s;

template <typename Action>
QString code_of(Action action) {
    try {
        action();
    } catch (const WebDriverError& error) {
        return error.code();
    }
    return u"no error"_s;
}

}  // namespace

TEST(Session, DrivesAPage) {
    Session session(headless_options());
    session.open(
        page(uR"(<title>Tür</title><form id=form><input name=who value=old><input type=file>
        <input type=checkbox class=box checked><button disabled>No</button><p hidden>secret</p></form>
        <a href="x" onclick="document.title = 'clicked'; return false">Weiter</a>)"_s));

    const Element field = session.find_element(Locator::name(u"who"_s));
    field.clear();
    field.send_keys(u"ねこ 😀"_s + keys::TAB);
    EXPECT_EQ(session.execute_script(u"return [arguments[0].value, arguments[1], arguments[2]]"_s,
                                     {field, u"ä\"'"_s, Json(2500.0)}),
              json::parse(u"[\"ねこ 😀\", \"ä\\\"'\", 2500]"_s.toUtf8()));

    QFile file(QDir::homePath() + u"/größe.png"_s);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.close();
    const Element upload = session.find_element(Locator::css(u"input[type=file]"_s));
    upload.send_keys(file.fileName());
    EXPECT_EQ(session.execute_script(u"return arguments[0].files[0].name"_s, {upload}), Json("größe.png"));

    EXPECT_TRUE(session.find_element(Locator::class_name(u"box"_s)).is_selected());
    EXPECT_FALSE(session.find_element(Locator::css(u"button"_s)).is_enabled());
    EXPECT_FALSE(session.find_element(Locator::css(u"p"_s)).is_displayed());
    const Element form = session.find_element(Locator::id(u"form"_s));
    EXPECT_EQ(form.find_elements(Locator::css(u"input"_s)).size(), 3);
    EXPECT_EQ(form.attribute(u"class"_s), std::nullopt);

    session.find_element(Locator::xpath(u"//a[normalize-space()='Weiter']"_s)).click();
    EXPECT_EQ(session.execute_script(u"return document.title"_s), Json("clicked"));
    EXPECT_EQ(session.window_handles().size(), 1);
}

TEST(Session, TellsFailuresApart) {
    Session session(headless_options());
    session.open(page(u"<p>text</p><script>setTimeout(() => document.querySelector('p').remove(), 50)</script>"_s));
    const Element paragraph = session.find_element(Locator::css(u"p"_s));
    while (!session.find_elements(Locator::css(u"p"_s)).isEmpty()) {
    }
    EXPECT_EQ(code_of([&] { paragraph.click(); }), u"stale element reference"_s);
    EXPECT_EQ(code_of([&] { session.execute_script(u"throw new Error('x')"_s); }), u"javascript error"_s);
    try {
        session.find_element(Locator::id(u"missing"_s));
        FAIL();
    } catch (const WebDriverError& error) {
        EXPECT_EQ(error.kind(), u"NoSuchElement"_s);
        EXPECT_FALSE(error.is_session_lost());
        EXPECT_FALSE(QString::fromUtf8(error.what()).contains(u"\n")) << error.what();
    }
    session.execute_script(u"setTimeout(() => alert('!'), 0)"_s);
    EXPECT_FALSE(code_of([&] {
                     for (int i = 0; i < 100; ++i) session.execute_script(u"return 1"_s);
                 }) == u"no error"_s);

    session.command("DELETE", u"/window"_s);
    EXPECT_EQ(code_of([&] { session.current_url(); }), u"invalid session id"_s);
}

TEST(Session, ACommandCanBeGivenUpAndAPageLoadNeverHoldsUpTheEnd) {
    Session session(headless_options());
    QTcpServer silent;  // takes connections and never answers
    ASSERT_TRUE(silent.listen(QHostAddress::LocalHost));
    std::stop_source stop;
    session.set_stop_token(stop.get_token());
    std::thread user([&] {
        std::this_thread::sleep_for(milliseconds(500));
        stop.request_stop();
    });
    QElapsedTimer timer;
    timer.start();
    EXPECT_EQ(code_of([&] { session.open(u"http://127.0.0.1:%1/"_s.arg(silent.serverPort())); }), u"given up"_s);
    EXPECT_LT(timer.elapsed(), 5000);
    user.join();

    timer.restart();
    session.quit();
    EXPECT_LT(timer.elapsed(), 10000);
    EXPECT_TRUE(wait_until_gone(QDir::homePath() + PROFILE));
}

TEST(Session, AKilledBrowserIsALostSession) {
    Session session(headless_options());
    ::kill(static_cast<pid_t>(running(QDir::homePath() + PROFILE).first().toLongLong()), SIGKILL);
    QString code;
    for (int i = 0; i < 100 && code != u"invalid session id"_s; ++i) code = code_of([&] { session.window_handles(); });
    EXPECT_EQ(code, u"invalid session id"_s);
}

TEST(Session, AStartThatIsGivenUpLeavesNothingBehind) {
    for (const int delay : {0, 50, 150, 300, 600}) {
        std::stop_source stop;
        std::thread user([&] {
            std::this_thread::sleep_for(milliseconds(delay));
            stop.request_stop();
        });
        code_of([&] { Session session(headless_options(), stop.get_token()); });
        user.join();
        EXPECT_TRUE(wait_until_gone(QDir::homePath() + PROFILE)) << delay;
    }
    Session session(headless_options());  // the profile is free again
    EXPECT_EQ(session.window_handles().size(), 1);
}

TEST(Session, AMissingDriverIsAnError) {
    Options options = headless_options();
    options.driver_path = u"/nowhere/chromedriver"_s;
    EXPECT_EQ(code_of([&] { Session session(options); }), u"driver not found"_s);
    options.driver_path = u"true"_s;
    EXPECT_EQ(code_of([&] { Session session(options); }), u"driver ended"_s);
}
