/*
 * Keeps the texts of four edits in step with a clip of a grid and counts the mesh of both.
 * TakeClip carries the texts into the clip and fits it, ShowClipFields carries it back, and Update
 * runs both before it counts. Clip and grid size are references to values of the owner, which must
 * outlive the panel and call Update after changing them.
 */
#include "terrain/clip_panel.h"

#include <fmt/format.h>

#include <algorithm>

#include "io/number_format.h"

namespace tsrn {

ClipPanel::ClipPanel(GridClip& clip, const int& columns, const int& rows, Digits digits)
    : clip_(clip), columns_(columns), rows_(rows), digits_(digits) {
    ShowClipFields();
}

ui::Control ClipPanel::Edits() {
    using namespace ui;
    return Grid({Row({Stretch(), Label("Rows"), Label("Columns")}),
                 Row({Label("From"), Edit(fromRow_).Name("FromRow"), Edit(fromColumn_).Name("FromColumn")}),
                 Row({Label("To"), Edit(toRow_).Name("ToRow"), Edit(toColumn_).Name("ToColumn")})});
}

ui::Control ClipPanel::EditsWithTotals() {
    using namespace ui;
    Control grid = Edits();
    grid.children.push_back(Row({Label("Total"), Output(FormatIntGrouped(rows_)).Name("TotalRows"),
                                 Output(FormatIntGrouped(columns_)).Name("TotalColumns")}));
    return grid;
}

ui::Control ClipPanel::Counts() {
    using namespace ui;
    const auto line = [](std::string caption, const MeshCounts& counts, const std::string& suffix) {
        // The outputs refer to full_ and clipped_ themselves, so they follow each Update, and the
        // panel must outlive them.
        return Row({Label(std::move(caption)), Output([&counts] { return counts.vertices; }).Name("Points" + suffix),
                    Output([&counts] { return counts.edges; }).Name("Edges" + suffix),
                    Output([&counts] { return counts.faces; }).Name("Faces" + suffix)});
    };
    return Grid({Row({Stretch(), Label("Vertices"), Label("Edges"), Label("Faces")}), line("Full Mesh", full_, "1"),
                 line("Clip", clipped_, "2")});
}

void ClipPanel::TakeClip() {
    const auto number = [](const std::string& text) { return ParseGroupedInt(text).value_or(0); };
    clip_ = {number(fromRow_), number(toRow_), number(fromColumn_), number(toColumn_)};
    clip_.FitTo(columns_, rows_);
}

void ClipPanel::Update() {
    TakeClip();
    ShowClipFields();
    full_ = CountMesh(columns_, rows_);
    clipped_ = CountMesh(clip_.columns(), clip_.rows());
}

void ClipPanel::SetToFullSize() {
    clip_ = GridClip::Whole(columns_, rows_);
    // The edits have to show the whole grid before Update, which reads them back; the old texts
    // would otherwise undo the assignment.
    ShowClipFields();
    Update();
}

void ClipPanel::ShowClipFields() {
    fromRow_ = fmt::to_string(clip_.firstRow);
    toRow_ = fmt::to_string(clip_.lastRow);
    fromColumn_ = fmt::to_string(clip_.firstColumn);
    toColumn_ = fmt::to_string(clip_.lastColumn);
}

ClipPanel::MeshCounts ClipPanel::CountMesh(int columns, int rows) const {
    // Keeps the products within a long long: the edges of the largest grid come to about 3e18.
    constexpr int kLongestSide = 1'000'000'000;
    if (columns < 1 || rows < 1) return {"0", "0", "0"};
    const long long across = std::min(columns, kLongestSide);
    const long long up = std::min(rows, kLongestSide);
    const long long cells = (across - 1) * (up - 1);
    const auto text = [this](long long count) {
        return digits_ == Digits::Grouped ? FormatIntGrouped(count) : fmt::to_string(count);
    };
    // Each cell is two triangles and adds one diagonal. Four columns by three rows make 12
    // vertices, 9 + 8 + 6 = 23 edges and 12 faces.
    return {text(across * up), text((across - 1) * up + across * (up - 1) + cells), text(2 * cells)};
}

}  // namespace tsrn
