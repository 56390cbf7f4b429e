/*
 * Sends player commands to a running match and checks which of them the game logic accepts. The
 * constructor gives Anna and Ben mirrored rows of buildings, joined by one road between their
 * camps, and xUnit repeats it for each test case, so no test sees another's changes. Send delivers
 * a command as player 2, Ben, and returns the answer, which is empty on success. State writes the
 * match down as text, and ChangesNothing compares that text before and after a command. Commands
 * within one test act on the same match, so their order matters.
 */
namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;
using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>Ben's client is untrusted. His enemy Anna has a camp, a house, siege works and a hero.</summary>
public class RightsTests
{
    /// <summary>
    /// Stands in the map's UseList and InstallList, and both accounts start with it in slot 0 of
    /// their item and install lists.
    /// </summary>
    private const int Walls = 1;
    /// <summary>
    /// The tool that a building with Walls holds after LevelUpItemByBuild.
    /// </summary>
    private const int BetterWalls = 2;
    /// <summary>
    /// In neither list of the map, like Incite, so buying it has to be refused.
    /// </summary>
    private const int Blades = 4;
    private const int Incite = 29;
    private const int Cheer = 33;
    /// <summary>
    /// The exact answer that a side gets for its commands after it has given up.
    /// </summary>
    private const string Refused = "操作被拒绝";
    private const byte Building = DefineType.BuildByte;

    private readonly Match _match;
    private readonly GamePlayer _anna;
    private readonly GamePlayer _ben;
    private readonly string _hero;

    public RightsTests()
    {
        _match = new Match(
            content: true,
            map: map =>
            {
                // SelectCard with 2 is therefore accepted, and with 3 refused.
                map.CardList = [1, 2];
                map.UseList = [Cheer, Walls];
                map.InstallList = [Walls];
            }
        );
        _anna = _match.Side(1);
        _ben = _match.Side(2);
        // The key 1 is the id that UnitRecruit names at the end of the constructor.
        _anna.account.heroMap.Add(1, new("1|1|0|0|0|0|0|0"));
        // Anna's row is y = 2 and Ben's is y = 8. The camp stands at x = 2 and the others follow
        // at 5 + 3 * i: house 5, machine 8, watch 11, train 14, gate 17. So "8,2" in a command is
        // Anna's machine and "14,8" is Ben's train.
        foreach (var (side, y) in new[] { (_anna, 2), (_ben, 8) })
        {
            side.gold = 500;
            side.level = 3;
            side.account.itemList[0] = side.account.installList[0] = Walls;
            var camp = _match.Build(2, y, "camp", side, 60);
            foreach (var (i, key) in new[] { "house", "machine", "watch", "train", "gate" }.Index())
                _match.Road(camp, _match.Build(5 + 3 * i, y, key, side, 60));
        }
        // The other roads only join a building to its own camp, so this one is the single link
        // between the sides. From Ben's house to Anna's the way is 5,8 then 2,8 then 2,2 then 5,2.
        _match.Road(_match.Logic.FindBuild("2,2")!, _match.Logic.FindBuild("2,8")!);
        _match.Logic.Ready();
        _match.Run(60_000);
        _match.Logic.HandleGameAction(new(1, GameAction.UnitRecruit, [1]));
        // Single throws unless exactly one hero was recruited, so a failed setup shows here and
        // not as a refused command later.
        _hero = _anna.heroUnit.Single().IdProp.Id;
    }

    /// <summary>
    /// Only the client id can vary between the overloads; the player id stays 2, so an empty client
    /// stands for a computer that plays Ben's side.
    /// </summary>
    private string Send(GameAction code, params object?[] data) => Send("ben", code, data);

    /// <param name="client">empty for a computer player</param>
    private string Send(string client, GameAction code, object?[] data) =>
        _match.Logic.HandleAction(new PlayerAction(2, code, data) { clientId = client, index = 1 }.ToObject());

