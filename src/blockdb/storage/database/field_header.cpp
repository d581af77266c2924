#include "blockdb/storage/database/field_header.h"

#include <algorithm>
#include <array>

#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace {

constexpr uint32_t kFormatsSection = 0x15;
constexpr uint32_t kFieldsSection = 0x16;

constexpr std::array kVariableRules{rules::kSymbols,         rules::kWords,    rules::kFrequentWords,
                                    rules::kSymbolRuns,      rules::kWordRuns, rules::kFrequentWordRuns,
                                    rules::kSeparatedSymbols};

}  // namespace

std::unique_ptr<CDecompDispatcher> SFieldFormatRec::CreateDispatcher() const {
    return std::visit(Overloaded{[](uint32_t number) { return CreateDecompDispatcher(number); },
                                 [](const GUID& ruleId) { return CreateDecompDispatcher2(ruleId); }},
                      rule);
}

void CCfHeaderI::Read(CCompStream& stream, const SContainerHeader& container,
                      std::u16string_view objectIdName) {
    codePage_ = container.codePage;
    ReadCodings(stream, container.tags);
    ReadFields(stream, container.tags);
    AddObjectIdField(objectIdName);
}

void CCfHeaderI::ReadCodings(CCompStream& stream, const CKtTagAddressIm& tags) {
    constexpr uint64_t kLeastCodingBits = 33 * 8;
    if (!tags.Seek(stream, kFormatsSection)) return;
    const uint32_t count = stream.ReadVarUInt(7);
    stream.ExpectItems(count, kLeastCodingBits);
    for (uint32_t i = 0; i < count; ++i) {
        const GUID id = stream.ReadGuid();
        const GUID rule = stream.ReadGuid();
        const bool isVariable = std::ranges::find(kVariableRules, rule) != kVariableRules.end();
        codings_.push_back({id, rule, stream.ReadVarUInt(7), isVariable});
    }
}

void CCfHeaderI::ReadFields(CCompStream& stream, const CKtTagAddressIm& tags) {
    constexpr uint64_t kLeastFieldBits = 34 * 8;
    if (!tags.Seek(stream, kFieldsSection)) return;
    const uint32_t count = stream.ReadVarUInt(7);
    stream.ExpectItems(count, kLeastFieldBits);
    for (uint32_t i = 0; i < count; ++i)
        fields_.push_back(ReadField(stream));
}

SFieldDefRec CCfHeaderI::ReadField(CCompStream& stream) {
    SFieldDefRec field;
    field.id = stream.ReadGuid();
    field.name = ReadCodePageString(codePage_, stream).value_or(u"");
    const GUID type = stream.ReadGuid();
    field.format = ReadParameters(stream, [&] { return ReadFieldFormat2(stream, type, codePage_); });

    const auto coding = std::ranges::find(codings_, field.format.codingId, &SFieldFormatRec::id);
    if (coding == codings_.end()) ThrowNotSupportedException();
    ++coding->useCount;
    field.coding = static_cast<uint32_t>(coding - codings_.begin());
    field.valueWidth = coding->width;
    if (type == field_types::kInteger) {
        const GUID& rule = std::get<GUID>(coding->rule);
        const bool isWide = rule == rules::kNumbers64 || rule == rules::kNumberRuns64;
        if (isWide) WidenIntegerFormat(field.format);
        field.valueWidth = isWide ? 8 : 4;
    }
    return field;
}

void CCfHeaderI::AddObjectIdField(std::u16string_view name) {
    constexpr uint32_t kDigits = 10;
    // A field without a name refuses the object ids as one of the same name does.
    const auto isObstacle = [&](const SFieldDefRec& field) {
        return field.name.IsEmpty() || StrEqualNoCase(field.name, name);
    };
    if (name.empty() || fields_.empty() || std::ranges::any_of(fields_, isObstacle)) return;
    objectIdField_ = GetFieldCount();
    SFieldDefRec field{.id = {}, .name = name, .valueWidth = 4, .format = {}};
    field.format.length = kDigits;
    field.format.type = {.type = CDFieldType::UINT32, .width = kDigits};
    fields_.push_back(std::move(field));
}

bool CCfHeaderI::HasTypedShapeField(CCompStream& stream, const SContainerHeader& container) {
    if (!container.tags.Seek(stream, kFieldsSection)) return false;
    const uint32_t count = stream.ReadVarUInt(7);
    for (uint32_t i = 0; i < count; ++i) {
        stream.ReadGuid();
        stream.SkipBits(uint64_t{8} * stream.ReadVarUInt(7));
        const GUID type = stream.ReadGuid();
        const bool isTypedShape = ReadParameters(stream, [&] {
            return type == field_types::kShape &&
                   ReadFieldFormat2(stream, type, container.codePage).type.shapeKind.has_value();
        });
        if (isTypedShape) return true;
    }
    return false;
}

std::optional<uint32_t> CCfHeaderI::FindField(const GUID& id) const {
    const auto field = std::ranges::find(fields_, id, &SFieldDefRec::id);
    if (field == fields_.end()) return std::nullopt;
    return static_cast<uint32_t>(field - fields_.begin());
}

std::optional<uint32_t> CCfHeaderI::FindField(std::u16string_view name) const {
    const auto field = std::ranges::find_if(
        fields_, [&](const SFieldDefRec& each) { return StrEqualNoCase(each.name, name); });
    if (field == fields_.end()) return std::nullopt;
    return static_cast<uint32_t>(field - fields_.begin());
}

bool CCfHeaderI::HasShapeField() const {
    return std::ranges::any_of(fields_, &SFieldDefRec::IsShape);
}

bool CCfHeaderI::IsCodingExclusive(uint32_t field) const {
    return field < fields_.size() && fields_[field].format.isExclusiveText &&
           codings_[fields_[field].coding].useCount < 2;
}
