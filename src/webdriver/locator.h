#pragma once

#include <QString>

namespace webdriver {

/// Search criterion for an element. WebDriver has no search by ID, name or class, so these criteria are converted to
/// CSS selectors.
struct Locator {
    QString strategy;
    QString value;

    static Locator css(const QString& selector) { return {QStringLiteral("css selector"), selector}; }
    static Locator xpath(const QString& expression) { return {QStringLiteral("xpath"), expression}; }
    static Locator id(const QString& id) { return css(QStringLiteral("[id=\"%1\"]").arg(id)); }
    static Locator name(const QString& name) { return css(QStringLiteral("[name=\"%1\"]").arg(name)); }
    static Locator class_name(const QString& name) { return css(u'.' + name); }
};

}  // namespace webdriver
