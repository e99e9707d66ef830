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

/// Templates with what has changed between two other states of them.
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
      filed_(templates_),
      list_(std::make_shared<const TemplateList>()),
      listed_(templates_) {
    save_timer_.setSingleShot(true);
    connect(&save_timer_, &QTimer::timeout, this, &TemplateStore::save_when_due);
    refresh();
}

void TemplateStore::refresh() {
    follow_file();
    make_list();
}

void TemplateStore::follow_file() {
    if (is_saved_) take_over_file();
    if (file_.is_unread()) wait_for_file();
}

void TemplateStore::set_terms(const UserPrices& prices, const QSettings& settings) {
    prices_ = &prices;
    settings_ = &settings;
    make_list();
}

TemplateStore::Terms TemplateStore::terms() const {
    if (!prices_) return {};
    return {prices_->products(), SKIP_UPLOAD_PRICING.read(*settings_), SKIP_UPLOAD_COLORS.read(*settings_)};
}

void TemplateStore::make_list() {
    const Terms now = terms();
    if (listed_ == templates_ && listed_terms_ == now) return;
    listed_ = templates_;
    listed_terms_ = now;
    list_ = std::make_shared<const TemplateList>(*templates_, [prices = prices_, now](const TemplateRecord& record) {
        if (!prices) return TemplateMarks();
        TemplateMarks marks(with_shown_prices(record, *prices));
        if (now.keeps_prices || !prices->are_known()) marks.prices = 0;
        if (now.keeps_colors) marks.colors = 0;
        return marks;
    });
    emit list_changed();
}

/// A file that is missing, empty or damaged leaves the templates as they are. What was changed here while another
/// program held the file counts on top of what it holds.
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
        if (templates_->empty()) damaged_file_ = file_.copy_aside();
        emit file_damaged();
        return;
    }
    if (is_known) return;
    Templates templates;
    for (const auto& [id, record] : records.items()) templates.set(QString::fromStdString(id), TemplateRecord(record));
    const SharedTemplates before = std::exchange(filed_, std::make_shared<const Templates>(std::move(templates)));
    templates_ = is_saved_ ? filed_ : std::make_shared<const Templates>(with_changes(*filed_, *before, *templates_));
    log_debug(u"TemplateStore: loaded %1 templates"_s.arg(templates_->size()));
    emit replaced();
}

void TemplateStore::change(Templates templates) {
    templates_ = std::make_shared<const Templates>(std::move(templates));
    is_saved_ = false;
    // Further changes don't put it off: somebody who types on would store nothing.
    if (!save_timer_.isActive() || save_timer_.remainingTimeAsDuration() > SAVE_DELAY) save_timer_.start(SAVE_DELAY);
}

void TemplateStore::start_over() {
    save_timer_.stop();
    is_saved_ = true;
    filed_ = templates_;
    file_bytes_.reset();
    emit started_over();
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

void TemplateStore::put_back(const QString& id, const TemplateRecord& record, qsizetype place) {
    Templates templates = *templates_;
    templates.insert(place, id, record);
    change(std::move(templates));
}

/// Whether somebody else emptied, deleted or damaged the file, so that the templates exist only here.
bool TemplateStore::is_file_lost() const {
    return !templates_->empty() && (file_.is_damaged() || QFileInfo(file_.path()).size() == 0);
}

/// Whether another program held it at the last look, and still does. Asking costs nothing; a read would wait for it.
bool TemplateStore::is_held() const {
    return file_.is_unread() && QFile::exists(file_.path()) && !QFile(file_.path()).open(QIODevice::ReadOnly);
}

void TemplateStore::wait_for_file() {
    save_timer_.start(READ_RETRY_DELAY);
    if (!is_saved_) tell_failure(u"the file cannot be read now, so nothing is saved over it"_s);
}

void TemplateStore::save_when_due() {
    if (is_held())
        wait_for_file();
    else
        save();
}

/// What another program has spoiled since the last look is kept aside before it is written over.
void TemplateStore::notice_damage() {
    const bool was_damaged = file_.is_damaged();
    const std::optional<QByteArray> bytes = file_.read();
    if (!bytes || bytes->isEmpty()) return;
    const bool is_sound = bytes == file_bytes_ ? !was_damaged : json::try_parse(*bytes).is_object();
    if (!is_sound) file_.mark_damaged(u"another program has written something else into it"_s);
}

bool TemplateStore::save() {
    save_timer_.stop();
    if (file_.is_unread()) {
        take_over_file();
        if (!file_.is_unread()) make_list();
    } else if (!is_saved_) {
        notice_damage();
    }
    if (file_.is_unread()) {
        wait_for_file();
        return is_saved_;
    }
    if (is_saved_ && !is_file_lost()) return true;
    Json records = Json::object();
    for (const auto& [id, record] : *templates_) records[id.toStdString()] = record.json();
    const QByteArray bytes = json::dump_file(records);
    files::restore_folder(file_.path());
    QString reason;
    is_saved_ = file_.write(bytes, &reason);
    if (is_saved_) {
        file_bytes_ = bytes;
        filed_ = templates_;
        has_told_failure_ = false;
        return true;
    }
    console::print(u"Error saving templates: "_s + reason);
    tell_failure(reason);
    save_timer_.start(SAVE_RETRY_DELAY);
    return false;
}

void TemplateStore::tell_failure(const QString& reason) {
    if (!std::exchange(has_told_failure_, true)) emit save_failed(reason);
}
