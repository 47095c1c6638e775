#include "foundation/core/base64_serialization.h"

#include "foundation/core/text_encoding.h"

std::string Base64Serialization::serialize(const RecordClass &type, const void *record) {
    return base64Encode(RecordWriter::write(type, record));
}

std::string Base64Serialization::deserialize(std::string_view text, const RecordClass &type, void *record) {
    const auto bytes = base64Decode(text);
    if (!bytes)
        return "stored record: not Base64";
    const auto graph = RecordGraph::read(*bytes);
    if (!graph)
        return graph.error();
    RecordReader reader(*graph);
    return reader.record(graph->root, type, record) ? std::string() : "stored record: " + reader.error();
}
