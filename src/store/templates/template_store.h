#pragma once

#include "catalog/user_prices.h"
#include "foundation/files.h"
#include "store/records/template_record.h"
#include "store/templates/template_list.h"

#include <QObject>
#include <QSettings>
#include <QTimer>

#include <optional>

/// All templates and the file that stores them. templates() includes changes immediately, and the file is written
/// shortly afterwards. If another program keeps the file from being read, waits until it can be read, and then merges
/// the changes into its content.
class TemplateStore : public QObject {
    Q_OBJECT

public:
    explicit TemplateStore(const QString& path, QObject* parent = nullptr);

    const SharedTemplates& templates() const { return templates_; }  ///< all templates, including unsaved changes
    const SharedTemplateList& list() const { return list_; }         ///< templates offered on cards, see refresh()

    /// Path of the copy of a templates file that was damaged while no templates were loaded; empty if there is none.
    const QString& damaged_file() const { return damaged_file_; }

    /// Calls reload_if_changed() and updates list(). Call it when a page with listing cards is shown. Updating the list
    /// with each change would refresh thousands of cards at every keystroke in a template's name.
    void refresh();
    void reload_if_changed();  ///< updates only templates(), if the file has changed and no changes are pending

    /// Sets the prices and settings that decide what is uploaded when a design is edited. Without them, the
    /// fingerprints in list() are unknown.
    void set_upload_options(const UserPrices& prices, const QSettings& settings);

    void set(const QString& id, const TemplateRecord& record);  ///< changes a template or adds one at the end
    QString add(const TemplateRecord& record);                  ///< returns the new template's ID
    void remove(const QString& id);
    void restore(const QString& id, const TemplateRecord& record, qsizetype index);  ///< undoes remove()

    /// Writes pending changes, or all templates if the file was lost. On failure, returns false and retries later.
    bool save();

    /// Discards pending changes and loads the file again. Call it after a restored backup has replaced the file.
    void reload();

signals:
    void list_changed();
    void about_to_reload();  ///< emitted by reload() before it loads the file, so that undo steps are discarded
    void reloaded();         ///< templates() has been updated from the changed file
    void file_damaged();     ///< the file has been found damaged; templates() stays as it is
    void save_failed(const QString& reason);  ///< emitted only for the first of several failures in a row

private:
    struct UploadOptions {
        QList<CatalogProduct> priced_products;
        bool skips_prices = false;
        bool skips_colors = false;

        bool operator==(const UploadOptions&) const = default;
    };

    void load_file();
    UploadOptions upload_options() const;
    void update_list();
    void change(Templates templates);
    void check_for_damage();
    bool is_file_lost() const;
    bool is_file_locked() const;
    void retry_later();
    void save_when_due();
    void report_failure(const QString& reason);

    UserFile file_;
    QString damaged_file_;
    std::optional<QByteArray> file_bytes_;  ///< content of the file when it was last loaded or written
    SharedTemplates templates_;
    SharedTemplates file_templates_;  ///< templates in the file when it was last loaded or written
    SharedTemplateList list_;
    SharedTemplates list_templates_;  ///< templates from which list_ was created
    UploadOptions list_options_;
    const UserPrices* prices_ = nullptr;
    const QSettings* settings_ = nullptr;
    QTimer save_timer_;
    bool is_saved_ = true;
    bool has_reported_failure_ = false;
};
