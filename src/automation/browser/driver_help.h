#pragma once

#include "foundation/help_step.h"

#include <QList>

/// How users get Chrome and a ChromeDriver that fits it. The program downloads neither by itself.
namespace driver_help {

HelpStep install_chrome();
HelpStep update_chrome();
HelpStep resume();

/// `chrome` is the number that the driver's version has to begin with; empty when nobody knows it. `present` is the
/// driver that the new one replaces, if there is one.
QList<HelpStep> get_driver(const QString& chrome, const QString& present);

}  // namespace driver_help
