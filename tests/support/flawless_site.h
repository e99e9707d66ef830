#pragma once

#include "practice/practice_site.h"

#include <gtest/gtest.h>

/// A practice marketplace that fails the test if a script of its pages has failed.
class FlawlessSite : public PracticeSite {
public:
    using PracticeSite::PracticeSite;
    ~FlawlessSite() { EXPECT_EQ(script_errors().join(u'\n').toStdString(), ""); }
};
