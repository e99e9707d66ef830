#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

/// Writes a ZIP archive with these members, in their order.
void make_archive(const QString& path, const QList<std::pair<QByteArray, QByteArray>>& members);
