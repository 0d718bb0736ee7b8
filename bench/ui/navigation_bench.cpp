// A reply from the server changes ten balances, and the navigation bar checks only once whether its buttons need a dot:
// with 500 heroes each check costs milliseconds.
#include "bench/ui/ManyHeroes.h"
#include "services/wallet/WalletService.h"
#include "widgets/NavigationController.h"
#include <benchmark/benchmark.h>

static void BarAfterTenBalances(benchmark::State& state)
{
    ManyHeroes toolkit;
    Copy(*toolkit.assets->LoadNow<engine::Template>("bar-navigation")->Root(), toolkit.canvas);
    for (int i = 0; i < 10; i++) toolkit.Frame();
    for (auto _ : state)
    {
        for (int i = 0; i < 10; i++) CurrencyChanged::Fire("soft_currency", i);
        toolkit.Frame();
    }
}
BENCHMARK(BarAfterTenBalances)->Unit(benchmark::kMillisecond);
