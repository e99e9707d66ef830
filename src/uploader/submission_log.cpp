#include "uploader/submission_log.h"

#include "automation/automation_settings.h"
#include "foundation/clock.h"

using namespace Qt::StringLiterals;

void append_submission(QSettings& settings, const QString& action, bool is_edit_mode) {
    if (action != u"Publish" && action != u"Save Draft") return;
    QStringList entries = ANALYTICS_SUBMISSION_LOG.read(settings);
    entries.append(
        QStringList{clock_time::iso_stamp(clock_time::now()), action, u"1"_s, is_edit_mode ? u"EDIT"_s : u"CREATE"_s}
            .join(u','));
    ANALYTICS_SUBMISSION_LOG.write(settings, entries);
}
