#include "practice_designs.h"
#include "foundation/files.h"
#include "practice_json.h"

#include <QDir>
#include <QFile>
#include <QUuid>

#include <algorithm>
#include <stdexcept>

using namespace Qt::StringLiterals;

namespace {

QString new_id() { return QUuid::createUuid().toString(QUuid::Id128).first(12).toUpper(); }

}  // namespace

PracticeDesigns::PracticeDesigns(const QString& folder, PracticeFiles& files)
    : path_(folder.isEmpty() ? QString() : folder + u"/designs.json"_s), files_(files) {
    QFile file(path_);
    if (path_.isEmpty() || !file.exists()) return;
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("Could not read the designs in " + path_.toStdString());
    for (const Json& design : json::parse(file.readAll())) designs_.append(practice_json::to_design(design, files_));
}

const PracticeDesign& PracticeDesigns::save(PracticeDesign design) {
    if (design.id.isEmpty()) design.id = new_id();
    const auto existing = std::ranges::find(designs_, design.id, &PracticeDesign::id);
    const qsizetype index = existing - designs_.begin();
    if (existing == designs_.end())
        designs_.append(std::move(design));
    else
        *existing = std::move(design);
    write();
    return designs_.at(index);
}

const PracticeDesign* PracticeDesigns::find(const QString& id) const {
    const auto design = std::ranges::find(designs_, id, &PracticeDesign::id);
    return design == designs_.end() ? nullptr : &*design;
}

void PracticeDesigns::write() {
    if (path_.isEmpty()) return;
    Json designs = Json::array();
    for (const PracticeDesign& design : designs_) designs.push_back(practice_json::from_design(design, files_));
    QString reason;
    if (!QDir().mkpath(QFileInfo(path_).path()) ||
        !files::write_atomically(path_, json::dump_indented(designs), &reason))
        throw std::runtime_error("Could not save the designs: " + reason.toStdString());
}