    /// <summary>
    /// ChangesNothing notices only what is written here, so the effect of a new kind of command may
    /// need a value of its own in this text. The zeros between the account's lists mark where one
    /// ends: an item 1 that moves from the item list to the install list turns "1,0,0" into
    /// "0,1,0".
    /// </summary>
    private string State()
    {
        var logic = _match.Logic;
        return string.Join(
                '\n',
                logic.BuildList.Select(build =>
                    $"{build.GetPosition()} {build.GetIdentity()} {build.MapProp.Key} {build.ParentLevel} {build.BattleProp.Health} {build.toolId} {build.strengthenId} "
                    + $"{build.autoMaps.Count} {build.machineAutoType} {build.machineTarget?.IdProp.Id} {build.build} {build.LastRecoveryTime} {build.AbilityProp.BuffAbilityExtend.List.Count} {build.Units.Count}"
                )
            )
            + string.Join(
                '\n',
                logic.PlayerList.Select(side =>
                    $"{side.id} {side.live} {side.gold} {side.shopLevel} {string.Join(',', [.. side.account.itemList, 0, .. side.account.installList, 0, .. side.account.cardList])} {side.heroUnit.Count}"
                )
            )
            + string.Join(
                '\n',
                logic.UnitList.Select(unit =>
                    $"{unit.IdProp.Id} {unit.status} {unit.BattleProp.Health} {unit.MoveProp.Moving}"
                )
            );
    }

    /// <summary>The buildings hold enough troops for any cost.</summary>
    private void Man()
    {
        foreach (var build in _match.Logic.BuildList)
            build.BattleProp.Health = 90;
    }

    private void ChangesNothing(GameAction code, params object?[] data) => ChangesNothing("ben", code, data);

    private void ChangesNothing(string client, GameAction code, object?[] data)
    {
        // Filling the buildings changes their health, so it has to happen before the first
        // snapshot.
        Man();
        // The match is not run between the two snapshots, so the comparison covers what the
        // command does at once, not what would follow as game time passes.
        var before = State();
        var answer = Send(client, code, data);
        Assert.True(
            before == State(),
            $"{code} [{string.Join(", ", data)}] gives \"{answer}\" and changes\n{before}\nto\n{State()}"
        );
    }

    [Fact]
    public void CommandsOnAnotherSidesObjectsChangeNothing()
    {
        // Anna's house. Every command below names her buildings or her hero, or recruits a hero,
        // but is sent by Ben's client.
        object?[] hers = ["5,2"];
        object?[] all = ["2,2", "5,2"];
        (GameAction, object?[])[] forged =
        [
            (GameAction.Move, ["5,2", "2,8", 1f]),
            (GameAction.MoreMove, [all, "2,8", 1f]),
            (GameAction.AttackTarget, ["5,2", 1f]),
            (GameAction.AutoMove, ["5,2", "2,8", "timer", 100]),
            (GameAction.AutoMoreMove, [all, "2,8", "retain", 0]),
            (GameAction.SetAuto, ["5,2", "retain", 0]),
            (GameAction.CancelAuto, hers),
            (GameAction.Repair, ["17,2"]),
            (GameAction.ChangeBuild, ["5,2", "flat"]),
            (GameAction.LevelUpBuild, hers),
            (GameAction.PowerBuild, hers),
            (GameAction.MoveMachine, ["8,2", "2,2"]),
            (GameAction.SetMachineTarget, ["8,2", "2,2"]),
            (GameAction.CancelMachineTarget, ["8,2"]),
            (GameAction.SetMachineAutoType, ["8,2", 2]),
            (GameAction.UnitMove, [_hero, "2,8"]),
            (GameAction.UnitRetreat, [_hero]),
            (GameAction.UnitRevive, [_hero]),
            (GameAction.UnitRecruit, [1]),
            (GameAction.BuyItemToBuild, [Walls, "5,2"]),
            (GameAction.LevelUpItemByBuild, hers),
            (GameAction.RemoveItem, hers),
            (GameAction.SwitchItem, [0, "5,2"]),
            (GameAction.UseItem, [0, Building, "5,2"]),
            (GameAction.UseCard, [Walls, Building, "5,2"]),
        ];
        // Assert.All tries each command and gathers the failures, so one accepted command does not
        // hide the rest. Its changes do stay in the match for those after it.
        Assert.All(forged, command => ChangesNothing(command.Item1, command.Item2));
        Errors.Expect("HandleGameAction: UnitMove");
    }

