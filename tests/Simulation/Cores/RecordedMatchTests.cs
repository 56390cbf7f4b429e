namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;
using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// A recorded five-minute match of four players, with its own copy of the map and tables. Its states must not change. A
/// commit that changes the rules on purpose records it again and says so in its message: build this project, then
/// <c>HEXMARCH_RECORD=1 tests/Simulation/bin/Debug/net10.0/Hexmarch.Tests.Simulation -class '*RecordedMatchTests'</c>
/// (alone: other tests exchange the tables).
/// </summary>
public class RecordedMatchTests
{
    private const int Minutes = 5;
    private const int Frames = Minutes * 60 * 5;
    private static readonly string[] People = ["anna", "ben", "carl", "dora"];
    private static readonly string[] Tables =
    [
        "attr",
        "skill",
        "buff",
        "attrGroup",
        "build",
        "node",
        "area",
        "unit",
        "direct",
        "relationGroup",
        "buildTemplate",
        "areaTemplate",
        "unitTemplate",
        "item",
        "itemTemplate",
        "element",
        "tool",
        "config",
        "card",
        "trick",
        "character",
        "hero",
        "strengthen",
    ];

    [Fact]
    public void AnOldMatchPlaysAsItDid()
    {
        if (Environment.GetEnvironmentVariable("HEXMARCH_RECORD") is not null)
            File.WriteAllBytes(Stored(), Record());
        using var log = PlatformLog.Capture();
        var match = SavedMap.Read(File.ReadAllBytes(Stored()));
        object?[] Entry(string name) => PackedBytes.Read<object?[]>(match[name]);

        var hashes = new Dictionary<int, int>();
        var core = Device.Replay(
            "anna",
            Device.Map<LocalMap>(People),
            Entry("record"),
            hashes,
            tables: match.Where(entry => entry.Key.EndsWith(".bytes")).ToDictionary()
        );
        while (core.GameModule.FrameModule.Status == FrameModule.FrameState.Start)
            core.Update(10);
        var expected = Entry("hashes");
        var wrong = Enumerable
            .Range(0, expected.Length)
            .FirstOrDefault(i => Convert.ToInt32(expected[i]) != hashes.GetValueOrDefault(10 * i), -1);
        Assert.True(
            wrong < 0,
            $"from second {wrong * 2} on the match goes another way. If that is meant, record it again: see the summary of this class"
        );
        Assert.Equal(Frames, core.GameModule.FrameModule.CurrentFrame);
    }

    private static string Stored([CallerFilePath] string here = "") =>
        Path.Combine(Path.GetDirectoryName(here)!, "recorded-match.zip");

    private static byte[] Record()
    {
        var device = new Device("anna", Device.Map<LocalMap>(People));
        device.Core.BaseMap.EndType = "";
        var random = new SeededRandom(2026);
        while (device.Frames.CurrentFrame < Frames)
        {
            if (random.Next(0, 6) == 0)
                Command(device, device.Logic.GetPlayer(random.Next(1, 5))!, random);
            device.Step(0.1f);
        }
        var match = new SavedMap(
            Tables.Select(name => KeyValuePair.Create($"{name}.bytes", GameCoreManager.LoadAsset(name)!.Bytes))
        );
        match["record"] = PackedBytes.Write(device.Core.GameModule.RecordModule.GetData()[..(Frames + 1)]);
        match["hashes"] = PackedBytes.Write(
            device
                .Hashes.Where(hash => hash.Key <= Frames)
                .OrderBy(hash => hash.Key)
                .Select(hash => (object)hash.Value)
                .ToArray()
        );
        using var file = new MemoryStream();
        match.Write(file);
        return file.ToArray();
    }

    /// <summary>A random command that a player might give now.</summary>
    private static void Command(Device device, GamePlayer side, SeededRandom random)
    {
        if (side.buildList.Count == 0)
            return;
        T Any<T>(IReadOnlyList<T> list) => list[random.Next(0, list.Count)];
        var own = Any(side.buildList);
        var other = Any(device.Logic.BuildList);
        string from = own.IdProp.Id;
        string to = other.IdProp.Id;
        (GameAction Code, object?[] Data) command = random.Next(0, 20) switch
        {
            < 5 when own.Builds.Count > 0 => (GameAction.Move, [from, Any(own.Builds).IdProp.Id, 0.4f]),
            5 or 6 => (
                GameAction.MoreMove,
                [side.buildList.Select(build => (object?)build.IdProp.Id).ToArray(), to, 0.3f]
            ),
            7 => (GameAction.AutoMove, [from, to, Any(["timer", "number", "retain"]), random.Next(10, 60)]),
            8 => (GameAction.CancelAuto, [from]),
            9 => (GameAction.SelectCard, [Any(device.Core.BaseMap.CardList)]),
            10 => (GameAction.BuyItemToBuild, [Any(device.Core.BaseMap.InstallList), from]),
            11 => (GameAction.BuyItem, [random.Next(28, 39)]),
            12 => (GameAction.UseItem, [random.Next(0, 5), DefineType.BuildByte, to]),
            13 => (GameAction.UseSkill, [device.Core.GamePlayerModule.GetDirectList()[0], DefineType.BuildByte, to]),
            14 => (GameAction.ChangeBuild, [from, Any(["flat", "guard", "machine", "ground"])]),
            15 => (GameAction.LevelUpBuild, [from]),
            16 => (GameAction.MoveMachine, [from, to]),
            17 => (GameAction.AttackTarget, [from, 0.5f]),
            18 when own.toolId > 0 => (GameAction.LevelUpItemByBuild, [from]),
            _ => (GameAction.AutoUpgradeBuilds, []),
        };
        device.Frames.AddAction(new PlayerAction(side.id, command.Code, command.Data).ToObject());
    }
}
