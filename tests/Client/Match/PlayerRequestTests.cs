namespace Hexmarch.Tests.Profile;

using global::Core;
using Game;
using Game.Basics;
using Game.Defines;
using Kiv;
using project.core.component;
using project.game.request;

/// <summary>The battle commands against a live match on the test island.</summary>
public sealed class PlayerRequestTests : ProfileTest
{
    private static readonly byte[] Capital = Cell(2, 2);
    private static readonly byte[] House = Cell(11, 2);

    private Device? _match;

    private GamePlayer Me => _match!.Core.GamePlayerModule.gamePlayer!;

    public override void Dispose()
    {
        PlayerService.single.ClearCore();
        _match?.Core.Destroy();
        base.Dispose();
    }

    [Fact]
    public void TroopsTakeAHouseAndThePlayerGivesUp()
    {
        StartMatch();
        var buildings = 0;
        PlayerRequest.OnChangeInfo(info => buildings = info["build"].Int);

        Assert.True(Play<bool>(done => PlayerRequest.Move(Capital, House, 1f, done)));
        _match!.Run(60, () => Me.buildList.Count == 2);
        Frames.Until(() => buildings == 2);

        Assert.Equal(2, Read(PlayerRequest.GetPlayerInfo)["build"].Int);
        Assert.Contains(Read(PlayerRequest.GetAllPlayer), player => player["isUser"].Flag);
        Assert.Equal(Tables.GetCharacter(1)!.DirectId, Assert.Single(Read(PlayerRequest.GetDirectList))["id"].Int);

        Assert.False(Play<bool>(done => PlayerRequest.ChangeBuild(House, "castle", done)));
        Assert.Equal(["操作被拒绝"], Shown);

        Assert.True(Play<bool>(PlayerRequest.GiveUp));
        Assert.False(Me.live);
    }

    [Fact]
    public void ThePlayerIsToldWhyNoHeroComes()
    {
        StartMatch();
        Me.heroNumber = 0;

        Assert.False(Play<bool>(done => PlayerRequest.UnitRecruit(1, done)));
        Assert.Equal(["超过最大上限"], Shown);
    }

    [Fact]
    public void AFaultInACommandIsToldInWordsThatHaveAnEnglishText()
    {
        StartMatch();

        Assert.False(Play<bool>(done => PlayerRequest.SellItem(99, done)));
        Assert.Equal("执行错误", CommonComponent.ErrorText(Assert.Single(Shown)));
        Errors.Expect("HandleGameAction: SellItem");
    }

