// DeveloperCalls: a window whose buttons send test requests to the game server. Unlike the game's requests, they show neither a loading box
// nor error messages and are not retried. The window shows the log, which contains their results. The server only accepts most of them if it
// was started for developers.
#pragma once

#include "connection/server_call.h"
#include "developer/developer_window.h"

#include <memory>

class DeveloperCalls : public DeveloperWindow {
public:
    static constexpr int LoopCountLimit = 10;
    static constexpr float kLoadTestSeconds = 10; // how long a load test takes
    bool LoopTesting = false;
    int LoopCount = 0;                                                   // how many workers have ever been started; a second load test starts none
    std::shared_ptr<API_Result> result = std::make_shared<API_Result>(); // of the latest call

    Task SAMPLE() { return Run(ServerCall::with(APIRequestFunc::Unknown)); }
    Task SendMailToSelf(std::string title, std::string content, std::string attachment, int keepDay);
    Task AddDummy_ply_record();
    Task AddDummy_fanlist();
    Task LoopTest();

    void Test_SendMailToSelf() { start(SendMailToSelf("Test", "Hello", "AAA", 7)); }
    void Test_PlayFinish_Single(); // reports the end of an invented match, which the server counts like a real one
    void Test_GetTransferCode();
    void Test_NewTransferCode();
    void Test_TransferCodeLoginIn(); // signs in to the account of the transfer code in the settings

    void onStart() override;

private:
    Task Run(ServerCall call);
    Task LoopTest2(int MissionType, int ActionType, int Stage, int Freq, int Completed);
    Task LoopWorker();
};
