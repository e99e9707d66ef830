#pragma once

#include <QScrollArea>

/// Text that explains how to send the log to support. Scrollable if the page has too little space for all of it.
class HelpText : public QScrollArea {
    Q_OBJECT

public:
    HelpText();

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void handle_email_link_activated(const QString& link);
};
