/*
 * Answers queries for street names from one flat table of text views, with a row for each element.
 * Binding a path only stores it. The first GetValue after that reads the names of the whole path,
 * reorders them forward and then backward so that a continuing road stays in the first slot,
 * writes the rows and hands each leg to FixUnnamed if the style asks for it. Elements off the path
 * are read when asked for and are not aligned. Positions in the path serve as element numbers, so
 * elements_ must hold the same path by then.
 */
#include "directions/names/street_names.h"

#include <algorithm>

#include "directions/names/fix_unnamed.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"

namespace {

constexpr size_t kFieldsPerName = 4;

/// Lets a road keep the details of its name, such as a "North" that the records of some parts lack.
void KeepDetails(std::optional<CRoadNameI>& name, const std::optional<CRoadNameI>& neighbour) {
    // Only a difference in details copies the neighbour's form; another type or another road
    // leaves the name alone.
    if (Compare(name, neighbour) == NameDifference::details) name = neighbour;
}

}  // namespace

class CDataNameGen::Attribute final : public CAttributeEvalI {
public:
    Attribute(std::shared_ptr<CDataNameGen> names, size_t number)
        : names_(std::move(names)), number_(number) {}

    std::u16string_view GetString(uint32_t element) override { return names_->GetValue(element, number_); }
    void Bind(const CPathI& path) override { names_->Bind(path); }
    void Reset() override { names_->Reset(); }

private:
    std::shared_ptr<CDataNameGen> names_;
    size_t number_;
};

CDataNameGen::CDataNameGen(const CDirConfigNetworkI& settings, const SAttributeSources& sources,
                           std::shared_ptr<CAttributeEvalI> lengths)
    : elements_(sources.elements), lengths_(std::move(lengths)) {
    // Counting stops at the first gap, so a style with NAME, ALT_NAME and ALT_NAME3 has two slots.
    // The count is then also the number of the missing attribute, which the error below names.
    while (settings.FindAttribute(GetNameAttribute(slots_)))
        ++slots_;
    Require(slots_ >= 2, kXJNotSupported, GetNameAttribute(slots_), kLacksAttribute);
    for (const CDirConfigPluginI& plugin : settings.plugins) {
        if (!StrEqualNoCase(plugin.id, u"FixUnnamed")) {
            ReportError(plugin.id, u"There is no such plug-in");
            continue;
        }
        // FixLeg uses lengths_ without a check once a sensitivity is stored, so null has to be
        // refused here.
        Require(lengths_ != nullptr, kXJNotSupported, u"LENGTH", kLacksAttribute);
        fixSensitivities_.push_back(plugin.sensitivity);
    }
    // A reader's index is its level, so each table must add exactly one reader. If the fields of
    // an upper level cannot be used, a reader with an empty set-up takes the place and later
    // levels keep their index. An error in the first table leaves the constructor.
    for (const CMyUnkPtr<CCommonDatabaseI>& table : sources.streets) {
        const auto add = [&] { readers_.emplace_back(table, sources.setup.streets, texts_); };
        // Directions tell streets of the lowest level. Those of others need not have names.
        if (readers_.empty())
            add();
        else if (!TryRun(add))
            readers_.emplace_back(table, CDirSourceSetupI(), texts_);
    }
}

void CDataNameGen::AddAttributes(const std::shared_ptr<CDataNameGen>& names,
                                 CNetworkAttributeColl& attributes) {
    size_t number = 0;
    for (size_t slot = 0; slot < names->slots_; ++slot) {
        const std::u16string name = GetNameAttribute(slot);
        // These four fields must stand in the order in which Write stores them, as the running
        // number is the offset in an element's row. Number 6 is field 2 of slot 1, ALT_NAME_TYPE.
        for (const std::u16string& field : {name, u"BASE_" + name, name + u"_TYPE", name + u"_DIRECTION"})
            attributes.Add(field, AttributeType::text, std::make_shared<Attribute>(names, number++));
    }
}

std::u16string_view CDataNameGen::GetValue(uint32_t element, size_t attribute) {
    // Empty means that the path is not computed yet. Waiting for the first question lets lengths_
    // be bound before it is read, whatever the order of the Bind calls.
    if (areKnown_.empty()) ComputePath();
    if (element >= areKnown_.size()) areKnown_.resize(element + 1);
    if (!areKnown_[element]) Write(element, ReadNames(element));
    // With two slots a row has 8 views, so attribute 5 of element 3 is at 3 * 8 + 5 = 29.
    return values_[element * slots_ * kFieldsPerName + attribute];
}

void CDataNameGen::Bind(const CPathI& path) {
    // Each name attribute passes its Bind on to this shared object, so this runs several times for
    // one path and must stay cheap.
    Reset();
    path_ = path.elements;
}

void CDataNameGen::Reset() {
    path_ = {};
    values_.clear();
    areKnown_.clear();
    for (CNamesListReader& reader : readers_)
        reader.Reset();
}

