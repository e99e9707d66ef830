#pragma once

#include "foundation/json.h"

#include <QString>

#include <optional>

namespace webdriver {

class Session;

/// Reference to an element of the page. Becomes invalid when the page removes or re-renders the element. Cheap to copy;
/// must not outlive its session.
class Element {
public:
    Element(Session& session, QString id) : session_(&session), id_(std::move(id)) {}

    void click() const;
    void clear() const;
    void send_keys(const QString& text) const;  ///< types the text; to upload a file, pass its absolute path
    std::optional<QString> attribute(const QString& name) const;
    QString text() const;
    bool is_displayed() const;
    bool is_enabled() const;
    bool is_stale() const;  ///< whether the page no longer contains the element

    Json to_json() const;  ///< reference to this element, as a script argument

private:
    Json get(const QString& property) const;
    void post(const QString& action, const Json& body = Json::object()) const;

    Session* session_;
    QString id_;
};

}  // namespace webdriver
