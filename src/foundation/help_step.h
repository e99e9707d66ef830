#pragma once

#include <QString>
#include <QUrl>

/// One step of what users can do about a trouble, and the web page or folder that it is about.
struct HelpStep {
    QString text;
    QUrl place = {};
};
