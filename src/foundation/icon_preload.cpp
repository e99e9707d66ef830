#include "foundation/icon_preload.h"

#include "foundation/app_config.h"
#include "foundation/icon_cache.h"

namespace {

struct Preload {
    const char* name;
    QLatin1StringView color;
    int pixmap_size = 0;  ///< width and height of a pixmap to create from the icon; 0 means none
    std::optional<double> scale_factor = {};
    std::optional<int> font_size = {};
};

constexpr Preload ICON_PRELOAD_SPECS[] = {
    {"fa5b.amazon", AppConfig::ICON_AMAZON_COLOR, 18},
    {"fa5s.archive", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.broom", AppConfig::TEXT_COLOR},
    {"fa5s.check", AppConfig::LIGHT_TWO},
    {"fa5s.check-circle", AppConfig::SUCCESS_COLOR},
    {"fa5s.check-square", AppConfig::TEXT_COLOR},
    {"fa5s.chevron-down", AppConfig::TEXT_COLOR},
    {"fa5s.chevron-right", AppConfig::TEXT_COLOR},
    {"fa5s.chevron-up", AppConfig::TEXT_COLOR},
    {"fa5s.cloud-upload-alt", AppConfig::DARK_TWO, 120, 3},
    {"fa5s.compress-arrows-alt", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.copy", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.copy", AppConfig::TEXT_COLOR},
    {"fa5s.dollar-sign", AppConfig::PRIMARY_COLOR, 20},
    {"fa5s.download", AppConfig::LIGHT_TWO},
    {"fa5s.download", AppConfig::PRIMARY_COLOR},
    {"fa5s.eraser", AppConfig::TEXT_COLOR},
    {"fa5s.exclamation-circle", AppConfig::DANGER_COLOR},
    {"fa5s.exclamation-triangle", AppConfig::DANGER_COLOR},
    {"fa5s.exclamation-triangle", AppConfig::PRIMARY_COLOR, 0, {}, 28},
    {"fa5s.expand-arrows-alt", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.eye", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.eye-slash", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.file-alt", AppConfig::SUBTLE_TEXT_COLOR, 80},
    {"fa5s.file-download", AppConfig::TEXT_COLOR},
    {"fa5s.file-excel", AppConfig::TEXT_COLOR, 16},
    {"fa5s.file-export", AppConfig::TEXT_COLOR},
    {"fa5s.file-import", AppConfig::TEXT_COLOR},
    {"fa5s.history", AppConfig::LIGHT_TWO},
    {"fa5s.key", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.language", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.language", AppConfig::TEXT_COLOR},
    {"fa5s.layer-group", AppConfig::PRIMARY_COLOR, 24},
    {"fa5s.list", AppConfig::TEXT_COLOR},
    {"fa5s.lock", AppConfig::SUCCESS_COLOR, 12},
    {"fa5s.magic", AppConfig::TEXT_COLOR},
    {"fa5s.minus", AppConfig::TEXT_COLOR},
    {"fa5s.minus-square", AppConfig::TEXT_COLOR},
    {"fa5s.palette", AppConfig::PRIMARY_COLOR, 20},
    {"fa5s.paper-plane", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.pencil-alt", AppConfig::TEXT_COLOR},
    {"fa5s.play", AppConfig::LIGHT_TWO},
    {"fa5s.play-circle", AppConfig::LIGHT_TWO},
    {"fa5s.plus", AppConfig::LIGHT_TWO},
    {"fa5s.plus", AppConfig::TEXT_COLOR},
    {"fa5s.plus-circle", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.plus-square", AppConfig::TEXT_COLOR},
    {"fa5s.save", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.search", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.shield-alt", AppConfig::LIGHT_TWO},
    {"fa5s.square", AppConfig::TEXT_COLOR},
    {"fa5s.stop-circle", AppConfig::LIGHT_TWO},
    {"fa5s.sync-alt", AppConfig::PRIMARY_COLOR, 16},
    {"fa5s.sync-alt", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.sync-alt", AppConfig::TEXT_COLOR},
    {"fa5s.times-circle", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.trash", AppConfig::LIGHT_TWO},
    {"fa5s.trash-alt", AppConfig::LIGHT_TWO},
    {"fa5s.trash-alt", AppConfig::SUBTLE_TEXT_COLOR},
    {"fa5s.trash-restore", AppConfig::DANGER_COLOR},
    {"fa5s.undo", AppConfig::TEXT_COLOR},
    {"fa5s.upload", AppConfig::TEXT_COLOR},
    {"fa5s.user-circle", AppConfig::SUBTLE_TEXT_COLOR, 28},
    {"fa6s.wand-magic-sparkles", AppConfig::TEXT_COLOR},
};

}  // namespace

void register_preload_icons() {
    for (const Preload& spec : ICON_PRELOAD_SPECS) {
        const IconRequest request{QLatin1String(spec.name), spec.color, spec.scale_factor, spec.font_size};
        IconCache::register_preload(request, QSize(spec.pixmap_size, spec.pixmap_size));
    }
}
