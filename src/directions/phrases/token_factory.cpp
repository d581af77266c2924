/*
 * Turns the texts of phrases into trees of tokens. GetRequiredString() finds a text by its id,
 * CompileText() parses it and Build() makes a token according to the kind of each node; references
 * and words lead back into the same factory, so compiling is recursive. The state of this
 * recursion (id, text, further words and depth) lives in members that Meanwhile restores on the
 * way out. Finished phrases and mappings are cached and shared. A missing phrase is reported and
 * replaced by an empty token, whereas a syntax error ends in Fail().
 */
#include "directions/phrases/token_factory.h"

#include <algorithm>

#include "directions/phrases/attribute_token.h"
#include "directions/phrases/expression.h"
#include "directions/phrases/structure_tokens.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

/// Gives a variable another value until the end of the scope.
template <class Value>
class Meanwhile {
public:
    Meanwhile(Value& variable, Value value) : variable_(variable), former_(std::exchange(variable, value)) {}
    // This also runs when Fail() throws, so a failed phrase leaves no trace of its id, text or
    // depth in the factory. Nested instances unwind in reverse order, which brings back the state
    // of the outer phrase.
    ~Meanwhile() { variable_ = former_; }
    Meanwhile(const Meanwhile&) = delete;
    Meanwhile& operator=(const Meanwhile&) = delete;

private:
    Value& variable_;
    Value former_;
};

using CreateToken = decltype(STokenKeyword::create);

/// Null for a token that only sets up a word of the engine.
CreateToken FindStyleWord(const CDirConfigTokenI& configured) {
    switch (configured.type) {
        case TokenType::sector: return configured.feed == TokenFeed::turnAngle ? MakeTurnWord : nullptr;
        // This relies on the order of TokenFeed: a feed with a lower value than forkSide leaves
        // the word to FindWord().
        case TokenType::select: return configured.feed >= TokenFeed::forkSide ? MakeSelectWord : nullptr;
        case TokenType::position: return MakePositionWord;
        case TokenType::system: return nullptr;
    }
    return nullptr;
}

/// Fails when there is no such word.
CreateToken FindWord(const STokenCreateArgs& args, TokenKeywords further) {
    const auto find = [&args](TokenKeywords words) {
        const auto found = std::ranges::find(words, args.name, &STokenKeyword::name);
        return found == words.end() ? nullptr : found->create;
    };
    // The general lists come first, so a further word cannot replace a general one of the same
    // name.
    for (const TokenKeywords words : GetWordLists())
        if (const CreateToken create = find(words)) return create;
    if (const CreateToken create = find(further)) return create;
    if (!args.configured) args.FailWithout(u"a token");
    ThrowNotSupportedException();
}

}  // namespace

bool CLngTokenFactoryIm::HasString(std::u16string_view id) {
    if (setup_.language.GetString(id)) return true;
    ReportError(id, u"The language " + setup_.language.id + u" lacks this phrase");
    return false;
}

CLngTokenPtr CLngTokenFactoryIm::GetRequiredString(std::u16string_view id, TokenKeywords further) {
    const Meanwhile lent(further_, further);
    return GetRequiredString(id, false);
}

CLngTokenPtr CLngTokenFactoryIm::GetRequiredString(std::u16string_view id, bool vanishesAsValue) {
    if (!HasString(id)) return StandIn();
    const std::u16string* text = setup_.language.GetString(id);
    if (StrTrim(*text).empty())
        ReportError(id, u"This phrase is empty; {} says nothing on purpose, and CDATA is not read");
    const Meanwhile named(id_, id);
    // The text and the further words are known by their addresses, so both must stay in place
    // while the factory is in use. The flag and the further words belong to the key because the
    // same text may compile to something else with them.
    const std::tuple key(text, vanishesAsValue, further_.data());
    if (const auto known = compiled_.find(key); known != compiled_.end()) return known->second;
    // A phrase enters the cache only when it is finished. One that refers to itself is therefore
    // not found above while it compiles, and recurses until Build() stops it.
    const auto phrase = std::make_shared<const CLngTokenPhrase>(id, CompileText(*text, vanishesAsValue));
    return compiled_.emplace(key, phrase).first->second;
}

CLngTokenPtr CLngTokenFactoryIm::CompileText(std::u16string_view text, bool vanishesAsValue) {
    const Meanwhile read(text_, text);
    SExpressionError error;
    const std::optional<Node> root = ParseExpression(text, error);
    if (root) return Build(*root, vanishesAsValue);
    if (!error.position.empty()) error.message.append(u" \"").append(error.position).append(u"\"");
    Fail(error.message);
}

