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

/// Repeated check of a condition until it is met or the time is up.
struct Wait {
    std::chrono::milliseconds limit = std::chrono::seconds(20);
    std::chrono::milliseconds interval = std::chrono::milliseconds(500);
    QStringList retryable_errors{QStringLiteral("no such element"), QStringLiteral("stale element reference"),
                                 QStringLiteral("page left")};
    /// Called before each check. May throw to end the wait, or block to pause it: the time spent here doesn't count.
    std::function<void()> before_poll;

    /// Returns the first result of `condition` that converts to true. Errors with a code in `retryable_errors` count as
    /// a condition that isn't met yet. When the time is up, throws WaitTimeout, whose message starts with `awaited`:
    /// "The price field did not appear within 20 seconds."
    template <typename Condition>
    auto until(const QString& awaited, const Condition& condition) const;

private:
    WaitTimeout timeout(const QString& awaited) const;
};

/// Conditions for Wait::until(). present() returns the first match, or throws "no such element". visible() returns the
/// first visible match, and clickable() returns the same element if it is enabled. Otherwise, both return nullopt.
std::optional<Element> present(Session& session, const Locator& locator);
std::optional<Element> visible(Session& session, const Locator& locator);
std::optional<Element> clickable(Session& session, const Locator& locator);

template <typename Condition>
auto Wait::until(const QString& awaited, const Condition& condition) const {
    using Clock = std::chrono::steady_clock;
    auto end = Clock::now() + limit;
    while (true) {
        const auto poll_start = Clock::now();
        if (before_poll) before_poll();
        end += Clock::now() - poll_start;
        try {
            if (auto found = condition()) return found;
        } catch (const WebDriverError& error) {
            if (!retryable_errors.contains(error.code())) throw;
        }
        if (Clock::now() > end) throw timeout(awaited);
        std::this_thread::sleep_for(interval);
    }
}

}  // namespace webdriver
