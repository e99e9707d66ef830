#pragma once

#include <QByteArrayList>
#include <QList>
#include <QString>

/// Addresses of computers on the network. Resolving a name can take seconds, so don't do that on the GUI thread.
namespace network_host {

/// Returns the addresses of a host in network byte order: 4 bytes for IPv4, 16 for IPv6. Empty on failure.
QByteArrayList addresses(const QString& name);

struct Network {
    QByteArray start;   ///< an address in the network; only its first `prefix_length` bits matter
    int prefix_length;  ///< number of leading bits that all addresses in the network share

    bool contains(const QByteArray& address) const;
};
QList<Network> local_networks();  ///< networks that this computer belongs to

/// Returns whether an address is reserved for private, link-local or shared networks, or for this computer itself.
bool is_private(const QByteArray& address);

/// Returns whether an address is private or lies in a network that this computer belongs to.
bool is_local_address(const QByteArray& address);

}  // namespace network_host
