#include "engine/graphics/quad_list.h"
#include "engine/graphics/recording_renderer.h"

#include <gtest/gtest.h>

#include <random>

namespace {

TexturedQuad quad(Texture *texture, Vec2 low, Vec2 high, std::uint32_t color = 0) {
    return {texture, {{{low, {}, color}, {{high.x, low.y}, {}, color}, {high, {}, color}, {{low.x, high.y}, {}, color}}}};
}

struct QuadListTest : testing::Test {
    RecordingRenderer renderer;
    std::vector<TextureRef> textures{renderer.createTarget(1, 1), renderer.createTarget(1, 1), renderer.createTarget(1, 1)};
    QuadList list;
};

// Remembers the topmost colour at a grid of points when rectangles are drawn one after the other.
class Canvas {
public:
    void draw(Vec2 low, Vec2 high, std::uint32_t color) {
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x)
                if (const Vec2 point = Vec2(x, y) * 7.0f; point.x >= low.x && point.x < high.x && point.y >= low.y && point.y < high.y)
                    colors_[y * kSize + x] = color;
    }
    bool operator==(const Canvas &) const = default;

private:
    static constexpr int kSize = 60;
    std::vector<std::uint32_t> colors_ = std::vector<std::uint32_t>(kSize * kSize);
};

// Quads with the same texture are drawn together, as a batch. That changes their order, which must not be visible where they overlap.
TEST_F(QuadListTest, BatchesLookAsIfTheQuadsWereDrawnInOrder) {
    std::mt19937 random(7);
    const auto randomBelow = [&](int limit) { return static_cast<float>(random() % static_cast<unsigned>(limit)); };
    for (int round = 0; round < 40; ++round) {
        Canvas expected, actual;
        list.clear();
        for (std::uint32_t i = 1; i <= 60; ++i) {
            const Vec2 low(randomBelow(400) - 20, randomBelow(400) - 20), high = low + Vec2(randomBelow(90), randomBelow(90));
            const TexturedQuad newQuad = quad(textures[random() % 3].get(), low, high, i);
            list.add({&newQuad, 1});
            expected.draw(low, high, i);
        }
        for (const QuadBatch &batch : list.batches())
            for (std::size_t i = 0; i < batch.indices.size(); i += 6) { // two triangles for each quad
                const QuadVertex *corners = &list.vertices()[batch.indices[i]];
                actual.draw(corners[0].position, corners[2].position, corners[0].color);
            }
        ASSERT_EQ(actual, expected) << "round " << round;
    }
}

// The buttons do not overlap, so all of them can be drawn first, and then all texts, which have another texture.
TEST_F(QuadListTest, ManyButtonsWithTextNeedOnlyTwoBatches) {
    for (int i = 0; i < 60; ++i) {
        const Vec2 topLeft(i % 6 * 300, i / 6 * 100);
        const TexturedQuad buttonAndText[] = {quad(textures[0].get(), topLeft, topLeft + Vec2(280, 90)),
                                              quad(textures[1].get(), topLeft + Vec2(40, 20), topLeft + Vec2(200, 60))};
        list.add(buttonAndText);
    }
    EXPECT_EQ(list.batches().size(), 2u);
}

} // namespace
