#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

/// Writes a ZIP archive with these files, in this order. Each pair contains a file's name and contents.
void make_archive(const QString& path, const QList<std::pair<QByteArray, QByteArray>>& members);
