// The texts that the server sends, and the records that use them: mails, events and rewards.
#include "tests/data/records/records_fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class ServerTextTest : public RecordsTest {
protected:
    const std::string file = "/data/mission_0_2.dat";
};

// A mission text is id;type;action;stage;language;text. Type, action, stage and language are its key. Init() adds the texts of a server's reply to the list.
TEST_F(ServerTextTest, NewTextsReplaceThoseWithTheSameIdOrKey) {
    mission_text::Init("1;2;-4;-1;0;A#2;2;-5;-1;0;B#3;2;-4;-1;2;C#incomplete");
    EXPECT_THAT(idsOf(mission_text::m_list), ElementsAre(1, 2, 3));
    mission_text::Init("UPTD"); // "up to date": there are no new texts
    EXPECT_THAT(idsOf(mission_text::m_list), ElementsAre(1, 2, 3));
    mission_text::Init("2;9;9;9;0;same id#8;2;-4;-1;0;same key as 1#9;2;-4;-1;0;same key as 8");
    EXPECT_THAT(idsOf(mission_text::m_list), ElementsAre(3, 2, 8, 9)) << "texts of the same reply should not replace each other";
    EXPECT_EQ(mission_text::GetMaxID(/*language=*/0), 9);
    EXPECT_EQ(mission_text::GetMaxID(/*language=*/1), -1) << "there are no texts in this language";
}

// A shop text is id;item;language;title;content.
TEST_F(ServerTextTest, NewShopTextReplacesTheOneForTheSameItemAndLanguage) {
    ShopItemText::Init("1;13;0;old;#2;13;2;other language;");
    ShopItemText::Init("5;13;0;new;");
    EXPECT_THAT(idsOf(ShopItemText::m_list), ElementsAre(2, 5));
    ShopItemText::Init("6;14;0;other item;");
    ShopItemText::Init("6;13;0;moved to this item;");
    EXPECT_EQ(ShopItemText::Get(/*language=*/0, /*item=*/13)->Title, "moved to this item");
}

// A mail text is id;type;language;title;content. The texts for one type of mail can have the same id in all languages.
TEST_F(ServerTextTest, NewMailTextReplacesTheOneForTheSameTypeAndLanguage) {
    mail_text::Init("3;4;0;first language;#3;4;2;second language;");
    mail_text::Init("9;4;2;new in the second language;");
    EXPECT_EQ(mail_text::Get(/*language=*/0, /*type=*/4)->Title, "first language");
    EXPECT_EQ(mail_text::Get(/*language=*/2, /*type=*/4)->Title, "new in the second language");
    mail_text::Init("2;4;0;new in the first language;");
    EXPECT_THAT(idsOf(mail_text::m_list), ElementsAre(9, 2));
}

TEST_F(ServerTextTest, EventTextsAreForAllEventsOfATypeOrForOne) {
    evt_info_text::Init("1;10;-1;0;for all events#2;10;5;0;for event 5"); // id;type;event;language;text
    EXPECT_EQ(evt_info_text::Get(/*language=*/0, /*type=*/10)->Text, "for all events");
    EXPECT_EQ(evt_info_text::Get(0, 10, /*event=*/5)->Text, "for event 5");
    EXPECT_EQ(evt_info_text::Get(0, 11), nullptr);
}

