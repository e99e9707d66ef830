/*
 * Puts artwork on a card through its widget with synthetic drops, clicks and file prompts, then
 * checks the card's record, the thumbnail and the message. Small helpers create the image files in
 * the home directory, some of them slow to check or damaged. The outcome of a drop can arrive
 * after the event has been handled, so tests wait for a condition instead of reading the result at
 * once. Where a late result must have no effect, they wait until the pools are idle and then
 * process events, so that a queued result gets its chance to do harm before the check.
 */
#include "cards/card_fixture.h"
#include "foundation/task_pools.h"
#include "store/records/run_notices.h"
#include "support/disk.h"
#include "support/sent.h"

#include <QDropEvent>
#include <QImage>
#include <QMimeData>
#include <QtEndian>

namespace {

class CardArtwork : public CardTest {
protected:
    // A derived destructor runs before the members of its base class are destroyed, so background
    // work can finish while the fixture's card, widget and cache still exist.
    ~CardArtwork() override { wait_for(pools::all_idle); }

    // Returns the path of a solid red PNG in the home directory. shows_picture() looks for this
    // red, and the default size is small enough to cause the warning about dimensions.
    static QString png(const QString& name, QSize size = {300, 360}) {
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::red);
        const QString path = QDir::homePath() + u'/' + name;
        image.save(path, "PNG");
        return path;
    }
    /// Creates a PNG with a large chunk before the image data, so that checking it takes as long as on a slow drive.
    static QString slow_png(const QString& name) {
        // A PNG begins with a signature of 8 bytes and an IHDR chunk of 25 (length 4, type 4, data
        // 13, checksum 4), so another chunk can be inserted at offset 33.
        constexpr qsizetype HEADER_END = 33;
        constexpr quint32 LENGTH = 24'000'000;
        const QString path = png(name);
        QByteArray bytes = contents(path);
        QByteArray chunk(4, Qt::Uninitialized);
        qToBigEndian(LENGTH, chunk.data());
        // The lower-case first letter of the type marks the chunk as ancillary, so a decoder that
        // doesn't know it may skip it and go on to the image data.
        chunk += "slOw" + QByteArray(LENGTH, 'x') + QByteArray(4, '\0');
        put(path, bytes.insert(HEADER_END, chunk));
        return path;
    }
    static QString damaged_png(const QString& name) {
        const QString path = png(name);
        const QByteArray whole = contents(path);
        // The first half still has the signature and the header, so the file is recognizable as a
        // PNG although its image data is incomplete.
        put(path, whole.left(whole.size() / 2));
        return path;
    }

    InteractiveImageLabel& thumbnail() const { return control<InteractiveImageLabel>(widget, u"Artwork"_s); }
    // Sends the enter event before the drop, in the order of a real drag. Both events are handled
    // before sendEvent() returns, so the data may live on the stack.
    void drop(const QUrl& url) const {
        QMimeData data;
        data.setUrls({url});
        QDragEnterEvent entry({10, 10}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&thumbnail(), &entry);
        QDropEvent event({10, 10}, Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(&thumbnail(), &event);
    }
    /// Waits until the thumbnail shows the image instead of an icon. Returns false on timeout.
    bool shows_picture() const {
        return wait_for([this] {
            const QImage shown = thumbnail().pixmap().toImage();
            // A label without a pixmap gives a null image, which has no center pixel, so that is
            // checked first. Images from png() are red at any scale, so this can't tell two of
            // them apart; tests compare the path for that.
            return !shown.isNull() && shown.pixelColor(shown.rect().center()) == Qt::red;
        });
    }
    bool has_artwork(ArtworkSide side, const QString& path) const {
        return wait_for([&] { return card->artwork(side) == path; });
    }
    QString message() const { return widget.findChild<QLabel*>(u"ImageInfoLabel"_s)->text(); }
};

}  // namespace

TEST_F(CardArtwork, CanBeDroppedChosenAndRemoved) {
    const QString front = png(u"front.png"_s);
    drop(QUrl::fromLocalFile(front));
    EXPECT_TRUE(has_artwork(ArtworkSide::Front, front));
    EXPECT_TRUE(shows_picture());
    EXPECT_TRUE(has_error_frame());  // because the image is smaller than recommended

    click(widget, u"Back"_s);
    // The simulated user answers the file prompt with this path, so it must be set before the
    // click on the thumbnail.
    user.chosen_path = png(u"back.png"_s);
    QTest::mouseClick(&thumbnail(), Qt::LeftButton);
    EXPECT_TRUE(shows_picture());
    EXPECT_EQ(card->record().second_image_path, user.chosen_path);
    EXPECT_TRUE(user.prompts.last().parent->isWindow()) << "the file dialog must not inherit the card's style";
    EXPECT_EQ(card->record().image_path, front);

    click(widget, u"Remove Back"_s);
    EXPECT_TRUE(card->record().second_image_path.isNull());
    // The small front image is still assigned, so its warning must outlast the removal of the
    // back.
    EXPECT_TRUE(has_error_frame());
    EXPECT_TRUE(tooltip(u"CardTitle"_s).contains(u"Front image: PNG loaded but dimensions are below"_s));
    click(widget, u"Front"_s);
    click(widget, u"Remove Front"_s);
    EXPECT_TRUE(card->record().image_path.isNull());
    EXPECT_FALSE(has_error_frame());
    // Removing artwork clears the path in the record but leaves the user's file on disk.
    EXPECT_TRUE(QFileInfo::exists(front));
}

