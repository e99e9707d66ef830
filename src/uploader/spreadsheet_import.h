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
class RunEligibility;

/// Import of one workbook: reads it, creates a card for each listing, saves the cards and shows the result. Until the
/// result is shown, the user can cancel the import, which removes its cards. The object deletes itself when it has
/// finished.
class SpreadsheetImport : public QObject {
    Q_OBJECT

public:
    SpreadsheetImport(CardDeck& deck, CardHistory& history, const RunEligibility& eligibility, QWidget* page,
                      QObject* parent);
    ~SpreadsheetImport() override;

    void start(const QString& path);
    void stop();  ///< stops creating cards; has no effect while the workbook is still being read

private:
    void discard_import();
    void on_import_read_finished(const TaskResult<ImportedSheet>& sheet);
    void process_card_creation_batch();
    void save_created_cards();
    void review_import(const QString& save_error);
    void finish_import(const import_review::ImportProblems& problems, const QList<int>& duplicates,
                       const QString& save_error);
    QList<Card*> created_cards() const;  ///< cards of this import, except those that have since been deleted

    CardDeck& deck_;
    CardHistory& history_;
    const RunEligibility& eligibility_;
    QWidget* const page_;
    std::stop_source reading_;
    QList<CardRecord> card_creation_queue_;
    QStringList ignored_columns_;
    QList<QPointer<Card>> created_;
    QTimer card_creation_timer_;
    QPointer<ImportProgressDialog> progress_dialog_;
};
