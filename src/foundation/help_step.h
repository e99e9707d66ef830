#pragma once

#include <QString>
#include <QUrl>

/// Instruction that helps users solve a problem, with a link if it mentions a web page or folder.
struct HelpStep {
    QString text;
    QUrl url = {};
};
