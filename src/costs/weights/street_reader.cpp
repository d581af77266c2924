#include "costs/weights/street_reader.h"

#include <limits>

#include "framework/object/error.h"
#include "values/shapes/geometry.h"
#include "values/shapes/shape.h"

namespace {

constexpr float kNoValue = std::numeric_limits<float>::quiet_NaN();
constexpr std::array<float, 6> kNoEnds{kNoValue, kNoValue, kNoValue, kNoValue, kNoValue, kNoValue};

float AzimuthOrNone(SGeoPoint from, SGeoPoint to) {
    return from == to ? kNoValue : static_cast<float>(Azimuth(from, to));
}

/// Where a street begins and ends, and how it leaves there.
std::array<float, 6> MeasureEnds(const CShapeF64I& street) {
    uint32_t size = 0;
    std::array<SGeoPoint, 2> first;
    std::array<SGeoPoint, 2> last;
    const bool isRead = street.GetPartSize(0, size) && size >= 2 && street.ReadPoints(0, first) == 2 &&
                        street.ReadPoints(size - 2, last) == 2;
    if (!isRead) return kNoEnds;
    return {static_cast<float>(first[0].x),    static_cast<float>(first[0].y),
            static_cast<float>(last[1].x),     static_cast<float>(last[1].y),
            AzimuthOrNone(first[0], first[1]), AzimuthOrNone(last[1], last[0])};
}

}  // namespace

void CKTReader::AddEnds(CNetWeightsCollectionI& weights) {
    ends_ = std::make_unique<CBlockTable<std::vector<Ends>>>(cache_, streets_->GetBlockCount());
    uint32_t value = 0;
    for (const char16_t* name : {u"FromX", u"FromY", u"ToX", u"ToY", u"FromAzimuth", u"ToAzimuth"}) {
        weights.AddEdgeWeight({.name = name, .edge = [this, value](uint32_t street) {
                                   const SRecordPlace place = GetPlace(street);
                                   const std::vector<Ends>& ends =
                                       ends_->Hold(place.block, [&] { return ReadEnds(place.block); });
                                   ThrowIfFalse(place.index < ends.size(), kXJUnexpected);
                                   return double{ends[place.index][value]};
                               }});
        ++value;
    }
}

void CKTReader::AddFields(CNetWeightsCollectionI& weights, const std::vector<std::u16string>& fields,
                          const std::shared_ptr<CRoadGroupsInfoI>& roadGroups) {
    const auto addTime = [&](const char16_t* name, const char16_t* lengthName) {
        const std::optional<uint32_t> length = streets_->FindField(lengthName);
        const std::optional<uint32_t> group = streets_->FindField(u"RoadGroup");
        if (!length || !group || !roadGroups) return;
        weights.AddEdgeWeight({.name = name, .edge = [=, this](uint32_t street) {
                                   constexpr float kNever = 1e10F;
                                   const float number = GetNumber(street, *group);
                                   ThrowIfFalse(number >= 0 && number < 0x1p32F, kXJMissing);
                                   const std::optional<float> speed =
                                       roadGroups->GetSpeed(static_cast<uint32_t>(number));
                                   ThrowIfFalse(speed.has_value(), kXJMissing);
                                   if (*speed <= 0) return double{kNever};
                                   return double{GetNumber(street, *length) / *speed} * 60.0;
                               }});
    };
    addTime(u"Time", u"Length");
    addTime(u"Time2", u"Length2");
    for (const std::u16string& name : fields) {
        const std::optional<uint32_t> field = streets_->FindField(name);
        ThrowIfFalse(field.has_value(), kXJUnspecified, {}, u"There is no field for the weight " + name);
        weights.AddEdgeWeight({.name = name, .edge = MakeFieldEvaluator(*field)});
    }
}

void CKTReader::ReleaseCaches() {
    if (ends_) ends_->Clear();
    for (auto& [field, blocks] : fields_)
        blocks.Clear();
}

CWeightsEvalI CKTReader::MakeFieldEvaluator(uint32_t field) {
    return [this, field](uint32_t street) { return double{GetNumber(street, field)}; };
}

SRecordPlace CKTReader::GetPlace(uint32_t street) const {
    const std::optional<uint32_t> record = streets_->PositionToRecordID(street);
    const std::optional<SRecordPlace> place = record ? streets_->CrackRecordID(*record) : std::nullopt;
    ThrowIfFalse(place.has_value(), kXJUnexpected);
    return *place;
}

float CKTReader::GetNumber(uint32_t street, uint32_t field) {
    const SRecordPlace place = GetPlace(street);
    CBlockTable<std::vector<float>>& blocks =
        fields_.try_emplace(field, cache_, streets_->GetBlockCount()).first->second;
    const std::vector<float>& numbers =
        blocks.Hold(place.block, [&] { return ReadNumbers(place.block, field); });
    ThrowIfFalse(place.index < numbers.size(), kXJUnexpected);
    return numbers[place.index];
}

std::vector<float> CKTReader::ReadNumbers(uint32_t block, uint32_t field) {
    const std::vector<double> numbers = streets_->ReadNumbers(block, field);
    ThrowIfFalse(!numbers.empty(), kXJMissing);
    return {numbers.begin(), numbers.end()};
}

std::vector<CKTReader::Ends> CKTReader::ReadEnds(uint32_t block) {
    const std::optional<uint32_t> field = streets_->FindField(u"SHAPE");
    ThrowIfFalse(field.has_value(), kXJMissing);
    const CMyUnkPtr<CCommonDatabaseBlockI> records = streets_->GetBlock(block, {&*field, 1});
    ThrowIfNull(records);
    std::vector<Ends> ends(records->GetRecordCount());
    for (uint32_t index = 0; index < ends.size(); ++index) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records->GetRecord(index);
        const CRDataType* value = record ? record->GetValue(0) : nullptr;
        const auto* shape = value ? value->Get<CMyUnkPtr<CShapeF64I>>() : nullptr;
        ends[index] = shape && *shape ? MeasureEnds(**shape) : kNoEnds;
    }
    return ends;
}
