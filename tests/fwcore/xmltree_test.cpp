/*
 * Puts the XML tree through its whole life: it is built or parsed, written to text, blob or file,
 * read again and compared with what went in. Refused input is tested as thoroughly as accepted
 * input, since a failed read must leave a tree without a root whose getters fall back to their
 * defaults. The last tests share a fixture that parses one small report anew for each of them, so
 * they may rename, sort and remove items freely.
 */
#include "fwcore/xmltree.h"
#include "utilbox/filesystemtool.h"
#include "utilbox/temporaryfolder.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using namespace std::string_literals;

namespace {

// Flattens a query result into UTF-8 strings, so that one matcher can check content and order
// together. The pointers are dereferenced unchecked, so a null in the list would crash the test.
std::vector<std::string> Texts(const std::vector<QZXMLItem*>& items) {
    std::vector<std::string> texts;
    for (const QZXMLItem* item : items) texts.push_back(item->Text().Utf8());
    return texts;
}

// An ASSERT can't stand in a function that returns a value, so a failed write is recorded here and
// the caller goes on with whatever text there is.
PtString Written(const QZXMLTree& tree) {
    PtString text;
    EXPECT_TRUE(tree.WriteText(text).Ok());
    return text;
}

// A document whose innermost item lies so many items deep.
std::string Nested(int depth) {
    // The depth counts the root, too: Nested(1) is "<a></a>" and Nested(2) is "<a><a></a></a>".
    std::string text;
    for (int i = 0; i < depth; ++i) text += "<a>";
    for (int i = 0; i < depth; ++i) text += "</a>";
    return text;
}

} // namespace

TEST(QZXMLTree, KeepsEveryTextAndNameThroughABlob) {
    // Each name is awkward in its own way: a leading digit or hyphen, blanks, markup characters,
    // nothing at all. "_x0030_" looks just like the escape that the writer makes of a leading 0,
    // so it must not come back as "0", and "a_x" only begins like one.
    const std::vector<PtString> names{"Formel",  "07.2024", "Erlöse über Plan", "_x0030_", "a_x",
                                      "€/$ <&>", "",        "-Abweichung",      "Größe"};
    // XML parsers turn "\r\n" into "\n" in text, and line breaks and tabs into blanks in
    // attributes. These texts therefore survive only if the writer escapes them. The blanks alone
    // must not be dropped as indentation either.
    const std::vector<PtString> texts{"", "  ", " Miete & \"Pacht\" <netto> ]]> ", "eins\r\nzwei\tdrei\n",
                                      "ÄÖÜß€"};
    QZXMLTree tree("Settings");
    // Pairs 9 names with 5 texts, which makes 45 children, and puts each text into the content and
    // into a parameter, as the two follow different escaping rules.
    for (const PtString& name : names)
        for (const PtString& text : texts) tree.GetRootItem()->AddItem(name, text).SetParam(name, text);

    PtBlob blob;
    ASSERT_TRUE(tree.WriteToBlob(blob).Ok());
    // The blob ends with a zero byte, which ReadBlob below has to accept behind the document.
    EXPECT_EQ(blob.Bytes().back(), '\0');
    QZXMLTree read;
    ASSERT_TRUE(read.ReadBlob(blob).Ok());

    EXPECT_EQ(read.GetRootItem()->Name(), "Settings");
    // Has to be an ASSERT, because the loop indexes the items of both trees with the same i.
    ASSERT_EQ(read.GetRootItem()->Count(), tree.GetRootItem()->Count());
    for (std::size_t i = 0; i < tree.GetRootItem()->Items().size(); ++i) {
        const QZXMLItem& before = *tree.GetRootItem()->Items()[i];
        const QZXMLItem& after = *read.GetRootItem()->Items()[i];
        EXPECT_EQ(after.Name(), before.Name());
        EXPECT_EQ(after.Text(), before.Text()) << before.Name().Utf8();
        EXPECT_EQ(after.Params(), before.Params()) << before.Name().Utf8();
    }
}

TEST(QZXMLTree, WritesWhatOtherProgramsCanRead) {
    QZXMLTree tree;
    // The 0 of "07.2024" has the code 0x30 and the 1 of "1." has 0x31, hence _x0030_ and _x0031_;
    // the characters after the first stay as they are. XML 1.0 has no way to hold the character 1,
    // so it is left out. The literal is in two pieces because "\x01b" would be read as a single
    // escape.
    tree.GetRootItem()
        ->AddItem("07.2024", "a\x01"
                             "b")
        .SetParam("1.", "x");
    const std::string text = Written(tree).Utf8();
    EXPECT_THAT(text, HasSubstr("<_x0030_7.2024 _x0031_.=\"x\">ab</_x0030_7.2024>"));
}