TEST_F(CardArtwork, WarnsIfTemplateDoesNotPrintBack) {
    const auto shirt = [](const char* options) {
        return TemplateRecord(
            json::parse(QByteArray(R"({"name": "T", "products": {"STANDARD_TSHIRT": {"enabled": true, "markets": ["US"],
                          "print_options": )") +
                        options + "}}}"));
    };
    card->set_templates(std::make_shared<const TemplateList>(Templates{
        {u"front"_s, shirt("{}")}, {u"both"_s, shirt(R"({"print_on_back": true, "use_back_image": true})")}}));
    // A drop goes to the side that is selected. The back image is in place before any template is
    // chosen, so each change of the warning comes from the choice of template.
    click(widget, u"Back"_s);
    drop(QUrl::fromLocalFile(png(u"back.png"_s)));
    ASSERT_TRUE(shows_picture());
    const QString warning = u"The template doesn't use the back image."_s;
    EXPECT_FALSE(message().contains(warning)) << "no template is chosen yet";
    card->choose_template(u"front"_s);
    EXPECT_TRUE(message().endsWith(warning));
    card->choose_template(u"both"_s);
    EXPECT_FALSE(message().contains(warning));
}

TEST_F(CardArtwork, StatusReportsFrontReplacedAfterUpload) {
    CardRecord record;
    record.image_path = png(u"front.png"_s);
    show(record);
    SentListing sent = content_to_send(*card);
    // The path's fingerprint is made to match the record, so the report can't be caused by a
    // different path.
    sent.front_path = fingerprint_of_name(record.image_path);
    sent.front_file = 1;  // simulates that the file's contents have changed since the upload
    card->set_design(KnownDesign::entered_by_user(u"ABC"_s).saved(sent, u"Publish"_s, {}));
    card->set_status(CardStatus::Success);
    const auto& status = control<QLabel>(widget, u"Success"_s);
    EXPECT_FALSE(status.toolTip().contains(FRONT_NOT_REPLACED)) << "the file has not been read yet";
    // The widget reads the file once scrolling has settled; showing the card isn't enough.
    widget.on_scroll_settled();
    EXPECT_TRUE(wait_for([&] { return status.toolTip().contains(FRONT_NOT_REPLACED); }));
}

TEST_F(CardArtwork, KeyAfterRemovalDoesNotChangeDesignId) {
    card->apply_design_id(u"ABC"_s);
    drop(QUrl::fromLocalFile(png(u"front.png"_s)));
    EXPECT_TRUE(shows_picture());
    click(widget, u"Remove Front"_s);
    // The key goes to whatever has the focus after the removal. In the Design ID field, it could
    // erase the ID and end edit mode.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Delete);
    EXPECT_TRUE(card->is_edit_mode());
}

TEST_F(CardArtwork, RejectedFileKeepsPreviousOne) {
    const QString good = png(u"good.png"_s);
    drop(QUrl::fromLocalFile(good));
    ASSERT_TRUE(shows_picture());
    put(QDir::homePath() + u"/text.png"_s, "no picture");
    // The name ends in .png but the contents are JPEG, so the contents have to decide.
    ASSERT_TRUE(QImage(good).save(QDir::homePath() + u"/photo.png"_s, "JPEG"));
    const std::pair<QUrl, QString> cases[] = {
        {QUrl(u"https://example.com/art.png"_s), u"No image detected. Please choose a PNG file."_s},
        {QUrl::fromLocalFile(QDir::homePath() + u"/text.png"_s), u"Error: Could not read the PNG file."_s},
        {QUrl::fromLocalFile(QDir::homePath() + u"/photo.png"_s),
         u"photo.png is a JPEG file, not a PNG. Save it as a PNG."_s},
        {QUrl::fromLocalFile(damaged_png(u"half.png"_s)), u"Error: Could not read the PNG file."_s},
    };
    // The order matters. Two cases expect the same message, and the JPEG case between them
    // replaces it, so the last wait can't succeed on old text.
    for (const auto& [url, expected_message] : cases) {
        SCOPED_TRACE(url.toString().toStdString());
        drop(url);
        // The init capture gives the structured binding a name of its own, because some compilers
        // can't capture a structured binding directly.
        EXPECT_TRUE(wait_for([&, &expected = expected_message] { return message() == expected; }));
        EXPECT_EQ(card->record().image_path, good);
        EXPECT_TRUE(shows_picture());
    }
}

