#include "foundation/system_info.h"

#include <QSysInfo>

using namespace Qt::StringLiterals;

QString get_readable_system_info() { return u"%1 (%2)"_s.arg(QSysInfo::prettyProductName(), arch_bits()); }
