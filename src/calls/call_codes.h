// The functions that the game server offers and the errors that it returns, with their numbers in requests and replies. Some
// names are misspelled and have to stay so.
#pragma once

#include "base/enum_names.h"

#include <cstdint>

#define API_REQUEST_FUNCS(X) \
    X(Unknown, 400) X(Get_Config_Server, 600) X(Get_Config_FuncOnOff, 601) X(Get_Config_Game, 602) X(CreatePlayer, 700) X(Login, 701) \
    X(Recover, 702) X(ReGenPassword, 703) X(BindSdkAc, 704) X(GetIdFromSdk, 705) X(SetPassword, 706) X(Get_ply_info, 707) \
    X(PushSetting, 708) X(GetSetting, 709) X(UpdateLastLoginVersion, 710) X(LoginwithSdk, 770) X(GetTransferCode, 771) \
    X(NewTransferCode, 772) X(UseTransferCodeGetLogin, 773) X(GetMailTemplateList, 800) X(GetMailList, 801) X(ReadMails, 802) \
    X(DeleteMails, 803) X(DeleteAllMails, 804) X(ReceiveGift_SingleMail, 805) X(ReceiveGift_AllMails, 806) X(PlayGame_Single, 900) \
    X(PlayGame_Online, 901) X(PlayFinish_Single, 950) X(PlayFinish_Online, 951) X(PlaySingle, 990) X(PlaySingleFinish, 991) \
    X(GetStaticMissionList, 1000) X(GetMissionText, 1001) X(GetMissionProgress, 1002) X(ChageDailyMission, 1003) \
    X(UpdateMissionProgress, 1004) X(ReceiveMissionReward, 1005) X(GetRecordList, 1200) X(GetFanList, 1201) X(GetScoreList, 1202) \
    X(GetRecord, 1203) X(GetFan, 1204) X(GetScore, 1205) X(GetLeaderboard_Exp, 1206) X(GetLeaderboard_Score, 1207) \
    X(GetLeaderboard_Score_Self, 1208) X(GetLeaderboard_Exp_Self, 1209) X(GetLeaderboard_Exp_With_MjType, 1210) \
    X(GetLeaderboard_Exp_With_MjType_Self, 1211) X(BuyItem_Advice, 1300) X(GetFreeItemFromVideo, 1301) X(GetExtraShopItemTable, 1500) \
    X(GetConditionShopItem, 1501) X(GetShopItemQuotaList, 1502) X(GetShopItemText, 1503) X(ShopItemConditionChecking, 1504) \
    X(BuyShopItem, 1505) X(GetFreeGiftStatus, 1600) X(ClaimDailyFreeCoin, 1601) X(PlaySingle_Look_Reward_Video_Free_Coin, 1602) \
    X(GetEventInfo, 1700) X(GetEventText, 1701) X(SerialCode, 1800) X(GetUpdateURL, 2000) X(Update_Look_News, 2001) X(OpenRoom, 2100) \
    X(FriendJoinRoom, 2101) X(TableJoinRoom, 2102) X(UpdateFriendRoomProgress, 2103) X(UpdateFriendRoom_Mjtype, 2104) \
    X(LeaveFriendRoom, 2105) X(DisbandFriendRoom, 2106) X(StartFriendRoomGame, 2107) X(Check_Ip, 2200) X(Send_Bug_Report, 2300) \
    X(Update_Bug_Report, 2301) X(Get_Bug_Report, 2302) X(Get_Fan_Daily_Rank_Ten_Fan, 2400) X(Insert_Fan_Temp_Rank_Record, 2401) \
    X(Get_Fan_Record_replay_string, 2402) X(Get_Fan_Rank_Record, 2403) X(Get_Fan_Top_Rank_Record, 2404) X(Get_Fan_Recent_Rank_Record, 2405) \
    X(Get_Fan_RecentRank_Record_replay_string, 2406) X(Get_Pattern_King_Rank, 2500) X(Get_Pattern_King_Top_Rank, 2501) \
    X(Get_Pattern_King_Rank_Replay_string, 2502) X(Insert_Pattern_King_Rank_Record, 2503) X(Get_Pattern_King_Pattern_List, 2504) \
    X(Check_Connection, 2600) X(GetNameTourment_Score, 2700) X(GetNameTourment_Rank, 2701) X(GetNameTourment_Rank_Self, 2702) \
    X(CheckNameTourment_EnterCode, 2703) X(CheckNameTourment_CheckPlayerCodeState, 2704) X(InsertPlayerStartPlayRecord, 2705) \
    X(GetNameTourment_EventInformation, 2706) X(CheckNameTourment_CheckPlayerTourCount, 2707) X(GetNameTourment_EventNameByLangage, 2708) \
    X(GetNameTourment_EventSpecialMessage, 2709) X(GetNameTourment_EventGroupRank, 2710) X(GetNameTourment_EventGroupRank_Self, 2711) \
    X(GetNameTourment_EventGroupScore, 2712) X(GetNameTourment_EventInformation_Group, 2713) X(NameTourment_PlaySingle, 2750) \
    X(NameTourment_PlaySingle_Finish, 2751) X(NameTourmant_PlayOnline, 2752) X(NameTourmant_PlayOnline_Finish, 2753) \
    X(GetSpecialEventDetail, 2800) X(GetSpecialEventPlayerPlayRecord, 2801) X(CheckSpecialEventPlayerInvateCode, 2802) \
    X(UpdateSpecialEventPlayerPlayRecord, 2803) X(GetSpecialEventRankRecord, 2804) X(GetSpecialEventPlayerRankRecord, 2805) \
    X(SpecialEventPlayerFinishGame, 2806) X(CheckSpecialEventPlayCountLimit, 2807) X(GetSpecialEventRankRecord_Limit100, 2808) \
    X(GetAllSpecialEventRankRecord_ForSelf, 2809) X(GetSpecialEventRankRecord_PlayerSingle, 2810) \
    X(GetSpecialEventRankGroupRecord_Limit100, 2811) X(GetAllSpecialEventRankGroupRecord_ForSelf, 2812) \
    X(GetSpecialEventRankRecord_GroupSingle, 2813) X(HighestFanRankNotification, 2900) X(BonusItemGrant, 3000) X(TestFunction, 6000) \
    X(SendMailToSelf, 9000) X(AddDummy_ply_record, 9001) X(AddDummy_fanlist, 9002)

