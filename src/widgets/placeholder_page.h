#pragma once

#include "widgets/page.h"

#include <functional>

/// Builds a page. One that fails costs only itself: a notice stands in its place, and the debug log tells why.
/// `name` is what the user calls the page; without a `notice` there is one that fits all.
Page* build_or_replace(const QString& name, const std::function<Page*()>& build, const QString& notice = {});
