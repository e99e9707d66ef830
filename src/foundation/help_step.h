#pragma once

#include <QString>
#include <QUrl>

/// Instruction that helps users solve a problem, in some cases with a link to a web page or folder.
struct HelpStep {
    QString text;
    QUrl url = {};
};
