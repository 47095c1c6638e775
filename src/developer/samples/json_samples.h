// Examples of how to fill a record from a JSON text by the names of its fields. GenericRootObject has a field of each kind of JSON value.
#pragma once

#include "engine/scene/component.h"
#include "spare/reflected_json.h"

struct ClassInstance {
    bool SClass_Bool = false;
    double SClass_Float = 0;
};
REFLECTED(ClassInstance, SClass_Bool, SClass_Float)

struct ArrayOfClass {
    int AClass_Int = 0;
    std::string AClass_String;
};
REFLECTED(ArrayOfClass, AClass_Int, AClass_String)

struct ArrayOfArrayOfClass {
    float BClass_Float = 0;
    bool BClass_Bool = false;
};
REFLECTED(ArrayOfArrayOfClass, BClass_Float, BClass_Bool)

struct Null {
    std::string NullField;
};
REFLECTED(Null, NullField)

// One field for each kind of value in a JSON text. Values that can be parsed from a text, such as numbers, are called StringConvertible.
struct GenericRootObject {
    int IntType = 0;
    double FloatType = 0;
    std::string StringType;
    bool BoolType = false;
    std::optional<Null> NullType; // an object or null; null leaves this empty
    std::optional<::ClassInstance> ClassInstance;
    std::vector<::ArrayOfClass> ArrayOfClass;
    std::vector<float> ArrayOfStringConvertible;
    std::vector<std::vector<::ArrayOfArrayOfClass>> ArrayOfArrayOfClass;
    std::vector<std::vector<int>> ArrayOfArrayOfStringConvertible;
};
REFLECTED(GenericRootObject, IntType, FloatType, StringType, BoolType, NullType, ClassInstance, ArrayOfClass, ArrayOfStringConvertible,
          ArrayOfArrayOfClass, ArrayOfArrayOfStringConvertible)

// Fills RootObject_ from the JSON text, but leaves its lists empty. Quillet_ParseExample fills them, too.
class JsonReflector : public Component {
public:
    std::string TA; // the JSON text
    GenericRootObject RootObject_;
    void Test();
};

// Fills GenericRootObject_ from the JSON text, including its lists.
class Quillet_ParseExample : public Component {
public:
    std::string Json_;
    std::optional<GenericRootObject> GenericRootObject_ = GenericRootObject();

    std::optional<nlohmann::json> GetDict() const;
    void Clear() { GenericRootObject_.reset(); }
    void TestReflectToObject() { GenericRootObject_ = ReflectNodeToRootObject(GetDict()); }
    static std::optional<GenericRootObject> ReflectNodeToRootObject(const std::optional<nlohmann::json> &map);
    void Print2D() const;
};