    /// <summary>The rules read arguments by position and exact type, and log an error for anything else.</summary>
    [Fact]
    public void EveryCommandArrivesInTheFormThatTheRulesRead()
    {
        StartMatch();
        Me.gold = 1000;
        Me.heroNumber = 1;
        Me.account.heroMap = Profile.GetHeroInfo();
        object?[] sources = [Capital];
        object?[] path = [.. Enumerable.Range(2, 10).Select(x => Cell(x, 2))];
        var skill = Read(PlayerRequest.GetDirectList)[0]["id"].Int;
        var item = Read(PlayerRequest.GetUseList)[0]["id"].Int;
        var badge = Read(PlayerRequest.GetInstallList)[0]["id"].Int;
        (GameAction Code, Action<Action<bool>> Send)[] commands =
        [
            (GameAction.SelectCard, done => PlayerRequest.SelectCard(1, done)),
            (GameAction.BuyItem, done => PlayerRequest.BuyItem(item, done)),
            (GameAction.BuyItemToBuild, done => PlayerRequest.BuyItemToBuild(badge, Capital, done)),
            (GameAction.LevelUpItemByBuild, done => PlayerRequest.LevelUpItem(Capital, done)),
            (GameAction.LevelUpItemByList, done => PlayerRequest.LevelUpItem(0, done)),
            (GameAction.SellItem, done => PlayerRequest.SellItem(0, done)),
            (GameAction.BuyItem, done => PlayerRequest.BuyItem(item, done)),
            (GameAction.UseItem, done => PlayerRequest.UseItem(0, 5, Capital, done)),
            (GameAction.RemoveItem, done => PlayerRequest.RemoveItem(Capital, done)),
            (GameAction.SwitchItem, done => PlayerRequest.SwitchItem(0, Capital, done)),
            (GameAction.MoveByPath, done => PlayerRequest.MoveByPath(Capital, House, 0.1f, path, done)),
            (GameAction.MoreMove, done => PlayerRequest.MoreMove(sources, House, 0.1f, done)),
            (GameAction.MoreMoveByPath, done => PlayerRequest.MoreMoveByPath(sources, House, 0.1f, path, done)),
            (GameAction.AutoMove, done => PlayerRequest.AutoMove(Capital, House, "Retain", 30, done)),
            (GameAction.AutoMoveByPath, done => PlayerRequest.AutoMoveByPath(Capital, House, "Retain", 30, path, done)),
            (GameAction.AutoMoreMove, done => PlayerRequest.AutoMoreMove(sources, House, "Retain", 30, done)),
            (
                GameAction.AutoMoreMoveByPath,
                done => PlayerRequest.AutoMoreMoveByPath(sources, House, "Retain", 30, path, done)
            ),
            (GameAction.SetAuto, done => PlayerRequest.SetAuto(Capital, "Retain", 20, done)),
            (GameAction.CancelAuto, done => PlayerRequest.CancelAuto(Capital, done)),
            (GameAction.Repair, done => PlayerRequest.Repair(Capital, done)),
            (GameAction.PowerBuild, done => PlayerRequest.PowerBuild(Capital, done)),
            (GameAction.UseSkill, done => PlayerRequest.UseSkill(skill, 5, Capital, done)),
            (GameAction.UnitRecruit, done => PlayerRequest.UnitRecruit(1, done)),
            (GameAction.UnitMove, done => PlayerRequest.UnitMove(HeroId(), House, done)),
            (GameAction.UnitRevive, done => PlayerRequest.UnitRevive(HeroId(), done)),
            (GameAction.UnitRetreat, done => PlayerRequest.UnitRetreat(HeroId(), done)),
            (GameAction.MoveMachines, done => PlayerRequest.MoveMachine(sources, House, done)),
            (GameAction.SetMachinesTarget, done => PlayerRequest.SetMachineTarget(sources, House, done)),
            (GameAction.CancelMachineTarget, done => PlayerRequest.CancelMachineTarget(Capital, done)),
            (
                GameAction.SetMachineAutoType,
                done => PlayerRequest.SetMachineAutoType(Capital, GameBuild.MachineAutoType.RandomEnemy, done)
            ),
            (GameAction.LevelUpBuild, done => PlayerRequest.UpdateLevel(Capital, done)),
            (GameAction.AutoUpgradeBuilds, PlayerRequest.AutoUpgradeBuilds),
            (GameAction.DrawCard, PlayerRequest.DrawCard),
            (GameAction.AllMove, done => PlayerRequest.AllMove(House, done)),
        ];

        foreach (var (_, send) in commands)
            Play(send);
        Play<bool>(PlayerRequest.GiveUp);
        _match!.Run(30, () => _match.Record is not null);

        var recorded = _match
            .Record!.OfType<object?[]>()
            .SelectMany(frame => frame)
            .Select(command => PlayerAction.FromFrame((object?[])command!)!.Value);
        var mine = recorded.Where(command => command.id == Me.id).Select(command => command.action);
        Assert.Equal([.. commands.Select(command => command.Code), GameAction.GiveUp], mine);

        string HeroId() => Me.heroUnit[0].IdProp.Id;
    }

    [Fact]
    public void ACardIsPlayedFromTheHandAndReplaced()
    {
        StartMatch();
        const int Cheer = 33;
        _match!.Core.BaseMap.MapConfig = new() { ItemCardMode = true };
        _match.Core.BaseMap.UseList = [Cheer];
        Me.account.itemList[1] = Cheer;
        var price = Read(PlayerRequest.GetItemList)[1]["info"]["buy"].Int;
        var hands = new List<Json>();
        PlayerRequest.OnChangeItem(hands.Add);

        Assert.False(Play<bool>(done => PlayerRequest.UseCard(5, 5, Capital, done)));
        Assert.Equal(["无效卡牌"], Shown);

        Me.gold = price;
        Assert.True(Play<bool>(done => PlayerRequest.UseCard(1, 5, Capital, done)));

        Frames.Until(() => hands.Count > 0);
        Assert.InRange(Me.gold, 0, price - 1);
        Assert.Equal(Me.account.itemList, Assert.Single(hands).Select(slot => slot["id"].Int));
    }

