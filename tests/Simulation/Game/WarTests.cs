namespace Hexmarch.Tests;

using global::Core;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A war without a single command: two sides that send by standing orders, rebels between them, workshops, an airship, and a
/// burning storm on its round.
/// </summary>
public class WarTests
{
    private const int TenMinutes = 10 * 60 * 1000;

    private static Match War(int seed = 7)
    {
        var match = new Match(seed, content: true);
        var (west, east, rebels) = (match.Side(1, character: 1), match.Side(2, character: 8), match.Logic.MakeNpc(99, 0, isTarget: true));
        GameBuild[] Land(GamePlayer side, int home, int front, string harbour) =>
        [
            match.Build(home, 12, "camp", side, 50), match.Build(home, 2, "machine", side, 20), match.Build(home, 22, harbour, side, 20),
            match.Build(front, 4, "house", side, 20), match.Build(front, 12, "guard", side, 20), match.Build(front, 20, "house", side, 20),
        ];
        GameBuild[] a = Land(west, 2, 10, "hangar"), b = Land(east, 32, 24, "shipyard");
        var camp = match.Build(17, 12, "outpost", rebels, 30);
        (camp.ActionType, camp.characterId) = (6, 6);
        foreach (var land in new[] { a, b })
        {
            foreach (var (from, to) in new[] { (0, 1), (0, 2), (0, 4), (1, 3), (2, 5), (3, 4), (4, 5) }) match.Road(land[from], land[to]);
            match.Road(land[4], camp);
        }
        match.Road(a[3], b[3]).Road(a[5], b[5]).Road(a[2], b[2], kind: 2);
        match.Logic.Ready();

        foreach (var (side, land, foe) in new[] { (1, a, b), (2, b, a) })
        {
            void Order(int from, GameBuild to, string kind, int value) => match.Logic.AutoGoTo(side, land[from].IdProp.Id, to.IdProp.Id, kind, value, null);
            Order(0, land[4], "timer", 50);
            Order(2, foe[2], "timer", 30);
            Order(3, foe[3], "number", 30);
            Order(4, camp, "retain", 25);
            Order(5, foe[5], "number", 1000);
        }

        var storm = match.Logic.MakeArea();
        storm.FormatAreaTemplate(match.Tables.GetAreaTemplate("storm")!);
        storm.MapProp = new(a[3].GetPosition()) { Key = "flames" };
        storm.ActionType = 4;
        storm.MoveProp.Plan = [a[3].GetPosition(), b[3].GetPosition(), a[3].GetPosition()];
        storm.MoveProp.Positions = match.Roads.GetRoad(a[3].GetPosition(), b[3].GetPosition())!;
        storm.MoveProp.Moving = true;
        match.Logic.CreateArea(storm);
        return match;
    }

    [Fact]
    public void Explore()
    {
        using var log = PlatformLog.Capture();
        var match = War();
        var ledger = Ledger.Of(match);
        for (var t = 200; t <= TenMinutes; t += 200)
        {
            match.Run(t);
            if (ledger.Missing != 0) { Console.WriteLine($"{t}: missing {ledger.Missing}, made {ledger.Made} lost {ledger.Lost} alive {ledger.Alive}"); break; }
        }
        Console.WriteLine($"made {ledger.Made} lost {ledger.Lost} alive {ledger.Alive}");
        match = War();
        var heard = Listener.On(match);
        var machines = new HashSet<string>();
        match.Run(TenMinutes, _ => { foreach (var unit in match.Logic.UnitList) if (unit.UnitCategory != 0 || unit.MapProp.Key == "boat") machines.Add(unit.IdProp.Id); });
        Console.WriteLine(string.Join('\n', heard.Where(line => line.StartsWith("30000") || line.StartsWith("29800"))));
        Console.WriteLine(string.Join('\n', heard.Where(line => line.Split(' ')[1] is "2,22" or "32,22" || machines.Contains(line.Split(' ')[1])).Where(line => !line.EndsWith("position")).Take(1)));
        foreach (var build in match.Logic.BuildList) Console.WriteLine($"{build.IdProp.Id} {build.MapProp.Key} {build.GetIdentity()} {build.BattleProp.Health}/{build.BattleProp.AllHealth} {build.status}");
        Console.WriteLine(string.Join('\n', log.Lines.Where(line => line.Level != Severity.Info).Take(20)));
        Console.WriteLine(string.Join('\n', match.Notices));
    }
}
