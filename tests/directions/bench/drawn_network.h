#pragma once

#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

#include "directions/landmarks/landmark_source.h"
#include "directions/network/directions_network.h"
#include "directions/network/locale.h"

namespace bench {

using Value = std::variant<int, double, std::u16string>;

/// A straight street between two junctions, by their letters: "AB" is drawn from A to B.
struct Street {
    std::string ends;
    std::u16string name{};
    std::map<std::u16string, Value> values{};  ///< of further attributes, and in place of computed ones
    bool isOneWay = false;
};

using Junctions = std::map<char, SGeoPoint>;

/// Reads where the letters of a map lie. A mile is four columns, or two lines; what is drawn between the
/// letters is for the reader only.
Junctions ReadMap(std::string_view map);

/// A street network without a dataset, on a map in miles:
///
///     DrawnNetwork town(ReadMap(R"(
///         A---B
///             |
///             C)"), {{"AB", u"Main"}, {"BC", u"Oak"}});
///     const CPathI path = town.Drive("AB BC");
///
/// All its streets have NAME, BASE_NAME, LENGTH, TIME (a mile a minute), SHAPE, ROADGROUP (3 unless given),
/// azimuths, turn and curve angles, and the valencies of their ends. Other attributes exist when a street has
/// them; where it has not, they are 0 or empty.
class DrawnNetwork final : public CDirectionsNetworkI {
public:
    DrawnNetwork(const Junctions& junctions, std::vector<Street> streets);

    /// A route along streets by the letters of their junctions, with a "/" where it stops: "AB BC / CD". In
    /// "AB /0.3 AB" or "AB /0.3 BA" it does so at a fraction of AB. It begins and ends at fractions of its
    /// first and its last street. The network knows it from then on.
    const CPathI& Drive(std::string_view streets, double from = 0.0, double to = 1.0);
    /// The same for a path made by hand, or one that Drive made and the test changed.
    CPathI& GetPath() { return path_; }

    void SetConfiguration(const CDirConfigNetworkI&, const CDirLocaleI& streetLocale) override {
        ++configurationCount;
        locale = streetLocale;
    }
    void SetPath(const CPathI& path) override;
    void Reset() override;
    SDirNetElement GetElement(uint32_t element) const override { return elements_[element]; }
    bool HasValues(uint32_t element) const override;
    SEnds GetEdgeJunctions(uint32_t element) override;
    std::span<const SAdjacent> GetAdjacentElements(uint32_t element, bool atEnd, bool onlyOpen) override;
    const CPrjDistance& GetDistance() const override { return distance; }
    const CPrjDistance& GetLineMeasure() const override { return distance; }
    const std::vector<CLandmarkSourceI>* GetLandmarkSources() const override { return &landmarkSources; }
    const CNetworkAttributeColl& GetAttributes() const override { return attributes_; }

    /// For attributes that a test makes itself.
    CNetworkAttributeColl& GetAttributes() { return attributes_; }
    const Street& GetStreet(uint32_t element) const { return streets_[elements_[element].number]; }

    std::map<char, std::u16string> junctionNames{};  ///< as the NAME of junctions, such as doors
    std::vector<CLandmarkSourceI> landmarkSources{};
    CPrjDistance distance{};     ///< in miles, as the map is drawn
    int configurationCount = 0;  ///< how often SetConfiguration was called
    CDirLocaleI locale{};        ///< of the last time

private:
    class Attribute;

    SDirNetElement FindStreet(const std::string& ends) const;
    char GetEnd(const SDirNetElement& street, bool atEnd) const;
    uint32_t FindElement(const SDirNetElement& element);
    void AddAttribute(std::u16string_view name, AttributeType type);

    Junctions junctions_;
    std::vector<Street> streets_;
    CNetworkAttributeColl attributes_{};
    std::vector<SDirNetElement> elements_{};
    std::map<std::tuple<uint32_t, bool, bool>, std::vector<SAdjacent>> adjacent_{};
    CPathI path_{};
    size_t pathLength_ = 0;
};

}  // namespace bench
