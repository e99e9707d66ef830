#include "webdriver/profile.h"

#include "foundation/files.h"
#include "foundation/json.h"

#include <QFile>

namespace webdriver::profile {

void make_ready(const QString& folder) {
    for (const char* const name : {"/Local State", "/Default/Preferences"}) {
        QFile file(folder + QLatin1StringView(name));
        if (!file.open(QIODevice::ReadOnly)) continue;
        const QByteArray settings = file.readAll();
        file.close();  // Windows removes no open file
        if (!Json::accept(settings.cbegin(), settings.cend())) {
            file.remove();
            continue;
        }
        QByteArray calm = settings;
        calm.replace(R"("exit_type":"Crashed")", R"("exit_type":"Normal")");
        if (calm != settings) files::write_atomically(file.fileName(), calm);
    }
}

}  // namespace webdriver::profile
