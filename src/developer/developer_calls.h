// DeveloperCalls: requests that try the game server out by hand, from a window of the developers' panel. They run beside
// the game's own batches: without a loading box, a message or a second try. What came of them is in the log, which the
// window shows. The server answers most of them only when it was started for developers.
#pragma once

#include "connection/server_call.h"
#include "developer/developer_window.h"

#include <memory>

class DeveloperCalls : public DeveloperWindow {
public:
    static constexpr int LoopCountLimit = 10;
    static constexpr float kLoadSeconds = 10; // a load test ends by itself
    bool LoopTesting = false;
    int LoopCount = 0; // workers that were ever started: a second test of the same window has none
    std::shared_ptr<API_Result> result = std::make_shared<API_Result>(); // of the newest call

    Task SAMPLE() { return Run(ServerCall::with(APIRequestFunc::Unknown)); }
    Task SendMailToSelf(std::string title, std::string content, std::string attachment, int keepDay);
    Task AddDummy_ply_record();
    Task AddDummy_fanlist();
    Task LoopTest();

    void Test_SendMailToSelf() { start(SendMailToSelf("Test", "Hello", "AAA", 7)); }
    void Test_PlayFinish_Single(); // a made-up match, booked like a real one
    void Test_GetTransferCode();
    void Test_NewTransferCode();
    void Test_TransferCodeLoginIn(); // the device takes over the account of the settings' code

    void onStart() override;

private:
    Task Run(ServerCall call);
    Task LoopTest2(int MissionType, int ActionType, int Stage, int Freq, int Completed);
    Task LoopWorker();
};