TEST_F(CardArtwork, LastChoiceWinsOverSlowCheck) {
    const QString previous = png(u"previous.png"_s);
    drop(QUrl::fromLocalFile(previous));
    ASSERT_TRUE(shows_picture());
    const QString slow = slow_png(u"slow.png"_s);
    const QString quick = png(u"quick.png"_s);
    drop(QUrl::fromLocalFile(slow));
    drop(QUrl::fromLocalFile(quick));
    EXPECT_TRUE(has_artwork(ArtworkSide::Front, quick));
    // The slow check may end after the quick file was assigned. Its result must be dropped then,
    // not overwrite the later choice.
    ASSERT_TRUE(wait_for(pools::all_idle));
    QCoreApplication::processEvents();
    EXPECT_EQ(card->record().image_path, quick);

    drop(QUrl::fromLocalFile(slow));
    // The button is available because quick.png is still assigned. Removal counts as a choice too,
    // so the pending check must not assign slow.png afterwards.
    click(widget, u"Remove Front"_s);
    ASSERT_TRUE(wait_for(pools::all_idle));
    QCoreApplication::processEvents();
    EXPECT_TRUE(card->record().image_path.isNull());
}

TEST_F(CardArtwork, IsAssignedToCardThatWasScrolledAway) {
    // Takes the card out of the fixture so that show() below doesn't delete it. The widget still
    // shows it, so the drop is meant for this card.
    const std::unique_ptr<Card> first = std::move(card);
    const QString path = png(u"front.png"_s);
    drop(QUrl::fromLocalFile(path));
    show({});  // shows another card in the same widget
    ASSERT_TRUE(wait_for([&] { return first->record().image_path == path; }));
    ASSERT_TRUE(wait_for([&] { return artwork_cache.find(path) != nullptr; }));
    EXPECT_TRUE(card->record().image_path.isNull());
    EXPECT_TRUE(thumbnail().pixmap().isNull());
    widget.show_card(*first);
    EXPECT_TRUE(shows_picture());
    // The first card is destroyed when the test ends, before the fixture's widget, so the widget
    // must show the other card by then.
    widget.show_card(*card);
}

TEST_F(CardArtwork, IsNotAssignedToNextCardIfItsCardIsReplaced) {
    desktop().open_file = [this](const FilePrompt&) {
        // Deletes the card whose file prompt is open, so the returned path belongs to a card that
        // is gone.
        show({});
        return png(u"front.png"_s);
    };
    QTest::mouseClick(&thumbnail(), Qt::LeftButton);
    ASSERT_TRUE(wait_for(pools::all_idle));
    QCoreApplication::processEvents();
    EXPECT_TRUE(card->record().image_path.isNull());
}

TEST_F(CardArtwork, IsRereadWhenCardIsShownAgain) {
    CardRecord record;
    record.image_path = QDir::homePath() + u"/on a stick.png"_s;
    show(record);
    widget.on_scroll_settled();
    EXPECT_TRUE(wait_for([this] { return message() == u"Primary image path not found."; }));
    png(u"on a stick.png"_s);
    // Creating the file doesn't notify the widget. Hiding, showing and settling make it look
    // again.
    widget.hide();
    widget.show();
    widget.on_scroll_settled();
    EXPECT_TRUE(shows_picture());
}

TEST_F(CardArtwork, UnreadableFileKeepsItsPath) {
    CardRecord record;
    record.image_path = damaged_png(u"half.png"_s);
    record.second_image_path = QDir::homePath() + u"/on a stick.png"_s;
    show(record);
    widget.on_scroll_settled();
    click(widget, u"Back"_s);
    EXPECT_TRUE(wait_for([this] { return message() == u"Secondary image path not found."; }));
    ASSERT_TRUE(wait_for(pools::all_idle));
    // Comparing whole records shows that neither the damaged front nor the missing back lost its
    // path.
    EXPECT_EQ(card->record(), record);
}

TEST_F(CardArtwork, RejectedFileKeepsItsPathWhileBackIsShown) {
    CardRecord record;
    record.image_path = QDir::homePath() + u"/art.jpg"_s;
    record.second_image_path = png(u"back.png"_s);
    put(record.image_path, "a photo");
    show(record);
    widget.on_scroll_settled();
    // The front file holds plain text, so the red picture can only be the back, which the widget
    // shows here without a click on "Back".
    EXPECT_TRUE(shows_picture());
    EXPECT_EQ(card->record(), record) << "the file may be repaired later";
    click(widget, u"Front"_s);
    EXPECT_EQ(message(), u"Error: Only PNG files are accepted.");
}

TEST_F(CardArtwork, MayLoadWhileCardIsBeingDeleted) {
    CardRecord record;
    record.image_path = png(u"front.png"_s);
    show(record);
    widget.on_scroll_settled();
    // The widget lets go of the card while the file may still be loading. The image must reach the
    // cache all the same.
    widget.clear_card();
    EXPECT_TRUE(wait_for([&] { return artwork_cache.find(record.image_path) != nullptr; }));
}
