// patternGen: one entry of a help list: a scoring pattern's title, its explanation, what it is worth, and an example
// hand as a row of tiles in the player's choice of faces.
//
//     strip->title = item.key_title;
//     strip->SetLabel();
//     strip->show(item.pattern);   // "123m55z"
#pragma once

#include "engine/widgets/grid.h"
#include "engine/widgets/label.h"
#include "engine/widgets/sprite.h"

#include <string>

class patternGen : public Component {
public:
    std::string title, content, inputString, fan_unit;
    int fan = 0;         // none is shown for 0
    bool gen_now = true; // builds the strip at the next frame
    std::string normalstyle = "normalTile", numberstyle = "numberTile", specialstyle = "specialTile";
    Ref<SceneObject> tile2DTemplate;
    Ref<Label> titleLabel, contentLabel, fan_unit_Label, fanLabel;
    Ref<Grid> grid;

    void Init();
    void SetLabel();
    void gen();
    void clear();
    void show(const std::string &hand); // builds it only when it is another one

    // A face as a part of the texture that all faces of its style share: a strip is drawn in one go.
    struct TilePicture {
        TextureRef texture;
        Vec4 part{0, 0, 1, 1};
    };
    // By its path, "numberTile/FrontFaceA05"; without a texture when there is none.
    static TilePicture LoadTexture(const std::string &filename);

    void onFrame() override;

private:
    void addTile(int kind);
    std::string tileStyle = "normalTile"; // used last
};
