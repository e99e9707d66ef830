#include "app/main_window.h"

#include "app/application_style.h"
#include "app/custom_title_bar.h"
#include "app/pages.h"
#include "app/shut_down.h"
#include "app/smart_sidebar.h"
#include "foundation/app_meta.h"
#include "foundation/debug_log.h"
#include "widgets/page.h"
#include "widgets/window_drag.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDialog>
#include <QScreen>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

void log_step(const QString& text) { log_debug(u"MainWindow: "_s + text); }

/// Hides the focus frame if the focus moves to a control because the user clicks it. Once the user has pressed Tab, Qt
/// would always show the frame.
void hide_frame_of_clicked_control(const QWidget* /*previous*/, const QWidget* focused) {
    if (focused && QGuiApplication::mouseButtons()) focused->window()->setAttribute(Qt::WA_KeyboardFocusChange, false);
}

template <typename Layout>
Layout* make_tight_layout(QWidget* widget) {
    auto* const layout = new Layout(widget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    return layout;
}

}  // namespace

WindowSize window_size_for(QSize available) {
    return {.minimum = (available - QSize(50, 50)).boundedTo(QSize(800, 600)),
            .initial = QSize(1320, 1000).boundedTo(available)};
}

MainWindow::MainWindow() : edges_(*this) {
    log_step(u"started"_s);
    configure_window();

    auto* const main_container = new QFrame;
    main_container->setObjectName(u"MainContainer"_s);
    setCentralWidget(main_container);
    auto* const column = make_tight_layout<QVBoxLayout>(main_container);
    column->addWidget(new CustomTitleBar(*this));
    log_step(u"CustomTitleBar created"_s);
    QWidget* const content = create_content();
    column->addWidget(content);

    make_draggable(*this, Maximized::Moves);
    edges_.watch(*content);
    connect(qApp, &QApplication::focusChanged, this, &hide_frame_of_clicked_control);
    setStyleSheet(application_style());
    log_step(u"Styles applied"_s);
    center_on_screen();
    log_step(u"Window centered"_s);
    log_step(u"completed"_s);
}

/// Deletes the pages before the members, because the pages use `context_` until they are destroyed.
MainWindow::~MainWindow() { delete centralWidget(); }

void MainWindow::configure_window() {
    setWindowFlags(Qt::FramelessWindowHint);
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowTitle(AppMeta::window_title());  // for the taskbar; the title bar has its own label
    const QSize available = screen()->availableGeometry().size();
    const WindowSize size = window_size_for(available);
    setMinimumSize(size.minimum);
    log_step(u"Minimum size set to %1x%2"_s.arg(minimumWidth()).arg(minimumHeight()));
    resize(size.initial);
    log_step(u"Initial size configured %1x%2 (available %3x%4)"_s.arg(width())
                 .arg(height())
                 .arg(available.width())
                 .arg(available.height()));
}

QWidget* MainWindow::create_content() {
    auto* const content = new QWidget;
    auto* const row = make_tight_layout<QHBoxLayout>(content);
    sidebar_ = new SmartSidebar;
    log_step(u"SmartSidebar created"_s);
    connect(sidebar_, &SmartSidebar::page_changed, this, &MainWindow::switch_page);
    content_area_ = new QStackedWidget;
    row->addWidget(sidebar_);
    row->addWidget(content_area_);
    add_pages();
    show_page(DASHBOARD_PAGE);
    return content;
}

void MainWindow::add_pages() {
    std::map<PageIndex, Page*> pages;
    try {
        pages = build_pages(*this, context_, [this](PageIndex page) { show_page(page); });
    } catch (...) {
        log_exception(u"MainWindow -> Page creation"_s);
        throw;
    }
    for (const auto& [index, page] : pages) {
        content_area_->addWidget(page);
        pages_.append(page);
    }
    log_step(u"Pages added to content area"_s);
}

void MainWindow::show_page(int index) {
    sidebar_->set_active_button(index);
    switch_page(index);
}

void MainWindow::switch_page(int index) {
    content_area_->setCurrentIndex(index);
    apply_sidebar_preference_for_index(index);
}

/// Collapses the sidebar on pages that need the space and expands it on all others.
void MainWindow::apply_sidebar_preference_for_index(int index) {
    if (index == UPLOADER_PAGE || index == TEMPLATES_PAGE)
        sidebar_->collapse();
    else
        sidebar_->expand();
}

bool MainWindow::focusNextPrevChild(bool next) {
    auto* const page = qobject_cast<Page*>(content_area_->currentWidget());
    const bool may_enter = page && !next && !page->isAncestorOf(focusWidget());
    if (!QMainWindow::focusNextPrevChild(next)) return false;
    if (may_enter && page->isAncestorOf(focusWidget())) page->on_backtab_entered();
    return true;
}

void MainWindow::center_on_screen() {
    QRect frame = frameGeometry();
    frame.moveCenter(screen()->availableGeometry().center());
    move(frame.topLeft());
}

bool MainWindow::has_unsaved_work() const {
    return std::ranges::any_of(pages_, [](const Page* page) { return page->has_unsaved_work(); });
}

void MainWindow::close_without_prompt() {
    suppress_prompts_ = true;
    if (!dialog_suppressor_) {
        close();
    } else if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) {
        dialog->reject();  // the window is already closing, but this dialog may keep it from finishing
    }
}

void MainWindow::confirm_and_close() {
    if (is_asking_ || dialog_suppressor_) return;
    is_asking_ = true;
    is_close_confirmed_ =
        std::ranges::all_of(pages_, [](Page* page) { return !page->has_unsaved_work() || page->confirm_close(); });
    is_asking_ = false;
    if (is_close_confirmed_) close();
}

bool MainWindow::ask_to_retry_save(const QStringList& unsaved) {
    if (suppress_prompts_) return false;
    emit close_prompt_toggled(true);
    const bool is_retry_requested = shut_down::show_unsaved_changes(*this, unsaved, *dialog_suppressor_);
    emit close_prompt_toggled(false);
    return is_retry_requested;
}

/// Closes the program unless the user cancels. Does nothing but accept the event if the program is already closing.
void MainWindow::closeEvent(QCloseEvent* event) {
    if (!dialog_suppressor_ && !is_close_confirmed_ && !suppress_prompts_ && has_unsaved_work()) {
        event->ignore();
        // Asks the user only after this function has returned. While a close event is being handled, Qt delivers no
        // other close event, not even one from the system.
        QMetaObject::invokeMethod(this, &MainWindow::confirm_and_close, Qt::QueuedConnection);
        return;
    }
    event->accept();
    if (dialog_suppressor_) return;
    dialog_suppressor_.emplace();
    emit closing();
    // Stores the settings first. They contain the user's decision to keep the listings, which must not get lost if a
    // later step fails.
    shut_down::write_settings_on_thread(context_.settings);
    const Page::CloseReason reason = suppress_prompts_ ? Page::CloseReason::BySystem : Page::CloseReason::ByUser;
    shut_down::save_and_stop(pages_, reason, [this](const QStringList& unsaved) { return ask_to_retry_save(unsaved); });
    for (QWidget* const window : QApplication::topLevelWidgets()) window->hide();
    shut_down::finish(context_);
    QMainWindow::closeEvent(event);
    QCoreApplication::exit(0);
}
