// ConnectionCalls: creates all requests to the game server. ConnectionManager runs them in batches:
//
//     ConnectionManager::Share->SetConnectionMethod(
//         {ConnectionCalls::ConnectServer_GetRecord_(mode, variant), ConnectionCalls::ConnectServer_PlaySingle_()},
//         ServerCallback(this, &UI_MainMenu::PlaySingleCallBack));
//
// The arguments of `with` are the payload of the request. reply_handler.cpp stores the replies.
#pragma once

#include "connection/server_call.h"
#include "data/records/game_mode.h"
#include "data/records/hex_name.h"
#include "data/records/mail.h"
#include "data/records/period.h"
#include "data/records/shop.h"
#include "rules/tile.h"

struct BattleDataInfo;

class ConnectionCalls {
public:
    using Text = const std::string &;
    using CodeCallback = std::function<void(std::optional<std::string> code, std::optional<std::string> expireDate)>;

    // --- Configuration and connection.
    static ServerCall ConnectServer_Get_Config_Server_() { return with(APIRequestFunc::Get_Config_Server); }
    static ServerCall ConnectServer_Get_Config_FuncOnOff_() { return with(APIRequestFunc::Get_Config_FuncOnOff); }
    static ServerCall ConnectServer_Get_Config_Game_() { return with(APIRequestFunc::Get_Config_Game); }
    static ServerCall ConnectServer_Check_Player_Location_() { return with(APIRequestFunc::Check_Ip); }
    static ServerCall ConnectServer_Check_Login_Connection_() { return with(APIRequestFunc::Check_Connection); }
    static ServerCall ConnectServer_Update_LastLogin_Version_() { return with(APIRequestFunc::UpdateLastLoginVersion); }
    static ServerCall ConnectServer_Update_LookNews_() { return with(APIRequestFunc::Update_Look_News); }

    // --- The account.
    static ServerCall ConnectServer_Login_() { return with(APIRequestFunc::Login); }
    static ServerCall ConnectServer_Recover_(Text p_id, Text p_pw) { return with(APIRequestFunc::Recover, p_id, p_pw); }
    static ServerCall ConnectServer_ReGenPassword_() { return with(APIRequestFunc::ReGenPassword); }
    static ServerCall ConnectServer_SetPassword_(Text password) { return with(APIRequestFunc::SetPassword, password); }
    static ServerCall ConnectServer_Get_ply_info_(int playerId) { return with(APIRequestFunc::Get_ply_info, playerId); }
    static ServerCall ConnectToServer_UseTransferCodeGetLogin_(Text code) { return with(APIRequestFunc::UseTransferCodeGetLogin, code); }
    static ServerCall ConnectToServer_SerialCodeInput_(Text pa, int pb, int pc, Text s_code) {
        return with(APIRequestFunc::SerialCode, pa, pb, pc, s_code);
    }

    // --- Records, scores and rankings.
    static ServerCall ConnectServer_GetRecordList_() { return with(APIRequestFunc::GetRecordList); }
    static ServerCall ConnectToServer_GetFanRecordList_() { return with(APIRequestFunc::GetFanList); }
    static ServerCall ConnectServer_GetScoreList_() { return with(APIRequestFunc::GetScoreList); }
    static ServerCall ConnectServer_GetRecord_(GameMode gameMode, MJ_TYPE mjType) { return with(APIRequestFunc::GetRecord, gameMode, mjType); }
    static ServerCall ConnectToServer_GetFanRecord_(GameMode gameMode, MJ_TYPE mjType) { return with(APIRequestFunc::GetFan, gameMode, mjType); }
    static ServerCall ConnectServer_GetScore_(GameMode gameMode, MJ_TYPE mjType) { return with(APIRequestFunc::GetScore, gameMode, mjType); }
    static ServerCall ConnectServer_GetLeaderboard_Exp_(GameMode gameMode, MJ_TYPE mjType) {
        return with(APIRequestFunc::GetLeaderboard_Exp, gameMode, mjType);
    }
    static ServerCall ConnectServer_GetLeaderboard_Score_(GameMode gameMode, MJ_TYPE mjType) {
        return with(APIRequestFunc::GetLeaderboard_Score, gameMode, mjType);
    }
    static ServerCall ConnectServer_GetLeaderboard_Score_Self_(GameMode gameMode, MJ_TYPE mjType) {
        return with(APIRequestFunc::GetLeaderboard_Score_Self, gameMode, mjType);
    }
    static ServerCall ConnectServer_GetLeaderboard_Exp_Self_() { return with(APIRequestFunc::GetLeaderboard_Exp_Self); }
    static ServerCall ConnectServer_GetLeaderboard_MjtypeLV_(GameMode gameMode, MJ_TYPE mjType) {
        return with(APIRequestFunc::GetLeaderboard_Exp_With_MjType, gameMode, mjType);
    }
    static ServerCall ConnectServer_GetLeaderboard_MjtypeLV_Self_(GameMode gameMode, MJ_TYPE mjType) {
        return with(APIRequestFunc::GetLeaderboard_Exp_With_MjType_Self, gameMode, mjType);
    }

