#include "exchange/sheets/xml_scanner.h"

#include "exchange/sheets/sheet.h"
#include "foundation/task_result.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// Far more than any workbook has. Without an end, they would fill the memory.
constexpr std::size_t MOST_ATTRIBUTES = 1000;
constexpr std::size_t MOST_OPEN = 100;

// A tag, comment or text that is longer is refused: a cell holds 32,767 characters.
constexpr qsizetype LONGEST_PIECE = 8'000'000;

[[noreturn]] void refuse(const QString& reason) {
    throw TaskFailure(TaskError::Content, u"The file is damaged: "_s + reason);
}

bool is_blank(char sign) { return sign == ' ' || sign == '\n' || sign == '\r' || sign == '\t'; }
bool is_part_of_name(char sign) {
    return !is_blank(sign) && sign != '=' && sign != '>' && sign != '/' && sign != '<' && sign != '"' && sign != '\'';
}

/// What stands between "&" and ";".
QString referred(QByteArrayView name) {
    constexpr std::pair<QByteArrayView, char16_t> NAMED[] = {
        {"amp", u'&'}, {"lt", u'<'}, {"gt", u'>'}, {"quot", u'"'}, {"apos", u'\''}};
    for (const auto& [known, sign] : NAMED)
        if (name == known) return QChar(sign);
    const bool is_hexadecimal = name.startsWith("#x");
    const uint code =
        name.startsWith('#') ? name.sliced(is_hexadecimal ? 2 : 1).toUInt(nullptr, is_hexadecimal ? 16 : 10) : 0;
    if (code == 0 || code > QChar::LastValidCodePoint) refuse(u"it has an unknown character."_s);
    return QStringView(QChar::fromUcs4(code)).toString();
}

QString decode(QByteArrayView text, bool is_literal = false) {
    const auto is_special = [&](char sign) { return sign == '\r' || (sign == '&' && !is_literal); };
    const bool is_plain = !text.contains('\r') && (is_literal || !text.contains('&'));
    if (is_plain) return QString::fromUtf8(text);
    QString result;
    while (!text.isEmpty()) {
        const qsizetype plain = std::ranges::find_if(text, is_special) - text.begin();
        result += QString::fromUtf8(text.first(plain));
        text = text.sliced(plain);
        if (text.startsWith('&')) {
            const qsizetype end = text.indexOf(';');
            if (end < 0) refuse(u"it has an unknown character."_s);
            result += referred(text.sliced(1, end - 1));
            text = text.sliced(end + 1);
        } else if (text.startsWith('\r')) {
            result += u'\n';
            text = text.sliced(text.startsWith("\r\n") ? 2 : 1);
        }
    }
    return result;
}

}  // namespace

XmlScanner::XmlScanner(Pieces pieces) : pieces_(std::move(pieces)) {
    fetch();
    begin();
}

XmlScanner::XmlScanner(QByteArrayView document) : document_(document) { begin(); }

/// Lets go of what has been read, and sees to it that the next piece is there as a whole.
void XmlScanner::fetch() {
    fetched_.remove(0, at_);
    at_ = 0;
    while (pieces_ && fetched_.size() < 2 * LONGEST_PIECE) {
        const QByteArrayView piece = pieces_();
        fetched_.append(piece);
        if (piece.isEmpty()) pieces_ = {};
    }
    document_ = fetched_;
}

void XmlScanner::begin() {
    take("\xEF\xBB\xBF");
    if (!document_.sliced(at_).startsWith("<?xml")) return;
    skip_behind("?>");
    const QByteArray declaration = document_.first(at_).toByteArray().toLower();
    if (declaration.contains("encoding") && !declaration.contains("utf-8") && !declaration.contains("ascii"))
        throw TaskFailure(TaskError::Content,
                          u"The file is in an outdated encoding. Please open it in your spreadsheet program and save "
                          "it anew."_s);
}

bool XmlScanner::next_element() {
    for (Token token = next(); token != Token::Finish; token = next())
        if (token == Token::Start) return true;
    return false;
}

bool XmlScanner::next_child() {
    Token token = next();
    while (token == Token::Text) token = next();
    return token == Token::Start;
}

void XmlScanner::skip() {
    for (const std::size_t depth = depth_; depth_ >= depth;) next();
}

QString XmlScanner::text() {
    QString text;
    text_onto(text);
    return text;
}

