#include "foundation/network_host.h"

#include <netdb.h>
#include <netinet/in.h>

#include "foundation/address_list.h"

QByteArrayList network_host::addresses(const QString& name) {
    addrinfo* list = nullptr;
    if (::getaddrinfo(name.toUtf8().constData(), nullptr, nullptr, &list) != 0) return {};
    const QByteArrayList found = addresses_in(list);
    ::freeaddrinfo(list);
    return found;
}
