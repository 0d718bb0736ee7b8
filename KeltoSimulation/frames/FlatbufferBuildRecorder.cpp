#include "KeltoSimulation/frames/FlatbufferBuildRecorder.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Numbers.h"
#include <algorithm>

namespace sim
{
// Measures the list in a frame that already has one of its records, so that the frame's own overhead isn't counted.
template <class Record>
void FlatbufferBuildRecorder::Measure(std::string_view tag, const frames::SimUpdateFrameT& frame,
                                      frames::Items<Record> frames::SimUpdateFrameT::* list)
{
    const frames::Items<Record>& records = frame.*list;
    if (records.empty()) return;
    frames::Items<Record>& measured = _sample.*list;
    measured = records;
    measured.Add() = records[0];
    const std::size_t all = _writer.Write(_sample).size();
    measured.resize(1);
    const std::size_t one = _writer.Write(_sample).size();
    measured.Clear();
    Count(tag, records.size(), all - one);
}

void FlatbufferBuildRecorder::Count(std::string_view tag, std::size_t count, std::size_t bytes)
{
    auto known = std::ranges::find(_tags, tag, &Tag::name);
    if (known == _tags.end()) known = _tags.insert(known, {tag});
    known->count += count;
    known->bytes += bytes;
}

void FlatbufferBuildRecorder::AddUpdate(const frames::SimUpdateFrameT& frame, std::size_t bytes)
{
    using Frame = frames::SimUpdateFrameT;
    _updateCount++;
    _bytes += bytes;
    const std::size_t empty = _writer.Write(_sample).size();
    _sample.GameTimeInfoItem = frame.GameTimeInfoItem;
    Count("timeData", 1, _writer.Write(_sample).size() - empty);
    _sample.GameTimeInfoItem = {};
    Measure("start vfx", frame, &Frame::VfxStartDataItems);
    Measure("stop vfx", frame, &Frame::VfxStopDataItems);
    Measure("start sfx", frame, &Frame::SfxStartDataItems);
    Measure("BuildRuneSpawnInitEvents", frame, &Frame::RuneSpawnInitDataItems);
    Measure("BuildLevelRestartEvents", frame, &Frame::LevelRestartEventDataItems);
    Measure("BuildLevelStartEvents", frame, &Frame::LevelStartEventDataItems);
    Measure("BuildCombatControllerStartedEvents", frame, &Frame::CombatControllerStartedEventDataItems);
    Measure("BuildSimEndEvents", frame, &Frame::SimEndEventDataItems);
    Measure("BuildCombatStepAdvancedEvents", frame, &Frame::CombatStepAdvancedEventDataItems);
    Measure("BuildActionSlotChangedBindingEvents", frame, &Frame::ActionSlotChangedBindingEventDataItems);
    Measure("BuildPlayerDamageEvents", frame, &Frame::PlayerDamageEventDataItems);
    Measure("BuildActionPrepEvents", frame, &Frame::ActionPrepEventDataItems);
    Measure("BuildActionWindupEvents", frame, &Frame::ActionWindupEventDataItems);
    Measure("BuildActionInterruptEvents", frame, &Frame::ActionInterruptedEventDataItems);
    Measure("BuildActionCastEvents", frame, &Frame::ActionCastEventDataItems);
    Measure("BuildActionTargetingCompleteEvents", frame, &Frame::ActionTargetingCompleteEventDataItems);
    Measure("BuildActionBufferedEvents", frame, &Frame::ActionBufferedEventDataItems);
    Measure("BuildActionCamEvents", frame, &Frame::ActionCamEventDataItems);
    Measure("BuildExternalSpawnQueuedEvents", frame, &Frame::PlayerExternalSpawnQueuedItems);
    Measure("BuildRoundStartEvents", frame, &Frame::RoundStartEventDataItems);
    Measure("BuildDeploymentPointsSourcedEvents", frame, &Frame::DeploymentPointsSourcedEventDataItems);
    Measure("BuildManaBurnEvents", frame, &Frame::ActionManaBurnEventDataItems);
    Measure("BuildManaGainSpecialEvents", frame, &Frame::ActionManaGainSpecialEventDataItems);
    Measure("Hero Spawn Init State", frame, &Frame::HeroSpawnInitDataItems);
    Measure("Enemy Spawn Init State", frame, &Frame::EnemySpawnInitDataItems);
    Measure("Unit Damaged State", frame, &Frame::UnitDamagedEventDataItems);
    Measure("Hero Stats", frame, &Frame::HeroStatsChangedEventDataItems);
    Measure("Hero Abil State", frame, &Frame::HeroAbilStateChangedEventDataItems);
    Measure("Unit Activity State", frame, &Frame::UnitActivityStateChangedEventDataItems);
    Measure("Unit Stats Changed", frame, &Frame::UnitStatsChangedEventDataItems);
    Measure("Unit Pos Changed", frame, &Frame::UnitPositionChangedEventDataItems);
    Measure("Unit Rot Changed", frame, &Frame::UnitRotationChangedEventDataItems);
    Measure("ProjUpdate", frame, &Frame::ProjectileInitStateItems);
    Measure("ProjUpdate", frame, &Frame::ProjectileFrameStateItems);
    Measure("GenericRpc", frame, &Frame::GenericRpcResponseItems);
    Measure("TargetQueryRpc", frame, &Frame::TargetQueryRpcResponseItems);
    Measure("GadgetFrameState", frame, &Frame::GadgetFrameStateItems);
    Measure("PlayerUpdate", frame, &Frame::PlayerFrameStateItems);
}

FlatbufferBuildRecorder::Report FlatbufferBuildRecorder::ProduceReport() const
{
    Report report;
    if (_updateCount == 0) return report;
    const auto updateCount = static_cast<float>(_updateCount);
    report.avgTotalUpdateSize = static_cast<float>(_bytes) / updateCount;
    for (const Tag& tag : _tags)
    {
        const std::string name(tag.name);
        const float bytes = static_cast<float>(tag.bytes);
        const float count = static_cast<float>(tag.count);
        report.tagAvgSizes.emplace_back(name, bytes / count);
        report.tagAvgFrequency.emplace_back(name, ToInteger(count / updateCount));
        report.tagAvgImpact.emplace_back(name, bytes / updateCount);
    }
    const auto byValue = [](const auto& entry) { return entry.second; };
    std::ranges::sort(report.tagAvgSizes, std::greater(), byValue);
    std::ranges::sort(report.tagAvgFrequency, std::greater(), byValue);
    std::ranges::sort(report.tagAvgImpact, std::greater(), byValue);
    return report;
}

template <class Value>
static void Log(std::string_view line, const std::vector<std::pair<std::string, Value>>& entries)
{
    LogFields fields;
    for (const auto& [tag, value] : entries) fields.emplace_back(tag, Format("{0}", value));
    Logger::Info(line, Owner::Tag10, fields, ReportingMethod::LocalOnly);
}

void FlatbufferBuildRecorder::LogReport() const
{
    const Report report = ProduceReport();
    Log("data report: tag averages", report.tagAvgSizes);
    Log("data report: tag frequency", report.tagAvgFrequency);
    Log("data report: tag impact", report.tagAvgImpact);
    Log<float>("data report: average update total", {{"bytes", report.avgTotalUpdateSize}});
}
} // namespace sim
