// WWWCaller: waits for a web request on behalf of whoever may be gone by then.
//
//     WWWCaller::get().SendRequest(WWWExtension::CreateJsonBodyRequest(address, "{}"), [](const WebReply &reply) { … });
//
// WWWExtension: requests that carry a form or a JSON text.
#pragma once

#include "engine/platform/network.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/shared_instance.h"

#include <map>

class WWWCaller : public Component {
public:
    using Heard = std::function<void(const WebReply &reply)>;
    static SharedInstance<WWWCaller> Share;
    static WWWCaller &get(); // makes one where there is none

    void SendRequest(WebRequest request, Heard callback); // not called after a failure, which is logged
    void onCreate() override { Share.registerFirst(*this); }

private:
    static Task WaitForResponse(WebRequest request, Heard callback);
};

class WWWExtension {
public:
    static WebRequest ToWWWForm(const std::string &url, const std::map<std::string, std::string> &kvp);
    static WebRequest CreateJsonBodyRequest(const std::string &url, const std::string &json); // what is not ASCII becomes "?"
};
