namespace project.game.view;

using System.Numerics;
using Game.Basics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// Each side's share of the buildings, as one bar in which partners stand together. Each side of the team that leads
/// has a trophy and a pulse. While the pointer rests on the bar, the standings are open below it.
/// </summary>
public sealed class ProgressBar : Element
{
    private const int PulseMs = 800;

    /// <summary>Below the bar there is no room for more. With more sides, only one that leads alone is named.</summary>
    private const int MostNames = 4;

    private static readonly Keyframes Pulse = new((0, 1), (0.15f, 1.15f), (0.3f, 0.95f), (0.45f, 1.08f), (0.6f, 1));

    private readonly Element _progressBar;
    private readonly Element _namesBar;
    private readonly Standings _standings;
    private readonly List<Segment> _segments = [];
    private List<Segment> _leaders = [];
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

    public bool HasLeader => _leaders.Count > 0;

    public void Refresh()
    {
        if (PlayerService.single.BetweenFrames(ReadSides) is not { } sides)
            return;
        _standings.Show(sides);
        if (GameCoreManager.single.MapConfig is { TeamMode: true })
            sides = [ShareOf(sides, 1), ShareOf(sides, 2)];
        var total = sides.Sum(side => side.Buildings);
        if (total == 0)
            return;
        while (_segments.Count < sides.Count)
            _segments.Add(new(_progressBar, _namesBar));

        var teams = Side.ByTeam(sides).ToList();
        var leading = FindLeader(teams);
        var namesAll = sides.Count(side => side.Buildings > 0) <= MostNames;
        var leaders = new List<Segment>();
        var shown = 0;
        foreach (var team in teams)
        {
            foreach (var (place, side) in team.Index())
            {
                var segment = _segments[shown++];
                var leads = team == leading;
                segment.Show(side, 100f * side.Buildings / total);
                segment.ShowTeam(
                    isFirst: place == 0,
                    isPartner: !side.IsOwn && team.Exists(other => other.IsOwn),
                    leads
                );
                segment.ShowName(isCrowded: !namesAll, isAlone: leads && team.Count == 1);
                if (leads)
                    leaders.Add(segment);
            }
        }
        UpdateHeartbeat(leaders);
    }

    public void PauseAll() => _heartbeatTask?.Pause();

    /// <summary>What a team holds together. Who has none counts for the first.</summary>
    private static Side ShareOf(List<Side> sides, int team)
    {
        var members = sides.FindAll(side => team == 1 ? side.Team < 2 : side.Team >= 2);
        return new(
            GameCoreManager.single.GameDefineModule!.GetGroupName(team),
            SideLook.OfTeam(team),
            members.Sum(side => side.Buildings),
            OutAt: null,
            members.Exists(side => side.IsOwn),
            team
        );
    }

    private static List<Side> ReadSides()
    {
        var targetOwner = PlayerService.single.GetTargetOwner();
        var players = PlayerService.single.GameLogicModule!.PlayerList;
        return
        [
            .. players
                .GroupBy(HolderOf)
                .Select(holdings =>
                {
                    var player = holdings.Key;
                    return new Side(
                        player.IsUser() ? player.name : ViewTools.L(player.name),
                        SideLook.Colour(
                            (Identity)Game.Global.GetIdentity(player.account),
                            Game.Global.GetRelation(player.account)
                        ),
                        holdings.Sum(side => side.live ? side.buildList.Count : 0),
                        player.live ? null : player.endTime,
                        IsOwn: player.id == Game.Global.playerId,
                        player.GetGroup(),
                        HoldsTarget: targetOwner >= 1 && holdings.Any(side => side.id == targetOwner)
                    );
                }),
        ];

        // What a team holds together counts for the player whose colours it has.
        GamePlayer HolderOf(GamePlayer side) =>
            players.FirstOrDefault(player => player.id == side.account.Leader) ?? side;
    }

    /// <summary>In a tie, the team that holds the map's target leads.</summary>
    private static List<Side>? FindLeader(List<List<Side>> teams)
    {
        var most = teams.Max(Buildings);
        var best = teams.FindAll(team => Buildings(team) == most);
        return best.Count == 1 ? best[0] : best.Find(team => team.Exists(side => side.HoldsTarget));

        static int Buildings(List<Side> team) => team.Sum(side => side.Buildings);
    }

    private void UpdateHeartbeat(List<Segment> leaders)
    {
        if (leaders.SequenceEqual(_leaders))
            return;
        _leaders.ForEach(segment => segment.Scale(1));
        _leaders = leaders;
        _heartbeatTask?.Stop();
        if (leaders.Count == 0)
            return;
        var beat = 0;
        _heartbeatTask = Every(
            ViewTools.TickInterval,
            () =>
            {
                beat = (beat + ViewTools.TickInterval) % PulseMs;
                leaders.ForEach(segment => segment.Scale(Pulse.At((float)beat / PulseMs)));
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
        private readonly Element _partnerSign;
        private readonly GameLabel _name;

        public Segment(Element bars, Element names)
        {
            _bar = bars.Append("battle-progress-segment");
            _count = _bar.Append(new GameLabel(), "battle-progress-count");
            _nameItem = names.Append("battle-progress-name-item");
            _trophy = _nameItem.Append("battle-progress-trophy");
            _partnerSign = _nameItem.Append("partner-sign");
            _name = _nameItem.Append(GameLabel.Plain(""), "battle-progress-name");
            _bar.IgnorePointer();
            _nameItem.IgnorePointer();
        }

        public void Show(Side side, float percent)
        {
            _bar.Style.Width = Length.Percent(percent);
            _nameItem.Style.FlexGrow = percent;
            _bar.IsDisplayed = _nameItem.IsDisplayed = side.Buildings >= 1;
            _bar.Style.BackgroundColor = side.Colour;
            // A long name may stand below another side's part of the bar.
            _name.Style.BorderColor = side.Colour;
            _bar.SetClass("battle-progress-segment--own", side.IsOwn);
            _count.Style.Color = SideLook.InkOn(side.Colour);
            _count.text = $"{side.Buildings}";
            _name.text = side.Name;
        }

        /// <param name="isFirst">of its team, which a gap keeps apart from the one before it</param>
        public void ShowTeam(bool isFirst, bool isPartner, bool leads)
        {
            _bar.SetClass("battle-progress-segment--first", isFirst);
            _bar.SetClass("battle-progress-segment--partner", isPartner);
            _partnerSign.IsDisplayed = isPartner;
            _trophy.IsDisplayed = leads;
        }

        /// <param name="isCrowded">then what stands below the bar is no wider than the side's part of it</param>
        /// <param name="isAlone">nobody else is named</param>
        public void ShowName(bool isCrowded, bool isAlone)
        {
            _nameItem.SetClass("battle-progress-name-item--crowded", isCrowded);
            _name.IsDisplayed = !isCrowded || isAlone;
        }

        public void Scale(float scale) => _nameItem.Style.Scale = _count.Style.Scale = new Vector2(scale);
    }
}
