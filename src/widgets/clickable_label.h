#pragma once

#include <QLabel>

/// A label that acts as a link.
class ClickableLabel : public QLabel {
    Q_OBJECT

public:
    explicit ClickableLabel(QWidget* parent = nullptr);

signals:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// A card's mark for one language; a click names the language.
class ClickableLanguageLabel : public QLabel {
    Q_OBJECT

public:
    ClickableLanguageLabel(const QString& text, const QString& lang_code, QWidget* parent = nullptr);

    const QString lang_code;

signals:
    void clicked(const QString& lang_code);

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// An artwork's picture: a click, Space or Enter asks for another file, and a file can be dropped on it.
class InteractiveImageLabel : public ClickableLabel {
    Q_OBJECT

public:
    explicit InteractiveImageLabel(QWidget* parent = nullptr);

signals:
    void file_dropped(const QString& path);  ///< empty for an address that is no local file

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
};
