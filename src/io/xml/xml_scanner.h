// Reading XML without building a tree. Names are compared without regard to case, and nothing is checked for being well
// formed: files in the wild often are not. A reader is one function for each element that it knows:
//
//     void ReadMesh(XmlScanner& xml, const XmlTag& mesh) {
//         xml.ForEachIn(mesh, [&](const XmlTag& tag) {
//             if (tag.Is("source")) ReadSource(xml, tag);
//             if (tag.Is("label")) label = xml.ReadText(tag);
//         });
//     }
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "core/text.h"
#include "io/read_progress.h"

namespace tsrn {

/// A start, end or empty-element tag. It is a view of the document.
struct XmlTag {
    std::string_view name;
    std::string_view attributes;  ///< As written.
    bool isEnd = false;
    bool isEmpty = false;  ///< Written as <name/>.

    bool Is(std::string_view wanted) const { return EqualsNoCase(name, wanted); }

    /// An attribute's value as written, without its quotes.
    std::optional<std::string_view> RawAttribute(std::string_view wanted) const;
    /// The value with its references resolved; empty when the attribute is absent.
    std::string Attribute(std::string_view wanted) const;
    int IntAttribute(std::string_view wanted, int absent) const;
};

/// Pulls tags and text from a document, which must outlive it. Comments, processing instructions and declarations are
/// passed over. It shows the read's progress, and acts as at the end of the document once the read has failed.
class XmlScanner {
public:
    /// Calls of `ForEachIn` that nest deeper than this fail the read.
    static constexpr int kMaxDepth = 1000;

    /// Whether a loop over an element also shows the end tags inside it.
    enum class EndTags { Hidden, Visited };

    XmlScanner(std::string_view document, TTsrnBase& state);

    /// The next tag of any kind, past any text. Nothing at the end of the document, or for a tag that is cut short.
    std::optional<XmlTag> ReadXmlTag();

    /// Calls `visit` with each start or empty-element tag up to the end tag of `element`, which was read last. The tags
    /// inside a child come too, unless `visit` reads or skips that child. False when no end tag came.
    template <class Visit>
    bool ForEachIn(const XmlTag& element, Visit visit, EndTags endTags = EndTags::Hidden);

    /// The same for a format where an element without an end tag must not swallow the rest: the scanner then returns to
    /// where it was, and later elements of that name count as empty.
    template <class Visit>
    bool ForEachInOrReturn(const XmlTag& element, Visit visit, EndTags endTags = EndTags::Hidden);

    /// Moves past the end tag of `element`, and past elements of the same name inside it.
    void Skip(const XmlTag& element);

    /// The text from the tag that was read last up to the next, with references resolved and CDATA sections unwrapped.
    /// White space stays.
    std::string ReadText(const XmlTag& element);

    /// The first stretch of that text which is more than white space, as written and without a copy.
    std::string_view ReadRawText(const XmlTag& element);

    /// Calls `visit` with each word between white space of that text, as written. It copies nothing, so it suits long
    /// lists of numbers.
    template <class Visit>
    void ForEachWord(const XmlTag& element, Visit visit);

private:
    struct TextRun {
        std::string_view text;
        bool isLiteral = false;  ///< From a CDATA section.
    };

    /// Nothing when a tag or the end of the document comes next.
    std::optional<TextRun> NextTextRun();
    std::string_view TakeUpTo(std::size_t start, std::string_view terminator);
    bool ContinueAt(const char* place) { return progress_.Continue(static_cast<std::size_t>(place - start_)); }
    bool Descend();

    TTsrnBase& state_;
    ReadProgress progress_;
    const char* start_;
    std::string_view rest_;
    int depth_ = 0;
    std::set<std::string_view, NoCaseLess> neverClosed_;
};

template <class Visit>
bool XmlScanner::ForEachIn(const XmlTag& element, Visit visit, EndTags endTags) {
    if (element.isEmpty) return true;
    if (!Descend()) return false;
    std::optional<XmlTag> tag;
    while ((tag = ReadXmlTag()) && !(tag->isEnd && tag->Is(element.name))) {
        if (!tag->isEnd || endTags == EndTags::Visited) visit(*tag);
    }
    --depth_;
    return tag.has_value();
}

template <class Visit>
bool XmlScanner::ForEachInOrReturn(const XmlTag& element, Visit visit, EndTags endTags) {
    const std::string_view inside = rest_;
    if (neverClosed_.contains(element.name)) return false;
    if (ForEachIn(element, visit, endTags)) return true;
    neverClosed_.insert(element.name);
    rest_ = inside;
    return false;
}

template <class Visit>
void XmlScanner::ForEachWord(const XmlTag& element, Visit visit) {
    if (element.isEmpty) return;
    while (std::optional<TextRun> run = NextTextRun()) {
        for (std::string_view word; !(word = NextToken(run->text)).empty();) {
            if (!ContinueAt(word.data())) return;
            visit(word);
        }
    }
}

}  // namespace tsrn
