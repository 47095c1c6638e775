// WWWCaller: sends web requests and waits for the replies. The object that sent the request can be destroyed in the meantime.
//
//     WWWCaller::get().SendRequest(WWWExtension::CreateJsonBodyRequest(address, "{}"), [](const WebReply &reply) { … });
//
// WWWExtension: creates requests with a form or a JSON text.
#pragma once

#include "engine/platform/network.h"
#include "engine/scene/scene_class.h"
#include "engine/scene/shared_instance.h"

#include <map>

class WWWCaller : public Component {
public:
    using ReplyCallback = std::function<void(const WebReply &reply)>;
    static SharedInstance<WWWCaller> Share;
    static WWWCaller &get(); // creates the object at the first use

    void SendRequest(WebRequest request, ReplyCallback callback); // errors are logged, and the callback is not called
    void onCreate() override { Share.registerFirst(*this); }

private:
    static Task WaitForResponse(WebRequest request, ReplyCallback callback);
};

class WWWExtension {
public:
    static WebRequest ToWWWForm(const std::string &url, const std::map<std::string, std::string> &kvp);
    static WebRequest CreateJsonBodyRequest(const std::string &url, const std::string &json); // characters outside ASCII become "?"
};
