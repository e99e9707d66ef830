/*
 * Controls a headless browser through Session and checks the results on small pages written into
 * the tests. Elements are found with a Locator and then used directly, while scripts read back
 * what the page really received. code_of() turns the error of a call into its code, so that
 * failures can be compared as text. Several tests open an alert from a timer and wait for
 * has_alert(), because the next command has to cope with an alert that is already open.
 */
#include "support.h"
#include "support/browser_options.h"
#include "support/wait.h"
#include "webdriver/keys.h"

#include <gtest/gtest.h>

#include <QFile>

using namespace Qt::StringLiterals;
using namespace webdriver;

namespace {

/// Returns whether an alert is open, without closing it.
bool has_alert(Session& session) {
    return code_of([&] { session.command("GET", u"/alert/text"_s); }) == u"no error";
}

}  // namespace

TEST(Page, SupportsReadingTypingAndClicking) {
    Session session(headless_options());
    session.open(
        page(uR"(<title>Tür</title><form id=form><input name=who value=old><input type=file>
        <input type=checkbox class=box><button disabled>No</button><p hidden>secret</p></form>
        <a href="x" onclick="document.title = 'clicked'; return false">Weiter</a>)"_s));

    const Element field = session.find_element(Locator::name(u"who"_s));
    field.clear();
    // The emoji takes two UTF-16 units, which must arrive as one character. TAB has to act as a
    // key, so it doesn't appear in the value below.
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

    EXPECT_EQ(session.find_element(Locator::class_name(u"box"_s)).attribute(u"type"_s), u"checkbox"_s);
    EXPECT_FALSE(session.find_element(Locator::css(u"button"_s)).is_enabled());
    EXPECT_FALSE(session.find_element(Locator::css(u"p"_s)).is_displayed());
    const Element form = session.find_element(Locator::id(u"form"_s));
    EXPECT_EQ(form.attribute(u"id"_s), u"form"_s);
    // A missing attribute gives nullopt, which differs from an attribute with an empty value.
    EXPECT_EQ(form.attribute(u"class"_s), std::nullopt);

    const Element link = session.find_element(Locator::xpath(u"//a[normalize-space()='Weiter']"_s));
    EXPECT_EQ(link.text(), u"Weiter"_s);
    // The link's handler returns false, so the browser doesn't follow it and the changed title can
    // still be read.
    link.click();
    EXPECT_EQ(session.execute_script(u"return document.title"_s), Json("clicked"));
}

TEST(Page, ReportsErrorCodesOfWebDriver) {
    Session session(headless_options());
    session.open(page(u"<p>text</p><input type=file><input hidden>"_s));
    const Element paragraph = session.find_element(Locator::css(u"p"_s));
    // Both input elements match, and the first one in the page is the file field.
    const Element upload = session.find_element(Locator::css(u"input"_s));
    const Element hidden = session.find_element(Locator::css(u"[hidden]"_s));
    // The variable still refers to the element after it has left the page, which makes the
    // reference stale.
    session.execute_script(u"arguments[0].remove()"_s, {paragraph});

    EXPECT_EQ(code_of([&] { paragraph.click(); }), u"stale element reference"_s);
    EXPECT_EQ(code_of([&] { hidden.click(); }), u"element not interactable"_s);
    EXPECT_EQ(code_of([&] { upload.send_keys(u"/nowhere.png"_s); }), u"invalid argument"_s);
    EXPECT_EQ(code_of([&] { session.execute_script(u"throw new Error('x')"_s); }), u"javascript error"_s);
    try {
        session.find_element(Locator::id(u"missing"_s));
        FAIL();
    } catch (const WebDriverError& error) {
        EXPECT_EQ(error.code(), u"no such element"_s);
        EXPECT_FALSE(error.is_session_lost());
        // Users read this message, so it must contain neither a stack trace nor the browser's version.
        EXPECT_FALSE(QString::fromUtf8(error.what()).contains(u"\n")) << error.what();
    }
}

TEST(Page, ExplainsUnreachablePage) {
    Session session(headless_options());
    try {
        session.open(u"http://127.0.0.1:61001/"_s);  // above the range of automatically assigned ports
        FAIL();
    } catch (const WebDriverError& error) {
        EXPECT_EQ(error.code(), u"page unreachable"_s);
        EXPECT_TRUE(QString::fromUtf8(error.what()).startsWith(u"The page cannot be reached. "_s)) << error.what();
        // Only the page failed. The browser still runs, so the session can be used further.
        EXPECT_FALSE(error.is_session_lost());
    }
}

TEST(Page, ClosesAlertAndRunsNextCommandOnce) {
    Session session(headless_options());
    // The button adds a 1 to its own text on each click, so a click that was repeated after the
    // alert would give "11" instead of "1".
    session.open(page(u"<button onclick='this.textContent += 1'>"_s));
    const Element button = session.find_element(Locator::css(u"button"_s));
    // The timer lets this command return before the alert opens. alert() blocks the script, so the
    // title changes only after the alert is closed.
    session.execute_script(u"setTimeout(() => { alert('!'); document.title = 'gone'; }, 0)"_s);
    ASSERT_TRUE(wait_for([&] { return has_alert(session); }));
    button.click();
    EXPECT_EQ(button.text(), u"1"_s);
    EXPECT_EQ(session.execute_script(u"return document.title"_s), Json("gone"));
}

TEST(Page, RepeatsIdempotentScriptOnlyIfAlertInterruptsIt) {
    Session session(headless_options());
    session.open(page(u"<p>"_s));
    // The script ends with a line comment, which would swallow any code appended to the same line.
    EXPECT_EQ(session.execute_idempotent_script(u"window.runs = (window.runs ?? 0) + 1; // no result"_s), Json());
    // The counter is 1 and not 2, so the script wasn't repeated without an alert.
    EXPECT_EQ(session.execute_idempotent_script(u"return window.runs"_s), Json(1));
    // The alert opens after 100 ms and interrupts the first run, whose result is due after 300 ms.
    // The second run finds asks already set, opens no alert and can deliver the result.
    EXPECT_EQ(session.execute_idempotent_script(uR"(
                  if (!window.asks) setTimeout(() => alert('!'), 100);
                  window.asks = true;
                  return new Promise(resolve => setTimeout(() => resolve(arguments[0]), 300));)"_s,
                                                {u"result"_s}),
              Json("result"));
}

