// The report as JSON, one object a line.
#include "Platform/Host/Output/Report/Report.h"

#include <cstdio>
#include <ostream>

namespace {
std::string Quoted(const std::string& text) {
    std::string quoted = "\"";
    for (const char character : text) {
        char escaped[8] = {character, 0};
        if (character == '"' || character == '\\')
            std::snprintf(escaped, sizeof escaped, "\\%c", character);
        else if (character == '\n' || character == '\t')
            std::snprintf(escaped, sizeof escaped, "\\%c", character == '\n' ? 'n' : 't');
        else if (static_cast<unsigned char>(character) < ' ')
            std::snprintf(escaped, sizeof escaped, "\\u%04x", character);
        quoted += escaped;
    }
    return quoted + '"';
}

std::string Json(const std::string& text, size_t) {
    return Quoted(text);
}
std::string Json(const ReportedLayer& layer, size_t) {
    const auto answer = [](bool is) { return is ? "true" : "false"; };
    return "{\"layer\": " + std::to_string(layer.layer) + ", \"name\": " + Quoted(layer.name) +
           ", \"locked\": " + answer(layer.isLocked) + ", \"visible\": " + answer(layer.isVisible) + '}';
}
std::string Json(const ReportedObject& object, size_t depth);
std::string Json(const ReportedPage& page, size_t depth);

template <class Item> std::string Json(const std::vector<Item>& items, size_t depth) {
    if (items.empty()) return "[]";
    const std::string indent(2 * depth, ' ');
    std::string json = "[";
    for (const Item& item : items)
        json += (json.size() > 1 ? ",\n  " : "\n  ") + indent + Json(item, depth + 1);
    return json + '\n' + indent + ']';
}

std::string Json(const ReportedObject& object, size_t depth) {
    std::string json = "{\"kind\": " + Quoted(object.kind) + ", \"layer\": " + std::to_string(object.layer);
    for (size_t i = 0; i < object.bounds.size(); ++i)
        json += (i ? ", " : ", \"bounds\": [") + ReportedNumber(object.bounds[i]);
    json += ']';
    if (!object.owner.empty()) json += ", \"owner\": " + Quoted(object.owner);
    if (object.text) json += ", \"text\": " + Quoted(*object.text);
    if (!object.outline.empty()) json += ", \"outline\": " + Quoted(object.outline);
    if (!object.members.empty()) json += ", \"members\": " + Json(object.members, depth);
    return json + '}';
}

std::string Json(const ReportedPage& page, size_t depth) {
    const std::string name = page.name.empty() ? "" : "\"name\": " + Quoted(page.name) + ", ";
    return '{' + name + "\"layers\": " + Json(page.layers, depth) +
           ", \"objects\": " + Json(page.objects, depth) + '}';
}
} // namespace

std::string WholeReport() {
    const Report report = MakeReport();
    return "{\"pages\": " + Json(report.pages, 0) + ", \"alerts\": " + Json(report.alerts, 0) +
           ",\n\"undo\": " + Quoted(report.undo) + ", \"redo\": " + Quoted(report.redo) + ",\n\"status\": [" +
           Quoted(report.status[0]) + ", " + Quoted(report.status[1]) + ", " + Quoted(report.status[2]) +
           "], \"tip\": " + Quoted(report.tip) + ", \"beeps\": " + std::to_string(report.beeps) + "}\n";
}

std::ostream& operator<<(std::ostream& stream, const ReportedObject& object) {
    return stream << Json(object, 0);
}

std::ostream& operator<<(std::ostream& stream, const ReportedPage& page) {
    return stream << Json(page, 0);
}