#define API_ERRORS(X) \
    X(NoError, 800) X(Unknown, 801) X(UnknownFuction, 802) X(DataError, 803) X(WrongVersion, 804) X(WrongPlayerId, 805) \
    X(PlayerIdIsBan, 806) X(WrongPassword, 807) X(WrongSessionKey, 808) X(ServerBusy, 809) X(FuncNotExist, 810) X(FuncNotReady, 811) \
    X(FuncNotComplete, 812) X(WrongArguments, 813) X(ClientServerDataNotMatch, 814) X(UserNameAlreadyExists, 815) X(InvalidUserName, 816) \
    X(IncorrectUserPassword, 817) X(AlreadyBinded, 818) X(IncorrectSdkType, 819) X(NoBindRecord, 820) X(IncorrectSdkTypeOrPassword, 821) \
    X(CantReceiveAttachment, 822) X(WrongAttachmentCode, 823) X(WrongMailId, 824) X(TokenNotcorrect, 825) X(UpdateQuotaFailed, 826) \
    X(DeductShopItemSourceAmountFailed, 827) X(TargetShopItemNotProvided, 828) X(TargetShopItemNotEabled, 829) \
    X(TargetShopItemQuotaReachMax, 830) X(NotEnoughSourceAmount, 831) X(AddBonusAttachmentFail, 833) X(UpdateShopItemBonusUsedFail, 834) \
    X(UpdateDBBuyEventFail, 835) X(ConditionNotClear, 838) X(ShopItemCurrencyOrAttachmentSettingError, 839) X(FreqNotReach, 840) \
    X(UpdateMissionFreqFail, 841) X(UpdateMissionCompelteFail, 842) X(GetMissionAttachmentFail, 843) X(MissionAlreadyCompleted, 844) \
    X(MissionAlreadyDeleted, 845) X(TodayMissionAlreadyChaged, 846) X(DailyFreeCoinCoolDownNotYetReady, 847) \
    X(DailyFreeCoinQuotaReachMax, 848) X(LevelNotEnough, 849) X(NoMatchIsOpening, 850) X(NotEnoughCoin, 851) X(SerialCodeInputError, 852) \
    X(SerialCodeOutofDate, 853) X(SerialCodePlayerAlreadyInput, 854) X(SerialCodeAlreadyInput, 855) X(RoomCodeInputError, 856) \
    X(RoomMaximumMember, 857) X(RoomHaveTable, 858) X(TransferCode_NotFoundOrExpired, 900)

#define API_MEMBER(name, number) name = number,
enum class APIRequestFunc : std::int32_t { API_REQUEST_FUNCS(API_MEMBER) };
enum class APIError : std::int32_t { API_ERRORS(API_MEMBER) };
#undef API_MEMBER
enum class ResultEnum : std::int32_t { None = 0, Success = 1, Fail = 2 };
