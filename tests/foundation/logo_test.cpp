#include "foundation/logo.h"

#include <QImage>

#include <gtest/gtest.h>

TEST(Logo, FillsRequestedSize) {
    for (const int size : {24, 40, 512}) {
        const QImage logo = AppLogo::get(size).toImage();
        EXPECT_EQ(logo.size(), QSize(size, size));
        EXPECT_EQ(logo.pixelColor(0, 0).alpha(), 0) << "the logo has round corners";
        EXPECT_EQ(logo.pixelColor(size / 2, 1).alpha(), 255) << "the logo reaches the edge";
    }
    EXPECT_EQ(AppLogo::icon().availableSizes(), QList{QSize(256, 256)});
}
