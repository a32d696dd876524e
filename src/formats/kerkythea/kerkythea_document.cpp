/*
 * Turns Kerkythea's Object and Parameter elements into lines of the output file. Objects and lists
 * stay open until the matching close call, so the nesting in the file is simply the order of the
 * caller's calls. Numbers become text here, in formats fetched from the state once, at
 * construction.
 */
#include "formats/kerkythea/kerkythea_document.h"

#include "core/state.h"
#include "io/escape.h"

namespace tsrn::kerkythea {

Document::Document(TTsrnBase& state, OutputFile& file)
    : file(file), coordFormat(state.SetCoordFormat()), colorFormat(state.SetColorFormat()) {}

// Label and type go out as given, so they have to be texts without characters special to XML.
// Identifier and name may hold names from the model and are escaped.
void Document::OpenObject(const ObjectHead& head) {
    file.OpenBlock(R"(<Object Identifier="{}" Label="{}" Name="{}" Type="{}">)", EscapeXml(head.identifier), head.label,
                   EscapeXml(head.name), head.type);
}

void Document::WriteObject(const ObjectHead& head, std::span<const Parameter> parameters) {
    OpenObject(head);
    Write(parameters);
    CloseObject();
}

void Document::Write(std::span<const Parameter> parameters) {
    for (const auto& [name, type, value] : parameters) {
        file.PutLine("<Parameter Name=\"", name, "\" Type=\"", type, "\" Value=\"", EscapeXml(value), "\"/>");
    }
}

void Document::WriteFrame(const Matrix4& rotation, const Vec3& translation) {
    std::vector<Decimal> values;
    // Twelve numbers, row by row, with the translation as the fourth of each row: no turn and a
    // shift of (5, 6, 7) gives 1 0 0 5 0 1 0 6 0 0 1 7.
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) values.push_back(coordFormat(rotation[row][column]));
        values.push_back(coordFormat(translation[row]));
    }
    // Parameter holds only views. The joined text is a temporary that lives until this whole
    // statement ends, which is long enough for Write.
    Write({{"Frame", "Transform", fmt::to_string(fmt::join(values, " "))}});
}

void Document::WriteConstantTexture(std::string_view slot, const Rgb& color) {
    OpenObject({fmt::format("{}Constant Texture", slot), "Constant Texture", "", "Texture"});
    Write(
        {{"Color", "RGB", fmt::format("{} {} {}", colorFormat(color.r), colorFormat(color.g), colorFormat(color.b))}});
    CloseObject();
}

void Document::OpenList(std::string_view name, std::string_view type, int count) {
    file.OpenBlock(R"(<Parameter Name="{}" Type="{}" Value="{}">)", name, type, count);
}

}  // namespace tsrn::kerkythea
