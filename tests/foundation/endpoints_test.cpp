#include "foundation/endpoints.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

TEST(Endpoints, RecognizesAddressesOfMarketplace) {
    const struct {
        const char* host;  ///< value of VANTRELLE_MARKETPLACE_HOST; null if the variable isn't set
        const char* address;
        bool is_marketplace;
    } cases[] = {
        {nullptr, "https://divav.amazon.com/designs/new", true},
        {nullptr, "https://www.amazon.com/ap/signin?x=1", true},
        {nullptr, "http://www.amazon.com/ap/signin", false},
        {nullptr, "https://www.amazon.com:8443/ap/signin", false},
        {nullptr, "https://notamazon.com/ap/signin", false},
        {nullptr, "https://amazon.com.shop.example/", false},
        {nullptr, "https://www.amazon.com@shop.example/", false},
        {nullptr, "about:blank", false},
        {"localhost:4711", "https://localhost:4711/signin", true},
        {"localhost:4711", "https://saves.localhost:4711/designs", true},
        {"localhost:4711", "https://localhost:4712/signin", false},
        {"localhost:4711", "https://127.0.0.1:4711/signin", false},
        {"divav.shop.example", "https://www.shop.example/signin", false},
    };
    for (const auto& test : cases) {
        if (test.host)
            qputenv("VANTRELLE_MARKETPLACE_HOST", test.host);
        else
            qunsetenv("VANTRELLE_MARKETPLACE_HOST");
        EXPECT_EQ(endpoints::is_marketplace(QString::fromLatin1(test.address)), test.is_marketplace) << test.address;
    }
}
