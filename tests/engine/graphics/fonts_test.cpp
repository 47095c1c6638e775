#include "engine/graphics/fonts.h"

#include "base/utf8.h"

#include <gtest/gtest.h>

namespace {

struct FontsTest : testing::Test {
    Fonts fonts;
    TextStyle style;
    TextLayout layout;

    std::span<const PlacedGlyph> draw(std::string_view text, float density = 1) {
        fonts.layOut(text, style, {}, layout);
        return fonts.renderGlyphs(layout, style, density);
    }
};

TEST_F(FontsTest, GlyphsAreAlignedToPixelsAndNotScaled) {
    for (const float density : {0.667f, 1.0f, 1.37f})
        for (const TextEffect effect : {TextEffect::None, TextEffect::Shadow, TextEffect::Outline}) {
            style.effect = effect;
            const auto glyphs = draw("Evening 中文\nnext", density);
            EXPECT_EQ(glyphs.size(), effect == TextEffect::None ? 13u : 26u) << "each letter has a glyph, and another one for an effect; spaces have none";
            for (const PlacedGlyph &glyph : glyphs) {
                const Vec2 cornerInPixels = glyph.topLeft * density, sizeInPixels = glyph.size * density;
                EXPECT_LT(glm::distance(cornerInPixels, glm::round(cornerInPixels)), 0.001f);
                EXPECT_LT(glm::distance(sizeInPixels, Vec2(glyph.uv.z, glyph.uv.w) * static_cast<float>(glyph.texture->width())), 0.001f);
            }
        }
}

// The images of letters, the glyphs, are collected in large textures, the pages. Each frame shows 20 other Chinese characters (from U+4E00
// on), which would soon fill many pages.
TEST_F(FontsTest, DiscardsGlyphsThatAreNoLongerShown) {
    std::size_t maxPages = 0;
    style.size = 90;
    for (char32_t first = 0x4E00; first < 0x4E00 + 2000; first += 20) {
        fonts.discardUnusedGlyphs();
        std::string text;
        for (char32_t c = first; c < first + 20; ++c)
            appendCharacter(text, c);
        const std::uint32_t version = fonts.version();
        EXPECT_EQ(draw(text).size(), 20u);
        EXPECT_EQ(fonts.version(), version) << "a text of this frame has lost its letters";
        maxPages = std::max(maxPages, fonts.pageCount());
    }
    EXPECT_LE(maxPages, 4u);
    EXPECT_GT(maxPages, 1u) << "all texts fit on one page, so this test checks nothing";
}

// A page is a texture with the images of many letters. The version increases when glyphs are discarded, which must not happen in each frame.
TEST_F(FontsTest, KeepsTheGlyphsOfATextThatNeedsManyPages) {
    std::string text;
    for (char32_t c = 0x4E00; c < 0x4E00 + 300; ++c)
        appendCharacter(text, c);
    style.size = 150;
    const auto versionAfterFrames = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            fonts.discardUnusedGlyphs();
            draw(text);
        }
        return fonts.version();
    };
    const std::uint32_t version = versionAfterFrames(3);
    EXPECT_EQ(versionAfterFrames(5), version);
    EXPECT_GT(fonts.pageCount(), 4u);
}

} // namespace
