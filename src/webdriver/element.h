#pragma once

#include "foundation/json.h"

#include <QString>

#include <optional>

namespace webdriver {

class Session;

/// One element of the page as it was when found. Cheap to copy; it must not outlive its session.
class Element {
public:
    Element(Session& session, QString id) : session_(&session), id_(std::move(id)) {}

    void click() const;
    void clear() const;
    void send_keys(const QString& text) const;  ///< a file input takes the file's absolute path
    std::optional<QString> attribute(const QString& name) const;
    QString text() const;
    bool is_displayed() const;
    bool is_enabled() const;

    Json to_json() const;  ///< as a script's argument

private:
    Json get(const QString& property) const;
    void post(const QString& action, const Json& body = Json::object()) const;

    Session* session_;
    QString id_;
};

}  // namespace webdriver
