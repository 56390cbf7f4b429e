namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Defines;
using MessagePack;

public class CommandTests
{
    /// <summary>Applies a command as a peer receives it: decoded from a frame's bytes.</summary>
    private static string Send(Match match, int side, GameAction code, params object?[]? data) =>
        match.Logic.HandleAction(
            (object?[])
                MessagePackSerializer.Deserialize<object?[]>(
                    MessagePackSerializer.Serialize<object?[]>([
                        new PlayerAction(side, code, data) { index = 7 }.ToObject(),
                    ])
                )[0]!
        );

    private static byte[] Cell(int x, int y) => SerializeByte.Int2Byte(x, y);

    [Fact]
    public void OnlyTheSidesOwnBaseRaisesItsBaseLevel()
    {
        var match = new Match(content: true);
        var side = match.Side(1);
        var second = match.Build(8, 2, "camp", side, troops: 50);
        side.baseBuild = match.Build(2, 2, "camp", side, troops: 50);
        side.account.baseLevel = 1;

        Assert.Equal("", Send(match, 1, GameAction.LevelUpBuild, Cell(8, 2)));
        Assert.Equal(("fort", 1), (second.MapProp.Key, side.account.baseLevel));
        Assert.Equal("", Send(match, 1, GameAction.LevelUpBuild, Cell(2, 2)));
        Assert.Equal(2, side.account.baseLevel);
    }

    [Fact]
    public void ANeutralBuildingTakesNoStandingOrder()
    {
        var match = new Match(content: true);
        var home = match.Build(2, 2, "camp", match.Side(1));
        var neutral = match.Build(8, 2, "house");
        match.Road(home, neutral);

        Send(match, 1, GameAction.AutoMove, Cell(8, 2), Cell(2, 2), "retain", 0);
        Send(match, 1, GameAction.AutoMove, Cell(2, 2), Cell(8, 2), "retain", 0);
        Assert.Empty(neutral.autoMaps);
        Assert.Single(home.autoMaps);
    }

    [Fact]
    public void ShopCommandsChargeGoldAndFillSlotsAndBuildings()
    {
        const int walls = 1;
        const int betterWalls = 2;
        const int blades = 4;
        const int cheer = 33;
        var match = new Match(content: true);
        Tool Item(int id) => match.Tables.GetTool(id)!;
        var one = match.Side(1);
        var two = match.Side(2);
        var home = match.Build(2, 2, "camp", one, 50);
        var foreign = match.Build(8, 2, "camp", two, 50);
        string Do(GameAction code, params object?[] data) => Send(match, 1, code, data);

        Assert.Equal("金币不足", Do(GameAction.LevelUpShop));
        one.gold = 4 + 8 + 12 + 16;
        Assert.All(Enumerable.Range(0, 5), _ => Assert.Equal("", Do(GameAction.LevelUpShop)));
        Assert.Equal((0, 5), (one.gold, one.shopLevel));

        one.gold = 100;
        Assert.Equal("操作被拒绝", Do(GameAction.BuyItemToBuild, walls, "8,2"));
        Assert.Equal("", Do(GameAction.BuyItemToBuild, walls, Cell(2, 2)));
        Assert.Equal("", Do(GameAction.LevelUpItemByBuild, Cell(2, 2)));
        var gold = 100 - Item(walls).Buy - Item(walls).LevelUp;
        Assert.Equal(
            (gold, betterWalls, match.Tables.GetBuild("camp")!.Levels[0].Attr.Defense + 30),
            (one.gold, home.toolId, home.AbilityProp.Attr.Defense)
        );
        // The replaced badge is sold, but never for more than the new one costs.
        Assert.Equal("", Do(GameAction.BuyItemToBuild, blades, Cell(2, 2)));
        gold -= Math.Max(0, Item(blades).Buy - Item(betterWalls).Sell);
        Assert.Equal((gold, blades), (one.gold, home.toolId));
        Assert.Equal(
            ["", "执行错误：操作码:7", "数据异常", ""],
            [
                Do(GameAction.RemoveItem, "2,2"),
                Do(GameAction.LevelUpItemByBuild, "2,2"),
                Do(GameAction.RemoveItem, "2,2"),
                Do(GameAction.SwitchItem, 0, "2,2"),
            ]
        );
        Assert.Equal((blades, 0), (home.toolId, one.account.installList[0]));

        Assert.All(Enumerable.Range(0, 5), _ => Assert.Equal("", Do(GameAction.BuyItem, cheer)));
        Assert.Equal("道具栏已满", Do(GameAction.BuyItem, cheer));
        Assert.Equal("", Do(GameAction.UseItem, 0, DefineType.BuildByte, "2,2"));
        Assert.Equal("数据异常", Do(GameAction.UseItem, 0, DefineType.BuildByte, "2,2"));
        Assert.Equal("", Do(GameAction.SellItem, 1));
        Assert.Equal(
            (gold - 5 * Item(cheer).Buy + Item(cheer).Sell, 2),
            (one.gold, one.account.itemList.Count(slot => slot == 0))
        );
        Assert.Equal("执行错误：操作码:5", Do(GameAction.SellItem, 1));
        Assert.Equal(0, foreign.toolId);
        Errors.Expect("HandleGameAction");
    }

    [Fact]
    public void AMalformedCommandFailsAndChangesNothing()
    {
        var match = new Match(content: true);
        match.Build(2, 2, "camp", match.Side(1), 50);
        Assert.Equal("", Send(match, 1, (GameAction)50));
        (GameAction, object?[])[] wrong =
        [
            (GameAction.SelectCard, [1L]),
            (GameAction.SelectCard, []),
            (GameAction.BuyItem, [9999]),
            (GameAction.SellItem, [-1]),
            (GameAction.Repair, ["3,3"]),
            (GameAction.Move, ["2,2", "2,2", 0.5]),
            (GameAction.MoveByPath, ["2,2", "2,2", 0.5f, new object?[] { Cell(1, 1) }]),
            (GameAction.UnitMove, ["7", "2,2"]),
        ];
        Assert.All(
            wrong,
            command =>
                Assert.Equal($"执行错误：操作码:{(int)command.Item1}", Send(match, 1, command.Item1, command.Item2))
        );
        Assert.Equal("执行错误：操作码:28", Send(match, 5, GameAction.GiveUp));
        Errors.Expect("HandleGameAction");
    }
}
