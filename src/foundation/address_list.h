#pragma once

#include <QByteArrayList>

// Each system has its own types and headers for addresses. These headers come before this one.

/// An address as the system's functions give it; empty when it is none of a computer.
template <typename Address>
QByteArray address_bytes(const Address* address) {
    const auto bytes = [](const auto& part) { return QByteArray(reinterpret_cast<const char*>(&part), sizeof(part)); };
    if (address && address->sa_family == AF_INET) return bytes(reinterpret_cast<const sockaddr_in*>(address)->sin_addr);
    if (address && address->sa_family == AF_INET6)
        return bytes(reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
    return {};
}

/// The addresses in a list as the system's resolver makes it.
template <typename Entry>
QByteArrayList addresses_in(const Entry* list) {
    QByteArrayList found;
    for (const Entry* each = list; each; each = each->ai_next)
        if (const QByteArray address = address_bytes(each->ai_addr); !address.isEmpty()) found.append(address);
    return found;
}
