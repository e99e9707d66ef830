#pragma once

#include "catalog/user_prices.h"
#include "foundation/files.h"
#include "store/records/template_record.h"
#include "store/templates/template_list.h"

#include <QObject>
#include <QSettings>
#include <QTimer>

#include <optional>

/// The templates and their file, which nobody else reads or writes. A change counts at once for everyone who reads
/// templates(); the file follows a moment later. While another program holds the file, nothing is written over it: what
/// it holds comes in as soon as it can be read.
class TemplateStore : public QObject {
    Q_OBJECT

public:
    explicit TemplateStore(const QString& path, QObject* parent = nullptr);

    const SharedTemplates& templates() const { return templates_; }  ///< as they are now
    const SharedTemplateList& list() const { return list_; }         ///< as they were at the last refresh()

    /// Where the file went that was damaged when the program started; empty: it was not.
    const QString& damaged_file() const { return damaged_file_; }

    /// To be called at each visit of the page that shows the list: takes over what changed in the file, and makes the
    /// list anew if anything changed. Typing a template's name would otherwise refresh thousands of cards at each key.
    void refresh();
    void follow_file();  ///< the same without a new list

    /// From now on the list can tell what an edit sends of a template: that depends on these, too.
    void set_terms(const UserPrices& prices, const QSettings& settings);

    void set(const QString& id, const TemplateRecord& record);  ///< changes a template or adds one at the end
    QString add(const TemplateRecord& record);                  ///< gives the new id
    void remove(const QString& id);
    void put_back(const QString& id, const TemplateRecord& record, qsizetype place);  ///< one that was removed

    /// Writes what isn't written yet. False when that failed: it is tried again soon.
    bool save();

    /// The file is another one now: what isn't written yet is forgotten.
    void start_over();

signals:
    void list_changed();
    void started_over();
    void replaced();                          ///< the file was changed by someone else
    void file_damaged();                      ///< someone else's change can't be read; the templates stay as they are
    void save_failed(const QString& reason);  ///< the first time, and the first time after a success

private:
    struct Terms {
        QList<CatalogProduct> priced_products;
        bool keeps_prices = false;
        bool keeps_colors = false;

        bool operator==(const Terms&) const = default;
    };

    void take_over_file();
    Terms terms() const;
    void make_list();
    void change(Templates templates);
    void notice_damage();
    bool is_file_lost() const;
    bool is_held() const;
    void wait_for_file();
    void save_when_due();
    void tell_failure(const QString& reason);

    UserFile file_;
    QString damaged_file_;
    std::optional<QByteArray> file_bytes_;  ///< as last read or written
    SharedTemplates templates_;
    SharedTemplates filed_;  ///< as last read or written
    SharedTemplateList list_;
    SharedTemplates listed_;  ///< what list_ was made of
    Terms listed_terms_;
    const UserPrices* prices_ = nullptr;
    const QSettings* settings_ = nullptr;
    QTimer save_timer_;
    bool is_saved_ = true;
    bool has_told_failure_ = false;
};
