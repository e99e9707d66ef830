#pragma once

#include <QScrollArea>

/// Says how the log can help. It takes no more height than its text needs, and scrolls where it gets less.
class HelpText : public QScrollArea {
    Q_OBJECT

public:
    HelpText();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void handle_email_link_activated(const QString& link);
};
