/*
 * Checks the tree that XmlDocument builds from a file. Documents are written to a temporary
 * folder, parsed by the constructor and compared by their outline, attributes and texts. Malformed
 * files still give the elements that were read before the fault, whereas files that cannot be
 * opened and entities that grow too large make the constructor throw. Nothing outside of the file
 * may find its way into the tree.
 */
#include "framework/xml/xml_document.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

/// "a(b,c(d))"
std::u16string Outline(const XmlElement& element) {
    std::u16string outline(element.name);
    // The first child opens the bracket and later ones follow a comma; the bracket is closed below
    // only if there was a child.
    for (const XmlElement& child : element.Children())
        outline += (&child == element.firstChild ? u"(" : u",") + Outline(child);
    return element.childCount == 0 ? outline : outline + u")";
}

class XmlDocumentTest : public testing::Test {
protected:
    /// Answers the error of a file, without one code 0.
    CXJExceptionI ErrorOf(std::string_view text) {
        return GetFailure([&] { const XmlDocument document(folder_.Write("x.xml", text)); });
    }

    const TemporaryFolder folder_;
};

TEST_F(XmlDocumentTest, GivesElementsWithTheirAttributesAndTexts) {
    // The byte FC stands in a literal of its own, as raw strings know no escapes. The declared
    // encoding makes it ü.
    const XmlDocument document(folder_.Write("x.xml", R"(<?xml version="1.0" encoding="windows-1252"?>
        <!DOCTYPE net:Routing [<!ENTITY city "M)"
                                                      "\xFC"
                                                      R"(nchen">]>
        <net:Routing xmlns:net="anything">
            <net:Level href="a&amp;b" order=""/>
            <t>one<!-- no text --> &city;<net:Level/>two</t>
            <t><![CDATA[data]]>behind</t>
            <t><net:Level/></t>
        </net:Routing>)"));
    const XmlElement& root = *document.GetRoot();
    EXPECT_EQ(Outline(root), u"net:Routing(net:Level,t(net:Level),t,t(net:Level))");

    const XmlElement& level = *root.FindChild(u"net:Level");
    // An attribute that is there but empty differs from one that is missing. Names count with
    // their prefix and their case.
    EXPECT_EQ(level.FindAttribute(u"href"), u"a&b");
    EXPECT_EQ(level.FindAttribute(u"order"), u"");
    EXPECT_FALSE(level.FindAttribute(u"Order"));
    EXPECT_FALSE(root.FindChild(u"net:level"));

    // The text ends at the first child element, so "two" is not part of it. The comment leaves no
    // trace, and the entity is replaced.
    EXPECT_EQ(root.Children()[1].text, u"one M\u00FCnchen");
    EXPECT_EQ(root.Children()[2].text, u"behind");
    EXPECT_FALSE(root.Children()[3].text);
}

TEST_F(XmlDocumentTest, GivesWhatCouldBeUnderstoodOfAMalformedFile) {
    const std::string text = "<a><b x='1'>text</b><c><d/></c></a>";
    const struct {
        size_t length;
        std::u16string_view outline;
    } cases[] = {{0, u""}, {2, u""}, {3, u"a"}, {12, u"a(b)"}, {23, u"a(b,c)"}, {31, u"a(b,c(d))"}};
    // The lengths cut the text at certain places: 3 ends behind <a>, 12 behind the start of b, 23
    // behind that of c and 31 behind </c>. With 2, not even the first tag is complete.
    for (const auto& [length, outline] : cases) {
        const XmlDocument document(folder_.Write("x.xml", text.substr(0, length)));
        EXPECT_EQ(document.GetRoot() ? Outline(*document.GetRoot()) : u"", outline) << length;
    }
    // The first has a bare < in a text. The second has a byte that is not valid UTF-8, the
    // encoding of files that declare none; its element c is lost.
    const std::pair<const char*, std::u16string_view> faults[] = {
        {"<a>\n<b>1 < 2</b></c></a></a>", u"a(b)"},
        {"<a><b>Munich</b>\n<c>M\xFCnchen</c></a>", u"a(b)"},
    };
    DeveloperLines lines;
    for (const auto& [fault, outline] : faults) {
        const XmlDocument document(folder_.Write("x.xml", fault));
        EXPECT_EQ(document.GetRoot() ? Outline(*document.GetRoot()) : u"", outline) << fault;
        const std::string errors = lines.TakeErrors();
        EXPECT_TRUE(errors.starts_with((folder_.Native() / "x.xml").string() + ": In line 2: ")) << errors;
        EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << "the others follow from the first one";
    }
}

TEST_F(XmlDocumentTest, ReadsWideLetters) {
    // The mark of UTF-16 with the low byte first, so a zero byte follows each letter.
    std::string wide("\xFF\xFE");
    for (const char letter : std::string_view("<a>\n<b/>\n <c>\n</c></a>"))
        wide.append({letter, '\0'});
    EXPECT_EQ(Outline(*XmlDocument(folder_.Write("x.xml", wide)).GetRoot()), u"a(b,c)");
}

TEST_F(XmlDocumentTest, ReportsFilesThatCannotBeRead) {
    for (const auto& [path, code] :
         {std::pair(folder_.Path("missing.xml"), kXJFileNotFound), {folder_.Path(""), kXJFileError}}) {
        const CXJExceptionI error = GetFailure([&file = path] { const XmlDocument document(file); });
        EXPECT_EQ(error.code, code);
        EXPECT_EQ(error.source, path);
    }
}

TEST_F(XmlDocumentTest, ReadsNothingOutsideOfTheFile) {
    // These files really exist, so a parser that followed the references would give "secret" as
    // text or as the default of attribute x.
    folder_.Write("secret.txt", "secret");
    folder_.Write("secret.dtd", "<!ENTITY inside 'secret'><!ATTLIST a x CDATA 'secret'>");
    const std::string folder = "file://" + folder_.Native().string() + "/";
    const XmlDocument document(folder_.Write("x.xml", "<!DOCTYPE a SYSTEM '" + folder + R"(secret.dtd' [
        <!ENTITY file SYSTEM ")" + folder + R"(secret.txt">
        <!ENTITY relative SYSTEM "secret.txt">
        <!ENTITY address SYSTEM "http://127.0.0.1:1/">
        <!ENTITY % more SYSTEM ")" + folder + R"(secret.dtd"> %more;
    ]><a>[&file;&relative;&address;&inside;]</a>)"));
    EXPECT_EQ(document.GetRoot()->text, u"[]");
    EXPECT_TRUE(document.GetRoot()->attributes.empty());
}

TEST_F(XmlDocumentTest, RefusesEntitiesThatGrowWithoutEnd) {
    // Each level uses the one below ten times, so e10 stands for 10^10 times "ha".
    std::string entities = "<!ENTITY e0 'ha'><!ENTITY % p0 ''>";
    for (int level = 1; level <= 10; ++level) {
        const std::string below = std::to_string(level - 1);
        std::string uses;
        std::string parameterUses;
        for (int i = 0; i < 10; ++i) {
            uses += "&e" + below + ";";
            // &#37; is a percent sign. Inside a declaration of the internal subset, a parameter
            // entity may not be used directly, so the reference only arises when the value is
            // read. As p0 is empty, p10 makes much work but no text.
            parameterUses += "&#37;p" + below + ";";
        }
        const std::string name = std::to_string(level);
        entities += "<!ENTITY e" + name + " '" + uses + "'><!ENTITY % p" + name + " '" + parameterUses + "'>";
    }
    const auto repeat = [](int times, std::string_view text) {
        std::string all;
        for (int i = 0; i < times; ++i)
            all += text;
        return all;
    };
    // The two together give 500 * 500 = 250,000 elements from a short file.
    entities += "<!ENTITY some '" + repeat(500, "<b/>") + "'><!ENTITY many '" + repeat(500, "&some;") + "'>";
    const std::string type = "<!DOCTYPE a [" + entities;
    // Many references alone are no fault: 4,000 times "ha" is shorter than the references
    // themselves.
    EXPECT_EQ(ErrorOf(type + "]><a>" + repeat(4'000, "&e0;") + "</a>").code, 0) << "as long as the file is";
    EXPECT_EQ(ErrorOf(type + "]><a>&e2;</a>").code, 0);
    const std::string cases[] = {
        type + "]><a>&e10;</a>",
        type + "<!ATTLIST a x CDATA '&e10;'>]><a/>",
        type + "%p10;]><a/>",
        type + "]><a>&many;</a>",
    };
    for (const std::string& text : cases) {
        const CXJExceptionI error = ErrorOf(text);
        EXPECT_EQ(error.code, kXJInvalidContent) << text.substr(type.size());
        EXPECT_EQ(error.source, folder_.Path("x.xml"));
    }
}

}  // namespace
