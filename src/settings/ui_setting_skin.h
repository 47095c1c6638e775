// The windows in which the player chooses how the table looks: tile faces, tile backs, cloth, and the finger that feels a
// drawn tile. A choice is saved on the device at once; the tile faces are told to the server when the window closes.
#pragma once

#include "engine/widgets/sprite.h"
#include "engine/widgets/widget_tweens.h"
#include "foundation/ui/ui_control.h"

class SkinWindow : public UI_Control {
public:
    void Init() override;
    Task Show() override;
    virtual void Refesh();

protected:
    virtual std::vector<Ref<Button>> choices() const = 0;
    // What the choice at a place stands for, and the setting that holds it.
    virtual int valueOf(int index) const { return index; }
    virtual std::int32_t &chosen() const = 0;

private:
    void choose(int index);
};

class UI_SettingMJSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJSkins;
    Ref<Button> Button_MJSkinSpecial_Information, Button_MJSkinSpecial_Information2; // pages about the special sets
    Ref<TweenAlpha> SkinInfo_Alpha1, SkinInfo_Alpha2; // they pulse while such a set is chosen

    void Init() override;
    void Refesh() override;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJSkins; }
    int valueOf(int index) const override;
    std::int32_t &chosen() const override;

private:
    void tellServer();
};

class UI_SettingMJBackSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJBackSkins;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJBackSkins; }
    std::int32_t &chosen() const override;
};

class UI_SettingMJTableBackgroundSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJTableBackGroundSkins;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJTableBackGroundSkins; }
    std::int32_t &chosen() const override;
};

// At the table the new finger is there at once.
class UI_SettingFingerSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_FingerSkins;

    Task BeforeClose(CloseState state) override;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_FingerSkins; }
    std::int32_t &chosen() const override;
};
