#pragma once

#include <QByteArrayList>

// Include the system's socket headers before this file: they define the address types.

/// Returns the bytes of an IPv4 or IPv6 address in network byte order; empty for null and for other address families.
template <typename Address>
QByteArray address_bytes(const Address* address) {
    const auto bytes = [](const auto& part) { return QByteArray(reinterpret_cast<const char*>(&part), sizeof(part)); };
    if (address && address->sa_family == AF_INET) return bytes(reinterpret_cast<const sockaddr_in*>(address)->sin_addr);
    if (address && address->sa_family == AF_INET6)
        return bytes(reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
    return {};
}

/// Returns the IPv4 and IPv6 addresses in a list from getaddrinfo() or its Windows counterpart.
template <typename Entry>
QByteArrayList addresses_in(const Entry* list) {
    QByteArrayList found;
    for (const Entry* each = list; each; each = each->ai_next)
        if (const QByteArray address = address_bytes(each->ai_addr); !address.isEmpty()) found.append(address);
    return found;
}
