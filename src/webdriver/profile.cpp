#include "webdriver/profile.h"

#include "foundation/files.h"
#include "foundation/json.h"

#include <QFile>

namespace webdriver::profile {

void repair(const QString& folder) {
    for (const char* const name : {"/Local State", "/Default/Preferences"}) {
        QFile file(folder + QLatin1StringView(name));
        if (!file.open(QIODevice::ReadOnly)) continue;
        const QByteArray settings = file.readAll();
        file.close();  // Windows can't replace open files
        if (!Json::accept(settings.cbegin(), settings.cend())) {
            file.remove();
            continue;
        }
        QByteArray repaired = settings;
        repaired.replace(R"("exit_type":"Crashed")", R"("exit_type":"Normal")");
        if (repaired != settings) files::write_atomically(file.fileName(), repaired);
    }
}

}  // namespace webdriver::profile
