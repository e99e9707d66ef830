#include "settings/save_status.h"

using namespace Qt::StringLiterals;

SaveStatus::SaveStatus(const QString& changes) : StatusLine(u"StatusLabel"_s, Colors::ByOutcome), changes_(changes) {
    hide();
}

void SaveStatus::show_failure(const QString& failure) {
    show_message(failure.isEmpty() ? QString() : u"✗ Your latest %1 could not be saved: %2"_s.arg(changes_, failure));
    setVisible(!failure.isEmpty());
}
