#pragma once

#include "webdriver/element.h"
#include "webdriver/locator.h"

#include <QString>

#include <functional>
#include <optional>

class RunContext;

namespace steps {

class DesignPage;

/// Sends a file to an input that is looked up afresh for every attempt, and waits until it has arrived: until `sign` is
/// shown, where somebody knows one. A file that the marketplace refused, that broke off or that the page did not hear
/// of is sent once more, and one that came too early when some time has passed. Throws the last attempt's error.
void perform_upload_with_retries(RunContext& run, const QString& descriptor,
                                 const std::function<webdriver::Element()>& acquire_element, const QString& file_path,
                                 const std::optional<webdriver::Locator>& sign = {});

/// Fails when the artwork of a new design has vanished since the card got it.
void require_artwork(const RunContext& run);

/// A new design gets the card's artwork; an existing one keeps what it has.
void upload_primary_artwork(RunContext& run, DesignPage& page);

}  // namespace steps
