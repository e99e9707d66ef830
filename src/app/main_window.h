#pragma once

#include "app/dialog_suppressor.h"
#include "app/window_edges.h"
#include "uploader/app_context.h"

#include <QList>
#include <QMainWindow>

#include <optional>

class Page;
class QStackedWidget;
class SmartSidebar;

struct WindowSize {
    QSize minimum;
    QSize initial;
};

/// Returns the minimum and the initial window size for the available screen size.
WindowSize window_size_for(QSize available);

/// Main window: frameless, with its own title bar, a sidebar and six pages. Owns the objects that the pages share.
class MainWindow : public QMainWindow {
    Q_OBJECT

public:
    MainWindow();
    ~MainWindow() override;

    AppContext& context() { return context_; }

    /// Closes the window without asking about unsaved work, for cases in which the user may not be there
    /// to answer, such as a log-off.
    void close_without_prompt();

    void show_page(int index);  ///< `index` is a PageIndex

signals:
    void closing();                           ///< emitted when the window starts closing, before the pages are saved
    void close_prompt_toggled(bool is_open);  ///< emitted when the dialog "Changes Not Saved" opens or closes

protected:
    void closeEvent(QCloseEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void configure_window();
    QWidget* create_content();
    void add_pages();
    void switch_page(int index);
    void apply_sidebar_preference_for_index(int index);
    void center_on_screen();
    bool has_unsaved_work() const;
    void confirm_and_close();
    bool ask_to_retry_save(const QStringList& unsaved);

    AppContext context_;
    WindowEdges edges_;
    SmartSidebar* sidebar_ = nullptr;
    QStackedWidget* content_area_ = nullptr;
    QList<Page*> pages_;
    bool is_asking_ = false;  ///< true while a dialog asks the user whether to close
    bool is_close_confirmed_ = false;
    bool suppress_prompts_ = false;                      ///< true if the program must close without asking the user
    std::optional<DialogSuppressor> dialog_suppressor_;  ///< rejects new dialogs; `nullopt` until the window closes
};
