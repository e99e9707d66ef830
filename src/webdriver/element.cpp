#include "webdriver/element.h"

#include "webdriver/error.h"
#include "webdriver/keyboard.h"
#include "webdriver/session.h"
#include "webdriver/wire.h"

using namespace Qt::StringLiterals;

namespace webdriver {

Json Element::get(const QString& property) const {
    return session_->command_with_retry("GET", u"/element/%1/%2"_s.arg(id_, property));
}

void Element::post(const QString& action, const Json& body) const {
    session_->command("POST", u"/element/%1/%2"_s.arg(id_, action), body);
}

void Element::click() const {
    keyboard::prevent_focus_steal(session_->browser_pid());
    post(u"click"_s);
}

void Element::clear() const { post(u"clear"_s); }
void Element::send_keys(const QString& text) const { post(u"value"_s, {{"text", json::from_text(text)}}); }

std::optional<QString> Element::attribute(const QString& name) const {
    const Json value = get(u"attribute/"_s + name);
    return value.is_string() ? std::optional(json::to_text(value)) : std::nullopt;
}

QString Element::text() const { return json::to_text(get(u"text"_s)); }
bool Element::is_displayed() const { return get(u"displayed"_s) == Json(true); }
bool Element::is_enabled() const { return get(u"enabled"_s) == Json(true); }

bool Element::is_stale() const {
    try {
        get(u"enabled"_s);
        return false;
    } catch (const WebDriverError& error) {
        if (error.code() == u"stale element reference") return true;
        throw;
    }
}

Json Element::to_json() const { return {{wire::ELEMENT_KEY, json::from_text(id_)}}; }

}  // namespace webdriver
