namespace Hexmarch.Tests.Hud;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;
using global::Game.Elements;
using global::Game.Scripts.Panel;
using Kiv;
using static global::Game.GameAction;

/// <summary>The items that fall on armies, as a player uses and sees them.</summary>
public sealed class ItemEffectTests : HudTest
{
    private const int Resonance = 32;
    private const int Rockfall = 35;
    private const int Whirlwind = 39;
    private const int BlackHole = 40;
    private const int Hornets = 41;

    [Fact]
    public void AWhirlwindCarriesTroopsRoundAndPutsThemBack()
    {
        Open(Borders);
        Global.ViewShow = Global.StatusShow = true;
        Change(_ => Player.ChangeItem(0, Whirlwind));
        Game.PlayUntil(() => Enemies().Any(unit => unit.State.Health > 5), "an enemy on the march", 60);
        var troops = Enemies().MaxBy(unit => unit.State.Health)!;
        Game.View.FreeCamera.SetPosition(troops.SceneObject.Position);
        Game.Run(0.3f);
        var before = troops.State.Health;
        ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(Whirlwind)), PlaceOf(troops))));
        Game.Play(0.4f);
        Game.Screenshot("item-whirlwind");
        Game.Play(3);
        Assert.True(troops.State.Health < before, $"{troops.State.Health} of {before} are left");
        foreach (var figure in troops.UnitSkin.objs)
            Assert.InRange(Vector3.Distance(figure.GetPosition(), troops.SceneObject.Position), 0, 1.5f);
    }

    [Fact]
    public void AWhirlwindAlsoMeetsTroopsAtSea()
    {
        Open("challenge/8");
        Global.ViewShow = Global.StatusShow = true;
        var harbours = Game.Buildings.FindAll(build => build.State.Key == "shipyard");
        Game.PlayUntil(() => harbours.Exists(IsEnemys), "an enemy in a harbour", 60);
        var from = harbours.First(IsEnemys).Data;
        var to = harbours.First(build => !IsEnemys(build)).Data;
        Change(rules =>
        {
            from.BattleProp.Health = 30;
            rules.GoToMove((GameAccount)from.Account!, from, to, 20, null);
        });
        Change(_ => Player.ChangeItem(0, Whirlwind));
        Game.PlayUntil(() => Enemies().Any(IsAtSea), "an enemy at sea", 60);
        var ship = Enemies().First(IsAtSea);
        var before = ship.State.Health;
        ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(Whirlwind)), PlaceOf(ship))));
        Game.Screenshot("item-at-sea");
        Game.Play(3);
        Assert.True(ship.State.Health < before, $"{ship.State.Health} of {before} are left");

        static bool IsEnemys(BuildElement build) => build.State.Relation == Relation.Enemy;

        static bool IsAtSea(UnitElement troops) =>
            !AreaService.single.IsArea(HexCube.FromPosition(troops.GetPosition()).ToOffset());
    }

    [Fact]
    public void AnItemOnAnArmysNumberFallsOnTheArmyWhereverTheNumberStands()
    {
        Open("challenge/12");
        Global.ViewShow = Global.StatusShow = true;
        Change(_ => Player.ChangeItem(0, Whirlwind));
        Click("HUD_OVERVIEW");
        // The number of an army that is just leaving its building still changes sides.
        Game.Play(3);
        Game.PlayUntil(() => Enemies().Any(IsAside), "an army whose number has moved aside", 60);
        var army = Enemies().First(IsAside);
        ExpectCommands(
            (UseItem, () => Game.Drag(Game.PlaceOf(ItemName(Whirlwind)), NumberOf(army), beforeRelease: FollowNumber))
        );

        // It may change sides to make room for another one, and comes to rest while the match stands still.
        void FollowNumber()
        {
            Hexmarch.Engine.Stage.Clock.Scale = 0;
            Game.Run(0.7f);
            Game.MoveTo(NumberOf(army));
            Game.Release();
            Hexmarch.Engine.Stage.Clock.Scale = 1;
        }

        static Vector2 NumberOf(UnitElement army) => MiddleOf(army.Panel!.text);

        bool IsAside(UnitElement army) =>
            army.Panel is { healthBody.IsShown: true } && Vector2.Distance(NumberOf(army), PlaceOf(army)) > 30;
    }

    /// <summary>From near, the number stands over ground that lies cells behind the building.</summary>
    [Fact]
    public void AnItemOnABuildingsNumberFallsOnTheBuilding()
    {
        Open(Borders);
        Global.ViewShow = Global.StatusShow = true;
        Change(_ => Player.ChangeItem(0, BlackHole));
        var target = Game.EnemyCapital;
        Game.LookAt(target);
        Game.Run(0.3f);
        ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(BlackHole)), MiddleOf(target.Panel!.numText))));
        Assert.Equal(target.Offset, Core.SerializeByte.Byte2Vector((byte[])Game.Commands[^1].data![2]!));
    }

    [Fact]
    public void ABouldersLabelLeavesTheNumbersOfBuildingsFree()
    {
        Open(Borders);
        Change(_ => Player.ChangeItem(0, Rockfall));
        Game.LookAt(Capital);
        // From farther away there is no room for the label, and the number stands alone.
        Game.View.FreeCamera.SetProcess(2);
        Game.Run(0.3f);
        var besideCapital = RoadService.single.GetRoad(Capital.Offset, House.Offset)![1];
        var place = MathTools.ToUIVector2(Game.View.Camera.ToScreen(HexCube.FromOffset(besideCapital).ToPosition()));
        ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(Rockfall)), place)));
        Game.Play(1);
        Game.Screenshot("item-boulder");

        var boulder = OverlayService.single.overlayItemList.OfType<ItemPanel>().Single();
        Assert.True(boulder.nameText.IsShown);
        var label = PlateBounds.Of(boulder.nameText.Rect);
        Assert.DoesNotContain(Game.Buildings, build => build.Panel?.Bounds.Overlaps(label) == true);
    }

    [Fact]
    public void ABoulderOnABoulderMakesItStronger()
    {
        Open(Borders);
        Game.LookAt(Capital);
        Game.Run(0.3f);
        var besideCapital = RoadService.single.GetRoad(Capital.Offset, House.Offset)![1];
        var place = MathTools.ToUIVector2(Game.View.Camera.ToScreen(HexCube.FromOffset(besideCapital).ToPosition()));
        foreach (var strength in (int[])[15, 30])
        {
            Change(_ => Player.ChangeItem(0, Rockfall));
            ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(Rockfall)), place)));
            Game.Play(1);
            Assert.Equal(strength, Assert.Single(Game.Match.GameModule.GameLogicModule.ItemList).BattleProp.Health);
        }
    }

    [Theory]
    [InlineData(BlackHole, "black-hole")]
    [InlineData(Hornets, "hornets")]
    public void AnItemTakesTroopsOutOfABuilding(int item, string picture)
    {
        Open(Borders);
        Global.ViewShow = Global.StatusShow = true;
        var target = Game.EnemyCapital;
        // A full building raises no more, which would hide the loss.
        Change(_ => target.Data.BattleProp.Health = 200);
        Change(_ => Player.ChangeItem(0, item));
        Game.LookAt(target);
        Game.Run(0.3f);
        ExpectCommands((UseItem, () => Game.Drag(Game.PlaceOf(ItemName(item)), Game.PlaceOf(target))));
        Game.Play(0.1f);
        Game.Screenshot($"item-{picture}");
        // A swarm has to fly there first.
        Assert.Equal(item == Hornets, target.Data.BattleProp.Health == 200);
        Game.Play(0.6f);
        Game.Screenshot($"item-{picture}-2");
        Game.Play(2);
        Assert.InRange(target.State.Health, 100, 195);
    }

    [Fact]
    public void ARivalWhoMovesTheCapitalIsAnnounced()
    {
        const int MoveTheCapital = 28;
        Open(Borders);
        var rival = Game.EnemyCapital.State.IdentityNumber;
        var house = Game.Buildings.First(build => build.State.IdentityNumber == rival && build != Game.EnemyCapital);
        var direct = GameCoreManager.single.Get<Tool>(MoveTheCapital)!.DirectId;
        Change(rules => rules.ExecuteDirect(rival, direct, DefineType.BuildByte, house.State.Id));
        Game.Play(1);
        Game.ExpectToast("General Ironwall has used the item Move the Capital");
    }

    [Fact]
    public void AnItemThatWouldDoNothingIsKept()
    {
        Open(Borders);
        Change(_ => Player.ChangeItem(0, Resonance));
        ExpectCommands(
            (null, () => Game.Drag(ItemName(Resonance), Game.EnemyCapital, () => Game.Screenshot("item-refused")))
        );
        Game.ExpectToast("附近没有己方建筑");
        ExpectCommands((UseItem, () => Game.Drag(ItemName(Resonance), Capital)));
    }

    [Fact]
    public void AnItemForArmiesTellsNothingOfTheFog()
    {
        Open(Borders);
        Global.ViewShow = false;
        Change(_ => Player.ChangeItem(0, Whirlwind));
        ExpectCommands(
            (null, () => Game.Drag(ItemName(Whirlwind), Game.EnemyCapital, () => Game.Screenshot("item-in-fog")))
        );
        Game.ExpectToast("HUD_AIM_UNSEEN");
        ExpectCommands((null, () => Game.Drag(ItemName(Whirlwind), Capital)));
        Game.ExpectToast("附近没有敌军");
    }

    [Fact]
    public void AnItemThatIsUsedMovesNoOther()
    {
        Open(Borders);
        int[] items = [Whirlwind, BlackHole, Hornets];
        Change(_ =>
        {
            foreach (var (slot, item) in items.Index())
                Player.ChangeItem(slot, item);
        });
        var before = Places(Whirlwind, Hornets);
        ExpectCommands((UseItem, () => Game.Drag(ItemName(BlackHole), Game.EnemyCapital)));
        Game.ExpectGone(ItemName(BlackHole));
        Assert.Equal(before, Places(Whirlwind, Hornets));

        Vector2[] Places(params int[] shown) => [.. shown.Select(item => Game.PlaceOf(ItemName(item)))];
    }

    private static Vector2 MiddleOf(Engine.Canvases.Text number) =>
        number.SceneObject.Get<Engine.Canvases.RectNode>()!.WorldPoint(new(0.5f));

    private Vector2 PlaceOf(UnitElement unit) =>
        MathTools.ToUIVector2(Game.View.Camera.ToScreen(unit.SceneObject.Position));

    private static IEnumerable<UnitElement> Enemies() =>
        BigGameService.single.Units.Where(unit =>
            unit.State is { Relation: Relation.Enemy, Category: UnitState.Troops }
        );
}
