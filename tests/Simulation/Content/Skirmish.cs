namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using Kiv;

/// <summary>
/// Anna's and Ben's buildings on one road, six cells apart, each with its castle behind it. Anna buys or uses something
/// for or against one of them, the subject. Then it is measured, with armies so large that percentages can be read off.
/// </summary>
internal sealed class Skirmish
{
    private const int Few = 100_000;
    private const int Many = 1_000_000;
    private const int Garrison = 20;
    private const int Second = 1000;
    private const int Never = int.MaxValue / 2;

    private readonly Match _match;
    private readonly GamePlayer _anna;
    private readonly GamePlayer _ben;
    private readonly GameBuild _subject;
    private readonly GameBuild _other;
    private readonly GameUnit[] _crowd;
    private readonly string _kind;
    private int _gold;

    /// <param name="kind">what the subject is</param>
    /// <param name="isBens">whether the subject is the enemy's</param>
    /// <param name="bring">what Anna brings along: her commander, heroes and improvements</param>
    public Skirmish(string kind, bool isBens = false, Action<GameAccount>? bring = null)
    {
        int[] everything = [.. Enumerable.Range(1, 99)];
        _match = new(content: true, map: map => map.UseList = map.InstallList = map.CardList = everything);
        _anna = _match.Side(1);
        _ben = _match.Side(2, character: PromiseTests.Id(PromiseTests.Enemy));
        _anna.gold = 1000;
        _anna.level = 1;
        _anna.account.baseLevel = 3;
        bring?.Invoke(_anna.account);

        var home = _match.Build(0, 2, "castle", _anna);
        var enemy = _match.Build(18, 2, "castle", _ben);
        var hers = _match.Build(6, 2, isBens ? "house" : kind, _anna);
        var his = _match.Build(12, 2, isBens ? kind : "house", _ben);
        _match.Road(home, hers).Road(hers, his).Road(his, enemy).Logic.Ready();
        _match.Logic.RefreshPlayer(_anna);
        (_subject, _other) = isBens ? (his, hers) : (hers, his);
        _kind = kind;
        foreach (var build in _match.Logic.BuildList)
        {
            build.LastRecoveryTime = Never;
            build.BattleProp.Health = Garrison;
        }
        _crowd = isBens ? Crowd() : [];
        _anna.changeMessage = (what, amount, place) =>
            _gold += what == "gold" && place == _subject.GetPosition() ? amount : 0;
        Run(200);
    }

    private GameUnit? Hero => _anna.heroUnit.FirstOrDefault();

    /// <summary>The cell beside the subject that all troops between the two buildings pass.</summary>
    private Vector2Int Road =>
        new(_subject.GetPosition().X + (_subject.GetPosition().X < _other.GetPosition().X ? 1 : -1), 2);

    /// <summary>Gives a command as Anna.</summary>
    public Skirmish Do(GameAction action, params object?[] data)
    {
        var answer = _match.Logic.HandleGameAction(new PlayerAction(1, action, data) { clientId = "anna" });
        Assert.True(answer.Length == 0, $"{action} {string.Join(' ', data)}: {answer}");
        return this;
    }

    /// <summary>Gives the subject enough men to pay for whatever is built there.</summary>
    public Skirmish Man()
    {
        _subject.BattleProp.Health = 100;
        return this;
    }

    /// <summary>A command that concerns the subject.</summary>
    public Skirmish DoHere(GameAction action, params object?[] data) => Do(action, [.. data, _subject.GetPosition()]);

    /// <summary>Uses an item or skill on the subject, or on the road beside it.</summary>
    public Skirmish Aim(GameAction action, int id, bool isRoad) =>
        isRoad
            ? Do(action, id, DefineType.NodeByte, SerializeByte.Vector2Byte(Road))
            : Do(action, id, DefineType.BuildByte, SerializeByte.Vector2Byte(_subject.GetPosition()));

    /// <summary>How many enemies fall for each hundred men of the subject whom they meet.</summary>
    public double Strength()
    {
        var army = Send(_subject, _other, Few);
        var enemies = Send(_other, _subject, Many);
        Until(() => !army.live);
        return 100.0 * (Many - enemies.BattleProp.Health) / Few;
    }

