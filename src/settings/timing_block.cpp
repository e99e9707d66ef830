#include "settings/timing_block.h"

#include "automation/run/automation_settings.h"
#include "widgets/number_box.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QSignalBlocker>

using namespace Qt::StringLiterals;

namespace {

QList<TimingBlock::Timing> timings() {
    return {
        {SAFETY_SLEEP_MS, 100, 5000, u"fa5s.pause"_s, u"Safety Sleep"_s, u"Pause between actions (ms):"_s,
         u"Adds a human-like delay between automation steps."_s},
        {PRICE_DELAY_MS, 50, 5000, u"fa5s.money-bill-wave"_s, u"Price Delay"_s, u"Delay after typing price (ms):"_s,
         u"Lets marketplace price fields settle after typing."_s},
        {DEFAULT_TIMEOUT_SEC, 10, 300, u"fa5s.hourglass-half"_s, u"Button Timeout"_s, u"Wait for buttons (sec):"_s,
         u"Maximum time to wait for action buttons to appear."_s},
        {PAGE_LOAD_TIMEOUT_MS, 30000, 300000, u"fa5s.spinner"_s, u"Page Load Timeout"_s, u"Wait for new pages (ms):"_s,
         u"How long to wait for a new Amazon page to finish loading."_s},
        {UPLOAD_TIMEOUT_SEC, 30, 600, u"fa5s.cloud-upload-alt"_s, u"Upload Timeout"_s,
         u"Wait for design upload (sec):"_s, u"Maximum wait for a design upload to complete."_s},
        {UPLOAD_RETRIES, 0, 10, u"fa5s.redo"_s, u"Error Retries"_s, u"Retry failed upload (times):"_s,
         u"Number of times to retry when an upload fails."_s},
        {LOGIN_WAIT_SEC, 1, 60, u"fa5s.lock"_s, u"Login Wait"_s, u"Extra wait on login page (sec):"_s,
         u"Extra wait on the login page before continuing."_s},
    };
}

}  // namespace

TimingBlock::TimingBlock(QSettings& settings, const Timing& timing)
    : SettingsBlock(settings, {timing.icon, timing.title}, QSize(500, 0), 8),
      setting_(timing.setting),
      box_(new NumberBox(timing.minimum, timing.maximum, 0, timing.title)) {
    add_description(timing.description);

    box_->setObjectName(u"ScaleInput"_s);
    box_->setValue(setting_.default_value);
    box_->setFixedWidth(80);
    connect(box_, &NumberBox::valueChanged, this, &TimingBlock::changed);

    auto* const row = new QHBoxLayout;
    row->setSpacing(12);
    row->addWidget(make_caption(timing.caption));
    row->addStretch();
    row->addWidget(box_);
    rows()->addLayout(row);
}

void TimingBlock::load() {
    const QSignalBlocker blocker(box_);
    box_->setValue(setting_.read(settings_));
}

void TimingBlock::store() { setting_.write(settings_, box_->whole_value()); }

QList<SettingsBlock*> create_timing_blocks(QSettings& settings) {
    QList<TimingBlock*> blocks;
    for (const TimingBlock::Timing& timing : timings()) blocks.append(new TimingBlock(settings, timing));
    const auto save_settings = [blocks, &settings] {
        for (TimingBlock* const block : blocks) block->store();
        write_settings(settings);
    };
    for (TimingBlock* const block : blocks) QObject::connect(block, &TimingBlock::changed, block, save_settings);
    return {blocks.begin(), blocks.end()};
}