TEST(Page, RunsPreloadScriptOnceBeforeItsOwnScripts) {
    Session session(headless_options());
    // The page's own script copies the counter into the title, so the result tells how often the
    // preload script ran before it. "undefined" means that it didn't run.
    const auto count_runs = [&session] {
        session.open(page(u"<script>document.title = `${window.runs}`</script>"_s));
        return session.execute_script(u"return document.title"_s);
    };
    const auto add_script = [&session] { session.add_preload_script(u"window.runs = (window.runs ?? 0) + 1;"_s); };
    // Leaves an alert open, so the first add_script() has to work in spite of it.
    session.execute_script(u"setTimeout(() => alert('!'), 0)"_s);
    ASSERT_TRUE(wait_for([&] { return has_alert(session); }));
    add_script();
    add_script();
    EXPECT_EQ(count_runs(), "1");
    const QString first = session.window_handles().first();
    const Json tab = session.command("POST", u"/window/new"_s, {{"type", "tab"}});
    session.switch_to_window(json::to_text(tab.at("handle")));
    // The script was added for the first window only, so the new tab doesn't have it yet.
    EXPECT_EQ(count_runs(), "undefined");
    add_script();
    EXPECT_EQ(count_runs(), "1");
    session.switch_to_window(first);
    // Adding it once more after coming back must not make it run twice in this window.
    add_script();
    EXPECT_EQ(count_runs(), "1");
}

TEST(Page, DistinguishesClosedWindowFromClosedBrowser) {
    Session session(headless_options());
    const QString first = session.window_handles().first();
    session.command("POST", u"/window/new"_s, {{"type", "tab"}});
    EXPECT_EQ(session.window_handles().size(), 2);
    // Closes the first window, which the session still uses. The new tab remains, so the session
    // lives on without a current window.
    session.command("DELETE", u"/window"_s);
    EXPECT_EQ(code_of([&] { session.current_url(); }), u"no such window"_s);

    session.switch_to_window(session.window_handles().first());
    session.open(page(u"<p>"_s));
    EXPECT_EQ(session.find_elements(Locator::css(u"p"_s)).size(), 1);
    // This was the last window. Closing it ends the whole session, hence the different code.
    session.command("DELETE", u"/window"_s);
    EXPECT_EQ(code_of([&] { session.current_url(); }), u"invalid session id"_s);
}

/// A tab that came to the front would raise its window and take the keyboard focus from the user's current program.
TEST(Page, StaysVisibleWhileBackgroundTabWorks) {
    Session session(headless_options());
    const auto state = [](Session& tab) {
        return tab.execute_script(u"return document.title + ' ' + document.visibilityState"_s);
    };
    for (int i = 0; i < 6; ++i) {
        session.open(page(u"<title>First</title>"_s));
        // The tab lives as long as this object, so each round ends with its tab being closed.
        const std::unique_ptr<Session> background = session.open_background_tab();
        // The callback runs only when the browser draws a frame, so "drawn" proves more than the
        // visibility state alone.
        background->open(page(u"<button onclick='requestAnimationFrame(() => document.title = `drawn`)'>"_s));
        background->find_element(Locator::css(u"button"_s)).click();
        EXPECT_TRUE(wait_for([&] { return state(*background) == "drawn visible"; }))
            << "it renders as if it were visible";
        EXPECT_EQ(background->execute_script(u"return matchMedia('(prefers-reduced-motion: reduce)').matches"_s), true)
            << "animations would take seconds";
        EXPECT_EQ(state(session), "First visible");
    }
    // Tabs may take a moment to close, so the test waits until only the first window is left.
    EXPECT_TRUE(wait_for([&] { return session.window_handles().size() == 1; }));
    EXPECT_EQ(state(session), "First visible");
}
