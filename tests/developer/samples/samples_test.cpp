#include "spare/file_extension.h"
#include "spare/game_logger.h"
#include "spare/logging_extension.h"
#include "spare/tween_sequence.h"
#include "spare/value_extensions.h"
#include "spare/xml_serialization.h"
#include "developer/samples/inspector_samples.h"
#include "developer/samples/json_samples.h"
#include "developer/samples/serializer_samples.h"
#include "foundation/core/project_path.h"
#include "rules/tile.h"
#include "tests/support/scene_player.h"

#include <filesystem>
#include <fstream>
#include <thread>

namespace fs = std::filesystem;

namespace {

struct Folder {
    const fs::path path = fs::temp_directory_path() / ("helpers-" + std::to_string(::getpid()));
    Folder() {
        fs::create_directories(path);
        ProjectPath::setFolders(path.string() + "/", "");
    }
    ~Folder() {
        ProjectPath::setFolders("", "");
        fs::remove_all(path);
    }
    void add(const std::string &name) const {
        fs::create_directories((path / name).parent_path());
        std::ofstream(path / name) << name;
    }
};

TEST(DeveloperHelpers, ALogGoesOnInTheNextFileAndItsLinesStayWhole) {
    const Folder folder;
    GameLogger::LogToConsole = false;
    GameLogger::FileSizeLimit = 10'000;
    GameLogger logger("Test");
    {
        std::vector<std::jthread> threads;
        for (const char sign : {'a', 'b'})
            threads.emplace_back([&logger, line = std::string(100, sign)] {
                for (int i = 0; i < 100; ++i)
                    logger.WriteLog(line);
            });
    }
    int lines = 0, files = 0;
    for (const auto &file : fs::directory_iterator(folder.path / "Log")) {
        ++files;
        EXPECT_LE(file.file_size(), 10'000U + 200);
        std::ifstream in(file.path());
        for (std::string line; std::getline(in, line); ++lines)
            EXPECT_TRUE(line.ends_with(" --- " + std::string(100, line.back()))) << line;
    }
    EXPECT_EQ(lines, 200);
    EXPECT_EQ(files, 3);
}

struct Place {
    LoggingExtension::StackTraceInfo tell(int, bool) const { return LoggingExtension::GetStackInfo("why"); }
};
TEST(DeveloperHelpers, APlaceInTheProgramHasAName) {
    const auto info = Place().tell(1, true);
    EXPECT_TRUE(info.Class.ends_with("Place")) << info.Class;
    EXPECT_EQ(info.Method + info.Parameters, "tell(int, bool)");
    EXPECT_TRUE(info.ToString().ends_with("samples_test.cpp: " + std::to_string(info.Line))) << info.ToString();
}

TEST(DeveloperHelpers, FoldersAreCopiedWithoutThemselvesAndWhatLinksLeadTo) {
    const Folder folder;
    const fs::path from = folder.path / "from", to = folder.path / "to";
    folder.add("from/a.txt");
    folder.add("from/deep/b.png");
    folder.add("secret/c.txt");
    fs::create_directories(from / "empty/in/empty");
    fs::create_directory_symlink(folder.path / "secret", from / "link");
    EXPECT_FALSE(FileExtension::CopyAll(from, from / "deep/copy"));
    EXPECT_TRUE(FileExtension::CopyAll(from, to, [](const fs::path &file) { return file.extension() == ".txt"; }));
    EXPECT_TRUE(fs::exists(to / "a.txt") && fs::exists(to / "deep"));
    EXPECT_FALSE(fs::exists(to / "deep/b.png") || fs::exists(to / "link"));
    EXPECT_EQ(FileExtension::GetAllFiles(from).size(), 2U);
    FileExtension::RemoveAllEmptySubDirectories(from);
    EXPECT_FALSE(fs::exists(from / "empty"));
    EXPECT_TRUE(fs::exists(folder.path / "secret/c.txt"));
    EXPECT_EQ(FileExtension::RelativePath(from / "deep/b.png", from), "/deep/b.png");
    EXPECT_EQ(FileExtension::RelativePath(folder.path / "from2/b.png", from), std::nullopt);
}

TEST(DeveloperHelpers, TypesAreClassifiedAndReadFromText) {
    using enum FieldTypeClassification;
    EXPECT_EQ((ReflectionTool::GetFieldTypeClassification<std::vector<Vec2>>()), List_Struct);
    EXPECT_EQ((ReflectionTool::GetFieldTypeClassification<std::vector<std::vector<int>>>()), Unknown);
    EXPECT_EQ((ReflectionTool::GetFieldTypeClassification<std::map<int, int>>()), Unknown);
    EXPECT_EQ((ReflectionTool::GetFieldTypeClassification<std::vector<std::string>>()), List_ConvertibleFromString);
    EXPECT_EQ(ReflectionTool::GetFieldTypeClassification<ArrayOfClass>(), Class);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<bool>("1"), true);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<bool>("False"), false);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<bool>("yes"), std::nullopt);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<int>("0"), 0);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<int>("0x"), std::nullopt);
    EXPECT_EQ(ReflectionTool::StringToFieldValue_Conversion<MJ_TYPE>("taiwan"), MJ_TYPE::TAIWAN);
}

