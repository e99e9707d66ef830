#pragma once

#include <QString>
#include <QUrl>

/// Instruction that helps users solve a problem, with a link to the web page or folder that it mentions.
struct HelpStep {
    QString text;
    QUrl url = {};
};
