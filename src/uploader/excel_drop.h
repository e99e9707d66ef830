#pragma once

#include <QLabel>

class QMimeData;

/// Overlay that accepts spreadsheets dropped onto a page. Visible only while the user drags a spreadsheet over the
/// page.
class ExcelDrop : public QLabel {
    Q_OBJECT

public:
    explicit ExcelDrop(QWidget* page);

signals:
    void dropped(const QString& path);

protected:
    bool eventFilter(QObject* target, QEvent* event) override;

private:
    void show_over_page();

    QString pending_drop_path_;  ///< path of the spreadsheet being dragged over the page
};

/// Returns the path of the first spreadsheet among the dragged files, or a null string if there is none.
QString extract_excel_path_from_mime(const QMimeData* mime_data);