CLngTokenPtr CLngTokenFactoryIm::Build(const Node& node, bool vanishesAsValue) {
    // Only a phrase that contains itself gets this deep.
    constexpr uint32_t kDeepest = 400;
    // Nested phrases count on from the outer one. If each round of a phrase that refers to itself
    // takes a sequence and a reference, the 401st nested call, at the start of round 201, fails.
    const Meanwhile deeper(depth_, depth_ + 1);
    if (depth_ > kDeepest) Fail(u"A phrase contains itself");
    switch (node.kind) {
        case Node::Kind::text: return std::make_shared<CLngTokenConstant>(node.text);
        case Node::Kind::attribute:
            return std::make_shared<CLngTokenAttribute>(setup_.network, FindAttribute(node.text));
        case Node::Kind::variable: return BuildVariable(node);
        case Node::Kind::token: return BuildWord(node);
        default: return BuildSequence(node, vanishesAsValue);
    }
}

CLngTokenPtr CLngTokenFactoryIm::StandIn() {
    // Nothing sets this back. GetOptionalString() returns null before it gets here, so a missing
    // optional phrase is reported but does not make CheckPhrases() fail.
    lacksPhrases_ = true;
    return std::make_shared<CLngTokenConstant>(std::u16string());
}

void CLngTokenFactoryIm::CheckPhrases() const {
    Require(!lacksPhrases_, kXJNotSupported, setup_.language.id,
            u"There are no directions without the phrases that are missing");
}

void CLngTokenFactoryIm::Fail(std::u16string_view complaint) const {
    ThrowXJException(kXJNotSupported, id_, AddPhrase(complaint));
}

std::u16string CLngTokenFactoryIm::AddPhrase(std::u16string_view complaint) const {
    std::u16string message(complaint);
    if (!text_.empty()) message.append(u" in the phrase \"").append(text_).append(u"\"");
    return message;
}

std::optional<uint32_t> CLngTokenFactoryIm::FindAttribute(std::u16string_view name) {
    const std::optional<uint32_t> attribute = setup_.network.FindAttribute(name);
    if (attribute || setup_.style.network.FindAttribute(name)) return attribute;
    ReportError(id_, AddPhrase(std::u16string(u"<Attributes> lacks \"").append(name).append(u"\"")));
    return std::nullopt;
}

CLngTokenPtr CLngTokenFactoryIm::BuildSequence(const Node& node, bool vanishesAsValue) {
    std::vector<CLngTokenPtr> parts;
    // The flag concerns the sequence as a whole, so it is not passed on to the parts.
    for (const Node& part : node.parameters)
        parts.push_back(Build(part, false));
    return std::make_shared<CLngTokenSequence>(std::move(parts), vanishesAsValue);
}

// Without parameters, the node refers to another phrase by its id. Otherwise its text names a
// mapping, and the first parameter gives the key to look up in it.
CLngTokenPtr CLngTokenFactoryIm::BuildVariable(const Node& node) {
    if (node.parameters.empty()) return GetRequiredString(node.text, node.isDoubleAt);
    const auto& mappings = setup_.language.lookupMappings;
    const auto mapping = mappings.find(node.text);
    if (mapping == mappings.end())
        Fail(u"The language " + setup_.language.id + u" lacks the LookupMapping \"" + node.text + u'"');
    CLngTokenPtr key = Build(node.parameters.front(), node.isDoubleAt);
    const std::pair id(&mapping->second, further_.data());
    auto known = mappings_.find(id);
    if (known == mappings_.end())
        known = mappings_.emplace(id, std::make_shared<const CLngMapping>(mapping->second, *this)).first;
    return std::make_shared<CLngTokenLookupTable>(known->second, std::move(key), node.isDoubleAt);
}

CLngTokenPtr CLngTokenFactoryIm::BuildWord(const Node& node) {
    STokenCreateArgs args{.setup = setup_, .factory = *this, .name = node.text};
    // Parameters are built outside the try block, so their faults pass on unchanged. A number does
    // not become a token; of several, the last one stays in args.number.
    for (const Node& parameter : node.parameters) {
        if (parameter.kind == Node::Kind::number)
            args.number = platform::ParseInt32(parameter.text);
        else
            args.parameters.push_back(Build(parameter, false));
    }
    const auto configured = setup_.style.tokens.find(node.text);
    if (configured != setup_.style.tokens.end()) args.configured = &configured->second;
    try {
        const CreateToken create = args.configured ? FindStyleWord(*args.configured) : nullptr;
        // A configured word without a maker of its own falls back to the lists, whose word can
        // still read its settings from args.configured.
        return (create ? create : FindWord(args, further_))(args);
    } catch (const CException& caught) {
        // A phrase that the word needs has told more exactly what is wrong.
        if (!DescribeException(caught).message.empty() || MayPass(caught)) throw;
        Fail(u"\"#" + node.text + u"\" cannot be read");
    }
}
