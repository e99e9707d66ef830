#pragma once

#include <QString>
#include <QStringList>

QString joined(const QStringList& texts);           ///< "A, B and C"
QString country_names(const QStringList& markets);  ///< "the United States and Germany"