CDataNameGen::Slots CDataNameGen::ReadNames(uint32_t element) {
    const SDirNetElement& street = elements_.GetElement(element);
    if (street.level >= readers_.size()) return Slots(slots_);
    return readers_[street.level].Read(street.number, slots_);
}

void CDataNameGen::ComputePath() {
    const auto count = static_cast<uint32_t>(path_.size());
    std::vector<Slots> elements;
    for (uint32_t element = 0; element < count; ++element)
        elements.push_back(ReadNames(element));
    AlignForward(elements);
    AlignBackward(elements);
    // One entry at least, else an empty path would count as not computed at the next question.
    areKnown_.resize(std::max(count, 1U));
    for (uint32_t element = 0; element < count; ++element)
        Write(element, std::move(elements[element]));
    // The way to a stop beside a road and back is no gap in that road.
    for (uint32_t first = 0, end = 0; first < count; first = end) {
        while (end < count && path_[end].leg == path_[first].leg)
            ++end;
        FixLeg(first, end);
    }
}

void CDataNameGen::FixLeg(uint32_t first, uint32_t end) {
    if (fixSensitivities_.empty()) return;
    std::vector<double> miles;
    for (uint32_t element = first; element < end; ++element)
        miles.push_back(lengths_->GetDouble(element));
    const size_t width = slots_ * kFieldsPerName;
    // The rows of a leg lie side by side: with 8 views in a row, elements 2 to 4 take views 16 to
    // 39. All rows must be written before, as growing values_ would invalidate the span.
    const std::span names(values_.begin() + static_cast<ptrdiff_t>(first * width), miles.size() * width);
    for (const double sensitivity : fixSensitivities_)
        FixUnnamed(names, width, kFieldsPerName, miles, sensitivity);
}

void CDataNameGen::AlignForward(std::vector<Slots>& elements) const {
    for (size_t e = 1; e < elements.size(); ++e) {
        // The step before has already aligned this element, so a road in front is followed along
        // the path. A missing name matches nothing and breaks the chain.
        const std::optional<CRoadNameI>& before = elements[e - 1][0];
        Slots& names = elements[e];
        const auto continues = [&](const std::optional<CRoadNameI>& name) {
            return IsSameRoad(before, name);
        };
        if (!continues(names[0])) {
            const auto found = std::find_if(names.begin() + 1, names.end(), continues);
            if (found == names.end()) continue;
            // The name in front stays there when it goes on and the other one ends here.
            const bool endsHere =
                e + 1 < elements.size() && IsSameRoad(names[0], elements[e + 1][0]) &&
                std::none_of(elements[e + 1].begin() + 1, elements[e + 1].end(),
                             [&](const std::optional<CRoadNameI>& next) { return IsSameRoad(*found, next); });
            if (endsHere) continue;
            std::swap(names[0], *found);
        }
        KeepDetails(names[0], before);
    }
}

void CDataNameGen::AlignBackward(std::vector<Slots>& elements) const {
    for (size_t e = elements.size(); e-- > 1;) {
        const std::optional<CRoadNameI>& next = elements[e][0];
        Slots& names = elements[e - 1];
        // This catches what the forward pass cannot know. For Oak with Elm second, followed by
        // Elm, the forward pass changes nothing, and here Elm moves to the front of the earlier
        // element.
        const auto found = std::ranges::find_if(
            names, [&](const std::optional<CRoadNameI>& name) { return IsSameRoad(next, name); });
        if (found == names.end()) continue;
        std::swap(names[0], *found);
        KeepDetails(names[0], next);
    }
}

void CDataNameGen::Write(uint32_t element, Slots names) {
    // Of a street and an avenue of one name, the first one tells enough.
    for (auto name = names.end(); --name != names.begin();) {
        const auto isVariant = [&name](const std::optional<CRoadNameI>& earlier) {
            return Compare(*name, earlier) == NameDifference::type;
        };
        // Going from the back, erase returns the slot after the removed one and the next step
        // lands before it. Oak Street, Elm Road, Oak Avenue loses its third name, and the resize
        // below adds an empty slot instead. The first slot is never removed.
        if (std::any_of(names.begin(), name, isVariant)) name = names.erase(name);
    }
    names.resize(slots_);
    const size_t width = slots_ * kFieldsPerName;
    if (values_.size() < (element + 1) * width) values_.resize((element + 1) * width);
    auto value = values_.begin() + static_cast<ptrdiff_t>(element * width);
    using enum NamePartKey;
    for (const std::optional<CRoadNameI>& slot : names) {
        // A missing name still fills its four places with empty views, which keeps later slots at
        // their offsets. For the type, one that stands before the name wins over one after it.
        const CRoadNameI name = slot.value_or(CRoadNameI());
        *value++ = name.full;
        *value++ = name.base;
        *value++ = name[name[preType].empty() ? type : preType];
        *value++ = name[direction];
    }
    areKnown_[element] = true;
}
