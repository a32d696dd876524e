/*
 * Feeds short documents to XmlScanner and compares the tags, attributes and text it reports. A
 * scanner moves forward through its document, so ReadXmlTag hands out the next tag and ForEachIn,
 * ReadText, Skip and ForEachWord carry on from there. Malformed input is expected to give fewer
 * tags, not an error, except for endless nesting, which marks the library state as failed.
 */
#include "io/xml/xml_scanner.h"

#include "api/call.h"
#include "support/library_test.h"

namespace tsrn::test {
namespace {

class XmlScannerTest : public LibraryTest {
protected:
    TTsrnBase& state() { return *g_TsrnBase; }

    // Shows each tag in brackets, with a slash in front for an end tag and behind for an empty
    // one: "<a><p/></a>" gives "[a][p/][/a]".
    std::string Tags(std::string_view document) {
        XmlScanner xml(document, state());
        std::string tags;
        while (const auto tag = xml.ReadXmlTag()) {
            tags += fmt::format("[{}{}{}]", tag->isEnd ? "/" : "", tag->name, tag->isEmpty ? "/" : "");
        }
        return tags;
    }
};

TEST_F(XmlScannerTest, FindsTagsAndNothingElse) {
    const std::pair<const char*, const char*> cases[] = {
        {"<?xml version='1.0'?><!DOCTYPE a><a\n\tb='1'>text<p/></a >", "[a][p/][/a]"},
        {"<!-- <a> -> <b> --><!----><c/>", "[c/]"},
        {"<a b=\"x>y\" c = '/>'><![CDATA[<b>]]></a>", "[a][/a]"},
        {"a>b<t\r\n x='1'>", "[t]"},
        {"<a b=1/><c b=2>", "[a/][c]"},
        {"<a><b c=\"cut>", "[a]"},
        {"<a><!-- <b>", "[a]"},
        {"<></><", "[][/]"},
    };
    for (const auto& [document, tags] : cases) EXPECT_EQ(Tags(document), tags) << document;
}

TEST_F(XmlScannerTest, ReadsAttributesWhole) {
    XmlScanner xml("<a name=\"My Box, id=b\" empty=\"\" flag\r\nID = 'R&amp;D&#33;' count=12>", state());
    const XmlTag tag = xml.ReadXmlTag().value();
    EXPECT_EQ(tag.Attribute("name"), "My Box, id=b");
    EXPECT_EQ(tag.RawAttribute("empty"), "");
    // Found although written as ID, and not mistaken for the "id=b" inside the quoted name.
    EXPECT_EQ(tag.Attribute("id"), "R&D!");
    EXPECT_EQ(tag.IntAttribute("count", -1), 12);
    // An attribute without a value gives the default.
    EXPECT_EQ(tag.IntAttribute("flag", -1), -1);
}

TEST_F(XmlScannerTest, VisitsWhatIsNeitherReadNorSkipped) {
    XmlScanner xml(
        "<a><x><t> &lt;1<!-- > --><![CDATA[&lt;]]></t></x><t/>no<s><s></s><t>no</t></s>"
        "<w>1\n2<!-- 9 -->\t3</w></A><t>no</t>",
        state());
    std::vector<std::string> found;
    EXPECT_TRUE(xml.ForEachIn(xml.ReadXmlTag().value(), [&](const XmlTag& tag) {
        if (tag.Is("T")) found.push_back(xml.ReadText(tag));
        if (tag.Is("s")) xml.Skip(tag);
        if (tag.Is("w")) xml.ForEachWord(tag, [&](std::string_view word) { found.emplace_back(word); });
    }));
    // Text decodes entities, drops comments and keeps CDATA as it stands. The <t> in <x> is found
    // because <x> was neither read nor skipped. Skipping the outer <s> passes over the nested one
    // too, and </A> ends <a> despite its case.
    EXPECT_THAT(found, testing::ElementsAre(" <1&lt;", "", "1", "2", "3"));
}

TEST_F(XmlScannerTest, EndlessNestingFailsTheRead) {
    std::string document;
    for (int i = 0; i < 100'000; ++i) document += "<a>";
    XmlScanner xml(document, state());
    // Each level nests another call, so without a depth limit 100,000 of them could exhaust the
    // stack.
    const std::function<void(const XmlTag&)> descend = [&](const XmlTag& tag) { xml.ForEachIn(tag, descend); };
    descend(xml.ReadXmlTag().value());
    EXPECT_TRUE(state().Failed());
}

}  // namespace
}  // namespace tsrn::test
