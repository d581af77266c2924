/*
 * Turns a path through a network into written driving directions. Generate takes the path through
 * fixed stages: set up the network and load the path, compile the rules and phrases, compute
 * facts, recognize items, add those of the trip, and write the output. Setters only record a
 * choice and drop what rests on it. The next Generate builds that again, so the network setup and
 * the compiled rules can serve many routes. While language_ is null, Generate reads the languages
 * anew first.
 */
#include "directions/generator/generator.h"

#include <algorithm>

#include "directions/generator/output.h"
#include "directions/generator/stage_timer.h"
#include "directions/items/items_evaluator.h"
#include "directions/items/trip_items.h"
#include "directions/landmarks/landmarks_route_recognizer.h"
#include "directions/recognition/conflict_resolver.h"
#include "directions/recognition/recognizer_set.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/util/at_end.h"
#include "framework/util/error_report.h"

namespace {

/// How many parts of a key such as "en-US" the id of a language shares; 0 for another language.
int64_t RateLanguage(std::u16string_view id, std::u16string_view key) {
    // For the key "en-US", the id "en" rates 1, "en-US" rates 2 and "en-GB" rates 0, as the key
    // does not begin with it.
    if (!StrBeginsNoCase(key, id)) return 0;
    // Only whole parts count: "e" begins "en-US" too, but rates 0 because no hyphen follows it in
    // the key.
    const bool endsPart = id.size() == key.size() || key[id.size()] == u'-';
    return std::ranges::count(id, u'-') + (endsPart ? 1 : 0);
}

/// The best language for a locale, else the default one. Null when it cannot be read.
const CDirConfigResourceI* FindBestLanguage(CDirLanguagesI& languages, const CDirLocaleI& locale) {
    std::u16string key = locale.language;
    if (!locale.country.empty()) key.append(u"-").append(locale.country);
    const std::vector<std::u16string>& ids = languages.GetLanguageIds();
    const auto rate = [&](const std::u16string& id) { return RateLanguage(id, key); };
    // Of equal ratings the first id wins. Without ids, `best` is the end and must not be read; the
    // rating 0 then leads to the default language.
    const auto best = std::ranges::max_element(ids, {}, rate);
    const int64_t rating = best == ids.end() ? 0 : rate(*best);
    for (const std::u16string& id : ids) {
        // Systems write locales as "pt_BR", and so do translators.
        std::u16string meant = id;
        std::ranges::replace(meant, u'_', u'-');
        if (id != ids.back() && rate(meant) > rating)
            ReportError(id, u"Nobody reads this language, as its folder needs \"-\" in place of \"_\"");
    }
    return rating > 0 ? languages.GetLanguageById(*best) : languages.GetDefaultLanguage();
}

// `added` comes by value, so a call that computes it from `items` has finished reading them before
// they grow. Sorting follows because added items may belong between those already there.
void AddItems(std::vector<CRouteItemI>& items, std::vector<CRouteItemI> added) {
    std::ranges::move(added, std::back_inserter(items));
    SortItems(items);
}

}  // namespace

/// The rules and the phrases of a style.
struct CDirGeneratorI::Compiled {
    Compiled(const CDirConfigStyleI& style, const CDirConfigResourceI& language, DistanceUnit unit,
             CDirectionsNetworkI& network, const CDataSourceCollection& sources, bool isTripPlanned)
        : facts(network, style.facts),
          recognizers(network, facts, style.recognition, recognizerNumbers, origins),
          conflicts(style.conflictResolver, network, recognizerNumbers, origins),
          setup{.language = language,
                .style = style,
                .distanceUnit = unit,
                .network = network,
                .facts = facts,
                .origins = origins,
                .sources = sources,
                .isTripPlanned = isTripPlanned},
          phrases(setup),
          evaluator(style.instructions, recognizerNumbers, phrases, facts, network),
          output(setup, phrases),
          tripPhrases(style.formatting.groups.at(ItemGroup::maneuver), phrases),
          landmarks(style.landmarks, network, phrases) {
        // Comes last, when the parts that use `phrases` exist. An exception here, as in a part
        // above, discards the whole object.
        phrases.CheckPhrases();
    }

