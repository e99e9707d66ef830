#pragma once

#include <QByteArrayList>

/// The addresses in a list as the system's resolver makes it. Each system has its own type and headers for that, which
/// come before this one.
template <typename Entry>
QByteArrayList addresses_in(const Entry* list) {
    QByteArrayList found;
    const auto add = [&found](const auto& address) {
        found.append(QByteArray(reinterpret_cast<const char*>(&address), sizeof(address)));
    };
    for (const Entry* each = list; each; each = each->ai_next) {
        if (each->ai_family == AF_INET) add(reinterpret_cast<const sockaddr_in*>(each->ai_addr)->sin_addr);
        if (each->ai_family == AF_INET6) add(reinterpret_cast<const sockaddr_in6*>(each->ai_addr)->sin6_addr);
    }
    return found;
}
