#pragma once
// A condition that game data may set, beside who knows the answer:
//
//     static const PlayerCondition hasCurrency{"has_currency", 2, [](const Words& words) -> Answer {
//         ...
//     }};
//
// The words after its name come in lower case. Nothing as an answer: it can't be judged as it is written. Those of the
// services are in Conditions.cpp.
#include <functional>
#include <optional>
#include <string>
#include <vector>

struct PlayerCondition
{
    using Words = std::vector<std::string>;
    using Answer = std::optional<bool>;
    static constexpr int anyCount = -1;

    PlayerCondition(std::string name, int wordCount, Answer (*holds)(const Words& words));
};
