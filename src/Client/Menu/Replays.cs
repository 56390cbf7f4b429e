namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;
using project.core.view;
using project.game.component;

/// <summary>The list of recorded matches, and the reports of those that others fought on a workshop map.</summary>
public sealed class Replays : MenuPart
{
    [EventKey]
    private const string SHOW_RECORD = "showRecord";

    /// <summary>In the player's store: 1 while the player is away in a replay that they chose from the list.</summary>
    private const string FromRecordDialogKey = "local-fromRecordDialog";

    public Replays(Menu menu)
        : base(menu)
    {
        Page.OnClick(SHOW_RECORD, ShowReplays);
        Page.Receive(RecordComponent.Message.ShowSettlement, (Json battle) => ShowReport(battle["record"]["meta"]));
    }

    public void ShowReplays() => View?.ShowRecord(PlayReplay);

    /// <summary>Whether the player comes back from a replay of the list. Asked once.</summary>
    public static bool IsReturning()
    {
        if (CacheTools.GetVal(FromRecordDialogKey, 0, player: true) != 1)
            return false;
        CacheTools.SetVal(FromRecordDialogKey, 0, player: true);
        return true;
    }

    private static void ShowReport(Json settlement)
    {
        if (settlement.IsObject)
            View?.ShowBattleReport(settlement);
    }

    private void PlayReplay(int recordId)
    {
        var profile = GameSingleManager.single;
        if (!profile.CanPlayRecord(recordId))
        {
            Toast.Info("版本更新，无法播放该录像");
            return;
        }
        // The profile tells the player when the file is damaged.
        if (!profile.SelectRecord(recordId))
            return;
        Common.CloseUserInfo();
        CacheTools.SetVal(FromRecordDialogKey, 1, player: true);
        Menu.JumpTo(Menu.ReplayScene);
    }
}
