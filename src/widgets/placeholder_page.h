#pragma once

#include "widgets/page.h"

#include <functional>

/// Creates a page. If that fails, logs the error and returns a placeholder that shows `notice`, or a general message if
/// `notice` is empty. `name` is the page's name in the interface.
Page* build_page_or_placeholder(const QString& name, const std::function<Page*()>& build, const QString& notice = {});
