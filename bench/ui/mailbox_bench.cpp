// 500 letters are shown within a frame, not counting pictures, and cost nothing later: only those in view have cells.
#include "ZorvikCore/TimeService.h"
#include "bench/support/WholeGame.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/mail/MailboxScreen.h"
#include <benchmark/benchmark.h>

static void FiveHundredLetters(benchmark::State& state)
{
    WholeGame game;
    auto& director = The<ScreenDirector>();
    game.Finish(director.PushScreenWithAddress("ui-screen-mailbox"));
    std::vector<mail::Message> letters;
    for (int i = 0; i < 500; i++)
        letters.push_back(std::make_shared<const mail::MessageModel>(
            mail::MessageModel{.Id = std::to_string(i),
                               .Subject = "Letter " + std::to_string(i),
                               .ExpirationDate = TimeService::UTCNow() + TimeSpan::FromDays(7)}));
    const auto show = [&] {
        game.Frame();
        game.screen->MakeList();
    };
    const bool isNew = state.range(0) != 0;
    const auto& shown = director.GetCurrentScreen()->Host()->Get<mail::MailboxViewModel>()->Messages();
    shown->Assign(isNew ? std::vector{letters[0]} : letters);
    show(); // warm-up: draws what is only drawn once
    for (auto _ : state)
    {
        if (isNew) shown->Assign(letters);
        show();
    }
}
BENCHMARK(FiveHundredLetters)->ArgName("new")->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(FiveHundredLetters)->ArgName("new")->Arg(0)->Iterations(100)->Unit(benchmark::kMillisecond);