    // --- The rankings of winning hands. A pattern king is the player who has won with the best hand that contains the pattern.
    static ServerCall ConnectServer_Get_Fan_Rank_Rank_ten_Fan_(MJ_TYPE mjtype) {
        return with(APIRequestFunc::Get_Fan_Daily_Rank_Ten_Fan, mjtype);
    }
    static ServerCall ConnectServer_Insert_FanRank_Record_(MJ_TYPE mj_type, const HexName &ply_name, int fan, Text fan_pattern, Text replay_string) {
        return with(APIRequestFunc::Insert_Fan_Temp_Rank_Record, mj_type, ply_name.hex(), fan, fan_pattern, replay_string);
    }
    static ServerCall ConnectServer_Get_FanRank_Player_ReplayString_(MJ_TYPE mjtype, Period period, int playerid, int fan, int stamp) {
        return with(APIRequestFunc::Get_Fan_Record_replay_string, mjtype, period, playerid, fan, stamp);
    }
    static ServerCall ConnectServer_Get_FanRank_Recent_Player_ReplayString_(MJ_TYPE mjtype, Period period, int playerid, int fan, int stamp) {
        return with(APIRequestFunc::Get_Fan_RecentRank_Record_replay_string, mjtype, period, playerid, fan, stamp);
    }
    static ServerCall ConnectServer_GetLeaderBoard_Fan_Rank_(Period period, MJ_TYPE mj_type) {
        return with(APIRequestFunc::Get_Fan_Rank_Record, period, mj_type);
    }
    static ServerCall ConnectServer_GetLeaderBoard_Fan_Top_Rank_(Period period, MJ_TYPE mj_type) {
        return with(APIRequestFunc::Get_Fan_Top_Rank_Record, period, mj_type);
    }
    static ServerCall ConnectServer_GetLeaderBoard_Fan_Recent_Rank_(Period period, MJ_TYPE mj_type) {
        return with(APIRequestFunc::Get_Fan_Recent_Rank_Record, period, mj_type);
    }
    static ServerCall ConnectServer_Get_PatternKing_LeaderBoard_(MJ_TYPE mjtype) { return with(APIRequestFunc::Get_Pattern_King_Rank, mjtype); }
    static ServerCall ConnectServer_Get_PatternKing_Top_LeaderBoard_(MJ_TYPE mjtype) {
        return with(APIRequestFunc::Get_Pattern_King_Top_Rank, mjtype);
    }
    static ServerCall ConnectServer_Get_PatternKing_ReplayString_(MJ_TYPE mjtype, int pattern_id) {
        return with(APIRequestFunc::Get_Pattern_King_Rank_Replay_string, mjtype, pattern_id);
    }
    static ServerCall ConnectServer_Send_PatternKIng_Record_(MJ_TYPE mjtype, int pattern_id, Text replay_string) {
        return with(APIRequestFunc::Insert_Pattern_King_Rank_Record, mjtype, pattern_id, replay_string);
    }
    static ServerCall ConnectServer_Get_PatternKing_Pattern_List_(MJ_TYPE mjtype) {
        return with(APIRequestFunc::Get_Pattern_King_Pattern_List, mjtype);
    }
    static ServerCall ConnectServer_CheckPlayerhighestrankPopupstate_() { return with(APIRequestFunc::HighestFanRankNotification); }

