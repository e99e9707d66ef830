/*
 * Declares a sidebar that reports clicks through page_changed and is otherwise controlled by its
 * owner. Qt's parent-child tree owns the widgets, so the raw pointers only give access to parts
 * that change later.
 */
#pragma once

#include <QFrame>
#include <QList>

class QLabel;
class QPropertyAnimation;
class QPushButton;

/// Navigation sidebar: a column of icons that expands to show captions.
class SmartSidebar : public QFrame {
    Q_OBJECT

public:
    SmartSidebar();

    bool is_expanded() const { return is_expanded_; }
    void expand();
    void collapse();
    void set_active_button(int index);

signals:
    // Emitted for clicks only, not by set_active_button().
    void page_changed(int index);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    struct NavButton {
        QPushButton* button;
        QLabel* icon_label;
        QLabel* text_label;
    };

    QWidget* create_toggle_area();
    QWidget* create_logo_area();
    QWidget* create_navigation();
    NavButton create_nav_button(int index);
    void toggle_sidebar();
    void on_nav_click(int index);
    void set_expanded(bool expanded);

    // Changes when the animation starts, so it can differ from the visible width.
    bool is_expanded_ = false;
    QPropertyAnimation* resize_animation_;
    QPushButton* toggle_btn_ = nullptr;
    QWidget* logo_area_ = nullptr;
    QWidget* navigation_ = nullptr;
    QLabel* logo_text_ = nullptr;
    QList<NavButton> nav_buttons_;
};