struct OfTwo {
    int number;
    std::string text;
    OfTwo(int number_, const std::string &text_) : number(number_), text(text_) {}
};
TEST(DeveloperHelpers, ObjectsAreMadeOfTypesThatNobodyKnows) {
    EXPECT_EQ((ReflectionTool::CreateGenericType<std::vector, int>(3U, 7)), std::vector(3, 7));
    EXPECT_EQ(ReflectionTool::InnerConstructor<std::vector<int>>(), 0);
    const auto made = ReflectionTool::ConstructObject<OfTwo>();
    EXPECT_EQ(made.number, 0);
    EXPECT_EQ(made.text, "");
    EXPECT_EQ((ReflectionTool::GetConstructorByParameterLength<OfTwo, 1>()), nullptr);
}

TEST(DeveloperHelpers, ATypeTellsItsMembersInTheirOrder) {
    using namespace GenericInspectorSampleCode;
    const TypeInfo type{.name = "Type", .members = {{MemberInfo::Field, "d", false, false}, {MemberInfo::Field, "c"}, {MemberInfo::Field, "b", true, false},
                                                    {MemberInfo::Method, "m"}, {MemberInfo::Field, "a", true}}};
    const auto names = [&type](bool includeStatic, bool includeInstance, bool includePublic, bool includePrivate) {
        std::string found;
        for (const MemberInfo *member : ReflectionTool::CollectMemberInfo(type, MemberInfo::Field, includeStatic, includeInstance, includePublic, includePrivate))
            found += member->name;
        return found;
    };
    EXPECT_EQ(names(true, true, true, true), "abcd");
    EXPECT_EQ(names(false, true, true, true), "cd");
    EXPECT_EQ(names(true, true, false, true), "bd");
    EXPECT_EQ(names(true, true, false, false), "");

    const Class_Public shown;
    const TypeInfo &its = shown.GetType();
    const MemberInfo *method = ReflectionTool::GetMemberInfo(its, MemberInfo::Method, "Dequeue", true, true);
    ASSERT_TRUE(method);
    EXPECT_TRUE(ReflectionTool::HasAttribute<GenericInspectorAttribute>(*method));
    EXPECT_FALSE(ReflectionTool::GetMemberInfo(its, MemberInfo::Method, "Dequeue", true, false));
    EXPECT_EQ(ReflectionTool::GetPropertyNameFromBackingField(ReflectionTool::GetBackingFieldNameFromProperty("Level")), "Level");
    const TypeInfo *module[] = {&type, &Class_Base::type(), &its};
    EXPECT_EQ(ReflectionTool::GetAllSubClasses(module, Class_Base::type()), (std::vector{module[1], module[2]}));
    EXPECT_FALSE(ReflectionTool::CheckInheritance(&its, &its));
}

