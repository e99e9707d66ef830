#pragma once

#include "webdriver/element.h"
#include "webdriver/locator.h"

#include <QString>

#include <functional>
#include <optional>

class RunContext;

namespace steps {

class DesignPage;

/// Uploads a file and waits until the upload has finished or, if `confirmation` is given, until that element is
/// visible. `descriptor` names the file in log messages. Before each attempt, calls `acquire_element` to find the file
/// input. Retries once if the upload fails and once if the page ignores the file. If the marketplace limits the upload
/// rate, pauses and retries. Throws the error of the last attempt.
void perform_upload_with_retries(RunContext& run, const QString& descriptor,
                                 const std::function<webdriver::Element()>& acquire_element, const QString& file_path,
                                 const std::optional<webdriver::Locator>& confirmation = {});

/// Throws RunFailedError if the artwork file for a new design no longer exists.
void require_artwork(const RunContext& run);

/// Uploads the card's artwork for a new design. An existing design keeps its artwork.
void upload_primary_artwork(RunContext& run, DesignPage& page);

}  // namespace steps
