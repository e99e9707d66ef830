#include "webdriver/keyboard.h"

#include <QByteArray>

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <vector>

namespace webdriver::keyboard {

namespace {

template <typename Reply>
std::unique_ptr<Reply, decltype(&std::free)> owned(Reply* reply) {
    return {reply, &std::free};
}

/// Connection to the X display given by the environment variable DISPLAY.
class Display {
public:
    Display() : connection_(xcb_connect(nullptr, nullptr)) {}
    ~Display() { xcb_disconnect(connection_); }
    Display(const Display&) = delete;
    Display& operator=(const Display&) = delete;

    bool is_open() const { return !xcb_connection_has_error(connection_); }
    xcb_window_t root() const { return xcb_setup_roots_iterator(xcb_get_setup(connection_)).data->root; }

    /// Returns the 32-bit values of a window property.
    std::vector<uint32_t> property(xcb_window_t window, const QByteArray& name) const {
        constexpr uint32_t MAX_NUMBERS = 4096;
        const auto atom = owned(xcb_intern_atom_reply(
            connection_, xcb_intern_atom(connection_, true, static_cast<uint16_t>(name.size()), name.constData()),
            nullptr));
        if (!atom) return {};
        const auto reply = owned(xcb_get_property_reply(
            connection_,
            xcb_get_property(connection_, false, window, atom->atom, XCB_GET_PROPERTY_TYPE_ANY, 0, MAX_NUMBERS),
            nullptr));
        if (!reply || reply->format != 32) return {};
        const auto* const numbers = static_cast<const uint32_t*>(xcb_get_property_value(reply.get()));
        return {numbers, numbers + reply->value_len};
    }

    /// Makes the window believe that it has the keyboard focus. The event has no event mask, so that only the window's
    /// owner receives it. If the window manager received it, too, it would ignore the user's next click on the window.
    void send_focus_in_event(xcb_window_t window) const {
        xcb_focus_in_event_t event{};
        event.response_type = XCB_FOCUS_IN;
        event.detail = XCB_NOTIFY_DETAIL_NONLINEAR;
        event.event = window;
        event.mode = XCB_NOTIFY_MODE_NORMAL;
        char bytes[32]{};
        std::copy_n(reinterpret_cast<const char*>(&event), sizeof(event), bytes);
        xcb_send_event(connection_, false, window, XCB_EVENT_MASK_NO_EVENT, bytes);
    }

    /// Waits until the X server has processed all requests. Closing the connection earlier could discard them.
    void wait_for_server() const {
        owned(xcb_get_input_focus_reply(connection_, xcb_get_input_focus(connection_), nullptr));
    }

private:
    xcb_connection_t* const connection_;
};

}  // namespace

void prevent_focus_steal(qint64 browser_pid) {
    if (qEnvironmentVariableIsEmpty("DISPLAY")) return;
    const Display display;
    if (!display.is_open()) return;
    const std::vector<uint32_t> active = display.property(display.root(), "_NET_ACTIVE_WINDOW");
    for (const xcb_window_t window : display.property(display.root(), "_NET_CLIENT_LIST")) {
        const bool is_browser =
            display.property(window, "_NET_WM_PID") == std::vector{static_cast<uint32_t>(browser_pid)};
        if (is_browser && std::ranges::find(active, window) == active.end()) display.send_focus_in_event(window);
    }
    display.wait_for_server();
}

}  // namespace webdriver::keyboard
