#pragma once

#include "store/card_record.h"
#include "widgets/import_progress_dialog.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QTimer>

class Card;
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
    void on_import_read_finished(const QList<CardRecord>& records, ImportProgressDialog* ring);
    void process_card_creation_batch();
    void save_created_cards();
    void review_import(const QList<Card*>& cards, const QString& problem);
    void finish_import(qsizetype count, const QStringList& complaints, qsizetype repeated, const QString& problem);
    void show_failure(const QString& title, const QString& message, const QString& details,
                      const QString& icon_name = QStringLiteral("fa5s.times-circle")) const;

    CardDeck& deck_;
    CardHistory& history_;
    QWidget* const page_;
    QList<CardRecord> card_creation_queue_;
    QList<QPointer<Card>> created_;
    QTimer card_creation_timer_;
    QPointer<ImportProgressDialog> progress_dialog_;
};
