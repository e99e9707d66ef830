#pragma once

#include "practice_design.h"
#include "practice_files.h"

/// The designs of the practice marketplace: in memory, and in a folder when one is given.
class PracticeDesigns {
public:
    PracticeDesigns(const QString& folder, PracticeFiles& files);  ///< throws when the folder cannot be read

    /// Keeps a new design (one without an id) or a new state of a known one. Gives it as it is kept.
    const PracticeDesign& keep(PracticeDesign design);
    const PracticeDesign* find(const QString& id) const;
    const QList<PracticeDesign>& all() const { return designs_; }

private:
    void write();

    QString path_;
    PracticeFiles& files_;
    QList<PracticeDesign> designs_;
};
