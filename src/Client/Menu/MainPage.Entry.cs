namespace project.game.page;

using Game.Managers;
using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// Entering the menu: the data is loaded, the repeating checks start, and the player is put back where they left.
public sealed partial class MainPage
{
    private const string OnlineCheck = "onlineInfo";
    private const string DataSync = "syncData";
    private const float OnlineCheckSeconds = 60;
    private const float DataSyncSeconds = 5;

    /// <summary>In the player's store: 1 while the player is away in a replay that they chose from the list.</summary>
    private const string FromRecordDialogKey = "local-fromRecordDialog";

    private bool _fromRecordDialog;
    private float onlineInfoTime;
    private float syncDataTime;

    /// <summary>Sends the heartbeat and queries the zones now, and then every minute.</summary>
    public void StartCheck()
    {
        if (IsOffline)
            return;
        CheckOnline();
        Repeat(OnlineCheck, () => onlineInfoTime, CheckOnline);
    }

    public void StartSyncData()
    {
        syncDataTime = Stage.Clock.Time + DataSyncSeconds;
        Repeat(DataSync, () => syncDataTime, SyncData);
    }

    private void InitData()
    {
        Page.Receive(CoreSystemMessage.GameConnect, OnGameConnect);
        Page.Receive(CoreSystemMessage.GameReconnect, OnGameReconnect);
        InitBuildNumber();
    }

    private void OnGameConnect()
    {
        LogTools.Process("GameConnect");
        state[OFFLINE] = IsOffline;
        Common.InitData();
        Common.RegisterUserChange(OnUserChange);
        RefreshAllData();
        Common.Ready();
        Common.SetPage("main");
        StartCheck();
        StartSyncData();
        ReturnFrom(History.Prev());
        if (GameSingleManager.single.TakeDamageNotice() is { } notice)
            ConfirmDialog.Alert("提示", notice);
    }

    private void OnGameReconnect()
    {
        LogTools.Process("GameReconnect");
        RefreshAllData();
    }

    private void ReturnFrom(string scene)
    {
        _fromRecordDialog = scene == ReplayScene && CacheTools.GetVal(FromRecordDialogKey, 0, player: true) == 1;
        if (_fromRecordDialog)
        {
            CacheTools.SetVal(FromRecordDialogKey, 0, player: true);
        }
        else if (scene is EditorScene or BattleScene or ReplayScene)
        {
            ReturnFromMap(GameSingleManager.single);
            Page.RefreshUI();
        }
        else if (scene == LoginScene)
        {
            // The author's page that the last player looked at is not restored for this one.
            CacheTools.SetObjVal(Stored.Author, Json.Object(), player: false);
        }
    }

    /// <summary>Opens the page from which the last map was chosen.</summary>
    private void ReturnFromMap(GameSingleManager profile)
    {
        switch (profile.GetMapType())
        {
            case LessonType:
                _fromGuideDialog = true;
                break;
            case CampaignType:
                ShowSinglePage(CampaignType);
                RefreshChallenge(profile.GetSelectChallengeMapId(), profile.GetMapMode());
                break;
            case RoomType:
                ReturnToRoom();
                break;
            case EndlessType:
                ShowSinglePage(EndlessType);
                RefreshEndless(profile.GetSelectEndlessMapId());
                break;
            case "custom":
                LoadList();
                LoadDetail();
                break;
            case "local":
                LoadMy();
                break;
        }
    }

    private void CheckOnline()
    {
        Page.Trigger(SystemEvent.Check);
        onlineInfoTime = Stage.Clock.Time + OnlineCheckSeconds;
    }

    private void SyncData()
    {
        Common.SyncUserData();
        syncDataTime = Stage.Clock.Time + DataSyncSeconds;
    }

    /// <summary>Replaces a round of the same name: a reconnect may end without having been announced.</summary>
    private void Repeat(string name, Func<float> dueTime, Action work)
    {
        Page.CancelRound(name);
        Page.Round(
            name,
            () =>
            {
                if (Stage.Clock.Time > dueTime())
                    work();
            }
        );
    }

    private void StopChecks()
    {
        Page.CancelRound(OnlineCheck);
        Page.CancelRound(DataSync);
    }
}
