#pragma once

#include <QString>

/// Addresses of the remote services that the program uses. Environment variables can replace them for tests and trial
/// runs. The settings can't, because a restored backup could then redirect the program to another server.
namespace endpoints {

QString base_host();    ///< marketplace host in lower case, with its port if it has one
QString marketplace();  ///< "https://" and the marketplace host, without a trailing "/"

/// Returns whether `address` is an HTTPS URL on the marketplace's domain or a subdomain, with the same port.
bool is_marketplace(const QString& address);

QString gemini();
QString deepl(bool free_plan);
QString search();
QString vendor();         ///< vendor's server for updates and promotions; empty if the build has none
QString vendor_key();     ///< secret key for signing requests to the vendor's server; must never be shown or logged
QString chrome();         ///< download page of Chrome
QString chrome_driver();  ///< download page of ChromeDriver
QString support();        ///< email address for support requests; empty if the build has none

}  // namespace endpoints