TEST(QZXMLTree, ReadsFilesInTheCodeTheyWereWrittenIn) {
    const TemporaryFolder folder;
    const Path file = folder.Folder() / "bericht.xml";
    // UTF-16 with its byte order mark, 18 bytes. The suffix s keeps the zero bytes; a plain
    // literal would end as a string after the first "<".
    const std::string wide = "\xFF\xFE<\0k\0>\0\xFC\0<\0/\0k\0>\0"s;
    // Five spellings of one document: declared UTF-8, UTF-8 with a mark, declared ISO-8859-1, a
    // lone byte FC without any declaration, and UTF-16. As FC is not valid UTF-8, the fourth makes
    // the reader fall back to a single-byte code.
    for (const std::string& bytes : {
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<k>ü</k>"s,
             "\xEF\xBB\xBF<k>ü</k>"s,
             "<?xml version=\"1.0\" encoding=\"ISO-8859-1\"?><k>\xFC</k>"s,
             "<k><![CDATA[\xFC]]></k>"s,
             wide,
         }) {
        ASSERT_TRUE(TFileSystemTool::WriteBytes(file, {bytes.data(), bytes.size()}).Ok());
        QZXMLTree tree;
        ASSERT_TRUE(tree.ReadFile(file).Ok()) << bytes;
        EXPECT_EQ(tree.GetRootItem()->Text(), "ü") << bytes;
        EXPECT_EQ(tree.GetFileName(), file.Text());
    }
}

TEST(QZXMLTree, ReadsNamesThatBeginWithADigit) {
    QZXMLTree tree;
    // Names that begin with a digit are not well-formed XML, yet they are read. What merely looks
    // like such a tag, in the comment and in the CDATA section, has to stay untouched. The three
    // children are 07.2020, b and 7.
    ASSERT_TRUE(tree.ReadText("<a><!-- <1> --><07.2020>16.00</07.2020><b><![CDATA[<7]]></b><7/></a>").Ok());
    EXPECT_EQ(tree.Get("07.2020"), "16.00");
    EXPECT_EQ(tree.Get("b"), "<7");
    EXPECT_EQ(tree.GetRootItem()->Count(), 3);
    // Leniency about names doesn't extend to nesting: the closing tag of 07.2020 is missing.
    EXPECT_FALSE(tree.ReadText("<a><07.2020>16.00</a>").Ok());
}

TEST(QZXMLTree, WritesFilesThatItReadsBack) {
    const TemporaryFolder folder;
    const Path file = folder.Folder() / "modell.xml";
    QZXMLTree tree("Stammdatenmodelle");
    tree.GetRootItem()->AddItem("Name", "Bäckerei");
    ASSERT_TRUE(tree.WriteFile(file).Ok());

    QZXMLTree read;
    ASSERT_TRUE(read.ReadFile(file).Ok());
    EXPECT_EQ(read.Get("Name"), "Bäckerei");
    // A failed read also empties a tree that held a document before, so nobody goes on with the
    // old one by mistake.
    EXPECT_EQ(read.ReadFile(folder.Folder() / "fehlt.xml"), Status::NotFound);
    EXPECT_EQ(read.GetRootItem(), nullptr);
}

TEST(QZXMLTree, RefusesWhatIsNoDocumentOfOurs) {
    for (const std::string& text : {
             ""s,
             "Kein XML"s,
             "<a><b></a></b>"s,
             "<a>"s,
             "<a/><b/>"s,
             "<!DOCTYPE a SYSTEM \"file:///etc/passwd\"><a/>"s,
             "<!DOCTYPE a [<!ENTITY x \"y\">]><a>&x;</a>"s,
             Nested(1001),
             Nested(1000000),
         }) {
        QZXMLTree tree;
        // Prints only the beginning, because the deepest document has 7 million characters.
        EXPECT_EQ(tree.ReadText(text), Status::Failed) << text.substr(0, 80);
        EXPECT_EQ(tree.GetRootItem(), nullptr);
        // The getters have to work without a root and return the default of the caller.
        EXPECT_EQ(tree.Get("kst", "keine"), "keine");
        EXPECT_EQ(tree.GetInt("kst", 7), 7);
    }
}