void XmlScanner::text_onto(QString& text) {
    for (const std::size_t depth = depth_; depth_ >= depth;) {
        if (next() != Token::Text) continue;
        if (text.size() + text_.size() > LONGEST_PIECE) refuse_size();
        text += decode(text_, is_literal_);
    }
}

QByteArrayView XmlScanner::attribute(QByteArrayView name) const {
    for (const Attribute& attribute : attributes_)
        if (std::ranges::equal(attribute.name, name)) return attribute.value;
    return {};
}

QString XmlScanner::attribute_text(QByteArrayView name) const { return decode(attribute(name)); }

XmlScanner::Token XmlScanner::next() {
    if (is_closed_) {
        is_closed_ = false;
        close();
        return Token::End;
    }
    if (pieces_ && document_.size() - at_ < LONGEST_PIECE) fetch();
    while (at_ < document_.size()) {
        if (document_[at_] != '<') return read_text(document_.indexOf('<', at_), false);
        if (take("</")) return read_end_tag();
        if (take("<?")) {
            skip_behind("?>");
        } else if (take("<!--")) {
            skip_behind("-->");
        } else if (take("<![CDATA[")) {
            const Token token = read_text(document_.indexOf("]]>", at_), true);
            take("]]>");
            return token;
        } else {
            ++at_;
            return read_start_tag();
        }
    }
    if (depth_ > 0 || name_.isEmpty()) refuse(u"its end is missing."_s);
    return Token::Finish;
}

XmlScanner::Token XmlScanner::read_text(qsizetype end, bool is_literal) {
    if (end < 0 && pieces_) refuse_size();
    text_ = document_.sliced(at_, (end < 0 ? document_.size() : end) - at_);
    is_literal_ = is_literal;
    at_ += text_.size();
    if (depth_ == 0 && !std::ranges::all_of(text_, is_blank)) refuse(u"it has a text outside of its elements."_s);
    return Token::Text;
}

XmlScanner::Token XmlScanner::read_start_tag() {
    if (depth_ == MOST_OPEN) refuse(u"its tags are not closed."_s);
    if (depth_ == 0 && !name_.isEmpty()) refuse(u"it goes on behind its end."_s);
    const QByteArrayView name = read_name();
    open_.append('/').append(name);
    ++depth_;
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
    if (depth_ == 0 || read_name() != QByteArrayView(open_).sliced(open_.lastIndexOf('/') + 1))
        refuse(u"its tags don't match."_s);
    skip_blanks();
    if (!take(">")) refuse(u"it has a tag without an end."_s);
    close();
    return Token::End;
}

void XmlScanner::close() {
    open_.truncate(open_.lastIndexOf('/'));
    --depth_;
}

void XmlScanner::read_attribute() {
    if (attributes_.size() == MOST_ATTRIBUTES) refuse(u"it has a tag without an end."_s);
    const QByteArrayView name = read_name();
    skip_blanks();
    const bool has_value = take("=");
    skip_blanks();
    const char quote = peek();
    const qsizetype end = document_.indexOf(quote, at_ + 1);
    if (!has_value || (quote != '"' && quote != '\'') || end < 0) refuse(u"it has a tag without an end."_s);
    attributes_.push_back({name, document_.sliced(at_ + 1, end - at_ - 1)});
    at_ = end + 1;
}

QByteArrayView XmlScanner::read_name() {
    const qsizetype start = at_;
    while (is_part_of_name(peek())) ++at_;
    if (at_ == start) refuse(u"it has a tag without a name."_s);
    return document_.sliced(start, at_ - start);
}

void XmlScanner::skip_blanks() {
    while (is_blank(peek())) ++at_;
}

void XmlScanner::skip_behind(QByteArrayView mark) {
    const qsizetype found = document_.indexOf(mark, at_);
    if (found < 0) refuse(u"its end is missing."_s);
    at_ = found + mark.size();
}

/// Asked some times for each tag, and mostly in vain: the second character tells.
bool XmlScanner::take(QByteArrayView expected) {
    if (document_.size() - at_ < expected.size()) return false;
    for (qsizetype i = 0; i < expected.size(); ++i)
        if (document_[at_ + i] != expected[i]) return false;
    at_ += expected.size();
    return true;
}

char XmlScanner::peek() const {
    if (at_ >= document_.size()) refuse(u"its end is missing."_s);
    return document_[at_];
}
