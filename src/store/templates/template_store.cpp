#include "store/templates/template_store.h"

#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"
#include "store/records/store_settings.h"
#include "store/templates/editable_template.h"

#include <QFile>
#include <QFileInfo>

#include <chrono>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto SAVE_DELAY = 500ms;
constexpr auto READ_RETRY_DELAY = 1s;
constexpr auto SAVE_RETRY_DELAY = 5s;

/// Returns a copy of `templates` to which the changes between `before` and `now` have been applied.
Templates with_changes(Templates templates, const Templates& before, const Templates& now) {
    for (const auto& [id, record] : before)
        if (!now.contains(id)) templates.remove(id);
    for (const auto& [id, record] : now)
        if (const auto old = before.find(id); !old || old->json() != record.json()) templates.set(id, record);
    return templates;
}

}  // namespace

TemplateStore::TemplateStore(const QString& path, QObject* parent)
    : QObject(parent),
      file_(path),
      templates_(std::make_shared<const Templates>()),
      file_templates_(templates_),
      list_(std::make_shared<const TemplateList>()),
      list_templates_(templates_) {
    save_timer_.setSingleShot(true);
    connect(&save_timer_, &QTimer::timeout, this, &TemplateStore::save_when_due);
    refresh();
}

void TemplateStore::refresh() {
    reload_if_changed();
    update_list();
}

void TemplateStore::reload_if_changed() {
    if (is_saved_) load_file();
    if (file_.read_failed()) retry_later();
}

void TemplateStore::set_upload_options(const UserPrices& prices, const QSettings& settings) {
    prices_ = &prices;
    settings_ = &settings;
    update_list();
}

TemplateStore::UploadOptions TemplateStore::upload_options() const {
    if (!prices_) return {};
    return {prices_->products(), SKIP_UPLOAD_PRICING.read(*settings_), SKIP_UPLOAD_COLORS.read(*settings_)};
}

void TemplateStore::update_list() {
    const UploadOptions now = upload_options();
    if (list_templates_ == templates_ && list_options_ == now) return;
    list_templates_ = templates_;
    list_options_ = now;
    list_ = std::make_shared<const TemplateList>(*templates_, [prices = prices_, now](const TemplateRecord& record) {
        if (!prices) return TemplateFingerprints();
        TemplateFingerprints fingerprints(with_shown_prices(record, *prices));
        if (now.skips_prices || !prices->are_loaded()) fingerprints.prices = 0;
        if (now.skips_colors) fingerprints.colors = 0;
        return fingerprints;
    });
    emit list_changed();
}

/// Loads the file if it has changed. Keeps the current templates if the file is missing, empty or damaged. Reapplies
/// pending changes to the loaded templates.
void TemplateStore::load_file() {
    const bool was_damaged = file_.is_damaged();
    const std::optional<QByteArray> bytes = file_.read();
    if (!bytes && !file_.read_failed())
        log_debug(u"UploaderPage._load_templates_data: templates file missing; using empty dict"_s);
    if (!bytes || bytes->isEmpty()) return;
    const bool is_unchanged = file_bytes_ == bytes;
    file_bytes_ = bytes;
    if (is_unchanged && !was_damaged) return;
    const Json records = json::try_parse(*bytes);
    if (!records.is_object()) {
        const QString reason = u"it does not contain a JSON object"_s;
        file_.mark_damaged(reason);  // read() resets the mark, so set it each time
        if (is_unchanged) return;
        log_error(u"Could not load "_s + file_.path(), reason);
        if (templates_->empty()) damaged_file_ = file_.save_copy();
        emit file_damaged();
        return;
    }
    if (is_unchanged) return;
    Templates templates;
    for (const auto& [id, record] : records.items()) templates.set(QString::fromStdString(id), TemplateRecord(record));
    const SharedTemplates before =
        std::exchange(file_templates_, std::make_shared<const Templates>(std::move(templates)));
    templates_ = is_saved_ ? file_templates_
                           : std::make_shared<const Templates>(with_changes(*file_templates_, *before, *templates_));
    log_debug(u"TemplateStore: loaded %1 templates"_s.arg(templates_->size()));
    emit reloaded();
}

