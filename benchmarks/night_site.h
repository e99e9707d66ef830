#pragma once

#include "practice/practice_switches.h"

#include <QString>
#include <QStringList>

#include <random>

/// Behavior of the practice marketplace during one run.
struct NightSite {
    enum Kind {
        Ordinary,  ///< works, but may load pages in parts
        Refusing,  ///< saves nothing, and loads pages in parts
        Odd        ///< has another fault, and may save or not
    };

    Kind kind = Ordinary;
    PracticeSwitches switches;
    QStringList traits;  ///< names of the faults and habits, for the report
};

/// Returns the behavior for the upload of a new design. `is_angular` selects the design page.
NightSite random_site_for_upload(std::mt19937& random, bool is_angular);

/// Returns the behavior for an edit. `offers` contains the keys of the design's checkboxes, some of which may load
/// late.
NightSite random_site_for_edit(std::mt19937& random, bool is_angular, const QStringList& offers);