    [Fact]
    public void CommandsThatTheMapForbidsAreRefused()
    {
        // The watch gets one limit and the train the other, so that ChangeBuild and LevelUpBuild
        // are tried against both.
        _match.Logic.FindBuild("11,8")!.Effect = Fixed("fixedLevel");
        _match.Logic.FindBuild("14,8")!.Effect = Fixed("notUpgradable");
        // Comes after both Effect assignments, so that the buildings are updated with their limits
        // in place.
        foreach (var build in _ben.buildList)
            _match.Logic.UpdateBuild(build, null);
        (GameAction, object?[])[] forged =
        [
            // not in its family, not the next level, not while its level is fixed
            (GameAction.ChangeBuild, ["5,8", "castle"]),
            (GameAction.ChangeBuild, ["5,8", "mansion"]),
            (GameAction.ChangeBuild, ["5,8", "machine"]),
            (GameAction.ChangeBuild, ["2,8", "guard"]),
            (GameAction.ChangeBuild, ["8,8", "house"]),
            (GameAction.ChangeBuild, ["11,8", "arrow"]),
            (GameAction.ChangeBuild, ["14,8", "house"]),
            (GameAction.LevelUpBuild, ["11,8"]),
            (GameAction.LevelUpBuild, ["14,8"]),
            (GameAction.SelectCard, [3]),
            (GameAction.BuyItem, [Incite]),
            (GameAction.BuyItemToBuild, [Blades, "5,8"]),
            (GameAction.UseCard, [Incite, Building, "5,2"]),
            (GameAction.UseSkill, [_match.Tables.GetTool(Incite)!.DirectId, Building, "5,2"]),
            // free cards on a map where items are bought
            (GameAction.DrawCard, []),
        ];
        Assert.All(forged, command => ChangesNothing(command.Item1, command.Item2));
        Man();
        Send(GameAction.AutoUpgradeBuilds);
        // The upgrade of all buildings passes over the two limited ones: the house becomes a flat,
        // while the watch and the train keep their keys.
        Assert.Equal(
            ["flat", "watch", "train"],
            new[] { "5,8", "11,8", "14,8" }.Select(place => _match.Logic.FindBuild(place)!.MapProp.Key)
        );

        // The variable and the board share one object, so setting ItemCardMode on it further down
        // changes the rules of the running match.
        var rules = _match.Board.MapConfig = new()
        {
            CardDisabled = true,
            ItemDisabled = true,
            BadgeDisabled = true,
            SkillDisabled = true,
        };
        _match.Board.SetCard(Json.Object());
        _match.Board.SetItem(Json.Object());
        var skill = _match.Tables.GetCharacter(1)!.DirectId;
        // These commands use cards and items that the map's lists do contain, so the four rules
        // above are what forbids them.
        forged =
        [
            (GameAction.SelectCard, [1]),
            (GameAction.BuyItem, [Cheer]),
            (GameAction.BuyItemToBuild, [Walls, "5,8"]),
            (GameAction.UseCard, [Cheer, Building, "5,8"]),
            (GameAction.UseSkill, [skill, Building, "5,8"]),
        ];
        Assert.All(forged, command => ChangesNothing(command.Item1, command.Item2));
        // An empty client id makes the sender a computer player, for whom the same rules must
        // hold.
        Assert.All(forged, command => ChangesNothing(client: "", command.Item1, command.Item2));

        // Item cards are paid when played, so they cannot be sold or used as shop items.
        rules.ItemCardMode = true;
        _match.Board.UseList = [Cheer];
        // The same command was refused above, before ItemCardMode was on.
        Assert.Equal("", Send(GameAction.DrawCard));
        // Slot 0 has held Walls since the constructor, so index 1 means the slot after it.
        ChangesNothing(GameAction.SellItem, 1);
        ChangesNothing(GameAction.UseItem, 1, Building, "5,8");

        // Makes an effect with a single attribute, the given limit, set to 1.
        StrategyEffect Fixed(string limit)
        {
            var effect = new StrategyEffect(_match.Tables.DefineModule);
            effect.Attrs[limit] = 1;
            return effect;
        }
    }

    /// <summary>Attackers may stay where a building is full, so who marches home must not pass for one.</summary>
    [Fact]
    public void AWayMustLeadToTheTargetOfTheOrder()
    {
        // A way along an existing road, from Ben's house to his camp. It ends at 2,8 while the
        // orders name 5,2 as their target, and this mismatch is what must get them refused.
        object?[] home = [SerializeByte.Int2Byte(5, 8), SerializeByte.Int2Byte(2, 8)];
        object?[] senders = ["5,8"];
        (GameAction, object?[])[] forged =
        [
            (GameAction.MoveByPath, ["5,8", "5,2", 1f, home]),
            (GameAction.MoreMoveByPath, [senders, "5,2", 1f, home]),
            (GameAction.AutoMoveByPath, ["5,8", "5,2", "timer", 100, home]),
            (GameAction.AutoMoreMoveByPath, [senders, "5,2", "timer", 100, home]),
        ];
        Assert.All(forged, command => ChangesNothing(command.Item1, command.Item2));
    }