    // --- Mail and missions.
    static ServerCall ConnectServer_GetMailList_() { return with(APIRequestFunc::GetMailList); }
    static ServerCall ConnectServer_ReadMails_(const std::vector<std::int32_t> &mal_ids) {
        return with(APIRequestFunc::ReadMails, joinIds(mal_ids));
    }
    static ServerCall ConnectServer_DeleteMail_(int mal_id) { return with(APIRequestFunc::DeleteMails, mal_id); }
    static ServerCall ConnectServer_DeleteMail_(const std::vector<std::int32_t> &idList) {
        return with(APIRequestFunc::DeleteAllMails, joinIds(idList));
    }
    static ServerCall ConnectServer_ReceiveAttachment_(const db_ply_mail &mail) {
        return with(APIRequestFunc::ReceiveGift_SingleMail, mail.MAL_ID);
    }
    static ServerCall ConnectServer_ReceiveAttachment_(const std::vector<std::int32_t> &idList) {
        return with(APIRequestFunc::ReceiveGift_AllMails, joinIds(idList));
    }
    static ServerCall ConnectServer_GetStaticMissionList_() { return with(APIRequestFunc::GetStaticMissionList); }
    static ServerCall ConnectServer_GetMissionProgress_() { return with(APIRequestFunc::GetMissionProgress, 1); }
    static ServerCall ConnectServer_GetMissionProgressAchievement_() { return with(APIRequestFunc::GetMissionProgress, 2); }
    static ServerCall ConnectServer_ChageDailyMission_(int missionAutoID) { return with(APIRequestFunc::ChageDailyMission, missionAutoID); }
    static ServerCall ConnectServer_UpdateMission_(int MissionType, int MissionID, int Freq) {
        return with(APIRequestFunc::UpdateMissionProgress, MissionType, MissionID, Freq);
    }
    static ServerCall ConnectServer_ReceiveMissionReward_(int MissionType, int PLYMissionAutoID) {
        return with(APIRequestFunc::ReceiveMissionReward, MissionType, PLYMissionAutoID);
    }

    // --- The shop and the free coins.
    static ServerCall ConnectServer_GetShopItemTable_() { return with(APIRequestFunc::GetExtraShopItemTable); }
    static ServerCall ConnectServer_GetConditionShopItem_() { return with(APIRequestFunc::GetConditionShopItem); }
    static ServerCall ConnectServer_GetShopItemQuotaList_() { return with(APIRequestFunc::GetShopItemQuotaList); }
    static ServerCall ConnectServer_ShopItemConditionChecking_(int ItemPriceID) {
        return with(APIRequestFunc::ShopItemConditionChecking, ItemPriceID);
    }
    static ServerCall ConnectServer_GetFreeGiftStatus_() { return with(APIRequestFunc::GetFreeGiftStatus); }
    static ServerCall ConnectServer_ClaimDailyFreeCoin_() { return with(APIRequestFunc::ClaimDailyFreeCoin); }
    static ServerCall ConnectServer_Finish_Game_Look_RewardVideo_Bonus_() {
        return with(APIRequestFunc::PlaySingle_Look_Reward_Video_Free_Coin);
    }

