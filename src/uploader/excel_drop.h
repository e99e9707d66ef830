#pragma once

#include <QLabel>

class QMimeData;

/// Takes spreadsheets that are dragged onto a page, and says so while one hovers over it.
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

    QString pending_drop_path_;  ///< of the sheet that hovers over the page
};

/// The first of the dragged files that is a spreadsheet; null when there is none.
QString extract_excel_path_from_mime(const QMimeData* mime_data);
