#pragma once

#include <QIcon>
#include <QPixmap>

/// The program's logo, `size` logical pixels wide and high. Its image file is decoded only once.
struct AppLogo {
    static QPixmap get(int size);
    static QIcon icon(int size = 256);
};
