/*
 * Writes the arrays of a mesh as setAttr statements that each cover a limited range of indices.
 * The constructors declare the total, and `written_` then decides where a range opens and where
 * its semicolon falls. Both also depend on the declared count, so exactly that many entries must
 * follow.
 */
#include "formats/maya/ma_arrays.h"

#include <algorithm>

namespace tsrn::maya {

RangedArray::RangedArray(OutputFile& out, const Syntax& syntax, int count) : out_(out), syntax_(syntax), count_(count) {
    out_.LineAt(1, "setAttr -s {} \"{}\";", count, syntax.attribute);
}

// A statement's first entry shares the line with its range, and the others fill the lines below.
void RangedArray::BeginEntry() {
    // With 400 entries the ranges are 0:165, 166:331 and 332:399.
    const int place = written_ % kPerStatement;
    if (place == 0) {
        const int last = std::min(written_ + kPerStatement, count_) - 1;
        out_.Print("\tsetAttr \"{}[{}:{}]\"{}", syntax_.attribute, written_, last, syntax_.afterRange);
    } else if ((place - 1) % syntax_.entriesPerLine == 0) {
        // At two entries per line, places 1, 3 and 5 start a line, and 2 and 4 follow a space.
        out_.Put(out_.layout.lineEnd, "\t\t");
    } else {
        out_.Put(' ');
    }
}

void RangedArray::EndEntry() {
    ++written_;
    if (written_ == count_ || written_ % kPerStatement == 0) out_.PutLine(';');
}

FaceArray::FaceArray(OutputFile& out, int count) : out_(out), count_(count) {
    out_.LineAt(1, "setAttr -s {} \".fc\";", count);
}

void FaceArray::WriteFaceEntry(std::span<const int> edges, std::span<const int> uvs) {
    if (written_ % kPerStatement == 0) {
        const int last = std::min(written_ + kPerStatement, count_) - 1;
        // Only the first range carries the type.
        out_.LineAt(1, "setAttr \".fc[{}:{}]\"{}", written_, last, written_ == 0 ? " -type \"polyFaces\"" : "");
    }
    PutList("f", edges);
    if (!uvs.empty()) {
        out_.EndLine();
        PutList("mu 0", uvs);
    }
    ++written_;
    // Comes before the line end, so that it closes the face's last line, with or without texture
    // coordinates.
    if (written_ == count_ || written_ % kPerStatement == 0) out_.Put(';');
    out_.EndLine();
}

void FaceArray::PutList(std::string_view head, std::span<const int> indices) {
    out_.Put("\t\t", head, ' ', indices.size());
    for (const int index : indices) out_.Put(' ', index);
}

}  // namespace tsrn::maya
