#pragma once

#include "webdriver/element.h"
#include "webdriver/locator.h"

#include <QString>

#include <functional>
#include <optional>

class RunContext;

namespace steps {

class DesignPage;

/// Uploads a file and waits until no upload is pending. `descriptor` names the file in log messages. Before each
/// attempt, calls `acquire_element` to find the file input. Retries after most failures, and once if the page ignores
/// the file. If the marketplace limits the upload rate, pauses before the next attempt. Throws an error if the last
/// attempt fails. `confirmation` is an element that usually appears after the upload: if it doesn't, but the page shows
/// a new message, that counts as a failure.
void perform_upload_with_retries(RunContext& run, const QString& descriptor,
                                 const std::function<webdriver::Element()>& acquire_element, const QString& file_path,
                                 const std::optional<webdriver::Locator>& confirmation = {});

/// Throws RunFailedError if the artwork file for a new design is missing.
void require_artwork(const RunContext& run);

/// Uploads the card's artwork if the run creates a new design.
void upload_primary_artwork(RunContext& run, DesignPage& page);

}  // namespace steps
