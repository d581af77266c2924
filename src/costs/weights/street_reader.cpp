#include "costs/weights/street_reader.h"

#include <limits>

#include "framework/object/error.h"
#include "values/records/convertors.h"
#include "values/shapes/geometry.h"

namespace {

constexpr float kNoValue = std::numeric_limits<float>::quiet_NaN();

float AzimuthOrNone(SGeoPoint from, SGeoPoint to) {
    return from == to ? kNoValue : static_cast<float>(Azimuth(from, to));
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
                                   return double{ends[place.index].values[value]};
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
        Require(field.has_value());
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
    std::vector<Ends> ends;
    std::vector<SGeoPoint> points;
    for (uint32_t index = 0; index < records->GetRecordCount(); ++index) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records->GetRecord(index);
        const CRDataType* shape = record ? record->GetValue(0) : nullptr;
        if (!shape || !ReadFirstPart(*shape, 1.0, {}, points) || points.size() < 2) {
            ends.push_back({kNoValue, kNoValue, kNoValue, kNoValue, kNoValue, kNoValue});
            continue;
        }
        const SGeoPoint first = points.front();
        const SGeoPoint last = points.back();
        ends.push_back({static_cast<float>(first.x), static_cast<float>(first.y), static_cast<float>(last.x),
                        static_cast<float>(last.y), AzimuthOrNone(first, points[1]),
                        AzimuthOrNone(last, points[points.size() - 2])});
    }
    return ends;
}
