#pragma once

#include <QLabel>

class ClickableLabel : public QLabel {
    Q_OBJECT

public:
    explicit ClickableLabel(QWidget* parent = nullptr);

signals:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;
};

/// Language indicator of a card. It reports its language when clicked.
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

/// Artwork preview. The user can choose another file with a click, Space or Enter, or drop a file on the preview.
class InteractiveImageLabel : public ClickableLabel {
    Q_OBJECT

public:
    explicit InteractiveImageLabel(QWidget* parent = nullptr);

signals:
    void file_dropped(const QString& path);  ///< `path` is empty if the dropped URL isn't a local file

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
};
