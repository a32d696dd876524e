/*
 * Cuts a text into tokens by looking up the class of each byte, without copying. NextToken passes
 * over separators and comments, then takes a string, a word or a single bracket, and notes whether
 * a name must follow. The skipping methods are built on it, so brackets inside strings and
 * comments do not confuse them. StringOfToken later decodes a quoted token into its text.
 */
#include "formats/vrml/read/vrml_lexer.h"

#include "core/text.h"

namespace tsrn::vrml {
namespace {

// The order matters: NextToken accepts all classes up to a limit as part of a word, and the limit
// is raised to Parenthesis for names.
enum class CharClass : std::uint8_t { Word, Comment, Parenthesis, Quote, Bracket, Separator };

constexpr auto kCharClasses = [] {
    // Zero is Word, so bytes not listed below, those of UTF-8 sequences among them, belong to
    // words.
    std::array<CharClass, 256> classes{};
    for (int c = 0; c <= ' '; ++c) classes[c] = CharClass::Separator;
    classes[','] = CharClass::Separator;
    classes['['] = classes[']'] = classes['{'] = classes['}'] = CharClass::Bracket;
    classes['('] = classes[')'] = CharClass::Parenthesis;
    classes['"'] = CharClass::Quote;
    classes['#'] = CharClass::Comment;
    return classes;
}();

CharClass ClassOf(char c) {
    return kCharClasses[static_cast<unsigned char>(c)];
}

bool IsLineEnd(char c) {
    return c == '\n' || c == '\r';
}

}  // namespace

Lexer::Lexer(std::string_view text, TTsrnBase& state) : text_(text), progress_(std::in_place, state, AsBytes(text)) {}

std::string_view Lexer::NextToken() {
    // An abort moves to the end of the text, where this and later calls return an empty token.
    if (progress_ && !progress_->Continue(position_)) position_ = text_.size();
    SkipSeparators();
    if (position_ == text_.size()) return {};

    const std::size_t start = position_;
    const CharClass first = ClassOf(text_[position_++]);
    // After DEF, "Arm(1)" is one token; elsewhere it gives "Arm", "(", "1" and ")".
    const CharClass lastInWord = nameFollows_ ? CharClass::Parenthesis : CharClass::Word;
    if (first == CharClass::Quote) {
        SkipString();
    } else if (first <= lastInWord) {
        std::size_t end = position_;
        while (end < text_.size() && ClassOf(text_[end]) <= lastInWord) ++end;
        position_ = end;
    }
    const std::string_view token(text_.data() + start, position_ - start);
    nameFollows_ = token == "DEF" || token == "USE";
    return token;
}

void Lexer::PutBack(std::string_view token) {
    if (token.empty()) return;
    // The token must be a view into this lexer's own text, since its address gives the position.
    position_ = static_cast<std::size_t>(token.data() - text_.data());
    nameFollows_ = false;
}

void Lexer::SkipRoute() {
    // Node, event, TO, node, event; the dots between them may or may not stand apart.
    constexpr std::size_t kOperands = 5;
    for (std::size_t taken = 0; taken < kOperands;) {
        const std::string_view token = NextToken();
        if (token.empty()) return;
        // "A.out TO B.in" counts 2 + 1 + 2 = 5.
        taken += SplitTokens(token, ".").size();
    }
}

void Lexer::SkipBlock() {
    int depth = 0;
    for (std::string_view token = NextToken(); !token.empty(); token = NextToken()) {
        if (token == "{" || token == "[") ++depth;
        // A closing bracket with none open also ends the block.
        if ((token == "}" || token == "]") && --depth <= 0) return;
    }
}

void Lexer::SkipSeparators() {
    for (bool inComment = false; position_ < text_.size(); ++position_) {
        const char c = text_[position_];
        inComment = inComment ? !IsLineEnd(c) : c == '#';
        if (!inComment && ClassOf(c) != CharClass::Separator) return;
    }
}

void Lexer::SkipString() {
    while (position_ < text_.size()) {
        const char c = text_[position_++];
        if (c == '"') return;
        // The escaped character is passed over, so that \" does not end the string.
        if (c == '\\' && position_ < text_.size()) ++position_;
    }
}

std::string StringOfToken(std::string_view token) {
    std::string text;
    if (token.size() < 2 || token.front() != '"' || token.back() != '"') return text;
    const std::string_view inner = token.substr(1, token.size() - 2);
    for (std::size_t i = 0; i < inner.size(); ++i) {
        const bool hasNext = i + 1 < inner.size();
        // A line break and the separators after it become one space.
        if (IsLineEnd(inner[i])) {
            while (i + 1 < inner.size() && ClassOf(inner[i + 1]) == CharClass::Separator) ++i;
            text += ' ';
        } else if (inner[i] == '\\' && hasNext && (inner[i + 1] == '"' || inner[i + 1] == '\\')) {
            // Other backslashes stay, as in "C:\temp".
            text += inner[++i];
        } else {
            text += inner[i] == '\t' ? ' ' : inner[i];
        }
    }
    return text;
}

}  // namespace tsrn::vrml
