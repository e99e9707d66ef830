/*
 * Finds the parts of a workbook by following relationship entries instead of assuming fixed names.
 * The constructor reads the relationships of the package itself, takes the workbook part from them
 * and then loads that part's own relationships, which part_of_type() and sheet() search later.
 * Unpacking goes through pieces(), which limits the size; read() joins the pieces for parts that
 * are needed as a whole.
 */
#include "exchange/sheets/workbook_package.h"

#include "exchange/sheets/sheet.h"
#include "exchange/sheets/xml_scanner.h"
#include "foundation/task_result.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype MAX_UNPACKED_SIZE = 2'000'000'000;  // for each part; enough for tens of thousands of listings
constexpr qsizetype MAX_PART_SIZE = 100'000'000;        // for parts that are read into memory as a whole
constexpr qsizetype MAX_RELATIONS_SIZE = 1'000'000;     // enough for thousands of sheets

QString folder_of(const QString& part) { return part.left(part.lastIndexOf(u'/') + 1); }

}  // namespace

WorkbookPackage::WorkbookPackage(const QString& path) : archive_(path) {
    for (const Relation& relation : relations_of({}))
        if (relation.type == u"officeDocument") workbook_ = relation.target;
    if (archive_.find(workbook_) < 0) throw TaskFailure(TaskError::Content, u"The file is not an Excel workbook."_s);
    relations_ = relations_of(workbook_);
}

QList<WorkbookPackage::Relation> WorkbookPackage::relations_of(const QString& part) const {
    const QString folder = folder_of(part);
    QList<Relation> relations;
    // For "xl/workbook.bin", this reads "xl/_rels/workbook.bin.rels". The empty name stands for
    // the package itself and gives "_rels/.rels".
    const QByteArray bytes = read(folder + u"_rels/"_s + part.mid(folder.size()) + u".rels"_s);
    if (bytes.isEmpty()) return relations;
    if (bytes.size() > MAX_RELATIONS_SIZE)
        throw TaskFailure(TaskError::Content, u"The file is damaged: it lists too many parts."_s);
    XmlScanner xml(bytes);
    while (xml.next_element()) {
        if (xml.name() != "Relationship") continue;
        // A leading slash means the root of the archive. Other targets are relative to the folder
        // of the part: "xl/" and "../a.xml" give "a.xml".
        const QString target = xml.attribute_text("Target");
        relations.append({xml.attribute_text("Id"), xml.attribute_text("Type").section(u'/', -1),
                          target.startsWith(u'/') ? target.mid(1) : QDir::cleanPath(folder + target)});
    }
    return relations;
}

QString WorkbookPackage::part_of_type(const QString& type) const {
    for (const Relation& relation : relations_)
        if (relation.type == type) return relation.target;
    return {};
}

QString WorkbookPackage::sheet(const QString& relation_id) const {
    for (const Relation& relation : relations_)
        if (relation.id == relation_id && relation.type == u"worksheet") return relation.target;
    return {};
}

std::function<QByteArrayView()> WorkbookPackage::pieces(const QString& part) const {
    // An empty or unknown name acts like an empty part, so callers needn't check whether an
    // optional part exists.
    const qsizetype member = part.isEmpty() ? -1 : archive_.find(part);
    if (member < 0) return [] { return QByteArrayView(); };
    // Counts the bytes that really come out, across calls, so the limit doesn't depend on a size
    // stated in the archive.
    return [next = archive_.pieces(member), size = qsizetype(0)]() mutable {
        const QByteArrayView piece = next();
        size += piece.size();
        if (size > MAX_UNPACKED_SIZE) throw_too_large();
        return piece;
    };
}

QByteArray WorkbookPackage::read(const QString& part) const {
    const auto next = pieces(part);
    QByteArray bytes;
    for (QByteArrayView piece = next(); !piece.isEmpty(); piece = next()) {
        bytes.append(piece);
        if (bytes.size() > MAX_PART_SIZE) throw_too_large();
    }
    return bytes;
}
