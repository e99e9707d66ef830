/*
 * Splits a workbook's UTF-8 XML into start tags, end tags and texts, with next() as the engine
 * that the public methods loop over. at_ is the read position in document_, which views either the
 * caller's bytes or the buffer that fetch() refills from pieces_. Refilling moves the buffer, so
 * after construction it happens only inside next(), before a new token is read. depth_ and open_
 * grow at each start tag and shrink in close(), which lets methods recognize the end of the
 * element they started in. Names, attributes and texts stay raw views; decode() turns them into
 * strings on demand.
 */
#include "exchange/sheets/xml_scanner.h"

#include "exchange/sheets/sheet.h"
#include "foundation/task_result.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// Limits far above what real workbooks contain. Without them, a malicious file could use up all memory.
constexpr std::size_t MAX_ATTRIBUTES = 1000;
// read_start_tag() checks this before it counts the new element, so 100 nested elements are
// accepted and the next deeper one is rejected.
constexpr std::size_t MAX_DEPTH = 100;

// Supported length of a tag, comment or text. Far more than needed: a cell contains at most 32,767 characters.
constexpr qsizetype MAX_PIECE_SIZE = 8'000'000;

[[noreturn]] void throw_damaged(const QString& reason) {
    throw TaskFailure(TaskError::Content, u"The file is damaged: "_s + reason);
}

bool is_blank(char character) {
    return character == ' ' || character == '\n' || character == '\r' || character == '\t';
}
// A colon counts as part of a name, so names keep their namespace prefix here. A slash doesn't,
// and open_ relies on that to separate its names.
bool is_part_of_name(char character) {
    return !is_blank(character) && character != '=' && character != '>' && character != '/' && character != '<' &&
           character != '"' && character != '\'';
}

/// Decodes an entity or character reference, such as "amp" or "#x41", given without "&" and ";".
QString decode_reference(QByteArrayView name) {
    constexpr std::pair<QByteArrayView, char16_t> NAMED[] = {
        {"amp", u'&'}, {"lt", u'<'}, {"gt", u'>'}, {"quot", u'"'}, {"apos", u'\''}};
    for (const auto& [known, character] : NAMED)
        if (name == known) return QChar(character);
    const bool is_hexadecimal = name.startsWith("#x");
    // "#x41" loses two characters and is read as hexadecimal 41, which is 65, the letter A; "#65"
    // loses one and gives the same. toUInt() returns 0 for anything unreadable, so bad numbers and
    // unknown names both end in the check for 0 below.
    const uint code =
        name.startsWith('#') ? name.sliced(is_hexadecimal ? 2 : 1).toUInt(nullptr, is_hexadecimal ? 16 : 10) : 0;
    if (code == 0 || code > QChar::LastValidCodePoint) throw_damaged(u"it contains an invalid character reference."_s);
    return QStringView(QChar::fromUcs4(code)).toString();
}

// Converts raw bytes to text, resolves references and turns the line ends "\r\n" and "\r" into
// "\n". For example, "a&lt;b\r\nc" becomes "a<b\nc". In a literal text "&" is an ordinary
// character, but line ends are still converted.
QString decode(QByteArrayView text, bool is_literal = false) {
    const auto is_special = [&](char character) { return character == '\r' || (character == '&' && !is_literal); };
    const bool is_plain = !text.contains('\r') && (is_literal || !text.contains('&'));
    if (is_plain) return QString::fromUtf8(text);
    QString result;
    while (!text.isEmpty()) {
        // If nothing special follows, this is the length of the rest, and the loop ends after
        // copying it. Cutting at "&" or "\r" can't split a character, because UTF-8 doesn't use
        // ASCII bytes inside longer sequences.
        const qsizetype plain = std::ranges::find_if(text, is_special) - text.begin();
        result += QString::fromUtf8(text.first(plain));
        text = text.sliced(plain);
        if (text.startsWith('&')) {
            const qsizetype end = text.indexOf(';');
            if (end < 0) throw_damaged(u"it contains an invalid character reference."_s);
            result += decode_reference(text.sliced(1, end - 1));
            text = text.sliced(end + 1);
        } else if (text.startsWith('\r')) {
            result += u'\n';
            text = text.sliced(text.startsWith("\r\n") ? 2 : 1);
        }
    }
    return result;
}

}  // namespace

// The buffer must be filled first, because begin() inspects the start of document_.
XmlScanner::XmlScanner(Pieces pieces) : pieces_(std::move(pieces)) {
    fetch();
    begin();
}

