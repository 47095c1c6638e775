// Measures the main thread's work for a frame without the graphics driver: 300 visible widgets over a table with 144 tiles. Prints the
// time and the number of memory allocations per frame.
#include "engine/game_loop.h"
#include "engine/graphics/recording_renderer.h"
#include "engine/stage/camera.h"
#include "engine/stage/mesh_renderer.h"
#include "engine/widgets/label.h"
#include "engine/widgets/widget_system.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <new>

static std::atomic<long> allocations = 0;

// If these functions were inlined, the compiler would warn about mismatched new and delete.
[[gnu::noinline]] void *operator new(std::size_t size) {
    ++allocations;
    if (void *memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void *memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void *memory, std::size_t) noexcept {
    std::free(memory);
}

namespace {

constexpr int kFrames = 2000;

// 75 buttons with an icon, a caption and a badge each.
std::string widgets() {
    std::string text = "<scene><panel name='window'><object name='buttons'>";
    for (int i = 0; i < 75; ++i)
        text += "<text_button text='Button " + std::to_string(i) + "' icon='star' size='300 64' letters='32' at='" +
                std::to_string(i % 5 * 320 - 640) + " " + std::to_string(480 - i / 5 * 68) + "'><sprite sprite='badge' at='140 20' size='32'/></text_button>";
    return text + "</object></panel></scene>";
}

// Adds a 3D scene like that of the table: a camera, a light and 144 tiles. Each tile has three parts: its face, body and back.
void addTiles() {
    SceneObject &camera = SceneObject::create("Camera");
    camera.add<Camera>();
    camera.setPosition({0, 0.6f, -0.9f});
    camera.setAngles({35, 0, 0});
    SceneObject::create("Light").add<StageLight>();
    constexpr float kEdgeRadius = 0.002f, kBackDepth = 0.006f;
    const MeshRef tile = std::make_shared<Mesh>(Mesh::tile({0.03f, 0.04f, 0.024f}, kEdgeRadius, kBackDepth));
    const std::shared_ptr<Material> materials[] = {std::make_shared<Material>(), std::make_shared<Material>(), std::make_shared<Material>()};
    for (int i = 0; i < 144; ++i) {
        SceneObject &object = SceneObject::create("tile");
        object.setPosition({static_cast<float>(i % 18) * 0.03f - 0.27f, 0, static_cast<float>(i / 18) * 0.05f - 0.2f});
        auto &renderer = object.add<MeshRenderer>();
        renderer.setMesh(tile);
        for (int part = 0; part < 3; ++part)
            renderer.setMaterial(part, materials[part]);
    }
}

template <class Change>
void measure(GameLoop &game, const char *what, Change change) {
    for (int i = 0; i < 30; ++i) { // not measured, since the first frames also fill caches
        change(i);
        game.step();
    }
    const long previousAllocations = allocations;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < kFrames; ++i) {
        change(i);
        game.step();
    }
    const std::chrono::duration<double, std::milli> elapsed = std::chrono::steady_clock::now() - start;
    std::printf("%-44s %.3f ms, %.2f allocations\n", what, elapsed.count() / kFrames, static_cast<double>(allocations - previousAllocations) / kFrames);
}

} // namespace

int main() {
    GameOptions options;
    options.output = GameOptions::Headless;
    options.width = 1920;
    options.height = 1080;
    options.assets = {ASSETS, ASSETS "../build/baked/"};
    GameLoop game(options);
    auto scene = game.sceneLoader->files().parse(widgets(), "bench");
    for (const std::string &error : scene.errors)
        std::puts(error.c_str());
    game.world.add(std::move(scene.objects));
    addTiles();
    game.step(); // draws the frame that is counted here
    const RecordingRenderer::Counts &drawn = static_cast<const RecordingRenderer &>(Renderer::current()).lastFrame();
    std::printf("%zu widgets, %d draw calls for %d sprites and %d parts of 3D objects\n", Widget::allEnabled().size(), drawn.drawCalls,
                drawn.quads, drawn.instances);

    SceneObject &all = *game.world.findObject("buttons"), &one = *all.child(std::size_t{40});
    Label &label = *one.componentsBelow<Label>().front();
    measure(game, "nothing changes", [](int) {});
    measure(game, "one button moves", [&](int i) { one.setLocalPosition({0, i % 10, 0}); });
    measure(game, "everything moves", [&](int i) { all.setLocalPosition({0, i % 10, 0}); });
    measure(game, "a text changes", [&](int i) { label.setText(i % 2 ? "Odd" : "Even"); });
    measure(game, "an object appears and vanishes", [&](int i) { one.setActive(i % 2); });
}
