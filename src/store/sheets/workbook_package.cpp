/*
 * Finds and reads the parts of an .xlsx file, an archive whose XML parts refer to each other
 * through relations. The constructor follows the archive's root relations to the workbook and
 * loads the workbook's own relations, in which sheet() and part_of_type() then look up names for
 * read() and read_xml(). Parts meant for QXmlStreamReader go through read_xml(), which checks
 * their tags first.
 */
#include "store/sheets/workbook_package.h"

#include "foundation/task_result.h"

#include <QDir>
#include <QXmlStreamReader>

using namespace Qt::StringLiterals;

namespace {

// 70,000 listings. What is longer would take the memory that the rest of the program needs.
constexpr qsizetype MOST_BYTES = 100'000'000;

// Keeps the slash: "xl/workbook.xml" gives "xl/". A name without a slash gives an empty string.
QString folder_of(const QString& part) { return part.left(part.lastIndexOf(u'/') + 1); }

/// Qt's reader would take hours for a tag with a hundred thousand attributes, and all memory for as many open tags.
void refuse_endless_tags(QByteArrayView xml) {
    constexpr qsizetype LONGEST = 10'000;
    constexpr int DEEPEST = 100;
    int depth = 0;
    for (qsizetype start = xml.indexOf('<'); start >= 0; start = xml.indexOf('<', start)) {
        const QByteArrayView tag = xml.sliced(start, std::min(LONGEST, xml.size() - start));
        if (tag.size() < 2) return;
        // Comments and CDATA may contain "<" and ">" that are no tags, so the search continues at
        // their end.
        if (tag.startsWith("<!--") || tag.startsWith("<![CDATA[")) {
            start = xml.indexOf(tag[2] == '-' ? "-->" : "]]>", start + 1);
            if (start < 0) return;
            continue;
        }
        char quote = 0;
        qsizetype end = 1;
        // A ">" within quotation marks belongs to an attribute's value and doesn't end the tag.
        for (; end < tag.size() && (quote || tag[end] != '>'); ++end) {
            if (quote ? tag[end] == quote : tag[end] == '"' || tag[end] == '\'') quote = quote ? 0 : tag[end];
        }
        if (end == LONGEST) throw TaskFailure(u"Damaged"_s, u"The file is damaged: it has a tag without an end."_s);
        // An opening tag adds 1 and a closing tag subtracts 1. Tags such as <a/>, <?xml?> and
        // <!DOCTYPE> leave the depth unchanged.
        if (tag[end - 1] != '/' && tag[1] != '?' && tag[1] != '!') depth += tag[1] == '/' ? -1 : 1;
        if (depth > DEEPEST) throw TaskFailure(u"Damaged"_s, u"The file is damaged: its tags are not closed."_s);
        start += end;
    }
}

}  // namespace

WorkbookPackage::WorkbookPackage(const QString& path) : archive_(path) {
    for (const Relation& relation : relations_of({}))
        if (relation.type == u"officeDocument") workbook_ = relation.target;
    if (archive_.find(workbook_) < 0) throw TaskFailure(u"Format"_s, u"The file is not an Excel workbook."_s);
    relations_ = relations_of(workbook_);
}

QList<WorkbookPackage::Relation> WorkbookPackage::relations_of(const QString& part) const {
    const QString folder = folder_of(part);
    QList<Relation> relations;
    // The relations of "xl/workbook.xml" are in "xl/_rels/workbook.xml.rels", those of the archive
    // itself, with an empty part name, in "_rels/.rels".
    QXmlStreamReader xml(read_xml(folder + u"_rels/"_s + part.mid(folder.size()) + u".rels"_s));
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != u"Relationship") continue;
        const QXmlStreamAttributes attributes = xml.attributes();
        // A target with a leading slash starts at the archive's root. Others are relative to the
        // part's folder: "worksheets/sheet1.xml" becomes "xl/worksheets/sheet1.xml". Of the type,
        // a URL, only the last section is kept.
        const QString target = attributes.value(u"Target"_s).toString();
        relations.append({attributes.value(u"Id"_s).toString(),
                          attributes.value(u"Type"_s).toString().section(u'/', -1),
                          target.startsWith(u'/') ? target.mid(1) : QDir::cleanPath(folder + target)});
    }
    return relations;
}

QString WorkbookPackage::part_of_type(const QString& type) const {
    for (const Relation& relation : relations_)
        if (relation.type == type) return relation.target;
    return {};
}

// Checks the type as well, because a workbook can also list sheets that aren't worksheets, such as
// chart sheets. These give an empty name.
QString WorkbookPackage::sheet(const QString& relation_id) const {
    for (const Relation& relation : relations_)
        if (relation.id == relation_id && relation.type == u"worksheet") return relation.target;
    return {};
}

QByteArray WorkbookPackage::read(const QString& part) const {
    // An empty name is what the lookups return when they find nothing, so it reads like a missing
    // part: as an empty array.
    const qsizetype member = part.isEmpty() ? -1 : archive_.find(part);
    return member < 0 ? QByteArray() : archive_.read(member, MOST_BYTES);
}

QByteArray WorkbookPackage::read_xml(const QString& part) const {
    QByteArray xml = read(part);
    refuse_endless_tags(xml);
    return xml;
}