XmlScanner::XmlScanner(QByteArrayView document) : document_(document) { begin(); }

/// Discards the part of the document that has been scanned, and loads enough of the rest to contain the whole next tag,
/// comment or text.
void XmlScanner::fetch() {
    fetched_.remove(0, at_);
    at_ = 0;
    // Loads up to about twice the supported length, so that a refill isn't needed again at each
    // token. An empty piece clears pieces_, which tells next() and read_text() that the rest of
    // the document is in memory.
    while (pieces_ && fetched_.size() < 2 * MAX_PIECE_SIZE) {
        const QByteArrayView piece = pieces_();
        fetched_.append(piece);
        if (piece.isEmpty()) pieces_ = {};
    }
    // Must be set again after each refill, because append() may have moved the buffer and its size
    // has changed.
    document_ = fetched_;
}

void XmlScanner::begin() {
    take("\xEF\xBB\xBF");
    if (!document_.sliced(at_).startsWith("<?xml")) return;
    skip_past("?>");
    // Lower case makes the check accept both "UTF-8" and "utf-8". ASCII passes because it is a
    // subset of UTF-8, and a declaration without an encoding means UTF-8.
    const QByteArray declaration = document_.first(at_).toByteArray().toLower();
    if (declaration.contains("encoding") && !declaration.contains("utf-8") && !declaration.contains("ascii"))
        throw TaskFailure(TaskError::Content,
                          u"The file uses an unsupported text encoding. Please open it in your spreadsheet program and "
                          "save it again."_s);
}

bool XmlScanner::next_element() {
    for (Token token = next(); token != Token::Finish; token = next())
        if (token == Token::Start) return true;
    return false;
}

// Texts between children are dropped. The token after them is either a child's start tag or the
// current element's end tag. Finish a child with skip(), read_element_text() or its own
// next_child() loop before asking for the next one; otherwise the search continues inside that
// child.
bool XmlScanner::next_child() {
    Token token = next();
    while (token == Token::Text) token = next();
    return token == Token::Start;
}

void XmlScanner::skip() {
    // The depth includes the current element, so the loop stops once its own end tag lowers depth_
    // below the stored value. Call this only while an element is open, because depth_ can't fall
    // below 0.
    for (const std::size_t depth = depth_; depth_ >= depth;) next();
}

QString XmlScanner::read_element_text() {
    QString text;
    append_text(text);
    return text;
}

void XmlScanner::append_text(QString& text) {
    for (const std::size_t depth = depth_; depth_ >= depth;) {
        if (next() != Token::Text) continue;
        // Checked before decoding, on the raw size. That is sufficient because decoding doesn't
        // make a text longer. What `text` already contained counts too.
        if (text.size() + text_.size() > MAX_PIECE_SIZE) throw_too_large();
        text += decode(text_, is_literal_);
    }
}

// Expects the name as written in the document, including any prefix. If a name occurs twice, the
// first one wins.
QByteArrayView XmlScanner::attribute(QByteArrayView name) const {
    for (const Attribute& attribute : attributes_)
        if (std::ranges::equal(attribute.name, name)) return attribute.value;
    return {};
}

QString XmlScanner::attribute_text(QByteArrayView name) const { return decode(attribute(name)); }

XmlScanner::Token XmlScanner::next() {
    // A self-closing tag yields two tokens: its start tag came from the previous call, and this
    // one supplies the end without reading any input. Callers can therefore treat "<c/>" like
    // "<c></c>".
    if (is_closed_) {
        is_closed_ = false;
        close();
        return Token::End;
    }
    if (pieces_ && document_.size() - at_ < MAX_PIECE_SIZE) fetch();
    while (at_ < document_.size()) {
        if (document_[at_] != '<') return read_text(document_.indexOf('<', at_), false);
        if (take("</")) return read_end_tag();
        if (take("<?")) {
            skip_past("?>");
        } else if (take("<!--")) {
            skip_past("-->");
        } else if (take("<![CDATA[")) {
            // If the section has no end, the text either is rejected or runs to the document's
            // end, where the check of depth_ below reports the damage.
            const Token token = read_text(document_.indexOf("]]>", at_), true);
            take("]]>");
            return token;
        } else {
            ++at_;
            return read_start_tag();
        }
    }
    // name_ is still empty if no element was found, so an empty document counts as damaged.
    if (depth_ > 0 || name_.isEmpty()) throw_damaged(u"its end is missing."_s);
    return Token::Finish;
}

