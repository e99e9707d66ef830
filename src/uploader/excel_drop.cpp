#include "uploader/excel_drop.h"

#include <QApplication>
#include <QDropEvent>
#include <QFileInfo>
#include <QMimeData>
#include <QUrl>

#include <utility>

using namespace Qt::StringLiterals;

ExcelDrop::ExcelDrop(QWidget* page) : QLabel(u"Drop Excel file to import"_s, page) {
    setObjectName(u"ExcelDropOverlay"_s);
    setAlignment(Qt::AlignCenter);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setStyleSheet(
        u"QLabel#ExcelDropOverlay { background-color: rgba(22, 35, 50, 235); border: 2px dashed #3498db; color: "
        "#e4e4e7; font-size: 14pt; font-weight: 600; border-radius: 18px; }"_s);
    hide();
    page->setAcceptDrops(true);
    qApp->installEventFilter(this);
}

void ExcelDrop::show_over_page() {
    constexpr int MARGIN = 20;
    const QRect area = parentWidget()->rect().adjusted(MARGIN, MARGIN, -MARGIN, -MARGIN);
    if (area.width() > 0 && area.height() > 0) setGeometry(area);
    raise();
    show();
}

/// Handles dragged spreadsheets before the page's widgets can. Otherwise, the artwork area would treat a dropped one as
/// an image.
bool ExcelDrop::eventFilter(QObject* target, QEvent* event) {
    const QEvent::Type type = event->type();
    if (type == QEvent::Resize && target == parentWidget() && isVisible()) show_over_page();
    if (type == QEvent::DragLeave) {
        hide();
        pending_drop_path_.clear();
    }
    if (type != QEvent::DragEnter && type != QEvent::DragMove && type != QEvent::Drop) return false;

    const auto* const widget = qobject_cast<QWidget*>(target);
    if (!widget || (widget != parentWidget() && !parentWidget()->isAncestorOf(widget))) return false;
    auto* const drag = static_cast<QDropEvent*>(event);
    QString path = extract_excel_path_from_mime(drag->mimeData());
    if (!path.isNull()) pending_drop_path_ = path;
    // Uses the remembered path if the file was deleted during the drag. The import will report that.
    if (type == QEvent::Drop) path = std::exchange(pending_drop_path_, {});
    if (path.isNull() || type == QEvent::Drop)
        hide();
    else
        show_over_page();
    if (path.isNull()) return false;
    drag->acceptProposedAction();
    if (type == QEvent::Drop) emit dropped(path);
    return true;
}

QString extract_excel_path_from_mime(const QMimeData* mime_data) {
    if (!mime_data) return {};
    for (const QUrl& url : mime_data->urls()) {
        const QFileInfo file(url.isLocalFile() ? url.toLocalFile() : QString());
        const bool has_excel_suffix =
            QStringList{u"xls"_s, u"xlsx"_s, u"xlsm"_s, u"xlsb"_s}.contains(file.suffix().toLower());
        if (has_excel_suffix && file.isFile()) return file.filePath();
    }
    return {};
}