TEST(QZXMLTree, WritesOnlyWhatItWouldReadBack) {
    QZXMLTree tree;
    // 1000 levels are the most that is read; the test above has 1001 refused.
    ASSERT_TRUE(tree.ReadText(Nested(1000)).Ok());
    EXPECT_TRUE(tree.ReadText(Written(tree)).Ok());

    // One more root around a copy of the 1000 levels makes 1001. The writer has to refuse this
    // before it touches the blob, which keeps its old text.
    auto root = std::make_unique<QZXMLItem>("a");
    root->AddItem(tree.GetRootItem()->Clone());
    PtBlob blob = PtBlob::FromText("bleibt");
    EXPECT_EQ(QZXMLTree(std::move(root)).WriteToBlob(blob), Status::Failed);
    EXPECT_EQ(blob.Text(), "bleibt");
}

class QZXMLItemTest : public testing::Test {
protected:
    // The first item has another one inside it, two items share the id 3, and kopf has no id; the
    // tests below rest on these three facts.
    QZXMLItemTest() {
        (void)m_tree.ReadText("<bericht>"
                              "  <item id='3'>c<item id='1'>a</item></item>"
                              "  <kopf jahr='2024'/>"
                              "  <item id='10'>d</item>"
                              "  <item id='3'>12,5</item>"
                              "</bericht>");
    }
    // Relies on the constructor having parsed its text, since a failed read leaves no root to
    // refer to.
    QZXMLItem& Root() { return *m_tree.GetRootItem(); }

    QZXMLTree m_tree;
};

TEST_F(QZXMLItemTest, FindsItemsByNameAndParameter) {
    // The text of an item is its own: "c" without the "a" of the item inside it.
    EXPECT_EQ(Root().SearchSubItem("item")->Text(), "c");
    EXPECT_EQ(Root().SearchSubItem("Item"), nullptr);
    EXPECT_EQ(Root().SearchSubItem("kopf")->GetParam("jahr"), "2024");
    EXPECT_EQ(Root().SearchSubItem("kopf")->GetParam("monat"), "");
    // The search goes depth first in document order, so the nested "a" comes before "d".
    EXPECT_THAT(Texts(Root().QuerySubItem("item")), ElementsAre("c", "a", "d", "12,5"));
    // Of the two items with the id 3 the first one wins.
    EXPECT_EQ(Root().QuerySubItemByParam("item", "id", "3")->Text(), "c");
    EXPECT_EQ(Root().QuerySubItemByParam("item", "id", "1")->Text(), "a");
    EXPECT_EQ(Root().QuerySubItemByParam("kopf", "id", "1"), nullptr);
    // The text is "12,5"; the part behind the decimal comma is cut off, not rounded.
    EXPECT_EQ(Root().Items().back()->ToInt(), 12);
}

TEST_F(QZXMLItemTest, SortsChildrenByTheirNumber) {
    // One child without the parameter is enough for a refusal, and kopf stays in second place.
    EXPECT_EQ(Root().SortByParam("id"), -2);
    EXPECT_EQ(Root().Items()[1]->Name(), "kopf");

    Root().SearchSubItem("kopf")->SetParam("id", "2");
    EXPECT_TRUE(Root().SortByParam("id").Ok());
    std::vector<std::string> texts;
    for (const auto& item : Root().Items()) texts.push_back(item->Text().Utf8());
    // The ids are compared as numbers, 2, 3, 3, 10; as text, 10 would come first. The two with the
    // id 3 keep their order, "c" before "12,5".
    EXPECT_THAT(texts, ElementsAre("", "c", "12,5", "d"));
}

TEST_F(QZXMLItemTest, MovesAndCopiesWithAllThatIsBelow) {
    const std::unique_ptr<QZXMLItem> clone = Root().Clone();
    // Remove hands the item over to the caller together with what is below it, while the clone
    // keeps its own four texts.
    std::unique_ptr<QZXMLItem> first = Root().Remove(Root().SearchSubItem("item"));
    first->SetText("geändert");
    EXPECT_EQ(Root().Count(), 3);
    // The item is no longer a child, so there is nothing to hand over.
    EXPECT_EQ(Root().Remove(first.get()), nullptr);
    EXPECT_THAT(Texts(clone->QuerySubItem("item")), ElementsAre("c", "a", "d", "12,5"));

    Root().InsertFront(std::move(first));
    // The nested "a" has travelled along with its parent.
    EXPECT_THAT(Texts(Root().QuerySubItem("item")), ElementsAre("geändert", "a", "d", "12,5"));
}
