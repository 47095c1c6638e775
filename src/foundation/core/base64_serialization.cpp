#include "foundation/core/base64_serialization.h"

#include "foundation/core/text_encoding.h"

std::string Base64Serialization::serialize(const SerializedClass &type, const void *object) {
    return base64Encode(ObjectWriter::write(type, object));
}

std::string Base64Serialization::deserialize(std::string_view text, const SerializedClass &type, void *object) {
    const auto bytes = base64Decode(text);
    if (!bytes)
        return "serialized object: not Base64";
    const auto graph = ObjectGraph::parse(*bytes);
    if (!graph)
        return graph.error();
    ObjectReader reader(*graph);
    return reader.readObject(graph->root, type, object) ? std::string() : "serialized object: " + reader.error();
}