TEST_F(ServerTextTest, TextsSurviveARestart) {
    mission_text::Init("1;2;-4;-1;0;41-42#2;-1;-5;3;2;"); // two texts: "AB" in hexadecimal, and an empty one
    EXPECT_THAT(files.contents.at(file), StartsWith("<?xml version=\"1.0\" encoding=\"utf-16\"?>"));
    EXPECT_THAT(files.contents.at(file), HasSubstr("<ArrayOfMission_text>"));
    const std::string before = mission_text::ToNetString(mission_text::m_list);
    mission_text::m_list.clear(); // as after a restart
    EXPECT_TRUE(mission_text::ReadXml());
    EXPECT_EQ(mission_text::ToNetString(mission_text::m_list), before);

    // Other programs write attributes at the root element, and no element for an empty text.
    files.contents[file] =
        "<?xml version=\"1.0\" encoding=\"utf-16\"?>\r\n<ArrayOfMission_text xmlns:xsi=\"http://www.w3.org/x\">\r\n"
        "  <mission_text>\r\n    <ID>7</ID>\r\n    <Stage>-1</Stage>\r\n  </mission_text>\r\n</ArrayOfMission_text>";
    EXPECT_TRUE(mission_text::ReadXml());
    EXPECT_EQ(mission_text::ToNetString(mission_text::m_list), "7;0;0;-1;0;"); // id;type;action;stage;language;text

    const std::string good = files.contents[file];
    for (const std::string &damaged : {good.substr(0, good.size() / 2), std::string("<ArrayOfMail_text/>"), std::string()}) { // half a file, other texts, nothing
        files.contents[file] = damaged;
        EXPECT_FALSE(mission_text::ReadXml());
        EXPECT_THAT(idsOf(mission_text::m_list), ElementsAre(7));
    }
    files.contents.clear(); // a missing file is no error
    EXPECT_TRUE(mission_text::ReadXml());
    EXPECT_THAT(idsOf(mission_text::m_list), ElementsAre(7));
    mission_text::ClearSave(); // writes an empty list
    EXPECT_TRUE(mission_text::ReadXml());
    EXPECT_TRUE(mission_text::m_list.empty());
    files.isFull = true;
    EXPECT_FALSE(mission_text::SaveAsXml());
}

TEST_F(ServerTextTest, FilesAreNamedAfterTheSavedLanguageAndTheServer) {
    context.liveLanguage = 1; // of the texts on the screen
    context.languageInSave = 3;
    context.serverNumber = 5;
    EXPECT_EQ(ShopItemText::GetFileName(), "/data/shop_3_5.dat");
    EXPECT_EQ(evt_info_text::GetFileName(0, 2), "/data/event_0_2.dat"); // for a given language and server
}

class TemplateTest : public RecordsTest {};

// A mail or event contains the parameters for a template. Each {X} is replaced by the next parameter, or by nothing if there are too few. If there are too
// many, only the first surplus one is appended. Without any parameter, the template is shown as it is.
TEST_F(TemplateTest, ParametersReplaceThePlaceholders) {
    const std::string ann = hex("Ann"), bo = hex("Bo"), p = "50"; // in hexadecimal, as the server sends them
    using Parameters = std::vector<std::string>;
    for (const auto &[templateText, parameters, shown] :
         {std::tuple("Welcome {X}!", Parameters{ann}, "Welcome Ann!"), {"{X} and {X}.", {ann, bo}, "Ann and Bo."}, {"{X} and {X}.", {ann}, "Ann and ."},
          {"To {X}", {ann, bo}, "To AnnBo"}, {"To {X}", {ann, bo, bo}, "To AnnBo"}, {"{X} won", {"plain text"}, "plain text won"}, {"{X} won", {p}, "P won"}, {"To {X}", {}, "To {X}"}}) {
        mail_text::Init("1;4;0;" + hex(templateText) + ";" + hex("-"));
        const auto mail = db_ply_mail::Parse("1;7;0;4;" + ListExtension::ToCSV(parameters, "%") + ";;;;;0");
        EXPECT_EQ(mail->TitleFinal, shown);
        EXPECT_EQ(mail->ContentFinal, "-");
        evt_info_text::Init("1;10;-1;0;" + hex(templateText));
        const auto event = db_evt_info::Parse("1;10;2026/01/01 00:00:00;2026/02/01 00:00:00;" + ListExtension::ToCSV(parameters, "@") + ";");
        EXPECT_EQ(event->TextFinal, shown);
    }
}

// Such a mail contains the title and text themselves. They must be in hexadecimal, or nothing is shown.
TEST_F(TemplateTest, MailWithoutATemplateShowsItsOwnText) {
    mail_text::Init("1;4;0;" + hex("A template in another language") + ";" + hex("-"));
    context.liveLanguage = 2;
    for (const std::string type : {"4", "-1" /* never has a template */}) {
        const auto mail = db_ply_mail::Parse("1;7;0;" + type + ";" + hex("Ann") + ";no hexadecimal text;;;;0");
        EXPECT_EQ(mail->TitleFinal, "Ann");
        EXPECT_EQ(mail->ContentFinal, "");
    }
}

