namespace project.game.view;

using System.Numerics;
using Game.Basics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// Each side's share of the buildings, as one bar. The side that leads has a trophy and a pulse. While the pointer rests on
/// the bar, the standings are open below it.
/// </summary>
public sealed class ProgressBar : Element
{
    private const int Nobody = -1;
    private const int PulseMs = 800;

    /// <summary>Below the bar there is no room for more. With more sides, only the leader is named.</summary>
    private const int MostNames = 4;

    private static readonly Keyframes Pulse = new((0, 1), (0.15f, 1.15f), (0.3f, 0.95f), (0.45f, 1.08f), (0.6f, 1));

    private readonly Element _progressBar;
    private readonly Element _namesBar;
    private readonly Standings _standings;
    private readonly List<Segment> _segments = [];
    private int _leadIndex = Nobody;
    private TimedCall? _heartbeatTask;

    public ProgressBar()
    {
        AddClass("battle-progress-root");
        _progressBar = this.Append("battle-progress");
        _namesBar = this.Append("battle-progress-names");
        _standings = this.Append(new Standings());
        this.IgnorePointer();
        _progressBar.TakesPointer = true;
    }

    public bool HasLeader => _leadIndex != Nobody;

    public void Refresh()
    {
        if (PlayerService.single.BetweenFrames(ReadSides) is not { } sides)
            return;
        _standings.Show(sides);
        var total = sides.Sum(side => side.Buildings);
        if (total == 0)
            return;
        while (_segments.Count < sides.Count)
            _segments.Add(new(_progressBar, _namesBar));
        var leader = FindLeader(sides);
        var namesAll = sides.Count(side => side.Buildings > 0) <= MostNames;
        foreach (var (index, side) in sides.Index())
        {
            var leads = index == leader;
            _segments[index].Show(side, 100f * side.Buildings / total, leads, isNamed: namesAll || leads);
        }
        UpdateHeartbeat(leader);
    }

    public void PauseAll() => _heartbeatTask?.Pause();

    private static List<Side> ReadSides()
    {
        var players = PlayerService.single.GameLogicModule!.PlayerList;
        if (GameCoreManager.single.MapConfig?.TeamMode == true)
            return [.. Enumerable.Range(1, Math.Max(2, players.Max(TeamOf))).Select(Team)];
        var targetOwner = PlayerService.single.GetTargetOwner();
        return
        [
            .. players.Select(player => new Side(
                player.IsUser() ? player.name : ViewTools.L(player.name),
                ColorTools.Get("Player", $"{(Identity)Game.Global.GetIdentity(player.GetIdentity())}"),
                BuildingsOf(player),
                player.live ? null : player.endTime,
                IsOwn: player.id == Game.Global.playerId,
                HoldsTarget: targetOwner >= 1 && player.account.GetAccountId() == targetOwner
            )),
        ];

        Side Team(int group) =>
            new(
                ViewTools.L(GameCoreManager.single.GameDefineModule!.GetGroupName(group)),
                ColorTools.Get("Team", $"{(Group)group}"),
                players.Where(player => TeamOf(player) == group).Sum(BuildingsOf),
                OutAt: null,
                IsOwn: group == Game.Global.group
            );

        static int TeamOf(GamePlayer player) => Math.Clamp(player.GetGroup(), (int)Group.Team1, (int)Group.Team4);

        static int BuildingsOf(GamePlayer player) => player.live ? player.buildList.Count : 0;
    }

    /// <summary>In a tie, the side that holds the map's target leads.</summary>
    private static int FindLeader(List<Side> sides)
    {
        var most = sides.Max(side => side.Buildings);
        var isTie = sides.Count(side => side.Buildings == most) > 1;
        return sides.FindIndex(side => side.Buildings == most && (!isTie || side.HoldsTarget));
    }

    private void UpdateHeartbeat(int leader)
    {
        if (leader == _leadIndex)
            return;
        _segments.ElementAtOrDefault(_leadIndex)?.Scale(1);
        _leadIndex = leader;
        _heartbeatTask?.Stop();
        if (leader == Nobody)
            return;
        var beat = 0;
        _heartbeatTask = Every(
            ViewTools.TickInterval,
            () =>
            {
                beat = (beat + ViewTools.TickInterval) % PulseMs;
                _segments[leader].Scale(Pulse.At((float)beat / PulseMs));
            }
        );
    }

    /// <summary>A side's part of the bar, and its name below.</summary>
    private sealed class Segment
    {
        private readonly Element _bar;
        private readonly GameLabel _count;
        private readonly Element _nameItem;
        private readonly Element _trophy;
        private readonly GameLabel _name;

        public Segment(Element bars, Element names)
        {
            _bar = bars.Append("battle-progress-segment");
            _count = _bar.Append(new GameLabel(), "battle-progress-count");
            _nameItem = names.Append("battle-progress-name-item");
            _trophy = _nameItem.Append("battle-progress-trophy");
            _name = _nameItem.Append(GameLabel.Plain(""), "battle-progress-name");
            _bar.IgnorePointer();
            _nameItem.IgnorePointer();
        }

        public void Show(Side side, float percent, bool leads, bool isNamed)
        {
            _bar.Style.Width = _nameItem.Style.Width = Length.Percent(percent);
            _bar.IsDisplayed = side.Buildings >= 1;
            _nameItem.IsDisplayed = isNamed && side.Buildings >= 1;
            _bar.Style.BackgroundColor = side.Colour;
            _bar.SetClass("battle-progress-segment--own", side.IsOwn);
            _count.Style.Color = SideLook.InkOn(side.Colour);
            _count.text = $"{side.Buildings}";
            _name.text = side.Name;
            _trophy.IsDisplayed = leads;
        }

        public void Scale(float scale) => _nameItem.Style.Scale = _count.Style.Scale = new Vector2(scale);
    }
}
