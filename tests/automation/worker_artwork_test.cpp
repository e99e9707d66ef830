#include "worker_fixture.h"

#include <QFile>

using namespace Qt::StringLiterals;

TEST_F(Worker, PublishesNothingWithoutTheArtworkThatItWasToGet) {
    job_.submit_action = u"publish"_s;
    switches_.refuse_more_artwork = true;
    switches_.upload_time = std::chrono::seconds(1);  // before the page sends the file
    site_.set(switches_);
    use_template(R"({"ZIP_HOODIE": {"enabled": true, "markets": ["US"], "print_options": {"print_on_back": true}},
                     "TUMBLER": {"enabled": true, "markets": ["US"], "print_options": {"duplicate_design": true}},
                     "RAGLAN": {"enabled": true, "markets": ["US"]}})");
    EXPECT_EQ(run().error, u"Artwork is missing on: ZIP_HOODIE, TUMBLER"_s);

    job_.secondary_image_path = QDir::homePath() + u"/no longer there.png"_s;
    use_template(R"({"TUMBLER": {"enabled": true, "markets": ["US"], "print_options": {"dual_design": true}}})");
    EXPECT_EQ(run().error, u"Artwork is missing on: TUMBLER"_s);
    EXPECT_TRUE(site_.designs().isEmpty());
}

TEST_F(Worker, TellsAtOnceThatTheArtworkIsGone) {
    QFile::remove(job_.image_path);
    EXPECT_EQ(run().error, u"The artwork is no longer there: "_s + job_.image_path);
}
