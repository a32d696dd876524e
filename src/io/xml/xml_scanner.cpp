/*
 * Cuts a document in memory into tags and stretches of text by moving one view, `rest_`, forward
 * over it. `ReadXmlTag` first uses up the text runs before a tag, then takes the tag itself; the
 * text readers use the same runs but stop in front of the next tag. Text must therefore be read
 * right after its tag, before another tag is asked for. Names, attributes and raw text are views
 * into the document, and copies are made only where references are resolved or runs are joined.
 */
#include "io/xml/xml_scanner.h"

#include <algorithm>

#include "core/numbers.h"
#include "core/state.h"
#include "io/escape.h"
#include "io/read_ahead.h"

namespace tsrn {
namespace {

constexpr std::string_view kCommentStart = "<!--";
constexpr std::string_view kCdataStart = "<![CDATA[";

constexpr bool IsQuote(char c) {
    return c == '"' || c == '\'';
}

template <class Stops>
std::string_view TakeUntil(std::string_view& rest, Stops stops) {
    const std::string_view taken(rest.begin(), std::ranges::find_if(rest, stops));
    rest.remove_prefix(taken.size());
    return taken;
}

/// Takes what follows an attribute's "=".
std::string_view TakeValue(std::string_view& rest) {
    rest = TrimLeft(rest);
    if (rest.empty() || !IsQuote(rest.front())) return TakeUntil(rest, [](char c) { return IsSpace(c) || c == '>'; });
    // Without a closing quote, `find` gives npos and the value runs to the end of the view. For
    // `"ab"` the closing quote is at 3, so the value is 2 long and 4 characters are removed; the
    // `min` below covers the missing quote.
    const std::string_view value = rest.substr(1, rest.find(rest.front(), 1) - 1);
    rest.remove_prefix(std::min(rest.size(), value.size() + 2));
    return value;
}

/// Takes a tag up to its ">", which stays. One inside a quoted value does not count.
std::string_view TakeInsideOfTag(std::string_view& rest) {
    const char* const first = rest.data();
    for (;;) {
        TakeUntil(rest, [](char c) { return c == '>' || c == '='; });
        // Stopping at "=" as well lets `TakeValue` consume the whole value, so in `a="x>y">` the
        // first ">" is never looked at.
        if (!rest.starts_with('=')) return {first, rest.data()};
        rest.remove_prefix(1);
        TakeValue(rest);
    }
}

XmlTag SplitTag(std::string_view inside) {
    XmlTag tag{.isEnd = inside.starts_with('/')};
    if (tag.isEnd) inside.remove_prefix(1);
    // The slash goes before the name is taken, otherwise `<br/>` would be named "br/".
    tag.isEmpty = inside.ends_with('/');
    if (tag.isEmpty) inside.remove_suffix(1);
    tag.name = NextToken(inside);
    tag.attributes = inside;
    return tag;
}

}  // namespace

std::optional<std::string_view> XmlTag::RawAttribute(std::string_view wanted) const {
    for (std::string_view rest = TrimLeft(attributes); !rest.empty(); rest = TrimLeft(rest)) {
        const std::string_view key = TakeUntil(rest, [](char c) { return IsSpace(c) || c == '='; });
        rest = TrimLeft(rest);
        // A key without "=" has no value and is passed over, even when it is the wanted one. Of
        // duplicate attributes the first wins.
        if (!rest.starts_with('=')) continue;
        rest.remove_prefix(1);
        const std::string_view value = TakeValue(rest);
        if (EqualsNoCase(key, wanted)) return value;
    }
    return std::nullopt;
}

std::string XmlTag::Attribute(std::string_view wanted) const {
    return UnescapeXml(RawAttribute(wanted).value_or(""));
}

int XmlTag::IntAttribute(std::string_view wanted, int absent) const {
    const std::optional<std::string_view> value = RawAttribute(wanted);
    return value ? TextToInt(*value) : absent;
}

XmlScanner::XmlScanner(std::string_view document, TTsrnBase& state)
    : state_(state), progress_(state, AsBytes(document)), start_(document.data()), rest_(document) {}

std::optional<XmlTag> XmlScanner::ReadXmlTag() {
    PrefetchAhead(rest_);
    while (NextTextRun()) continue;
    // Once the runs are used up, the view is either empty or stands at a "<", which the next line
    // removes.
    if (rest_.empty() || !ContinueAt(rest_.data()) || state_.Failed()) return std::nullopt;
    rest_.remove_prefix(1);
    const std::string_view inside = TakeInsideOfTag(rest_);
    // An empty view here means that the closing ">" never came, so the tag is cut short.
    if (rest_.empty()) return std::nullopt;
    rest_.remove_prefix(1);
    return SplitTag(inside);
}

void XmlScanner::Skip(const XmlTag& element) {
    // `open` counts the elements of this name still to be closed. For `<g><g></g></g>`, with the
    // first tag already read, it goes 1, 2, 1, 0. Empty elements have no end tag and must not
    // count.
    for (std::size_t open = element.isEmpty ? 0 : 1; open > 0;) {
        const std::optional<XmlTag> tag = ReadXmlTag();
        if (!tag) return;
        if (tag->Is(element.name) && !tag->isEmpty) tag->isEnd ? --open : ++open;
    }
}

std::string XmlScanner::ReadText(const XmlTag& element) {
    std::string text;
    if (element.isEmpty) return text;
    while (const std::optional<TextRun> run = NextTextRun()) {
        // Runs on both sides of a comment are joined: `a<!-- b -->c` gives "ac". In a CDATA
        // section "&amp;" is literal text and stays as it is.
        text += run->isLiteral ? std::string(run->text) : UnescapeXml(run->text);
    }
    return text;
}

std::string_view XmlScanner::ReadRawText(const XmlTag& element) {
    if (element.isEmpty) return {};
    while (const std::optional<TextRun> run = NextTextRun()) {
        if (!TrimLeft(run->text).empty()) return run->text;
    }
    return {};
}

std::optional<XmlScanner::TextRun> XmlScanner::NextTextRun() {
    while (rest_.starts_with("<!") || rest_.starts_with("<?")) {
        // This test must precede the others, because a CDATA section also starts with "<!" and
        // would be dropped as a declaration.
        if (rest_.starts_with(kCdataStart)) return TextRun{TakeUpTo(kCdataStart.size(), "]]>"), true};
        rest_.starts_with(kCommentStart) ? TakeUpTo(kCommentStart.size(), "-->") : TakeUpTo(0, ">");
    }
    if (rest_.empty() || rest_.front() == '<') return std::nullopt;
    const std::string_view text = rest_.substr(0, rest_.find('<'));
    rest_.remove_prefix(text.size());
    return TextRun{text};
}

/// Moves past the terminator, or to the end of the document, and returns what lay between `start` and there.
std::string_view XmlScanner::TakeUpTo(std::size_t start, std::string_view terminator) {
    // Skipping the opening first keeps its own characters from being taken for part of the
    // terminator, as in `<!-->`.
    rest_.remove_prefix(start);
    const std::string_view text = rest_.substr(0, rest_.find(terminator));
    rest_.remove_prefix(std::min(rest_.size(), text.size() + terminator.size()));
    return text;
}

bool XmlScanner::Descend() {
    // Bounds the recursion of readers that call `ForEachIn` from within a visit. A refused call
    // leaves `depth_` alone, matching the caller, which then returns without lowering it.
    if (depth_ == kMaxDepth) {
        state_.RaiseError();
        return false;
    }
    ++depth_;
    return true;
}

}  // namespace tsrn