    /// <summary>No client of ours sends them, and every peer would have to work through them within a frame.</summary>
    [Fact]
    public void EndlessWaysAndFloodsOfAllOutAttacksAreRefused()
    {
        // Gives one point more than there are roads, alternating between 5,8 and 2,8. Three roads
        // give 5,8 then 2,8 then 5,8 then 2,8. The number of roads must be odd for the way to end
        // at 2,8, the target of the orders below; otherwise they could be refused for the wrong
        // target and not for their length.
        object?[] ToAndFro(int roads) =>
            [.. Enumerable.Range(0, roads + 1).Select(i => (object?)SerializeByte.Int2Byte(i % 2 == 0 ? 5 : 2, 8))];
        ChangesNothing(GameAction.MoveByPath, "5,8", "2,8", 1f, ToAndFro(1001));
        ChangesNothing(GameAction.AutoMoveByPath, "5,8", "2,8", "number", 1, ToAndFro(1001));
        Errors.Expect("HandleGameAction: MoveByPath");
        Errors.Expect("HandleGameAction: AutoMoveByPath");
        // Together with the refusal of 1001 roads this puts the limit somewhere between the two
        // lengths, without pinning it down.
        Assert.Equal("", Send(GameAction.MoveByPath, "5,8", "2,8", 0.1f, ToAndFro(51)));
        // The new group is the last in the list. Its plan keeps all 52 points of the 51 roads, so
        // a long way is not shortened.
        Assert.Equal(52, _match.Logic.UnitList[^1].MoveProp.Plan.Length);

        Man();
        Assert.Equal("", Send(GameAction.AllMove, "2,8", 0.5f));
        // A second all-out order at the same game time is refused, although Man has filled the
        // buildings again.
        ChangesNothing(GameAction.AllMove, "5,8", 0.5f);
        // Run is given the time to stop at, counted from GameTime. After 200 more the next all-out
        // order is accepted.
        _match.Run(_match.Logic.GameTime + 200);
        Man();
        Assert.Equal("", Send(GameAction.AllMove, "5,8", 0.5f));
    }

    /// <summary>Single men on endless ways would fill the map, and slow it down for all players.</summary>
    [Theory]
    [InlineData(GameAction.AutoMove, "5,8", "2,2", "number", 1)]
    [InlineData(GameAction.Move, "5,8", "2,2", 0.1f)]
    [InlineData(GameAction.AllMove, "2,2", 0.1f)]
    public void ASideHasThirtyGroupsForEachBuildingOnTheRoadAtMost(GameAction code, params object?[] order)
    {
        var (camp, house) = (_match.Logic.FindBuild("2,8")!, _match.Logic.FindBuild("5,8")!);
        // Each group below takes one man from this camp, so it needs far more troops than the 90
        // that Man gives.
        camp.BattleProp.Health = 2000;
        // The constructor's twelve buildings make this 360 groups. They are sent by GoToMove
        // directly, not as commands.
        for (var i = 0; i < 30 * _match.Logic.BuildList.Count; i++)
            _match.Logic.GoToMove(_ben.account, camp, house, 1, null);
        Man();
        // Has to listen before the order is sent, or it would miss the message about too many
        // groups.
        var heard = Listener.On(_match);

        Send(code, order);
        // The extra game time lets an automatic order act too, since it need not send troops in
        // the moment it is given.
        _match.Run(_match.Logic.GameTime + 400);
        Assert.DoesNotContain(_ben.unitList, Attacks);
        // For an automatic order only the missing attack is checked, not a message.
        if (code != GameAction.AutoMove)
            Assert.Contains(heard, line => line.EndsWith("行军队伍太多，等他们抵达再派兵"));

        // His siege works may have sent a machine meanwhile.
        _ben.unitList.Take(2).ToList().ForEach(_match.Logic.DestroyUnit);
        // With two groups fewer the side is below its limit, so the very same order must now send
        // troops.
        Send(code, order);
        _match.Run(_match.Logic.GameTime + 400);
        Assert.Contains(_ben.unitList, Attacks);

        // Recognizes a group by the end of its plan, Anna's camp at 2,2. The groups that fill the
        // map end at 5,8 and do not match.
        static bool Attacks(GameUnit unit) => unit is { UnitCategory: 0, MoveProp.Plan: [.., { X: 2, Y: 2 }] };
    }