XmlScanner::Token XmlScanner::read_text(qsizetype end, bool is_literal) {
    // While more pieces may follow, a missing end only means that it isn't in the buffer, so the
    // text can't be returned whole. Once everything is in memory, the text extends to the
    // document's end, as with a line break after the last tag.
    if (end < 0 && pieces_) throw_too_large();
    text_ = document_.sliced(at_, (end < 0 ? document_.size() : end) - at_);
    is_literal_ = is_literal;
    at_ += text_.size();
    if (depth_ == 0 && !std::ranges::all_of(text_, is_blank))
        throw_damaged(u"it contains text outside of its elements."_s);
    return Token::Text;
}

XmlScanner::Token XmlScanner::read_start_tag() {
    if (depth_ == MAX_DEPTH) throw_damaged(u"its tags are nested too deeply."_s);
    // At depth 0, a name left from an earlier tag means that the root element has already been
    // closed.
    if (depth_ == 0 && !name_.isEmpty()) throw_damaged(u"it continues after its end."_s);
    const QByteArrayView name = read_name();
    // Inside a row of a worksheet this is "/worksheet/row". It copies the names, because views of
    // them wouldn't survive the next refill.
    open_.append('/').append(name);
    ++depth_;
    // Without a colon indexOf() returns -1, so the whole name is kept; "x:row" becomes "row".
    name_ = name.sliced(name.indexOf(':') + 1);
    attributes_.clear();
    for (skip_blanks(); !take(">"); skip_blanks()) {
        is_closed_ = take("/>");
        if (is_closed_) break;
        read_attribute();
    }
    return Token::Start;
}

XmlScanner::Token XmlScanner::read_end_tag() {
    // Compares names with their prefixes, against the part of open_ after its last slash.
    if (depth_ == 0 || read_name() != QByteArrayView(open_).sliced(open_.lastIndexOf('/') + 1))
        throw_damaged(u"its tags don't match."_s);
    skip_blanks();
    if (!take(">")) throw_damaged(u"it contains an incomplete tag."_s);
    close();
    return Token::End;
}

void XmlScanner::close() {
    open_.truncate(open_.lastIndexOf('/'));
    --depth_;
}

void XmlScanner::read_attribute() {
    if (attributes_.size() == MAX_ATTRIBUTES) throw_damaged(u"it contains an incomplete tag."_s);
    const QByteArrayView name = read_name();
    skip_blanks();
    const bool has_value = take("=");
    skip_blanks();
    const char quote = peek();
    // Searches for the same kind of quote that opened the value, so the other kind may occur
    // inside it.
    const qsizetype end = document_.indexOf(quote, at_ + 1);
    if (!has_value || (quote != '"' && quote != '\'') || end < 0) throw_damaged(u"it contains an incomplete tag."_s);
    attributes_.push_back({name, document_.sliced(at_ + 1, end - at_ - 1)});
    at_ = end + 1;
}

QByteArrayView XmlScanner::read_name() {
    const qsizetype start = at_;
    while (is_part_of_name(peek())) ++at_;
    if (at_ == start) throw_damaged(u"it contains a tag without a name."_s);
    return document_.sliced(start, at_ - start);
}

void XmlScanner::skip_blanks() {
    while (is_blank(peek())) ++at_;
}

void XmlScanner::skip_past(QByteArrayView end) {
    const qsizetype found = document_.indexOf(end, at_);
    if (found < 0) throw_damaged(u"its end is missing."_s);
    at_ = found + end.size();
}

/// Moves past `expected` and returns true if the document continues with it. Compares byte by byte, because that
/// rejects mismatches, by far the most frequent case, faster than comparing the whole text.
bool XmlScanner::take(QByteArrayView expected) {
    // Leaves at_ unchanged on a mismatch, so next() can try one opening after another at the same
    // position.
    if (document_.size() - at_ < expected.size()) return false;
    for (qsizetype i = 0; i < expected.size(); ++i)
        if (document_[at_ + i] != expected[i]) return false;
    at_ += expected.size();
    return true;
}

// Throws at the end of the data, which is why the loops in read_name() and skip_blanks() need no
// bounds check of their own.
char XmlScanner::peek() const {
    if (at_ >= document_.size()) throw_damaged(u"its end is missing."_s);
    return document_[at_];
}