    /// <summary>How many enemies it takes to kill a hundred men of the subject on the road.</summary>
    public double Protection()
    {
        var army = Send(_subject, _other, Many);
        var enemies = Send(_other, _subject, Few);
        Until(() => !enemies.live);
        return 100.0 * Few / (Many - army.BattleProp.Health);
    }

    /// <summary>How many defenders fall for each hundred men of the subject who storm a building.</summary>
    public double Siege() => 100.0 * Storm(_subject, _other) / Few;

    /// <summary>How many attackers it takes to kill a hundred men in the subject.</summary>
    public double Walls() => 100.0 * Few / Storm(_other, _subject);

    private int Storm(GameBuild from, GameBuild to)
    {
        to.BattleProp.Health = Many;
        var army = Send(from, to, Few);
        Until(() => !army.live);
        return Many - to.BattleProp.Health;
    }

    /// <summary>The time of the slowest or fastest step of troops from the subject, in percent of the usual one.</summary>
    public double Pace() => Pace(Send(_subject, _other, Few));

    /// <summary>The same for enemies under the subject's fire.</summary>
    public double PaceUnderFire() => Pace(Send(_other, _subject, Few));

    private double Pace(GameUnit army)
    {
        var steps = new List<double>();
        Until(() =>
        {
            if (army.MoveProp is { Moving: true, moveTime: > 0 })
                steps.Add(200.0 * army.MoveProp.moveTime / army.AbilityProp.Attr.Speed);
            return !army.MoveProp.Moving;
        });
        return steps.MaxBy(step => Math.Abs(step - 100));
    }

    public double Sight() => Send(_subject, _other, Few).AbilityProp.View;

    /// <summary>How many wounded recover at a time: a hero at home, others on the road.</summary>
    public double Recovery() => Watch(Wounded()).Amount;

    /// <summary>How many men from the subject die on the road each minute.</summary>
    public double Burns() => -PerMinute(Watch(Wounded()));

    private Func<int> Wounded()
    {
        var army = Hero ?? Send(_subject, _other, Few);
        Run(3 * Second);
        army.MoveProp.Moving = false;
        army.BattleProp.Health /= 2;
        return () => army.BattleProp.Health;
    }

    /// <summary>How many enemies die each minute after one shot.</summary>
    public double Infection()
    {
        var enemies = Wait();
        Until(() => enemies.BattleProp.Health < Many);
        _subject.LastAttackTime = Never;
        return -PerMinute(Watch(() => enemies.BattleProp.Health));
    }

    /// <summary>How many men fit into the subject.</summary>
    public double Room()
    {
        _subject.LastRecoveryTime = _match.Logic.GameTime;
        Run(500 * Second);
        return _subject.BattleProp.Health;
    }

    /// <summary>The men who come with each growth, and the time between two in percent of the usual one.</summary>
    public (double Amount, double Pause) Growth()
    {
        _subject.LastRecoveryTime = _match.Logic.GameTime;
        _subject.BattleProp.Health = 0;
        var (amount, pause) = Watch(
            () => _subject.BattleProp.Health,
            () => _subject.LastRecoveryTime,
            () => _subject.BattleProp.Health = 0
        );
        return (amount, 100 * pause / _subject.AbilityProp.Attr.RecoverySpeed);
    }

    public double MenPerMinute()
    {
        var (amount, pause) = Growth();
        return pause > 0 ? amount * 100 * 60 * Second / pause / _subject.AbilityProp.Attr.RecoverySpeed : 0;
    }

    /// <summary>
    /// The men whom a shot kills, and the time between two in percent of the usual one; nothing where nobody shoots.
    /// </summary>
    public (double Amount, double Pause)? Fire()
    {
        if (_subject.AbilityProp.Attr.AttackSpeed == 0)
            return null;
        var enemies = Wait();
        var (amount, pause) = Watch(() => enemies.BattleProp.Health, () => _subject.LastAttackTime);
        return (-amount, 100 * pause / _subject.AbilityProp.Attr.AttackSpeed);
    }

    /// <summary>How many groups of enemies that march closely together a shot hits.</summary>
    public double Splash()
    {
        var enemies = Crowd();
        Until(() => enemies.Any(group => group.BattleProp.Health < Many));
        return enemies.Count(group => group.BattleProp.Health < Many);
    }

