#pragma once

#include "webdriver/element.h"
#include "webdriver/error.h"
#include "webdriver/locator.h"

#include <QStringList>

#include <chrono>
#include <functional>
#include <optional>
#include <thread>

namespace webdriver {

/// Looks again and again until something has come.
struct Wait {
    std::chrono::milliseconds limit = std::chrono::seconds(20);
    std::chrono::milliseconds interval = std::chrono::milliseconds(500);
    QStringList not_yet{QStringLiteral("no such element"), QStringLiteral("stale element reference"),
                        QStringLiteral("page left")};
    std::function<void()> before_look;  ///< may pause the wait, or end it by throwing

    /// Gives what `look` found: anything that counts as true. Throws WaitTimeout with "AWAITED did not appear within N
    /// seconds." Errors whose code is in `not_yet` only mean that.
    template <typename Look>
    auto until(const QString& awaited, const Look& look) const;

private:
    WaitTimeout timeout(const QString& awaited) const;
};

/// Conditions. Each gives the element once it is so.
std::optional<Element> present(Session& session, const Locator& locator);
std::optional<Element> visible(Session& session, const Locator& locator);
std::optional<Element> clickable(Session& session, const Locator& locator);

template <typename Look>
auto Wait::until(const QString& awaited, const Look& look) const {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (true) {
        if (before_look) before_look();
        try {
            if (auto found = look()) return found;
        } catch (const WebDriverError& error) {
            if (!not_yet.contains(error.code())) throw;
        }
        if (std::chrono::steady_clock::now() > end) throw timeout(awaited);
        std::this_thread::sleep_for(interval);
    }
}

}  // namespace webdriver