// The current time is 2026/01/01 08:10:00.
TEST_F(TemplateTest, MailCountsWholeDaysUntilItExpires) {
    db_ply_mail mail;
    for (const auto &[expiry, days] : {std::pair("2026/01/02 20:10:00", 1),
                                       {"2025/12/30 20:10:00", -1},
                                       {"2026/01/01 07:10:00", 0},
                                       {"never", 0},
                                       {"2026/01/11 08:10:00", 10}}) {
        mail.ExpiryTime = expiry;
        EXPECT_EQ(mail.GetDate(), days) << expiry;
    }
}

class AttachmentTest : public RecordsTest {};

// A reward is type,amount. The types are 1 for gold, 2 for coins, 3 and 4 for two kinds of advice items, of which only the first is shown with its amount, and 8 for
// experience, which can also name the mode and the variant. Texts in <> are keys of translated texts.
TEST_F(AttachmentTest, RewardsHaveNamesAndAmounts) {
    struct Case { const char *text, *name, *unit, *sprite; };
    for (const Case &c :
         {Case{"1,100", "<System_Gold>", "100 <System_Gold>", "Gold"},
          Case{"2,30", "<System_Coin>", "30 <System_Coin>", "coin"}, Case{"3,5", "<System_Tips>", "5 <System_Tips>", "TipsA"},
          Case{"4,5", "<System_Tips>", "", "TipsB"}, Case{"9,5", "", "", ""}, Case{"0,5", "", "", ""},
          Case{"8,50,0,2", "<Reward.Experience>", "", ""}, Case{"8,50", "<System_player_Exp_Title>", "", ""}}) {
        const auto reward = Attachment::Parse(c.text);
        EXPECT_THAT((std::vector{reward->GetItemName(), reward->GetItemUnit(), reward->GetSpriteName()}), ElementsAre(c.name, c.unit, c.sprite)) << c.text;
        EXPECT_EQ(reward->ToNetString(), c.text);
    }
    EXPECT_EQ(Attachment::ToNetString(Attachment::ParseList("1,100@2@8,50,0,2@")), "1,100@8,50,0,2") << "the reward without an amount should be skipped";
    EXPECT_TRUE(Attachment::ParseList("").empty());
    EXPECT_TRUE(Attachment::Parse("3,1")->CompareWithCurrencyType(CurrencyType::Advice01)); // the first kind of advice items
    EXPECT_FALSE(Attachment::Parse("3,1")->CompareWithCurrencyType(CurrencyType::Coin));
}

class EventTest : public RecordsTest {};

// A date in another notation (4 and 5) makes an event invalid. Despite its name, GetActiveList() also returns past and future ones.
TEST_F(EventTest, EventsRunFromTheirStartUntilBeforeTheirEnd) {
    const std::string now = "2026/01/01 08:10:00", later = "2026/01/01 08:10:01", before = "2026/01/01 08:09:59";
    const auto event = [](int id, const std::string &start, const std::string &end) { return StringExtension::Interpolate("{0};10;{1};{2};;", id, start, end); }; // of the type 10
    const std::string running = event(1, now, later);
    db_evt_info::Init(event(2, later, "2026/02/01 00:00:00") + "#" + event(3, before, now) + "#" + running + "#" +
                      event(4, "2026/1/1 08:00:00", later) + "#" + event(5, "2026/01/01 08:00", later));
    EXPECT_EQ(db_evt_info::GetActiveListStr(), running);
    EXPECT_EQ(db_evt_info::GetActiveList(10).size(), 3u);
    EXPECT_TRUE(db_evt_info::GetActiveList(11).empty());
}

TEST_F(EventTest, SpecialEventIsPrintedAsItWasRead) {
    const std::string line = "1;10;2;5,3;2026/01/01 08:10:00;2026/01/01 08:10:01";
    EXPECT_EQ(db_specialevent_detail::Parse(line)->ToNetString(), line);
    EXPECT_FALSE(db_specialevent_detail().SetFromNetString(""));
}

} // namespace
