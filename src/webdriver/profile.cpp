#include "webdriver/profile.h"

#include "foundation/json.h"

#include <QFile>

namespace webdriver::profile {

void remove_damaged_settings(const QString& folder) {
    for (const char* const name : {"/Local State", "/Default/Preferences"}) {
        QFile file(folder + QLatin1StringView(name));
        if (!file.open(QIODevice::ReadOnly)) continue;
        const QByteArray settings = file.readAll();
        file.close();  // Windows removes no open file
        if (!Json::accept(settings.cbegin(), settings.cend())) file.remove();
    }
}

}  // namespace webdriver::profile
