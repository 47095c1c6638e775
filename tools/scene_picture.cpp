// Draws a scene into a picture, with a window of it opened, so that a screen can be looked at without playing up to it.
//
//     scene_picture [--size 1280x720] [--language en-US] [--seconds 1] [--open WINDOW] SCENE.xml PICTURE.png
#include "base/files.h"
#include "engine/game_loop.h"

#include <cstdio>
#include <cstring>

int main(int count, char **words) {
    GameOptions options;
    options.picture = GameOptions::Offscreen;
    options.assets = {"assets/", "build/baked/"};
    std::string language = "zh-TW", window, files[2];
    double seconds = 1;
    int given = 0;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        const char *value = i + 1 < count ? words[i + 1] : "";
        if (word == "--size")
            std::sscanf(value, "%dx%d", &options.width, &options.height), ++i;
        else if (word == "--language")
            language = value, ++i;
        else if (word == "--seconds")
            seconds = std::atof(value), ++i;
        else if (word == "--open")
            window = value, ++i;
        else if (given < 2)
            files[given++] = word;
    }
    GameLoop game(options);
    const auto text = Files::current().read(files[0]);
    if (given < 2 || !text || !game.ready()) {
        std::fprintf(stderr, "usage: scene_picture [--size 1280x720] [--language en-US] [--seconds 1] [--open WINDOW] SCENE.xml PICTURE.png\n");
        return 2;
    }
    game.words.setLanguage(language);
    auto scene = game.scenes->files().parse(*text, files[0]);
    for (const std::string &error : scene.errors)
        std::fprintf(stderr, "%s\n", error.c_str());
    game.world.add(std::move(scene.objects));
    if (!window.empty())
        for (SceneObject *object : game.world.findObjects(window))
            object->setActive(true);
    for (double passed = 0; passed < seconds; passed += 1.0 / 30)
        game.step();
    return game.picture().savePng(files[1]) && scene.errors.empty() ? 0 : 1;
}
