#include "store/template_store.h"

#include "foundation/clock.h"
#include "foundation/console.h"
#include "foundation/debug_log.h"

#include <QFileInfo>

#include <chrono>
#include <utility>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

TemplateStore::TemplateStore(const QString& path, QObject* parent)
    : QObject(parent),
      file_(path),
      templates_(std::make_shared<const Templates>()),
      list_(std::make_shared<const TemplateList>()),
      listed_(templates_) {
    save_timer_.setSingleShot(true);
    save_timer_.setInterval(250ms);
    connect(&save_timer_, &QTimer::timeout, this, &TemplateStore::save);
    refresh();
}

void TemplateStore::refresh() {
    if (is_saved_) take_over_file();
    if (listed_ == templates_) return;
    listed_ = templates_;
    list_ = std::make_shared<const TemplateList>(*templates_);
    emit list_changed();
}

/// A file that is missing, empty or damaged leaves the templates as they are.
void TemplateStore::take_over_file() {
    const bool was_damaged = file_.is_damaged();
    const std::optional<QByteArray> bytes = file_.read();
    if (!bytes || bytes->isEmpty()) return;
    const bool is_known = bytes == std::exchange(file_bytes_, bytes);
    if (is_known && !was_damaged) return;
    const Json records = json::try_parse(*bytes);
    if (!records.is_object()) {
        const QString reason = u"it holds no JSON object"_s;
        file_.mark_damaged(reason);  // again at each look, which forgets it
        if (is_known) return;
        log_error(u"Could not load "_s + file_.path(), reason);
        emit file_damaged();
        return;
    }
    Templates templates;
    for (const auto& [id, record] : records.items()) templates.set(QString::fromStdString(id), TemplateRecord(record));
    templates_ = std::make_shared<const Templates>(std::move(templates));
    log_debug(u"TemplateStore: loaded %1 templates"_s.arg(templates_->size()));
    emit replaced();
}

void TemplateStore::change(Templates templates) {
    templates_ = std::make_shared<const Templates>(std::move(templates));
    is_saved_ = false;
    save_timer_.start();
}

void TemplateStore::start_over() {
    save_timer_.stop();
    is_saved_ = true;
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

/// Whether somebody else emptied, deleted or damaged the file, so that the templates exist only here.
bool TemplateStore::is_file_lost() const {
    return !templates_->empty() && (file_.is_damaged() || QFileInfo(file_.path()).size() == 0);
}

bool TemplateStore::save() {
    save_timer_.stop();
    if (is_saved_ && !is_file_lost()) return true;
    Json records = Json::object();
    for (const auto& [id, record] : *templates_) records[id.toStdString()] = record.json();
    const QByteArray bytes = json::dump_file(records);
    files::restore_folder(file_.path());
    QString reason;
    is_saved_ = file_.write(bytes, &reason);
    if (is_saved_) {
        file_bytes_ = bytes;
        has_told_failure_ = false;
        return true;
    }
    console::print(u"Error saving templates: "_s + reason);
    if (!std::exchange(has_told_failure_, true)) emit save_failed(reason);
    return false;
}
