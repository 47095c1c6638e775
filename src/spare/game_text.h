// GameText: localised texts by number. Localize() returns the text whose key in the localisation tables is the name of the member.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The numbers are stored and sent, so new keys must be added at the end.
#define TEXT_KEYS(X) \
    X(DevTest) X(FanKorvane001) X(FanKorvane002) X(FanKorvane003) X(FanKorvane004) X(FanKorvane005) X(FanKorvane006) X(FanKorvane007) \
    X(FanKorvane008) X(FanKorvane009) X(FanKorvane010) X(FanKorvane011) X(FanKorvane012) X(FanKorvane013) X(FanKorvane014) X(FanKorvane015) \
    X(FanKorvane016) X(FanKorvane017) X(FanKorvane018) X(FanKorvane019) X(FanKorvane020) X(FanKorvane021) X(FanKorvane022) X(FanKorvane023) \
    X(FanKorvane024) X(FanKorvane025) X(FanKorvane026) X(FanKorvane027) X(FanKorvane028) X(FanKorvane029) X(FanKorvane030) X(FanKorvane031) \
    X(FanKorvane032) X(FanKorvane033) X(FanKorvane034) X(FanKorvane035) X(FanKorvane036) X(FanKorvane037) X(FanKorvane038) X(FanKorvane039) \
    X(FanKorvane040) X(FanKorvane041) X(FanKorvane042) X(FanKorvane043) X(FanKorvane044) X(FanKorvane045) X(FanKorvane046) X(FanKorvane047) \
    X(FanKorvane048) X(FanKorvane049) X(FanKorvane050) X(FanTAIWAN001) X(FanTAIWAN002) X(FanTAIWAN003) X(FanTAIWAN004) X(FanTAIWAN005) \
    X(FanTAIWAN006) X(FanTAIWAN007) X(FanTAIWAN008) X(FanTAIWAN009) X(FanTAIWAN010) X(FanTAIWAN011) X(FanTAIWAN012) X(FanTAIWAN013) \
    X(FanTAIWAN014) X(FanTAIWAN015) X(FanTAIWAN016) X(FanTAIWAN017) X(FanTAIWAN018) X(FanTAIWAN019) X(FanTAIWAN020) X(FanTAIWAN021) \
    X(FanTAIWAN022) X(FanTAIWAN023) X(FanTAIWAN024) X(FanTAIWAN025) X(FanTAIWAN026) X(FanTAIWAN027) X(FanTAIWAN028) X(FanTAIWAN029) \
    X(FanTAIWAN030) X(FanTAIWAN031) X(FanTAIWAN032) X(FanTAIWAN033) X(FanTAIWAN034) X(FanTAIWAN035) X(FanTAIWAN036) X(FanTAIWAN037) \
    X(FanTAIWAN038) X(FanTAIWAN039) X(FanTAIWAN040) X(FanTAIWAN041) X(FanTAIWAN042) X(FanTAIWAN043) X(FanTAIWAN044) X(FanTAIWAN045) \
    X(FanTAIWAN046) X(FanTAIWAN047) X(FanTAIWAN048) X(FanTAIWAN049) X(FanTAIWAN050) X(FanTAIWAN051) X(FanTAIWAN052) X(FanTAIWAN053) \
    X(FanTAIWAN054) X(FanTAIWAN055) X(FanTAIWAN056) X(FanTAIWAN057) X(FanTAIWAN058) X(FanTAIWAN059) X(FanTAIWAN060) X(FanTAIWAN061) \
    X(FanTAIWAN062) X(FanTAIWAN063) X(FanTAIWAN064) X(FanTAIWAN065) X(FanTAIWAN066) X(FanTAIWAN067) X(FanTAIWAN068) X(FanTAIWAN069) \
    X(FanTAIWAN070) X(FanTAIWAN071) X(FanTAIWAN072) X(FanTAIWAN073) X(FanTAIWAN074) X(FanTAIWAN075) X(FanTAIWAN076) X(FanTAIWAN077) \
    X(FanTAIWAN078) X(FanTAIWAN079) X(FanTAIWAN080) X(FanTAIWAN081) X(FanTAIWAN082) X(FanTAIWAN083) X(FanTAIWAN084) X(FanTAIWAN085) \
    X(FanTAIWAN086) X(FanTAIWAN087) X(FanTAIWAN088) X(FanTAIWAN089) X(FanTAIWAN090) X(FanTAIWAN091) X(FanTAIWAN092) X(FanTAIWAN093) \
    X(FanTAIWAN094) X(FanTAIWAN095) X(FanTAIWAN096) X(FanTAIWAN097) X(FanTAIWAN098) X(FanTAIWAN099) X(FanTAIWAN100) X(FanTAIWAN101) \
    X(FanTAIWAN102) X(FanZUNGJUNG001) X(FanZUNGJUNG002) X(FanZUNGJUNG003) X(FanZUNGJUNG004) X(FanZUNGJUNG005) X(FanZUNGJUNG006) \
    X(FanZUNGJUNG007) X(FanZUNGJUNG008) X(FanZUNGJUNG009) X(FanZUNGJUNG010) X(FanZUNGJUNG011) X(FanZUNGJUNG012) X(FanZUNGJUNG013) \
    X(FanZUNGJUNG014) X(FanZUNGJUNG015) X(FanZUNGJUNG016) X(FanZUNGJUNG017) X(FanZUNGJUNG018) X(FanZUNGJUNG019) X(FanZUNGJUNG020) \
    X(FanZUNGJUNG021) X(FanZUNGJUNG022) X(FanZUNGJUNG023) X(FanZUNGJUNG024) X(FanZUNGJUNG025) X(FanZUNGJUNG026) X(FanZUNGJUNG027) \
    X(FanZUNGJUNG028) X(FanZUNGJUNG029) X(FanZUNGJUNG030) X(FanZUNGJUNG031) X(FanZUNGJUNG032) X(FanZUNGJUNG033) X(FanZUNGJUNG034) \
    X(FanZUNGJUNG035) X(FanZUNGJUNG036) X(FanZUNGJUNG037) X(FanZUNGJUNG038) X(FanZUNGJUNG039) X(FanZUNGJUNG040) X(FanZUNGJUNG041) \
    X(FanZUNGJUNG042) X(FanZUNGJUNG043) X(FanZUNGJUNG044) X(FanZUNGJUNG045) X(lang) X(Position0) X(Position1) X(Position2) X(Position3) \
    X(FanCANTON001) X(FanCANTON002) X(FanCANTON003) X(FanCANTON004) X(FanCANTON005) X(FanCANTON006) X(FanCANTON007) X(FanCANTON008) \
    X(FanCANTON009) X(FanCANTON010) X(FanCANTON011) X(FanCANTON012) X(FanCANTON013) X(FanCANTON014) X(FanCANTON015) X(FanCANTON016) \
    X(FanCANTON017) X(FanCANTON018) X(FanCANTON019) X(FanCANTON020) X(FanCANTON021) X(FanCANTON022) X(FanCANTON023) X(FanCANTON024) \
    X(FanCANTON025) X(FanCANTON026) X(FanCANTON027) X(FanCANTON028) X(FanCANTON029) X(FanCANTON030) X(FanTW16001) X(FanTW16002) \
    X(FanTW16003) X(FanTW16004) X(FanTW16005) X(FanTW16006) X(FanTW16007) X(FanTW16008) X(FanTW16009) X(FanTW16010) X(FanTW16011) \
    X(FanTW16012) X(FanTW16013) X(FanTW16014) X(FanTW16015) X(FanTW16016) X(FanTW16017) X(FanTW16018) X(FanTW16019) X(FanTW16020) \
    X(FanTW16021) X(FanTW16022) X(FanTW16023) X(FanTW16024) X(FanTW16025) X(FanTW16026) X(FanTW16027) X(FanTW16028) X(FanTW16029) \
    X(FanTW16030) X(FanTW16031) X(FanTW16032) X(FanTW16033) X(SpriteName_DrawGame) X(System_GameStart) X(System_Recover) \
    X(System_NewVersion_Title) X(System_NewVersion_Content) X(System_MinVersion_Title) X(System_MinVersion_Content) X(System_Loading_Title) \
    X(System_Loading_Content) X(System_LoadingAds_Title) X(System_LoadingAds_Content) X(System_Connection_Title) \
    X(System_Connection_Content) X(System_ConnectionFail) X(System_ConnectionError_InvalidUserName_Title) \
    X(System_ConnectionError_InvalidUserName_Content) X(System_ConnectionError_UserNameAlreadyExists_Title) \
    X(System_ConnectionError_UserNameAlreadyExists_Content) X(System_ConnectionError_WrongVersion_Title) \
    X(System_ConnectionError_WrongVersion_Content) X(System_ConnectionError_Unknown_Title) X(System_ConnectionError_Unknown_Content) \
    X(System_ConnectionError_RetryLimit_Title) X(System_ConnectionError_RetryLimit_Content) X(System_Continue_Title) \
    X(System_Continue_Content) X(System_Quit_Title) X(System_Quit_Content) X(System_ContinueLastGame_Title) \
    X(System_ContinueLastGame_Content) X(System_Profile) X(System_PetternRecord) X(System_Mail_Title) X(System_Mail_Number) \
    X(System_Mail_Receive) X(System_Mail_ReceiveAll) X(System_Mail_Delete) X(System_Mail_DeleteAll) X(System_Mail_Delete_Warning_Notice) \
    X(System_Mail_Cannot_Delete) X(System_Gold) X(System_Coin) X(System_Tips) X(System_Packet) X(System_Setting) X(System_LanguageSetting) \
    X(System_PlayingSetting) X(System_PlayingSetting_Angle) X(System_PlayingSetting_Speed) X(System_PlayingSetting_BGM) \
    X(System_PlayingSetting_SFX) X(System_PlayingSetting_Dump) X(System_PlayingSetting_Vibrate) X(System_PlayingSetting_VoiceSex) \
    X(System_PlayingSetting_Open) X(System_PlayingSetting_Close) X(System_PlayingSetting_Male) X(System_PlayingSetting_Female) \
    X(System_SkinSetting) X(System_SkinBackSetting) X(System_Guide) X(System_Mahjong) X(System_GameMode) X(System_MJType_Choose) \
    X(System_Free) X(System_Paid) X(System_Day) X(System_MailAttachment) X(System_AdvExchangeItem) X(System_BuyItemSuccess) \
    X(System_CreateName) X(System_Name) X(System_Comfirm) X(System_CreateNameNotice) X(System_Cancel) X(System_CreateAccount) \
    X(System_CreateAccount_GuestCreate) X(System_CreateAccount_FacebookCreate) X(System_CreateAccount_FacebookCreate_B) \
    X(System_CreateAccount_FacebookCreate_label) X(System_CreateAccount_GuestCreate_Notice) X(System_CreateAccount_FacebookCreate_Notice) \
    X(System_CreateAccount_FacebookCreate_Title) X(System_CreateAccount_GuestCreate_Notice_Button_Yes) \
    X(System_CreateAccount_GuestCreate_Notice_Button_No) X(System_CreateAccount_AppleSignInCreate) X(System_Setting_Facebook_Binging_label) \
    X(System_Setting_Facebook_Binging_label_B) X(System_Setting_Facebook_Binging_Content) X(System_Setting_Facebook_Binging_Content_Error) \
    X(System_Setting_Facebook_Recover_label) X(System_Setting_Facebook_Recover_label_B) X(System_Setting_AppleSignIn_Binging_label) \
    X(System_Setting_AppleSignIn_Binging_label_B) X(System_Setting_AppleSignIn_Binging_Content) \
    X(System_Setting_AppleSignIn_Binging_Content_Error) X(System_Setting_AppleSignIn_Recover_label) \
    X(System_Setting_AppleSignIn_Recover_label_B) X(System_CreateAccount_FacebookCreate_NewAccount) \
    X(System_CreateAccount_AppleCreate_NewAccount) X(System_CreateAccount_SdkLogin_RecoverSuccess) \
    X(System_CreateAccount_AppleSignIn_DeviceNotsupport) X(System_No_Bind_Record_Message_Title) X(System_No_Bind_Record_Message_Content) \
    X(System_Facebook_Share_Button_Label) X(System_Langauge_Comfirm_Title) X(System_Langauge_Comfirm_Content) \
    X(System_CreateName_Comfirm_Title) X(System_CreateName_Comfirm_Content) X(System_Result_Tilte) X(System_Result_No1) X(System_Result_No2) \
    X(System_Result_No3) X(System_Result_No4) X(System_Pattern) X(System_Instruction_Pattern) X(System_Instruction_Pattern_Canton) \
    X(System_Instruction_Fan_List) X(System_Instruction_Rules) X(System_Instruction_MJ_Words) X(System_Fan_Record_Title) \
    X(System_Times_Unit) X(System_Turn_Unit) X(System_Rank_Unit) X(System_Points_Unit) X(System_Personal_Title) X(System_Personal_Data1) \
    X(System_Personal_Data2) X(System_Personal_Data3) X(System_Personal_Data4) X(System_Personal_Data5) X(System_Personal_Data6) \
    X(System_Personal_Data7) X(System_Personal_Data8) X(System_Personal_Data9) X(System_Personal_Data14) X(System_Personal_Data15) \
    X(System_Personal_Data16) X(System_MJType_KRV) X(System_MJType_Canton) X(System_MJType_TW16) X(System_MJType_Taiwan) \
    X(System_player_Exp_Title) X(System_Rank) X(System_player_exp_get) X(System_player_Exp_Result_No1) X(System_player_Exp_Result_No2) \
    X(System_player_Exp_Result_No3) X(System_player_Exp_Result_No4) X(System_Shop) X(System_Shop_FreeCoin) X(System_Shop_FreeCoin_Title) \
    X(System_Shop_FreeCoin_Description) X(System_Shop_FreeCoin_Skip_The_ADS_MessageBox_Title) \
    X(System_Shop_FreeCoin_Skip_The_ADS_MessageBox_Content) X(System_Shop_FreeCoin_Finish_Watch_The_ADS_MessageBox_Title) \
    X(System_Shop_FreeCoin_Finish_Watch_The_ADS_MessageBox_Content) X(System_Shop_FreeCoin_Fail_The_ADS_MessageBox_Title) \
    X(System_Shop_FreeCoin_Fail_The_ADS_MessageBox_Content) X(System_Shop_ItemDescription) X(System_AttachmentReceive) \
    X(System_InAppPurchaseError_Title) X(System_InAppPurchaseError_Content) X(System_VipContinue_Title) X(System_VipContinue_Cotent) \
    X(System_BuyVIP_Title) X(System_BuyVIP_Cotent) X(System_Recover_PlayerID_Empty_Title) X(System_Recover_PlayerID_Empty_Content) \
    X(System_FeatureNotReady_Title) X(System_FeatureNotReady_Content) X(System_SetPasswordSuccess_Title) \
    X(System_SetPasswordSuccess_Content) X(System_PurchaseSuccess_Title) X(System_PurchaseSuccess_Content) \
    X(System_GameMode_LevelConditionNotClear_Title) X(System_GameMode_LevelConditionNotClear_Content) X(System_GameMode_CoinNotEnough_Title) \
    X(System_GameMode_CoinNotEnough_Content) X(System_Facebook_BindingFail_Title) X(System_Facebook_BindingFail_Content) \
    X(System_AlreadyBind_Message_Title) X(System_AlreadyBind_Message_Content) X(System_Facebook_Transfer_Title) \
    X(System_Facebook_Transfer_Success_Title) X(System_Facebook_Transfer_Success_Content) X(System_Apple_Transfer_Success_Title) \
    X(System_Apple_Transfer_Success_Content) X(System_Facebook_Transfer_Notice_Title) X(System_Facebook_Transfer_Notice_Content) \
    X(System_Facebook_Transfer_LastDeciveGamePlaying_Warning_Notice_Title) \
    X(System_Facebook_Transfer_LastDeciveGamePlaying_Warning_Notice_Content) X(System_Note_NoMatchOpening_TItle) \
    X(System_Note_NoMatchOpening_Content) X(System_Ranking_NoPlayer_Title) X(System_Ranking_NoPlayer_Content) X(System_Ranking_Title_Label) \
    X(System_Ranking_Rank) X(System_Ranking_PLY_Name) X(System_Ranking_PLY_LV) X(System_Ranking_PLY_Score) \
    X(System_Ranking_LV_Rank_Button_Label) X(System_Ranking_LV_Rank_In_Mjtype_Button_Label) X(System_Ranking_Score_Rank_Button_Label) \
    X(System_Ranking_Score_Rank_KRV_Button_Label) X(System_Ranking_Score_Rank_CT_Button_Label) X(System_Ranking_Score_Rank_Player_8_round_) \
    X(result_Button_Label) X(System_Ranking_Score_Rank_Player_8_round_result_title) X(System_Ranking_Score_Rank_Player_8_round_result_round) \
    X(System_Ranking_Score_Rank_Player_8_round_result_point) X(System_Ranking_Score_Rank_Player_8_round_result_total) \
    X(System_Ranking_Score_Rank_Player_8_round_result_highest_total) X(System_Ranking_Score_Rank_Player_8_round_result_finishgame_title) \
    X(Message_Box_Fan_Rank_Watch_Pattern_Title) X(Message_Box_Fan_Rank_Watch_Pattern_Content) \
    X(Message_Box_Fan_Rank_Ready_For_Watch_Record_Title) X(Message_Box_Fan_Rank_Ready_For_Watch_Record_Content) \
    X(UI_Fan_Rank_Daily_Main_Title) X(UI_Fan_Rank_Weekly_Main_Title) X(UI_Fan_Rank_Monthly_Main_Title) X(UI_Fan_Rank_Daily_Title) \
    X(UI_Fan_Rank_Weekly_Title) X(UI_Fan_Rank_Monthly_Title) X(UI_Fan_Rank_Recent_Daily_Title) X(UI_Fan_Rank_Recent_Weekly_Title) \
    X(UI_Fan_Rank_Recent_Monthly_Title) X(UI_Fan_Rank_Recent_Daily_Button_Label) X(UI_Fan_Rank_Recent_Weekly_Button_Label) \
    X(UI_Fan_Rank_Recent_Monthly_Button_Label) X(UI_Fan_Rank_Recent_Date) X(UI_Fan_Rank_Recent_Week_of_Year) X(UI_Fan_Rank_Top_Daily_Title) \
    X(UI_Fan_Rank_Top_Weekly_Title) X(UI_Fan_Rank_Top_Monthly_Title) X(UI_Fan_Rank_Top_Daily_Button_Label) \
    X(UI_Fan_Rank_Top_Weekly_Button_Label) X(UI_Fan_Rank_Top_Monthly_Button_Label) X(UI_Fan_Rank_Top_Times) X(Replay_UI_Panel_Title) \
    X(Replay_UI_Panel_Delete_Button_Label) X(Replay_UI_Panel_Play_Button_Label) X(Replay_UI_Panel_Replay_Count_Title_Label) \
    X(Replay_UI_Panel_List_Item_Delete_Button_Label) X(Replay_UI_Panel_List_Item_Play_Button_Label) X(System_Personal_Replay_Button) \
    X(Message_Box_Save_Replay_Title) X(Message_Box_Save_Replay_Content) X(Message_Box_Save_Replay_Cancel_Title) \
    X(PlayerReplayRecordEmpty_Message) X(PlayerMailRecordEmpty_Message) X(Message_Box_NO_Ads_Save_Replay_Title) \
    X(Message_Box_NO_Ads_Save_Replay_Content) X(Message_Box_NO_Ads_Save_Replay_Cancel_Title) X(UI_NameTourment_SponsorName) \
    X(System_Ranking_Score_Rank_Player_current_round_result_title) X(System_NameTourment_GroupRank_Title) \
    X(System_NameTourment_GroupRank_GroupName_Title) X(System_NameTourment_GroupRank_MemberName_Title) X(Syetem_SettingAccountBinding_Title) \
    X(Syetem_SettingAccountRecover_Title) X(System_SettingChiStyle_Title) X(System_SettingChiStyle_Button_Classic) \
    X(System_SettingChiStyle_Button_Detail) X(System_SettingChiStyle_Button_Settingapplied_Message) X(System_ChiPanel_Description) \
    X(UI_Button_Information_Special2_Text) X(System_Setting_GetTransferCode) X(UI_Message_TransferCode_Code) \
    X(UI_Message_TransferCode_ExpireDate) X(UI_Message_TransferCode_InvalidCode) X(UI_Message_TransferCode_TransferSuccess) \
    X(UI_Message_TransferCode_GetFailure) X(System_TransferCodeLogin) X(System_LatestNews) X(System_SkipToday)

#define TEXT_KEY_MEMBER(name) name,
enum class TextKey : std::int32_t { TEXT_KEYS(TEXT_KEY_MEMBER) };
#undef TEXT_KEY_MEMBER

std::string_view textKeyName(TextKey key);

class GameText {
public:
    static std::string Localize(TextKey key); // in the current language
};
