#pragma once

#include <QByteArrayList>
#include <QList>
#include <QString>

/// Computers on a network, by their names. A name can take seconds to be found: never ask on the GUI thread.
namespace network_host {

/// In the network's byte order: 4 bytes for IPv4, 16 for IPv6. None when nobody knows the name.
QByteArrayList addresses(const QString& name);

struct Network {
    QByteArray start;  ///< or any other address in it
    int bits;          ///< that all its addresses share

    bool contains(const QByteArray& address) const;
};
QList<Network> own_networks();  ///< those that this computer is in

/// Whether an address can only belong to a computer of a private network.
bool is_private(const QByteArray& address);
bool is_near(const QByteArray& address);  ///< the same, or it lies in a network that this computer is in

}  // namespace network_host