    // --- Tournaments and events.
    static ServerCall ConnectToServer_GetMatchInfo_() { return with(APIRequestFunc::GetEventInfo); }
    static ServerCall ConnectServer_NameTourment_Get_Score_(int event_id, GameMode gamemode, MJ_TYPE mjtype) {
        return with(APIRequestFunc::GetNameTourment_Score, event_id, gamemode, mjtype);
    }
    static ServerCall ConnectServer_NameTourment_Get_ScoreRank_(int event_id, GameMode gamemode, MJ_TYPE mjtype) {
        return with(APIRequestFunc::GetNameTourment_Rank, event_id, gamemode, mjtype);
    }
    static ServerCall ConnectServer_NameTourment_Get_ScoreRank_Self_(int event_id) {
        return with(APIRequestFunc::GetNameTourment_Rank_Self, event_id);
    }
    static ServerCall ConnectServer_NameTourment_SerialCodeInputCheck_(int event_id, Text code) {
        return with(APIRequestFunc::CheckNameTourment_EnterCode, event_id, code);
    }
    static ServerCall ConnectServer_NameTourment_CheckPlayerSerialCodeState_(int event_id) {
        return with(APIRequestFunc::CheckNameTourment_CheckPlayerCodeState, event_id);
    }
    static ServerCall ConnectServer_NameTourment_GetActiveEvent_() { return with(APIRequestFunc::GetNameTourment_EventInformation); }
    static ServerCall ConnectServer_NameTourment_CheckPlayertourmentCountLimit_(int event_id) {
        return with(APIRequestFunc::CheckNameTourment_CheckPlayerTourCount, event_id);
    }
    static ServerCall ConnectServer_NameTourment_GetSpecialMessage_(int eventid, int lang) {
        return with(APIRequestFunc::GetNameTourment_EventSpecialMessage, eventid, lang);
    }
    static ServerCall ConnectServer_NameTourment_Get_ScoreGroupRank_(int event_id) {
        return with(APIRequestFunc::GetNameTourment_EventGroupRank, event_id);
    }
    static ServerCall ConnectServer_NameTourment_Get_ScoreGroupRank_Self_(int event_id) {
        return with(APIRequestFunc::GetNameTourment_EventGroupRank_Self, event_id);
    }
    static ServerCall ConnectServer_NameTourmenT_GetGroupScore_(int event_id) {
        return with(APIRequestFunc::GetNameTourment_EventGroupScore, event_id);
    }
    static ServerCall ConnectServer_GetSpecialEventDetail_() { return with(APIRequestFunc::GetSpecialEventDetail); }
    static ServerCall ConnectServer_GetSpecialEventPlayerPlayRecord_(int evt_id) {
        return with(APIRequestFunc::GetSpecialEventPlayerPlayRecord, evt_id);
    }
    static ServerCall ConnectServer_CheckSpecialEventPlayerInvateCode_(int eventid, Text invatecode) {
        return with(APIRequestFunc::CheckSpecialEventPlayerInvateCode, eventid, invatecode);
    }
    static ServerCall ConnectServer_UpdateSpecialEventPlayerPlayRecord_() {
        return with(APIRequestFunc::UpdateSpecialEventPlayerPlayRecord);
    }
    static ServerCall ConnectServer_GetSpecialEventRankRecord_() { return with(APIRequestFunc::GetSpecialEventRankRecord); }
    static ServerCall ConnectServer_GetSpecialEventPlayerCurrentRankRecord_(int eventid) {
        return with(APIRequestFunc::GetSpecialEventPlayerRankRecord, eventid);
    }
    static ServerCall ConnectServer_CheckSpecialEventPlayerCountLimit_(int event_id) {
        return with(APIRequestFunc::CheckSpecialEventPlayCountLimit, event_id);
    }
    static ServerCall ConnectServer_GetSpecialEventRankRecord_Limit100_() {
        return with(APIRequestFunc::GetSpecialEventRankRecord_Limit100);
    }
    static ServerCall ConnectServer_GetSpecialEventRankRacord_Player_() {
        return with(APIRequestFunc::GetAllSpecialEventRankRecord_ForSelf);
    }
    static ServerCall ConnectServer_GetSpecialEventPlayerRank_Single_() {
        return with(APIRequestFunc::GetSpecialEventRankRecord_PlayerSingle);
    }
    static ServerCall ConnectServer_GetSpecialEventGroupRankRecord_Limit100_() {
        return with(APIRequestFunc::GetSpecialEventRankGroupRecord_Limit100);
    }
    static ServerCall ConnectServer_GetSpecialEventRankRecord_Group_() {
        return with(APIRequestFunc::GetAllSpecialEventRankGroupRecord_ForSelf);
    }
    static ServerCall ConnectServer_GetSpecialEventGroupRank_Single_() {
        return with(APIRequestFunc::GetSpecialEventRankRecord_GroupSingle);
    }

