// Measures how much time the WebDriver client adds to the driver's own. The client and a bare connection send the same
// commands in turn, so that other load on the machine slows both.
#include "support/browser_options.h"
#include "support/test_home.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTcpSocket>
#include <QUrl>

#include <chrono>
#include <stdexcept>

using namespace Qt::StringLiterals;
using namespace webdriver;
using Seconds = std::chrono::duration<double>;

namespace {

// Must equal the number in the script of PAGE, which creates the boxes 0 to 499.
constexpr int BOXES = 500;
// A data URL needs no web server. Each box has a class that selector() can find and the state that
// both sides expect to read.
constexpr auto PAGE = R"(data:text/html,<style>i { display: inline-block; width: 40px; height: 30px }</style><div></div>
<script>for (let n = 0; n < 500; n++) {
  const box = document.createElement('i');
  box.className = `PRODUCT_${n}-US checkbox`;
  box.setAttribute('aria-checked', 'false');
  document.querySelector('div').append(box);
}</script>)";

// Box 7 gives ".PRODUCT_7-US", the class that the script gives to it.
QString selector(int box) { return u".PRODUCT_%1-US"_s.arg(box); }

/// Plain connection to the driver, which sends each command with a single write and returns the raw response.
class BareConnection {
public:
    explicit BareConnection(const QUrl& session) : session_(session) {
        socket_.connectToHost(session.host(), static_cast<quint16>(session.port()));
        if (!socket_.waitForConnected()) throw std::runtime_error("Can't connect to the driver.");
        // Turns off Nagle's algorithm, so that small requests leave at once instead of waiting for
        // earlier data to be confirmed.
        socket_.setSocketOption(QAbstractSocket::LowDelayOption, 1);
    }

    // The path is relative to the session, so "/element" is appended to the session's own path.
    // The connection is reused, and one answer must be read completely before the next command is
    // sent.
    QByteArray ask(const QByteArray& method, const QByteArray& path, const QByteArray& body) {
        socket_.write(method + ' ' + session_.path().toLatin1() + path +
                      " HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Length: " + QByteArray::number(body.size()) +
                      "\r\n\r\n" + body);
        // Also ends when no data arrives in time or the driver closes the connection. The answer
        // is then incomplete, and the caller has to notice it.
        QByteArray answer;
        while (!is_complete(answer) && socket_.waitForReadyRead()) answer += socket_.readAll();
        return answer;
    }

private:
    // An answer is complete once it holds the head, the four bytes of the blank line and the body.
    // With the head ending at 100 and a content length of 25, that takes 129 bytes. The 15 skips
    // "content-length:", which is searched for in lower case because header names may be written
    // either way.
    static bool is_complete(const QByteArray& answer) {
        const qsizetype head = answer.indexOf("\r\n\r\n");
        const qsizetype length = answer.toLower().indexOf("content-length:");
        return head > 0 &&
               answer.size() >= head + 4 + answer.mid(length + 15, 12).split('\r').first().trimmed().toInt();
    }

    QUrl session_;
    QTcpSocket socket_;
};

// Both overloads do the same two steps, find the box and read its attribute, so that time_of can
// compare them.
void find_and_read(Session& session, int box) {
    const Element element = session.find_element(Locator::css(selector(box)));
    if (element.attribute(u"aria-checked"_s) != u"false"_s)
        throw std::runtime_error("The driver returned an unexpected value.");
}

void find_and_read(BareConnection& connection, int box) {
    const QByteArray body = R"({"using":"css selector","value":")" + selector(box).toLatin1() + "\"}";
    // The body looks like {"value":{"<key>":"<id>"}}. Split at the quotes, "value" is part 1, the
    // key part 3 and the id part 5. This relies on the response headers having no quotes.
    const QByteArray id = connection.ask("POST", "/element", body).split('"').at(5);
    if (!connection.ask("GET", "/element/" + id + "/attribute/aria-checked", {}).contains(R"("false")"))
        throw std::runtime_error("The driver returned an unexpected value.");
}

template <typename Side>
Seconds time_of(Side& side, int box) {
    const auto start = std::chrono::steady_clock::now();
    find_and_read(side, box);
    return std::chrono::steady_clock::now() - start;
}

void FindAndRead500(benchmark::State& state) {
    Session session(headless_options());
    session.open(QString::fromUtf8(PAGE));
    // Uses the address of the client's session, so both sides talk to the same browser and page.
    BareConnection connection(QUrl(session.address()));
    Seconds bare_total{0};
    Seconds client_total{0};
    for (auto _ : state) {
        Seconds client{0};
        for (int box = 0; box < BOXES; ++box) {
            // Finding an element for the first time takes the browser longer, so both sides take turns to go first.
            if (box % 2) bare_total += time_of(connection, box);
            client += time_of(session, box);
            if (box % 2 == 0) bare_total += time_of(connection, box);
        }
        // Only the client's share is reported as the time of the round, although the bare commands
        // run in the same loop.
        state.SetIterationTime(client.count());
        client_total += client;
    }
    state.counters["bare_s"] = bare_total.count() / static_cast<double>(state.iterations());
    // The totals cover all rounds. If the client took 1.2 s and the bare connection 1.0 s, the
    // client adds 20%.
    state.counters["client_adds_%"] = 100 * (client_total / bare_total - 1);
}

void SessionStart(benchmark::State& state) {
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        Session session(headless_options());
        // Taken before the session is destroyed at the end of the round, so closing the browser
        // isn't counted.
        state.SetIterationTime(Seconds(std::chrono::steady_clock::now() - start).count());
    }
}

}  // namespace

// Manual time is required here, because both benchmarks report their times with SetIterationTime.
BENCHMARK(FindAndRead500)->Unit(benchmark::kSecond)->UseManualTime()->Iterations(5);
BENCHMARK(SessionStart)->Unit(benchmark::kSecond)->UseManualTime()->Iterations(5);

int main(int argc, char* argv[]) {
    const TestHome home;
    const QCoreApplication app(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