    /// <summary>How many cells away enemies are when the subject's tower shoots at them.</summary>
    public double Reach()
    {
        var enemies = Send(_other, _subject, Few);
        Until(() => enemies.BattleProp.Health < Few);
        return HexCube.Distance(enemies.GetPosition(), _subject.GetPosition());
    }

    /// <summary>The gold that the subject pays at a time.</summary>
    public double Income() => Watch(() => _gold).Amount;

    /// <summary>How many men the subject has lost.</summary>
    public double Losses()
    {
        Run(3 * Second);
        return Garrison - _subject.BattleProp.Health;
    }

    /// <summary>The losses in percent.</summary>
    public double Share() => 100 * Losses() / Garrison;

    /// <summary>How many of a crowd of enemies on the road have fallen, in percent.</summary>
    public double CrowdShare()
    {
        Run(3 * Second);
        return 100 * _crowd.Average(group => Many - group.BattleProp.Health) / Many;
    }

    /// <summary>How many men it costs to be the first on the road.</summary>
    public double Obstacle()
    {
        var army = Send(_subject, _other, Few);
        Run(5 * Second);
        return Few - army.BattleProp.Health;
    }

    public double Level() => _subject.ParentLevel;

    public double IsAnnas() => _subject.GetAccountId() == 1 ? 1 : 0;

    public double IsCapital() => _subject == _anna.baseBuild ? 1 : 0;

    public double IsChanged() => _subject.MapProp.Key == _kind ? 0 : 1;

    /// <summary>How many men a hero kills with each blow at a building, as strong as he is.</summary>
    public double Blow()
    {
        _other.BattleProp.Health = Many;
        Send(_subject, _other, Hero!.BattleProp.Health);
        return -Watch(() => _other.BattleProp.Health).Amount;
    }

    public double Health() => Hero!.BattleProp.Health;

    /// <summary>From how many cells away a hero attacks.</summary>
    public double Distance()
    {
        var hero = Send(_subject, _other, Few);
        Until(() => _other.BattleProp.Health < Garrison);
        return HexCube.Distance(hero.GetPosition(), _other.GetPosition());
    }

    private static double PerMinute((double Amount, double Pause) change) =>
        change.Pause > 0 ? change.Amount * 60 * Second / change.Pause : 0;

    /// <summary>Sends all men of a building, or the hero who is in it, with as much health.</summary>
    private GameUnit Send(GameBuild from, GameBuild to, int men)
    {
        if (from == _subject && Hero is { } hero)
        {
            hero.BattleProp.Health = men;
            Do(GameAction.UnitMove, hero.IdProp.Id, to.GetPosition());
            return hero;
        }
        from.BattleProp.Health = men;
        _match.Logic.GoTo(from.GetAccountId(), from.GetPosition(), to.GetPosition(), 1, null);
        return _match.Logic.UnitList[^1];
    }

    /// <summary>An army of Ben's that waits beside the subject.</summary>
    private GameUnit Wait()
    {
        var army = _match.Logic.MakeUnit(_ben.account, Road, _ben.account.characterId, 1, 1, Many)!;
        army.status = GameUnitStatus.Moving;
        _match.Logic.CreateUnit(army);
        return army;
    }

    private GameUnit[] Crowd() => [.. Enumerable.Range(0, 10).Select(_ => Wait())];

    private void Run(int time) => _match.Run(_match.Logic.GameTime + time);

    private void Until(Func<bool> isOver)
    {
        for (var end = _match.Logic.GameTime + 60 * Second; !isOver() && _match.Logic.GameTime < end; )
            Run(200);
    }

    /// <summary>By how much a number usually changes at a time, and the average time between two changes.</summary>
    private (double Amount, double Pause) Watch(Func<int> read, Func<long>? clock = null, Action? reset = null)
    {
        var times = new List<long>();
        var changes = new List<int>();
        var before = read();
        for (var end = _match.Logic.GameTime + 15 * Second; _match.Logic.GameTime < end; )
        {
            Run(200);
            if (read() == before)
                continue;
            times.Add(clock?.Invoke() ?? _match.Logic.GameTime);
            changes.Add(read() - before);
            reset?.Invoke();
            before = read();
        }
        changes.Sort();
        return (
            changes.Count > 0 ? changes[changes.Count / 2] : 0,
            times.Count > 1 ? (times[^1] - times[0]) / (times.Count - 1.0) : 0
        );
    }
}