    /// Finds the items of a route.
    void Recognize(SRouteContent& route, bool withEvents, CGenericBrkI& breaker) {
        const std::vector<CRecognitionResult> results =
            conflicts.Resolve(recognizers.Recognize(route.path, breaker, withEvents), breaker);
        route.items = evaluator.Evaluate(results, route.path, breaker);
        // Must follow the evaluation, as landmarks are recognized against the items found so far.
        AddItems(route.items, landmarks.Recognize(route.path, route.items, route.landmarkNames));
    }

    // Members are built in the order of these declarations, and the constructor hands earlier ones
    // to later ones. Moving `facts` below `recognizers`, for instance, would pass on an object
    // that does not exist yet.
    CIdentifiersCache recognizerNumbers{};
    CIdentifiersCache origins{};
    CFactsAccessI facts;
    CRecognizerColl recognizers;
    CConflictResolver conflicts;
    STextSetup setup;
    CLngTokenFactoryIm phrases;
    CItemsEvaluator evaluator;
    CDirOutput output;
    STripResources tripPhrases;
    CLandmarksRouteRecognizerI landmarks;
};

CDirGeneratorI::CDirGeneratorI(CDirConfigI& configuration, CDirectionsNetworkI& network,
                               const CDataSourceCollection& sources)
    : configuration_(configuration),
      network_(network),
      sources_(sources),
      textContext_(CopyThreadContext()),
      style_(configuration.GetDefaultStyle()) {
    // Must precede ChooseLanguage, which reads the context without a check.
    if (!textContext_) ThrowNotSupportedException();
    ChooseLanguage();
}

// Defined here because unique_ptr can delete Compiled only where that struct is complete; the
// header merely declares it.
CDirGeneratorI::~CDirGeneratorI() = default;

bool CDirGeneratorI::SetLengthUnits(DistanceUnit unit) {
    // The present unit is accepted without asking the style, which may not know the initial mile.
    // Generate checks that itself.
    if (unit == unit_) return true;
    if (!style_.formatting.distanceUnits.contains(unit)) return false;
    unit_ = unit;
    // The network setup stays, since it depends on the style and the street locale but not on the
    // unit.
    compiled_.reset();
    return true;
}

bool CDirGeneratorI::SetLocale(const CDirLocaleI& locale) {
    return UseLanguage(FindBestLanguage(configuration_.languages, locale), locale);
}

void CDirGeneratorI::ChooseLanguage() {
    const auto widen = [](const std::string& code) { return std::u16string(code.begin(), code.end()); };
    const CDirLocaleI wanted{widen(textContext_->language), widen(textContext_->country)};
    // SetLocale fails when the best match cannot be read, even if the default language could be,
    // so that one is tried here.
    if (!SetLocale(wanted)) UseLanguage(configuration_.languages.GetDefaultLanguage(), wanted);
}

bool CDirGeneratorI::UseLanguage(const CDirConfigResourceI* language, const CDirLocaleI& wanted) {
    if (!language) return false;
    const CDirLocaleI told = CreateLocaleFromId(language->id);
    CDirLocaleI streets = told;
    // Phrases in "en" wanted for "en-GB" give streets in "en-GB", while GetLocale still tells
    // "en". If the default "de" stands in for "en-GB", no country is added, as the languages
    // differ.
    if (streets.country.empty() && StrEqualNoCase(streets.language, wanted.language))
        streets.country = wanted.country;
    // The language alone is not enough: going from "en-US" to "en-GB" may keep the phrases of
    // "en", yet the network must be set up for other street names.
    if (language == language_ && streets == streetLocale_) return true;
    language_ = language;
    locale_ = told;
    streetLocale_ = std::move(streets);
    MarkNetworkChanged();
    return true;
}

void CDirGeneratorI::MarkNetworkChanged() {
    isNetworkSetUp_ = false;
    compiled_.reset();
}

void CDirGeneratorI::SetUpNetwork() {
    network_.SetConfiguration(style_.network, streetLocale_);
    // A missing attribute is reported but does not stop the directions.
    for (const CDirConfigAttributeI& attribute : style_.network.attributes)
        if (!network_.FindAttribute(attribute.name))
            ReportError(attribute.name, u"This network lacks an attribute of the style");
    // Set last, so that after an exception the next Generate sets up the network again.
    isNetworkSetUp_ = true;
}

