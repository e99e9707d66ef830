#pragma once

#include <QByteArrayList>
#include <QString>

/// Computers on a network, by their names. A name can take seconds to be found: never ask on the GUI thread.
namespace network_host {

/// In the network's byte order: 4 bytes for IPv4, 16 for IPv6. None when nobody knows the name.
QByteArrayList addresses(const QString& name);

/// Whether an address can only belong to a computer of the own network.
bool is_private(const QByteArray& address);

}  // namespace network_host
