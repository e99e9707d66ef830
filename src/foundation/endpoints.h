#pragma once

#include <QString>

/// Every address outside this computer that the program knows. An environment variable replaces each one for
/// tests and practice; a settings file never does, because a restored backup could bring one along.
namespace endpoints {

QString base_host();    ///< the marketplace's host in lower case, with its port if it has one
QString marketplace();  ///< "https://" and the host, without a final "/"

/// Whether an address is the marketplace's own, safe from listeners: at its host or at another one of its domain.
bool is_marketplace(const QString& address);

QString gemini();
QString deepl(bool free_plan);
QString search();
QString maker();      ///< empty when the build names no server: then nothing is asked
QString maker_key();  ///< with which requests to that server are signed; never shown or logged
QString chrome();     ///< where users can get it, and the driver that belongs to it
QString chrome_driver();
QString support();  ///< where users can write to; empty when the build names no address

}  // namespace endpoints
