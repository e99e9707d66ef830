/*
 * Forwards each call to a `Server`, which owns the state shared by tests and the code that answers
 * requests. Methods that read or change that state hold the server's mutex until they return, and
 * getters return copies, so callers never hold references to data that a later request could
 * change. Starting and stopping are left to the server.
 */
#include "practice_site.h"
#include "practice_server.h"

using namespace Qt::StringLiterals;

PracticeSite::PracticeSite(int port, const QString& folder) : server_(std::make_unique<Server>(port, folder)) {}

// Defaulted here, not in the header, because `unique_ptr` can delete a `Server` only where that
// type is complete.
PracticeSite::~PracticeSite() = default;

// Uses the server's own port, as the constructor's argument may have been 0.
QString PracticeSite::host() const { return u"localhost:%1"_s.arg(server_->port); }

QString PracticeSite::address(const QString& path) const { return u"https://"_s + host() + path; }

QString PracticeSite::chrome_argument() const {
    return u"--ignore-certificate-errors-spki-list="_s + QString::fromLatin1(server_->certificate.spki_hash());
}

void PracticeSite::set(const PracticeSwitches& switches) {
    const std::lock_guard lock(server_->mutex);
    server_->switches = switches;
    // Keeps an existing impostor, so the texts typed there survive a call that leaves
    // `foreign_sign_in` on. Turning it off discards them.
    if (switches.foreign_sign_in && !server_->impostor) server_->impostor.emplace();
    if (!switches.foreign_sign_in) server_->impostor.reset();
    // Notifies after all changes are made, so that waiting threads wake up to the new switches.
    server_->changed.notify_all();
}

void PracticeSite::sign_everyone_out() {
    const std::lock_guard lock(server_->mutex);
    server_->sessions.clear();
}

void PracticeSite::go_offline() { server_->close(); }

void PracticeSite::go_online() { server_->open(); }

QList<PracticeDesign> PracticeSite::designs() const {
    const std::lock_guard lock(server_->mutex);
    return server_->designs.all();
}

QStringList PracticeSite::sign_ins() const {
    const std::lock_guard lock(server_->mutex);
    return server_->sessions.sign_ins();
}

QStringList PracticeSite::script_errors() const {
    const std::lock_guard lock(server_->mutex);
    return server_->script_errors;
}

int PracticeSite::answered_surveys() const {
    const std::lock_guard lock(server_->mutex);
    return server_->answered_surveys;
}

int PracticeSite::page_loads(const QString& id) const {
    const std::lock_guard lock(server_->mutex);
    return server_->page_loads.value(id);
}

QStringList PracticeSite::phished_texts() const {
    const std::lock_guard lock(server_->mutex);
    return server_->impostor ? server_->impostor->typed() : QStringList();
}

QString PracticeSite::add_design(const PracticeDesign& design) {
    const std::lock_guard lock(server_->mutex);
    // `address()` doesn't take the mutex, so calling it while holding the lock is fine.
    return address(u"/designs/%1/edit"_s.arg(server_->designs.save(design).id));
}
