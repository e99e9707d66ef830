#pragma once

#include "foundation/help_step.h"

#include <QList>

/// Instructions for installing Chrome and a matching ChromeDriver. The program downloads neither of them itself.
namespace driver_help {

HelpStep install_chrome();
HelpStep update_chrome();
HelpStep resume();

/// Returns the steps for installing ChromeDriver. `major_version` is the version that it must have, empty if unknown.
/// `old_driver` is the path of the driver to replace, if there is one.
QList<HelpStep> install_driver(const QString& major_version, const QString& old_driver);

}  // namespace driver_help
