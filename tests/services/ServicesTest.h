#pragma once
// The sample's player, logged in, for tests of services: what he asks the server is waited for.
//
//     TEST_F(Services, ...)
//     {
//         const auto battle = Await(Get<WorldService>().StartBattle("level_1_1", false, heroes));
//     }
#include "tests/support/SampleScreensTest.h"

class Services : public SampleGame
{
  protected:
    template <class T>
    static T& Get()
    {
        return *ServicesManager::Get<T>();
    }

    template <class T>
    T Await(Task<T> task)
    {
        Finish(task);
        return task.Get();
    }
};