TEST(DeveloperHelpers, JsonFillsARecordByName) {
    Quillet_ParseExample example;
    example.Json_ = R"({"IntType": 3, "FloatType": "1.5", "StringType": "tea", "BoolType": true, "NullType": null, "Other": 1,
        "ClassInstance": {"SClass_Bool": "True", "SClass_Float": 2.5}, "ArrayOfClass": [{"AClass_Int": 1, "AClass_String": "a"}, 7],
        "ArrayOfStringConvertible": [1, "2.5"], "ArrayOfArrayOfStringConvertible": [[1, 2], [3]]})";
    example.TestReflectToObject();
    const GenericRootObject &root = *example.GenericRootObject_;
    EXPECT_EQ(root.IntType, 3);
    EXPECT_EQ(root.FloatType, 1.5);
    EXPECT_EQ(root.StringType, "tea");
    EXPECT_TRUE(root.BoolType && root.ClassInstance->SClass_Bool && !root.NullType);
    EXPECT_EQ(root.ArrayOfClass.size(), 1U);
    EXPECT_EQ(root.ArrayOfStringConvertible, (std::vector{1.0f, 2.5f}));
    EXPECT_EQ(root.ArrayOfArrayOfStringConvertible, (std::vector<std::vector<int>>{{1, 2}, {3}}));
    EXPECT_TRUE(root.ArrayOfArrayOfClass.empty());

    JsonReflector reflector;
    reflector.TA = example.Json_;
    reflector.Test();
    EXPECT_EQ(reflector.RootObject_.IntType, 3);
    EXPECT_TRUE(reflector.RootObject_.ArrayOfClass.empty());
    example.Json_ = "[1";
    example.TestReflectToObject();
    EXPECT_FALSE(example.GenericRootObject_);
}

TEST(DeveloperHelpers, ARecordComesBackFromItsFileInEitherForm) {
    using namespace ObjectSerializerSampleCode;
    const Folder folder;
    const auto comesBack = [](auto demo) {
        demo.PlayerSave_ = {3, {{1.5f}, {-2}}};
        demo.Save();
        demo.PlayerSave_ = {};
        demo.Load();
        EXPECT_EQ(demo.PlayerSave_.INT, 3);
        ASSERT_EQ(demo.PlayerSave_.SubClasss.size(), 2U);
        EXPECT_EQ(demo.PlayerSave_.SubClasss[1].Float, -2);
    };
    comesBack(Base64SerializerDemo());
    comesBack(XmlSerializerDemo());
}

TEST(DeveloperHelpers, ValuesKeepTheirForms) {
    EXPECT_EQ(ColorExtension::ToHex(Color{1, 0, 0, 0.5f}), "FF0000");
    const Color32 white{255, 255, 255, 255};
    EXPECT_EQ(ColorExtension::HexToColor32("#FF0000"), white);
    EXPECT_EQ(ColorExtension::HexToColor32("FF00"), white);
    EXPECT_EQ(ColorExtension::HexToColor32("FF800010"), (Color32{255, 128, 0, 255}));
    const DateTime noon(2026, 5, 4, 10, 17, 45);
    EXPECT_EQ(DateTimeExtension::Truncate(noon, std::chrono::minutes(15)), DateTime(2026, 5, 4, 10, 15, 0));
    EXPECT_EQ(DateTimeExtension::Truncate(noon, TimeSpan(0)), noon);
    const DateTimeWithZone there(noon, {"Hong Kong", std::chrono::hours(8)});
    EXPECT_EQ(there.UniversalTime(), DateTime(2026, 5, 4, 2, 17, 45));
    EXPECT_EQ(there.LocalTime(), noon);
}

TEST(DeveloperHelpers, TweensOfASequenceFollowEachOther) {
    ScenePlayer player;
    player.show("<scene><object name='Sequence' class='TweenSequence'><object name='Cube'/></object></scene>");
    const SceneObject &cube = player.object("Cube");
    player.wait(0.3);
    EXPECT_NEAR(cube.localPosition().x, 1.5f, 0.01f);
    EXPECT_LT(cube.localScale().x, 1.1f);
    player.wait(0.8);
    EXPECT_NEAR(cube.localScale().x, 2, 0.01f);
}

} // namespace
