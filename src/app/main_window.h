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

/// How large the window starts and how small it may become on a screen with that much room.
WindowSize window_size_for(QSize available);

/// The program's one window: frameless, with its own title bar, a sidebar and six pages. It owns the parts that
/// its pages share.
class MainWindow : public QMainWindow {
    Q_OBJECT

public:
    MainWindow();
    ~MainWindow() override;

    ProgramParts& parts() { return parts_; }

    void close_unasked();  ///< the system wants the program's end: nobody may be there to answer a question

    void show_page(int index);  ///< a PageIndex

signals:
    void closing();                 ///< the window has begun to close
    void user_reads(bool is_open);  ///< a dialog that keeps it from closing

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
    bool would_lose_work() const;
    void ask_and_close();
    bool wants_another_try(const QStringList& unsaved);

    ProgramParts parts_;
    WindowEdges edges_;
    SmartSidebar* sidebar_ = nullptr;
    QStackedWidget* content_area_ = nullptr;
    QList<Page*> pages_;
    bool is_asking_ = false;                ///< whether to close
    bool may_close_ = false;                ///< the user has answered
    bool is_unasked_ = false;               ///< nobody is to be asked any more
    std::optional<DialogBarrier> barrier_;  ///< stands once the window has begun to close
};