    /// <summary>A room host keeps seventeen states of each match, and one address can fill more than a hundred matches with troops.</summary>
    [Fact]
    public void ACopyOfAThousandGroupsTakesLittleMemory()
    {
        var (camp, house) = (_match.Logic.FindBuild("2,8")!, _match.Logic.FindBuild("5,8")!);
        camp.BattleProp.Health = 2000;
        for (var i = 0; i < 1000; i++)
            _match.Logic.GoToMove(_ben.account, camp, house, 1, null);
        var state = new MatchState();
        // Read after the MatchState is made, so only Take is measured. The counter covers all that
        // this thread allocates, including what is dropped again at once. The limit of 500,000
        // bytes leaves 500 for each of the 1000 groups.
        var before = GC.GetAllocatedBytesForCurrentThread();
        state.Take(0, _match.Logic);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 500_000);
    }

    /// <summary>A room host keeps hundreds of frames of each match, and a command can hold thousands of empty maps.</summary>
    [Fact]
    public void ReportsKeepCommandsPacked()
    {
        var report = new DesyncReport();
        var command = Play();
        GC.Collect();
        // The array can only be collected if the report holds no reference to it, so this shows
        // that AddFrame keeps the command in some other form.
        Assert.False(command.IsAlive);
        // Without this the report itself could be collected early, and the test would pass even if
        // the report held on to the array.
        GC.KeepAlive(report);

        // If this were inlined, the array could stay reachable from the caller's frame and survive
        // the collection.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference Play()
        {
            object?[] command = ["anna", 1, 1, (byte)GameAction.AutoUpgradeBuilds, new object?[5000], ""];
            report.AddFrame(1, [command]);
            return new(command);
        }
    }

    /// <summary>
    /// The commands build on each other. The bought Cheer is used from slot 1, Walls must be in the
    /// house before LevelUpItemByBuild, and the train has to become a guard and then a house before
    /// it is levelled up.
    /// </summary>
    [Fact]
    public void CommandsThatTheUiOffersAreAccepted()
    {
        (GameAction, object?[])[] honest =
        [
            (GameAction.SelectCard, [2]),
            (GameAction.BuyItem, [Cheer]),
            (GameAction.UseItem, [1, Building, "5,8"]),
            (GameAction.UseItem, [0, Building, "2,8"]),
            (GameAction.SwitchItem, [0, "8,8"]),
            (GameAction.BuyItemToBuild, [Walls, "5,8"]),
            (GameAction.LevelUpItemByBuild, ["5,8"]),
            (GameAction.UseSkill, [_match.Tables.GetCharacter(1)!.DirectId, Building, "2,8"]),
            (GameAction.ChangeBuild, ["5,8", "flat"]),
            (GameAction.ChangeBuild, ["5,8", "ground"]),
            (GameAction.ChangeBuild, ["11,8", "cannon"]),
            (GameAction.ChangeBuild, ["14,8", "guard"]),
            (GameAction.ChangeBuild, ["14,8", "house"]),
            (GameAction.LevelUpBuild, ["14,8"]),
            (GameAction.LevelUpBuild, ["2,8"]),
            (GameAction.Move, ["2,8", "5,2", 0.5f]),
        ];
        Assert.All(
            honest,
            command =>
            {
                // Refills the troops that earlier commands have spent, so that none fails for lack
                // of them.
                Man();
                var before = State();
                // The action is in both tuples so that a failure names the command next to the
                // answer it got.
                Assert.Equal((command.Item1, ""), (command.Item1, Send(command.Item1, command.Item2)));
                Assert.NotEqual(before, State());
            }
        );
        // Walls bought for the house were raised by one step, from 1 to 2, while those moved to
        // the machine from slot 0 stayed as they were.
        Assert.Equal(
            (BetterWalls, Walls),
            (_match.Logic.FindBuild("5,8")!.toolId, _match.Logic.FindBuild("8,8")!.toolId)
        );
    }

    [Fact]
    public void AnEliminatedSidesCommandsAreRefused()
    {
        // GiveUp succeeds once. The list below repeats it, since a side that is already out must
        // get the refusal for it as well.
        Assert.Equal("", Send(GameAction.GiveUp));
        (GameAction, object?[])[] late =
        [
            (GameAction.BuyItem, [Cheer]),
            (GameAction.UseSkill, [_match.Tables.GetCharacter(1)!.DirectId, Building, "2,8"]),
            (GameAction.SelectCard, [1]),
            (GameAction.GiveUp, []),
        ];
        Assert.All(
            late,
            command =>
            {
                ChangesNothing(command.Item1, command.Item2);
                // ChangesNothing does not return the answer, so the command is sent a second time
                // to read it.
                Assert.Equal(Refused, Send(command.Item1, command.Item2));
            }
        );
    }
}
