#pragma once

#include "practice_design.h"
#include "practice_files.h"

/// Designs of the practice marketplace, kept in memory and also in a folder if one is given.
class PracticeDesigns {
public:
    PracticeDesigns(const QString& folder, PracticeFiles& files);  ///< throws if the stored designs can't be read

    /// Stores a design and returns the stored copy. A design without an ID is new and gets one.
    const PracticeDesign& save(PracticeDesign design);
    const PracticeDesign* find(const QString& id) const;
    const QList<PracticeDesign>& all() const { return designs_; }

private:
    void write();

    QString path_;
    PracticeFiles& files_;
    QList<PracticeDesign> designs_;
};
