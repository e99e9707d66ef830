/*
 * Checks that a browser window is told it has the focus only if it belongs to the given process
 * and isn't already the active window. The fixture starts its own X server and plays the window
 * manager by setting properties on the root window, which the test changes between calls.
 * prevent_focus_steal() gets no connection, only a process ID, so DISPLAY has to point to that
 * server first.
 */
#include "webdriver/keyboard.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>

#include <cstdlib>
#include <memory>

#include <xcb/xcb.h>

using namespace Qt::StringLiterals;
using webdriver::keyboard::prevent_focus_steal;

namespace {

/// Fixture with a virtual X display and one window, which the root window lists as if a window manager were running.
class KeyboardTest : public testing::Test {
protected:
    KeyboardTest() {
        server_.start(u"Xvfb"_s, {u"-displayfd"_s, u"1"_s, u"-nolisten"_s, u"tcp"_s});
        // The server prints the display number it chose and then a newline. Output can arrive in
        // pieces, so reading continues up to the newline. If the server doesn't start, the loop
        // ends with an empty number.
        QByteArray number;
        while (!number.endsWith('\n') && server_.waitForReadyRead()) number += server_.readAllStandardOutput();
        qputenv("DISPLAY", ":" + number.trimmed());
        connection_ = xcb_connect(nullptr, nullptr);
        // Skips the setup, as requests on a failed connection are useless. The test itself asserts
        // that the connection works.
        if (xcb_connection_has_error(connection_)) return;
        root_ = xcb_setup_roots_iterator(xcb_get_setup(connection_)).data->root;
        window_ = xcb_generate_id(connection_);
        xcb_create_window(connection_, XCB_COPY_FROM_PARENT, window_, root_, 0, 0, 9, 9, 0,
                          XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        set(root_, "_NET_CLIENT_LIST", window_);
        set(window_, "_NET_WM_PID", static_cast<uint32_t>(QCoreApplication::applicationPid()));
    }
    ~KeyboardTest() override {
        xcb_disconnect(connection_);
        server_.kill();
        server_.waitForFinished();
    }

    void set(xcb_window_t window, const QByteArray& name, uint32_t value) {
        const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
            xcb_intern_atom_reply(
                connection_, xcb_intern_atom(connection_, false, static_cast<uint16_t>(name.size()), name.constData()),
                nullptr),
            &std::free);
        xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, window, atom->atom, XCB_ATOM_CARDINAL, 32, 1, &value);
    }

    /// Calls prevent_focus_steal() for a browser with this process ID. Returns whether the test's window receives a
    /// focus event.
    bool receives_focus_event(qint64 browser_pid) {
        // Waiting for any reply ensures that the server has handled the requests sent before it,
        // such as changed properties.
        std::free(xcb_get_input_focus_reply(connection_, xcb_get_input_focus(connection_), nullptr));
        prevent_focus_steal(browser_pid);
        // After this second reply, an event sent in the meantime has arrived too, so polling
        // without waiting is enough.
        std::free(xcb_get_input_focus_reply(connection_, xcb_get_input_focus(connection_), nullptr));
        const std::unique_ptr<xcb_generic_event_t, decltype(&std::free)> event(xcb_poll_for_event(connection_),
                                                                               &std::free);
        // The highest bit marks events sent by another client and is masked out: 0x89 becomes 9,
        // which is XCB_FOCUS_IN.
        return event && (event->response_type & 0x7F) == XCB_FOCUS_IN;
    }

    QProcess server_;
    xcb_connection_t* connection_ = nullptr;
    xcb_window_t root_ = 0;
    xcb_window_t window_ = 0;
};

}  // namespace

TEST_F(KeyboardTest, ReportsFocusOnlyToInactiveBrowserWindow) {
    ASSERT_FALSE(xcb_connection_has_error(connection_));
    const qint64 pid = QCoreApplication::applicationPid();
    EXPECT_TRUE(receives_focus_event(pid));
    EXPECT_FALSE(receives_focus_event(pid + 1)) << "another program's window";
    set(root_, "_NET_ACTIVE_WINDOW", window_);
    EXPECT_FALSE(receives_focus_event(pid)) << "the user works in the browser";

    // With no server at this display, the call must simply return.
    qputenv("DISPLAY", ":4711");
    prevent_focus_steal(pid);
}