    [Fact]
    public void APaidOfferIsAnsweredWithTheNewOne()
    {
        StartMatch();
        Me.gold = 1000;
        var level = Read(PlayerRequest.FreeRefreshShop)["level"].Int;

        Assert.Equal(level + 1, Play<Json>(PlayerRequest.LevelUpShop)["level"].Int);
        Assert.Equal(level + 1, Play<Json>(PlayerRequest.RefreshShop)["level"].Int);
    }

    [Fact]
    public void ADrawnItemIsOfALevelThatIsOpen()
    {
        StartMatch();
        var player = _match!.Core.GamePlayerModule;
        int[] items = [.. player.GetUseList()];
        Assert.Equal(1, PlayerService.single.GetShopLevel());
        Global.gameTime = 120_000;
        var level = PlayerService.single.GetShopLevel();
        Assert.Equal(2, level);
        Assert.All(
            Enumerable.Range(0, 50).Select(_ => player.DrawByLevel(items, level, player.OfferRandom)),
            item => Assert.InRange(Tables.GetTool(item)!.Level, 1, 2)
        );
        Assert.Contains(player.DrawByLevel(items, 0, player.OfferRandom), items);
        Assert.Equal(0, player.DrawByLevel([], level, player.OfferRandom));
    }

    [Fact]
    public void EmptySlotsOfTheHandAreFilledByTheRules()
    {
        StartMatch();
        const int Cheer = 33;
        _match!.Core.BaseMap.MapConfig = new() { ItemCardMode = true };
        _match.Core.BaseMap.UseList = [Cheer];
        PlayerService.single.InitCardHand(2);
        _match.Run(30, () => Me.account.itemList[1] > 0);
        PlayerService.single.RefillCard(1, 5);
        PlayerService.single.RefillCard(2, 2);
        _match.Run(10);
        Assert.Equal([Cheer, Cheer, 0, 0, 0], Me.account.itemList);
    }

    [Fact]
    public void OutsideAMatchEachKindOfCommandAnswersInItsOwnWay()
    {
        var answers = new List<string>();

        PlayerRequest.Move(Capital, House, 1f, ok => answers.Add($"move {ok}"));
        PlayerRequest.MoveByPath(Capital, House, 1f, [Capital], ok => answers.Add($"short path {ok}"));
        PlayerRequest.DrawCard(ok => answers.Add($"draw {ok}"));
        PlayerRequest.SelectCard(1, ok => answers.Add($"select {ok}"));
        PlayerRequest.RefreshShop(_ => answers.Add("shop"));

        Assert.Equal(["move True", "draw False", "select False"], answers);
        Assert.Equal(["Not in play mode", "Not in play mode"], Shown);
        AssertJson("[]", Read(PlayerRequest.GetItemList));
        AssertJson("{}", Read(PlayerRequest.GetPlayerInfo));
        Assert.Null(PlayerRequest.GetEventList());
    }

    private static byte[] Cell(int x, int y) => SerializeByte.Vector2Byte(new Vector2Int(x, y));

    private void StartMatch()
    {
        var map = Device.Map<LocalMap>(["me", ""], more: """, "openItem": true""");
        map.SetItem([.. Tables.GetAll<Tool>().Select(tool => new object?[] { tool.Id })]);
        _match = new("me", map);
        PlayerService.single.SetCore(_match.Core);
        _match.Run(4);
    }

    /// <summary>Sends a command and plays frames until it is answered.</summary>
    private T Play<T>(Action<Action<T>> command)
    {
        var answers = new List<T>();
        command(answers.Add);
        _match!.Run(5, () => answers.Count > 0);
        return Assert.Single(answers);
    }
}
