#pragma once

#include <QLabel>
#include <QTimer>

#include <chrono>

/// Tells in place how an action went. It wraps to the width it gets, and its tooltip holds the whole text.
class StatusLine : public QLabel {
    Q_OBJECT

public:
    enum class Colors { None, ByOutcome };  ///< what begins with "✗" or "✓" can have the colour of danger or success

    explicit StatusLine(const QString& object_name = QStringLiteral("StatusLabel"), Colors colors = Colors::None);

    /// Replaces the text. Without a time it stays until the next one; a long text stays long enough to be read.
    void say(const QString& text, std::chrono::milliseconds time = {});
    void say_in_color(const QString& text, const QString& color, std::chrono::milliseconds time = {});

private:
    const Colors colors_;
    QTimer end_;
};
