#pragma once

#include <QString>

#include <chrono>

/// Requests to Chrome's remote debugging address, which responds even if ChromeDriver is busy with a page or has
/// exited.
namespace webdriver::debugger {

void close_page(const QString& address, const QString& id, std::chrono::steady_clock::time_point deadline);

/// Closes all pages. The browser then saves its data and exits; killing it could lose the latest cookies.
void close_pages(const QString& address, std::chrono::steady_clock::time_point deadline);

}  // namespace webdriver::debugger
