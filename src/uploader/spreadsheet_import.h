#pragma once

#include "exchange/sheets/excel_import_worker.h"
#include "exchange/sheets/import_review.h"
#include "foundation/background_task.h"
#include "widgets/import_progress_dialog.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QTimer>

class Card;
class CardDeck;
class CardHistory;

/// One workbook's way into the list: it is read, each row becomes a card, all of them are stored, and the user hears
/// how that went. Until then the user can call it off, whatever it waits for, and nothing of it stays. It deletes
/// itself.
class SpreadsheetImport : public QObject {
    Q_OBJECT

public:
    SpreadsheetImport(CardDeck& deck, CardHistory& history, QWidget* page, QObject* parent);
    ~SpreadsheetImport() override;

    void start(const QString& path);
    void stop();  ///< records that are no cards yet stay away

private:
    void take_back();
    void on_import_read_finished(const TaskResult<ImportedSheet>& sheet);
    void process_card_creation_batch();
    void save_created_cards();
    void review_import(const QString& problem);
    void finish_import(const import_review::Complaints& complaints, const QList<int>& repeated, const QString& problem);
    QList<Card*> created_cards() const;  ///< those that are still there

    CardDeck& deck_;
    CardHistory& history_;
    QWidget* const page_;
    std::stop_source reading_;
    QList<CardRecord> card_creation_queue_;
    QStringList left_out_columns_;
    QList<QPointer<Card>> created_;
    QTimer card_creation_timer_;
    QPointer<ImportProgressDialog> progress_dialog_;
};
