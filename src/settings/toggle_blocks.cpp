#include "automation/run/automation_settings.h"
#include "settings/toggle_block.h"
#include "store/records/store_settings.h"

using namespace Qt::StringLiterals;

ToggleBlock* create_auto_save_block(QSettings& settings) {
    return new ToggleBlock(settings,
                           {.icon = u"fa5s.save"_s,
                            .title = u"Auto-save Cards on Exit"_s,
                            .off = u"Off"_s,
                            .on = u"On"_s,
                            .description = u"If enabled, all cards from the uploader will be automatically saved to "
                                           "the database when you close the app."_s},
                           AUTO_SAVE_ON_EXIT);
}

ToggleBlock* create_close_browser_block(QSettings& settings) {
    return new ToggleBlock(settings,
                           {.icon = u"fa5s.power-off"_s,
                            .title = u"Close Browser After Queue"_s,
                            .off = u"No"_s,
                            .on = u"Yes"_s,
                            .description = u"When enabled, the app will close the browser only after all queued "
                                           "listings finish automation."_s},
                           CLOSE_BROWSER_AFTER_QUEUE);
}

ToggleBlock* create_translation_block(QSettings& settings) {
    return new ToggleBlock(settings,
                           {.icon = u"fa5s.language"_s,
                            .title = u"Use Marketplace Auto-Translation"_s,
                            .off = u"No"_s,
                            .on = u"Yes"_s,
                            .description = u"Allow Amazon to automatically translate your English product details "
                                           "into other languages."_s},
                           USE_MARKETPLACE_TRANSLATION);
}

ToggleBlock* create_submission_block(QSettings& settings) {
    const auto store = [](QSettings& stored, bool on) { SUBMIT_ACTION.write(stored, on ? u"publish"_s : u"draft"_s); };
    return new ToggleBlock(
        settings,
        {.icon = u"fa5s.paper-plane"_s,
         .title = u"Final Automation Action"_s,
         .off = u"Save Draft"_s,
         .on = u"Publish"_s,
         .description = u"Choose whether to save the listing as a draft or publish it immediately after filling all "
                        "data."_s},
        ToggleBlock::Accessors{.is_on = publishes_designs, .store = store});
}

ToggleBlock* create_truncate_block(QSettings& settings) {
    auto* const block = new ToggleBlock(settings,
                                        {.icon = u"fa5s.compress-arrows-alt"_s,
                                         .title = u"Auto-Trim Over-Length Text"_s,
                                         .off = u"No"_s,
                                         .on = u"Yes"_s,
                                         .description = u"When enabled, any listing text that exceeds Amazon's limits "
                                                        "will be automatically trimmed during editing and upload."_s},
                                        TRUNCATE_FIELD_LIMITS);
    block->setMinimumHeight(120);
    block->load();
    return block;
}
