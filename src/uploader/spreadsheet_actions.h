#pragma once

#include <QObject>

class CardDeck;
class CardHistory;

/// What "Manage Listings" offers: listings out of a spreadsheet, listings into one, and a sample to fill in.
class SpreadsheetActions : public QObject {
    Q_OBJECT

public:
    SpreadsheetActions(CardDeck& deck, CardHistory& history, QWidget* page);

    void start_import_process(const QString& file_path = {});  ///< without a path it asks for a file
    void start_export_process();                               ///< of the selected cards
    void download_template_file();
    void stop();  ///< records that are no cards yet stay away

private:
    void show_failure(const QString& title, const QString& message, const QString& details,
                      const QString& icon_name = QStringLiteral("fa5s.times-circle")) const;

    CardDeck& deck_;
    CardHistory& history_;
    QWidget* const page_;
};
