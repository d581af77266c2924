/*
 * Declares the readers of a style's sections, which turn an XML section into the structs of
 * settings.h. They share one parser, which carries the path for messages and the notes on what was
 * asked. A failure is thrown out of them, so a caller gets either a complete result or none.
 */
#pragma once

#include "directions/settings/settings.h"
#include "directions/settings/settings_document.h"

// Each reads one section of a style.

std::vector<CDirConfigFactI> ReadFacts(CDirConfigDOMParserIm& parser, const XmlElement& section);
std::vector<CDirConfigRecognizerI> ReadRecognition(CDirConfigDOMParserIm& parser, const XmlElement& section);
std::vector<CDirConfigConflictI> ReadConflictResolver(CDirConfigDOMParserIm& parser,
                                                      const XmlElement& section);
std::vector<CDirConfigEvaluatorI> ReadInstructions(CDirConfigDOMParserIm& parser, const XmlElement& section);
std::vector<CDirConfigLandmarkRecognizerI> ReadLandmarks(CDirConfigDOMParserIm& parser,
                                                         const XmlElement& section);

// The transparent comparison lets tokens be looked up by a string view without building a string.
std::map<std::u16string, CDirConfigTokenI, std::less<>> ReadTokens(CDirConfigDOMParserIm& parser,
                                                                   const XmlElement& section);
CDirConfigFormattingI ReadFormatting(CDirConfigDOMParserIm& parser, const XmlElement& section);
CDirConfigNetworkI ReadNetwork(CDirConfigDOMParserIm& parser, const XmlElement& section);
