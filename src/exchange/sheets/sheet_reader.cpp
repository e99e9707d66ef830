/*
 * Chooses the reader for a workbook by its first bytes, so a wrong file extension does no harm,
 * and rejects empty or foreign files with a message for the user.
 */
#include "exchange/sheets/sheet_reader.h"

#include "exchange/sheets/xls_reader.h"
#include "exchange/sheets/xlsb_reader.h"
#include "exchange/sheets/xlsx_reader.h"
#include "foundation/files.h"

#include <QFile>
#include <QFileInfo>

using namespace Qt::StringLiterals;

Sheet read_sheet(const QString& path, const TaskControl& control) {
    QFile file(path);
    if (!QFileInfo(path).isFile() || !files::open_for_reading(file))
        throw TaskFailure(TaskError::File, u"The file could not be opened: "_s + file.errorString());
    // Eight bytes suffice for the longest signature below; a shorter file just yields fewer.
    const QByteArray start = file.read(8);
    file.close();
    if (start.isEmpty()) throw TaskFailure(TaskError::Content, u"The file is empty."_s);
    if (start == "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1") return read_xls(path, control);
    if (!start.startsWith("PK"))
        throw TaskFailure(TaskError::Content,
                          u"The file is not an Excel workbook. Please open it in "
                          "your spreadsheet program and save it as .xlsx."_s);
    // Both .xlsx and .xlsb are ZIP archives starting with "PK", so only the package's content
    // tells them apart.
    const WorkbookPackage package(path);
    return package.is_binary() ? read_xlsb(package, control) : read_xlsx(package, control);
}
