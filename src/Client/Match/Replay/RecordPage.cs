namespace project.game.page;

using System.Globalization;
using Game.Managers;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.define;
using project.game.request;

/// <summary>
/// The page of the replay scene: play, pause, speed, the time bar and the side that is watched. Pause and speed are the
/// engine's time scale; the time that it shows is the match's own.
/// </summary>
public sealed partial class RecordPage : NodePage
{
    public const string PAGE_KEY = "RecordPage";

    private const string ClockRound = "RefreshTime";

    private static readonly Dictionary<string, float> Speeds = new()
    {
        ["0.25"] = 0.25f,
        ["0.5"] = 0.5f,
        ["1.0"] = 1,
        ["2.0"] = 2,
        ["4.0"] = 4,
    };

    private readonly BasePage Page;
    private readonly CommonComponent Common;
    private readonly HandleComponent Handle;
    private readonly Json state = Json.Object()
        .With(Keys.Playing, false)
        .With(Keys.Speed, 1)
        .With(Keys.SpeedText, "1.0");

    /// <summary>Milliseconds: what the page shows, and the length of the record.</summary>
    private int time,
        totalTime;

    /// <summary>Where the time bar is being held. A seek plays the match anew, so it waits for the release.</summary>
    private int? _seekTime;

    public RecordPage(BasePage page)
    {
        Page = page;
        page.RegisterRootPage(this, state);
        Common = CommonComponent.Of(page);
        Handle = new(page, Common);
    }

    private bool HasEnded => state[Keys.End].Flag;

    public void OnInit()
    {
        PlatformLog.Info("OnInit");
        Page.OnClick(Keys.Out, () => ConfirmDialog.Ask("退出确认标题", "REPLAY_ASK_LEAVE", Leave));
        Page.OnClick(Keys.Play, Play);
        Page.OnClick(Keys.Stop, () => SetPlaying(false));
        Page.OnClick(Keys.Restart, () => Page.Trigger(RecordSystemEvent.Restart));
        Page.OnClick(Keys.ChangeSpeed, (string key) => ChangeSpeed(key));
        Page.OnClick(Keys.SwitchPlayer, (int index) => SwitchPlayer(index));
        Page.OnChange(Keys.ChangeTime, (float part) => _seekTime = (int)(part * totalTime));

        Page.Receive(RecordSystemMessage.AllTime, (int length) => SetTotalTime(length));
        Page.Receive(SystemMessage.Start, OnStart);
        Page.Receive(SystemMessage.End, OnEnd);
        Page.Receive(CoreSystemMessage.GameConnect, Connect);
        Page.Receive(SingleSystemMessage.MapError, (string text) => ConfirmDialog.Force("提示", text, Leave));
    }

    public void OnDestroy() => GameCenter.single.RecoverySpeed();

    private static string Format(int milliseconds) =>
        TimeSpan.FromMilliseconds(milliseconds).ToString(@"hh\:mm\:ss", CultureInfo.InvariantCulture);

    private void SetTotalTime(int length)
    {
        totalTime = length;
        state[Keys.TotalTime] = Format(length);
    }

    private void Connect()
    {
        Handle.InitData();
        var profile = GameSingleManager.single;
        state[Keys.Record] = profile.GetRecord(profile.GetSelectRecordId()) ?? Json.Object();
        Page.Trigger(
            CoreSystemEvent.SetCenter,
            state[Keys.PlayerList][state[Keys.PlayerIndex].Int]["detail"]["position"].Text
        );
        Page.Round(ClockRound, FollowClock);
        Common.Ready(SinglePage.CoverSeconds);
    }

    /// <summary>Also after a restart, which watches from the recording player's side again.</summary>
    private void OnStart()
    {
        state[Keys.End] = false;
        RefreshTime(0);
        state[Keys.PlayerIndex] = Math.Max(
            0,
            state[Keys.PlayerList].ToList().FindIndex(player => player["identity"].Int == Game.Global.identity)
        );
        SetPlaying(true);
    }

