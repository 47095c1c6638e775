// The windows in which players choose the look of the table: the tile faces, the tile backs, the table cloth, and the finger
// that hides some drawn tiles until the player moves it away. A choice is saved on the device at once. New tile faces are also
// sent to the server when the player leaves their window.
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
    virtual int valueOf(int index) const { return index; } // the value that the button with this index selects
    virtual std::int32_t &setting() const = 0;

private:
    void selectChoice(int index);
};

class UI_SettingMJSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJSkins;
    Ref<Button> Button_MJSkinSpecial_Information, Button_MJSkinSpecial_Information2; // open web pages about special tile sets
    Ref<TweenAlpha> SkinInfo_Alpha1, SkinInfo_Alpha2; // make these buttons pulse while such a set is selected

    void Init() override;
    void Refesh() override;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJSkins; }
    int valueOf(int index) const override;
    std::int32_t &setting() const override;

private:
    void sendSettingAndLeave();
};

class UI_SettingMJBackSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJBackSkins;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJBackSkins; }
    std::int32_t &setting() const override;
};

class UI_SettingMJTableBackgroundSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_MJTableBackGroundSkins;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_MJTableBackGroundSkins; }
    std::int32_t &setting() const override;
};

class UI_SettingFingerSkin : public SkinWindow {
public:
    std::vector<Ref<Button>> Button_FingerSkins;

    Task BeforeClose(CloseState state) override;

protected:
    std::vector<Ref<Button>> choices() const override { return Button_FingerSkins; }
    std::int32_t &setting() const override;
};
