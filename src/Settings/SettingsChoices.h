/*
 * Lists the closed sets of values that settings can take. Each enumeration is followed by a CASES
 * list that ties every case to a text such as `openai`, and in some lists to a second, readable
 * one. Those named in Q_ENUM_NS also reach Qt's meta-object system and so QML; OrchestratorEngine
 * and RivuderoEngine are not named there and stay on the C++ side. ToolSettings.h and
 * VoiceSettings.h use several of these types as arguments of ChoiceSetting.
 */
#pragma once

#include "Platform/Cases.h"

#include <QObject>

/// What a setting can be chosen from. They share a file since `moc` knows a namespace from one header only.
/// QML names them in full: `BrillhavenSettings.AvatarStyle.Mascot`.
namespace BrillhavenSettings {
// Gives the namespace the meta-object that Q_ENUM_NS needs. With the class info below, QML has to
// name the enumeration as well as the case; otherwise cases that share a name, such as `Auto` of
// ToolApprovalPosture and of VerificationAgent, would meet in one scope.
Q_NAMESPACE
Q_CLASSINFO("RegisterEnumClassesUnscoped", "false")

enum class LLMProvider { OpenAI, Local, Grok, Claude, AppleFoundation, Nim };
Q_ENUM_NS(LLMProvider)
CASES(LLMProvider, {OpenAI, u"openai", u"OpenAI"}, {Local, u"local", u"Local"}, {Grok, u"grok", u"Grok"},
      {Claude, u"claude", u"Claude"}, {AppleFoundation, u"apple_foundation", u"No brain yet"}, {Nim, u"nim", u"NIM"})

enum class OrchestratorEngine { Native, Pi, Vaviru };
CASES(OrchestratorEngine, {Native, u"native"}, {Pi, u"pi"}, {Vaviru, u"vaviru"})

enum class VoiceBackend { OpenaiRealtime, Rivudero };
Q_ENUM_NS(VoiceBackend)
CASES(VoiceBackend, {OpenaiRealtime, u"openai_realtime"}, {Rivudero, u"rivudero"})

enum class RivuderoEngine { MeadowStyle, LocalRealtime, RealtimeS2S };
CASES(RivuderoEngine, {MeadowStyle, u"meadow_style"}, {LocalRealtime, u"local_realtime"},
      {RealtimeS2S, u"realtime_s2s"})

constexpr bool isLocalPTT(RivuderoEngine engine)
{
    // Tested by exclusion, so MeadowStyle and LocalRealtime both give true, and a case added later
    // would too. rivuderoEngine() relies on this to read LocalRealtime as MeadowStyle.
    return engine != RivuderoEngine::RealtimeS2S;
}

enum class STTEngine { Viridu, Parakeet, Apple, Whisper, OpenAI };
Q_ENUM_NS(STTEngine)
CASES(STTEngine, {Viridu, u"viridu"}, {Parakeet, u"parakeet"}, {Apple, u"apple"}, {Whisper, u"whisper"},
      {OpenAI, u"openai"})

enum class OpenTTSProfile { Edge, OpenAI };
Q_ENUM_NS(OpenTTSProfile)
CASES(OpenTTSProfile, {Edge, u"edge"}, {OpenAI, u"openai"})

enum class SpeechVerbosity { Brief, Balanced, Detailed };
Q_ENUM_NS(SpeechVerbosity)
CASES(SpeechVerbosity, {Brief, u"brief"}, {Balanced, u"balanced"}, {Detailed, u"detailed"})

enum class VoiceMeterStyle { Waves, Bars, Rings, Orb };
Q_ENUM_NS(VoiceMeterStyle)
CASES(VoiceMeterStyle, {Waves, u"waves", u"Pulse (snappy)"}, {Bars, u"bars", u"Pulse (punchy)"},
      {Rings, u"rings", u"Pulse (wide bloom)"}, {Orb, u"orb", u"Pulse (soft breathe)"})

enum class AvatarStyle { Vrm, Video, Mascot };
Q_ENUM_NS(AvatarStyle)
CASES(AvatarStyle, {Vrm, u"vrm"}, {Video, u"video"}, {Mascot, u"mascot"})

enum class ToolApprovalPosture { Off, Auto, Strict };
Q_ENUM_NS(ToolApprovalPosture)
CASES(ToolApprovalPosture, {Off, u"off", u"Off"}, {Auto, u"auto", u"Auto (screen destructive)"},
      {Strict, u"strict", u"Strict (ask first)"})

enum class VerificationAgent { Auto, Grok, Brain };
Q_ENUM_NS(VerificationAgent)
CASES(VerificationAgent, {Auto, u"auto"}, {Grok, u"grok"}, {Brain, u"brain"})

enum class DigestReadMode { SummaryFirst, FullFirst };
Q_ENUM_NS(DigestReadMode)
CASES(DigestReadMode, {SummaryFirst, u"summary_first"}, {FullFirst, u"full_first"})

enum class ResourceMonitorStyle { Pills, Plain, Meters, Off };
Q_ENUM_NS(ResourceMonitorStyle)
CASES(ResourceMonitorStyle, {Pills, u"pills", u"Percent"}, {Plain, u"plain", u"Plain text"},
      {Meters, u"meters", u"Mini meters"}, {Off, u"off", u"Hidden"})

} // namespace BrillhavenSettings