    /// <summary>Time keeps running, so that the last animations finish.</summary>
    private void OnEnd()
    {
        state.With(Keys.End, true).With(Keys.Playing, false);
        GameCenter.single.RecoverySpeed();
        RefreshTime(totalTime);
    }

    private void Play()
    {
        if (HasEnded)
            Page.Trigger(RecordSystemEvent.Restart);
        else
            SetPlaying(true);
    }

    private void SetPlaying(bool isPlaying)
    {
        state[Keys.Playing] = isPlaying;
        GameCenter.single.ChangeSpeed(isPlaying ? state[Keys.Speed].Float : 0);
        Page.RefreshUI();
    }

    /// <summary>A paused replay stays paused.</summary>
    private void ChangeSpeed(string key)
    {
        if (Speeds.TryGetValue(key, out var speed))
            state.With(Keys.Speed, speed).With(Keys.SpeedText, key);
        SetPlaying(state[Keys.Playing].Flag);
    }

    private void SwitchPlayer(int index)
    {
        var player = state[Keys.PlayerList][index];
        state[Keys.PlayerIndex] = index;
        Page.Trigger(RecordSystemEvent.ChangePlayer, player["user"]["id"].Text);
        RefreshTime(time);
        Page.Trigger(CoreSystemEvent.ToCenter, player["detail"]["position"].Text);
    }

    private void FollowClock()
    {
        if (_seekTime is { } target && !Controls.Held(MouseButton.Left) && Controls.Touches.Count == 0)
            Seek(target);
        var now = _seekTime ?? (HasEnded ? totalTime : Game.Global.gameTime);
        if (now / 1000 != time / 1000)
            RefreshTime(now);
    }

    private void Seek(int target)
    {
        _seekTime = null;
        if (HasEnded)
        {
            state[Keys.End] = false;
            SetPlaying(true);
        }
        // What has happened meanwhile is no news.
        Handle.BeginCatchUp();
        Page.Trigger(RecordSystemEvent.PlayTime, target);
        // Behind the messages of the frames that were skipped.
        ProjectUpdateManager.single.Post(Handle.EndCatchUp);
        RefreshTime(HasEnded ? totalTime : Game.Global.gameTime);
    }

    private void RefreshTime(int now)
    {
        time = now;
        state[Keys.Time] = Format(time);
        state[Keys.TimeValue] = totalTime > 0 ? (float)time / totalTime : 0;
        PlayerRequest.GetAllPlayer(players =>
            state[Keys.PlayerList] = Json.List(players.Where(IsSide).GroupBy(ColoursOf).Select(DescribeSide))
        );
        Page.RefreshUI();
    }

    /// <summary>Rebels and other peoples of the map have no seat from which to watch.</summary>
    private static bool IsSide(Json player) =>
        player["identity"].Int > 0 && !Game.Global.IsOther(player["identity"].Int);

    private static Identity ColoursOf(Json side)
    {
        var player = PlayerService.single.GetPlayerList()?.Find(player => player.id == side["identity"].Int);
        return (Identity)Game.Global.GetIdentity(player?.account);
    }

    /// <summary>
    /// With both colours that the player can choose for the map. What a team holds together counts for the player whose colours it has.
    /// </summary>
    private static Json DescribeSide(IGrouping<Identity, Json> holdings)
    {
        var side = holdings.MinBy(holding => holding["identity"].Int)!;
        foreach (var figure in (Field[])[MapPlayerDetail.Build, MapPlayerDetail.Number])
            side["detail"][figure] = holdings.Sum(holding => holding["detail"][figure].Int);
        return side.With("color", $"{holdings.Key}").With(Keys.Relation, $"{SideLook.RelationOf(holdings.Key)}");
    }

    private void Leave()
    {
        Page.CancelRound(ClockRound);
        GameCenter.single.RecoverySpeed();
        Common.ReadyJump();
        Page.Trigger(SystemEvent.BackScene);
    }
}