    // --- Friend rooms and reports.
    static ServerCall ConnectServer_OpenRoom_() { return with(APIRequestFunc::OpenRoom); }
    static ServerCall ConnectServer_FriendJoinRoom_(int roomcode) { return with(APIRequestFunc::FriendJoinRoom, roomcode); }
    static ServerCall ConnectServer_TableJoinRoom_(int roomcode) { return with(APIRequestFunc::TableJoinRoom, roomcode); }
    static ServerCall ConnectServer_UpdateFriendRoomProgress_(int roomcode) {
        return with(APIRequestFunc::UpdateFriendRoomProgress, roomcode);
    }
    static ServerCall ConnectServer_UpdateFriendRoom_Mjtype_(int roomcode, MJ_TYPE mjtype) {
        return with(APIRequestFunc::UpdateFriendRoom_Mjtype, roomcode, mjtype);
    }
    static ServerCall ConnectServer_LeaveFriendRoom_(int roomcode, int position) {
        return with(APIRequestFunc::LeaveFriendRoom, roomcode, position);
    }
    static ServerCall ConnectServer_DisbandFriendRoom_(int roomcode) { return with(APIRequestFunc::DisbandFriendRoom, roomcode); }
    static ServerCall ConnectServer_Start_FriendRoom_Game_(int roomcode) { return with(APIRequestFunc::StartFriendRoomGame, roomcode); }
    static ServerCall ConnectServer_BUG_Report_(Text Bug_data, Text statement, int ply_lv, MJ_TYPE mjtype) {
        return with(APIRequestFunc::Send_Bug_Report, Bug_data, statement, mjtype, ply_lv);
    }
    static ServerCall ConnectServer_Get_BUG_Report_(int Bug_ID) { return with(APIRequestFunc::Get_Bug_Report, Bug_ID); }
    static ServerCall ConnectServer_GrantBonusItem_(int tarid, int amount) { return with(APIRequestFunc::BonusItemGrant, tarid, amount); }

    // --- Calls that read the player's data when they are sent, or that do more than store the reply.
    static ServerCall CreatePlayer_(const std::string &playerName);
    static ServerCall ConnectServer_CheckUpdateURL_(); // opens the game's page in the app store, even after an error
    static ServerCall ConnectToServer_PushSetting_();
    static ServerCall ConnectToServer_SdkBind_(int sdktype, Text ac); // ac: the account, its token and an optional second token, joined by "|"
    static ServerCall ConnectToServer_GetIdFromSdk_(int sdktype, Text ac);
    static ServerCall ConnectToServer_LoginWithSdk_(int sdktype, Text ac);
    static ServerCall ConnectToServer_GetTransferCode_(CodeCallback callBack); // receives no code if the player has no valid one
    static ServerCall ConnectToServer_NewTransferCode_(CodeCallback callBack);
    static ServerCall ConnectServer_GetMaiLsText_();
    static ServerCall ConnectServer_GetMissionText_();
    static ServerCall ConnectServer_GetShopItemText_();
    static ServerCall ConnectServer_GetEventText_();
    static ServerCall ConnectServer_Buy_ShopItem_(const ShopItem &item);
    static ServerCall ConnectServer_PlaySingle_();       // starts a match in the mode and variant that DataRoot holds
    static ServerCall ConnectServer_PlaySingleFinish_(); // uploads the match record of BattleData
    static ServerCall PlayFinish_Single_(std::shared_ptr<BattleDataInfo> info);
    static ServerCall ConnectServer_PlaySingleFinish_NonContinueUpload_(); // reports the interrupted match of the profile as abandoned
    static ServerCall ConnectServer_NameTourment_StartPlay_Single_(SingleGameModeType gamemodetype, MJ_TYPE mjtype, int event_id, int costtype, int costcount);

    // For requests without a function above. The parameters become the payload, joined by "#".
    static ServerCall Connection_(APIRequestFunc func, const std::vector<std::string> &parms);

private:
    template <class... Fields>
    static ServerCall with(APIRequestFunc func, const Fields &...fields) { return ServerCall::with(func, fields...); }
};