/// When a language has faults, such as half a file, directions in the default one are better than none. When
/// that has some, too, there is no language any more.
void CDirGeneratorI::Compile(bool isTripPlanned) {
    const auto compile = [&](const CDirConfigResourceI& language) {
        compiled_ = std::make_unique<Compiled>(style_, language, unit_, network_, sources_, isTripPlanned);
    };
    // Stays null if this method throws, which makes the next Generate reload the languages instead
    // of using one that failed.
    const CDirConfigResourceI* const language = std::exchange(language_, nullptr);
    try {
        compile(*language);
    } catch (const CException& caught) {
        const CDirConfigResourceI* otherwise = configuration_.languages.GetDefaultLanguage();
        // There is no second attempt when the default language is the one that failed, nor when
        // MayPass holds for the exception.
        if (!otherwise || otherwise == language || MayPass(caught)) throw;
        ReportError(caught);
        compile(*otherwise);
        ReportError({}, language->id + u" cannot be used, so all is told in " + otherwise->id);
    }
    // Restores the chosen language even if the default one was compiled. Later routes then reuse
    // compiled_ without trying the faulty language each time, and GetLocale still answers the
    // chosen one.
    language_ = language;
}

CDirectionsI CDirGeneratorI::Generate(const CPathI& path, const STripPlanSettings& tripSettings,
                                      CGenericBrkI& breaker, XJ::CProgressIndI* progress) {
    const CThreadContextSwap sameLanguage(textContext_.get());
    if (!language_ || language_->strings.empty()) {
        // Its file may have been copied since the last attempt. The beginning of one has no phrases yet.
        language_ = nullptr;
        // Dropped before the reload, as it was built from the languages that are now read anew.
        compiled_.reset();
        configuration_.languages.Reload();
        ChooseLanguage();
    }
    Require(language_, kXJMissing, {}, u"No language can be read");
    Require(style_.formatting.distanceUnits.contains(unit_), kXJMissing, style_.name,
            std::u16string(u"The style lacks the length unit ").append(GetWord(unit_)));
    // What is read for a route is forgotten when its directions are done.
    const CAtEnd end([this] {
        network_.Reset();
        for (const CCustomDataSourceI& source : sources_.sources)
            source.table->ReleaseCaches();
    });
    const auto showPercent = [progress](uint64_t percent) {
        if (!progress) return;
        // For a range from 200 to 300, 85 percent gives 200 + 100 * 85 / 100 = 285. The product is
        // taken in 64 bits, since a wide range times 100 can exceed 32.
        const uint64_t range = progress->GetHigh() - progress->GetLow();
        progress->SetPos(progress->GetLow() + static_cast<uint32_t>(range * percent / 100));
    };
    const auto run = [&breaker](std::u16string_view stage, const auto& step) {
        // A stop is noticed before each stage, and the timer covers only the step itself.
        breaker.ThrowIfStopped();
        const SDirStageTimer timer(stage);
        return step();
    };

    showPercent(0);
    run(u"DirConfig1", [&] {
        if (!isNetworkSetUp_) SetUpNetwork();
        showPercent(5);
        network_.SetPath(path);
    });
    showPercent(85);
    run(u"DirConfig2", [&] {
        const bool isPlanned = tripSettings.HavePauses();
        // Compiled rules are reused until a setter drops them or a route with pauses follows one
        // without, or the reverse. This stage needs the network to be set up, as Compiled is built
        // on it.
        if (!compiled_ || compiled_->setup.isTripPlanned != isPlanned) Compile(isPlanned);
    });
    showPercent(90);
    // Must precede recognition, since the recognizers were built on these facts.
    run(u"DirFacts", [&] { compiled_->facts.Compute(path); });
    SRouteContent route = run(u"DirRecognize", [&] {
        SRouteContent content{
            .path = path, .tripSettings = tripSettings, .plan = PlanTrip(path, network_, tripSettings)};
        // A summary skips recognition, so its only items are those of the trip added below.
        if (mode_ != OutputMode::summary)
            compiled_->Recognize(content, mode_ == OutputMode::all || mode_ == OutputMode::withoutShapes,
                                 breaker);
        return content;
    });
    AddItems(route.items, MakeTripItems(compiled_->tripPhrases, path, route.plan));
    showPercent(95);
    CDirectionsI directions =
        run(u"DirFillItems", [&] { return compiled_->output.FillDirections(route, mode_, breaker); });
    showPercent(100);
    return directions;
}
