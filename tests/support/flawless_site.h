#pragma once

#include "practice/practice_site.h"

#include <gtest/gtest.h>

/// Practice marketplace that fails the test if its pages' scripts have unexpected errors.
class FlawlessSite : public PracticeSite {
public:
    using PracticeSite::PracticeSite;
    ~FlawlessSite() { EXPECT_EQ(script_errors().join(u'\n').toStdString(), ""); }
};
