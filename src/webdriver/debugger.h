#pragma once

#include <QString>

#include <chrono>

/// The browser's own debugging address. It answers while the driver is busy with a page, or gone.
namespace webdriver::debugger {

void close_page(const QString& address, const QString& id, std::chrono::steady_clock::time_point deadline);

/// Closes all pages. Then the browser saves its data and ends; a signal would lose the latest cookies.
void close_pages(const QString& address, std::chrono::steady_clock::time_point deadline);

}  // namespace webdriver::debugger