void TemplateStore::change(Templates templates) {
    templates_ = std::make_shared<const Templates>(std::move(templates));
    is_saved_ = false;
    // If a save is already due soon, don't postpone it: otherwise, nothing would be saved while the user keeps typing.
    if (!save_timer_.isActive() || save_timer_.remainingTimeAsDuration() > SAVE_DELAY) save_timer_.start(SAVE_DELAY);
}

void TemplateStore::reload() {
    save_timer_.stop();
    is_saved_ = true;
    file_templates_ = templates_;
    file_bytes_.reset();
    emit about_to_reload();
    refresh();
}

void TemplateStore::set(const QString& id, const TemplateRecord& record) {
    Templates templates = *templates_;
    templates.set(id, record);
    change(std::move(templates));
}

QString TemplateStore::add(const TemplateRecord& record) {
    QString id;
    for (qint64 time = clock_time::milliseconds(); id.isEmpty() || templates_->contains(id); ++time)
        id = u"template_%1"_s.arg(time);
    set(id, record);
    return id;
}

void TemplateStore::remove(const QString& id) {
    Templates templates = *templates_;
    templates.remove(id);
    change(std::move(templates));
}

void TemplateStore::restore(const QString& id, const TemplateRecord& record, qsizetype index) {
    Templates templates = *templates_;
    templates.insert(index, id, record);
    change(std::move(templates));
}

/// Returns whether the file has been emptied, deleted or damaged, or can't be read, while templates() still contains
/// templates.
bool TemplateStore::is_file_lost() const {
    return !templates_->empty() && (file_.is_damaged() || QFileInfo(file_.path()).size() == 0);
}

/// Returns whether the last read failed and the file still can't be opened, probably because another program has locked
/// it. Only opens the file, since UserFile::read() would wait for the lock.
bool TemplateStore::is_file_locked() const {
    return file_.read_failed() && QFile::exists(file_.path()) && !QFile(file_.path()).open(QIODevice::ReadOnly);
}

void TemplateStore::retry_later() {
    save_timer_.start(READ_RETRY_DELAY);
    if (!is_saved_) report_failure(u"The templates file can't be read at the moment and was not overwritten."_s);
}

void TemplateStore::save_when_due() {
    if (is_file_locked())
        retry_later();
    else
        save();
}

/// Marks the file as damaged if another program has written invalid data to it, so that the next write preserves a
/// copy.
void TemplateStore::check_for_damage() {
    const bool was_damaged = file_.is_damaged();
    const std::optional<QByteArray> bytes = file_.read();
    if (!bytes || bytes->isEmpty()) return;
    const bool is_valid = bytes == file_bytes_ ? !was_damaged : json::try_parse(*bytes).is_object();
    if (!is_valid) file_.mark_damaged(u"another program has overwritten it with invalid data"_s);
}

bool TemplateStore::save() {
    save_timer_.stop();
    if (file_.read_failed()) {
        load_file();
        if (!file_.read_failed()) update_list();
    } else if (!is_saved_) {
        check_for_damage();
    }
    if (file_.read_failed()) {
        retry_later();
        return is_saved_;
    }
    if (is_saved_ && !is_file_lost()) return true;
    Json records = Json::object();
    for (const auto& [id, record] : *templates_) records[id.toStdString()] = record.json();
    const QByteArray bytes = json::dump_indented(records);
    files::recreate_folder(file_.path());
    QString reason;
    is_saved_ = file_.write(bytes, &reason);
    if (is_saved_) {
        file_bytes_ = bytes;
        file_templates_ = templates_;
        has_reported_failure_ = false;
        return true;
    }
    console::print(u"Error saving templates: "_s + reason);
    report_failure(reason);
    save_timer_.start(SAVE_RETRY_DELAY);
    return false;
}

void TemplateStore::report_failure(const QString& reason) {
    if (has_reported_failure_) return;
    has_reported_failure_ = true;
    emit save_failed(reason);
}
