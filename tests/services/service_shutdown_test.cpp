#include "console_output.h"
#include "services/key_checks.h"
#include "support/fake_service.h"
#include "support/wait.h"

#include <QElapsedTimer>

TEST(ServiceShutdown, CancelsPendingRequest) {
    const FakeService deepl{{.silent = true}};
    pools::tasks().start([] { result_of([] { return key_checks::check_deepl_key(KEY); }); });
    ASSERT_TRUE(wait_for([&] { return !deepl.calls().isEmpty(); }));

    QElapsedTimer since_stop;
    since_stop.start();
    pools::request_shutdown();
    EXPECT_TRUE(wait_for(pools::all_idle));
    EXPECT_LT(since_stop.elapsed(), 20'000);  // the request's own timeout is 30 seconds
    RecordProperty("milliseconds", static_cast<int>(since_stop.elapsed()));
}
