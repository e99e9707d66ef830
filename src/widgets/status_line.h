#pragma once

#include <QLabel>
#include <QTimer>

#include <chrono>

/// Label for the result of an action. Long texts wrap. The tooltip repeats the text, in case the label is too small.
class StatusLine : public QLabel {
    Q_OBJECT

public:
    enum class Colors { None, ByOutcome };  ///< ByOutcome: red for texts that start with "✗", green for "✓"

    explicit StatusLine(const QString& object_name = QStringLiteral("StatusLabel"), Colors colors = Colors::None);

    /// Shows a text for `duration`, or until another text replaces it if no duration is given. Long texts stay longer,
    /// so that they can be read.
    void show_message(const QString& text, std::chrono::milliseconds duration = {});
    void show_colored_message(const QString& text, const QString& color, std::chrono::milliseconds duration = {});

private:
    const Colors colors_;
    QTimer clear_timer_;
};
