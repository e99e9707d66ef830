#pragma once

#include <QObject>

class CardDeck;
class CardHistory;
class RunEligibility;

/// Actions of the "Manage Listings" menu: importing and exporting spreadsheets, and creating an import template.
class SpreadsheetActions : public QObject {
    Q_OBJECT

public:
    SpreadsheetActions(CardDeck& deck, CardHistory& history, const RunEligibility& eligibility, QWidget* page);

    void start_import_process(const QString& file_path = {});  ///< asks the user for a file if `file_path` is empty
    void start_export_process();                               ///< exports the selected cards
    void download_template_file();
    void stop();  ///< calls SpreadsheetImport::stop() for all running imports

private:
    void show_failure(const QString& title, const QString& message, const QString& details,
                      const QString& icon_name = QStringLiteral("fa5s.times-circle")) const;

    CardDeck& deck_;
    CardHistory& history_;
    const RunEligibility& eligibility_;
    QWidget* const page_;
};
