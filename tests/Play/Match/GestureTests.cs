namespace Hexmarch.Tests.Match;

using System.Numerics;
using global::Game;
using global::Game.Elements;
using global::Game.Scripts.Overlay;
using global::Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>
/// Gestures on the map, and the commands that they send. On the first campaign map the capital (C) has roads to an own
/// house (H) and to a free house (F); behind H lies a free tower (T).
/// </summary>
public sealed class GestureTests : IDisposable
{
    private readonly GameDriver _game = InBattle("challenge/1");
    private readonly Dictionary<char, BuildElement> _places;

    public GestureTests()
    {
        var capital = _game.OwnCapital;
        var house = _game.Neighbours(capital).Single(IsOwn);
        _places = new()
        {
            ['C'] = capital,
            ['H'] = house,
            ['F'] = _game.Neighbours(capital).Single(build => build != house),
            ['T'] = _game.Neighbours(house).Single(build => build != capital),
        };
    }

    private FreeCamera Eye => _game.View.FreeCamera;
    private static Vector2 Sea => new(SystemInput.screenCenter.X, SystemInput.screenSize.Y * 0.75f);

    public void Dispose() => _game.Dispose();

    [Fact]
    public void EachDragSendsItsCommand()
    {
        (bool Many, bool Path, string Over, string Sent)[] drags =
        [
            (false, false, "CF", "Move C F"),
            (false, false, "CHT", "Move C T"),
            (false, false, "CFC", ""),
            (false, false, "C", ""),
            (false, false, "FC", ""),
            (true, false, "CF", "MoreMove C F"),
            (true, false, "CH", "MoreMove C H"),
            (true, false, "CHF", "MoreMove CH F"),
            (true, false, "CFHT", "MoreMove CH T"),
            (true, false, "CHC", "MoreMove H C"),
            (true, false, "CFC", ""),
            (false, true, "CHT", "MoveByPath C T CHT"),
            (false, true, "HF", ""),
            (true, true, "CHT", "MoreMoveByPath CH T CHT"),
        ];
        foreach (var (many, path, over, sent) in drags)
        {
            SetSwitches(many, path);
            Assert.Equal((many, path, over, sent), (many, path, over, SentBy(() => _game.Drag(Places(over)))));
            // The troops never arrive, so the board stays as it is.
            _game.OwnBuildings.ForEach(build => build.Data.BattleProp.Health = 0);
        }
    }

    [Fact]
    public void ABuildingThatThePointerLeapsOverIsGatheredToo()
    {
        _game.LookAt(Places("CHT"));
        var capital = _game.PlaceOf(_places['C']);
        var house = _game.PlaceOf(_places['H']);
        var sent = SentBy(() =>
        {
            _game.Press(capital);
            _game.MoveTo(house + (house - capital) / 2);
            _game.MoveTo(_game.PlaceOf(_places['T']));
            _game.Release();
        });
        Assert.Equal("MoreMove CH T", sent);
    }

    /// <summary>The HUD tells the map its switches when the match is ready, and a player may be dragging already.</summary>
    [Fact]
    public void ASwitchDuringADragCountsFromTheNextOneOn()
    {
        SetSwitches(many: true, path: false);
        _game.LookAt(Places("CHF"));
        var sent = SentBy(() =>
        {
            _game.Press(_game.PlaceOf(_places['C']));
            _game.MoveTo(_game.PlaceOf(_places['H']));
            _game.Page.Trigger(CoreSystemEvent.Continuous, true);
            _game.MoveTo(_game.PlaceOf(_places['F']));
            _game.Release();
        });
        Assert.Equal("MoreMove CH F", sent);
    }

    [Fact]
    public void TheFirstDragThatEmptiesMoreThanOneBuildingSaysWhy()
    {
        _game.Drag(Places("CF"));
        Assert.False(_game.Shows("HUD_GATHER_NOTE"));
        _game.Drag(Places("CHT"));
        _game.Expect("HUD_GATHER_NOTE");
        _game.Screenshot("hud-gather-note");
        _game.Play(15);
        _game.Drag(Places("CHT"));
        _game.Settle();
        Assert.False(_game.Shows("HUD_GATHER_NOTE"));
    }

    [Fact]
    public void TheArrowOnAPlateOpensTheMenuWithTheUpgrade()
    {
        _game.LookAt(_places['C']);
        _game.SetTroops(_places['C'], 40);
        _game.Run(0.2f);
        var arrow = _places['C'].Panel!.levelUp;
        Assert.True(arrow.IsShown);
        _game.Click(arrow.Get<Engine.Canvases.RectNode>()!.WorldPoint(new(0.5f)));
        _game.Expect("Fort");
    }

    [Fact]
    public void ABuildingsNumberStandsForTheBuildingAtEveryZoom()
    {
        foreach (var zoom in new[] { Eye.normal, 2.6f })
        {
            _game.LookAt(Places("CH"));
            Eye.SetProcess(zoom);
            _game.Run(0.2f);
            Assert.Equal("MoreMove C H", SentBy(() => _game.Drag(NumberOf('C'), NumberOf('H'))));
        }

        Vector2 NumberOf(char place) =>
            _places[place].Panel!.numText.SceneObject.Get<Engine.Canvases.RectNode>()!.WorldPoint(new(0.8f));
    }

    [Fact]
    public void AClickADragIntoNothingAndAnInterruptedDragSendNothing()
    {
        Assert.Equal("", SentBy(() => _game.Click(_places['C'])));
        Assert.Equal(
            "",
            SentBy(() =>
                _game.Drag(Places("CF"), beforeRelease: () => _game.MoveTo(new(200, SystemInput.screenCenter.Y)))
            )
        );
        Assert.Equal(
            "",
            SentBy(() =>
            {
                _game.Drag(Places("CF"), beforeRelease: () => _game.Press(Key.P));
                _game.Click("BTN_CONTINUE");
            })
        );
        Assert.False(_game.View.dragSelectNode.IsShow());
        Assert.Equal("MoreMove C F", SentBy(() => _game.Drag(Places("CF"))));
    }

    [Fact]
    public void TheArrowAndTheTroopsThatWouldGoShowInTheFrameOfTheMove()
    {
        _game.Click("50%");
        _game.LookAt(Places("CF"));
        _game.MoveTo(_game.PlaceOf(_places['C']));
        InputState.Press(MouseButton.Left);
        _game.Frames(1);
        var middle = (_game.PlaceOf(_places['C']) + _game.PlaceOf(_places['F'])) / 2;
        var before = _game.Screenshot("match-drag-begun");
        // One drawn frame, and no other, follows the move.
        InputState.Move(_game.PlaceOf(_places['F']));
        var after = _game.Screenshot("match-drag-arrow");
        Assert.True(_game.View.dragSelectNode.IsTarget());
        var acrossTheRoad = Enumerable.Range(-60, 121).Select(offset => middle + new Vector2(offset, offset));
        Assert.True(acrossTheRoad.Count(point => !Seen.IsLike(before.At(point), after.At(point))) > 3);
        var promised = int.Parse(Scenes.Find<OrderCount>()!.text.Content);

        _game.Release();
        _game.PlayUntil(() => BigGameService.single.Units.Any(unit => unit.State.IsSelf), "troops on the road");
        Assert.InRange(
            BigGameService.single.Units.First(unit => unit.State.IsSelf).Data.BattleProp.Health,
            promised,
            promised + 1
        );
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ADragFromABuildingThatFallsMeanwhileSaysSoAndSendsNothing(bool many)
    {
        SetSwitches(many, path: false);
        var own = PlayerService.single.GetCurrentPlayer()!;
        var rival = PlayerService.single.GetPlayerList()!.First(side => side.isPlayer && side != own);
        Assert.Equal("", SentBy(() => _game.Drag(Places("HT"), beforeRelease: LoseTheSource)));

        void LoseTheSource()
        {
            _game.HandOver(_places['H'], rival);
            _game.RunUntil(
                () => Scenes.Find<OrderCount>()!.text.Content == Local("BATTLE_SOURCE_LOST"),
                "the label's reason"
            );
        }
    }

    [Fact]
    public void TheGroundStaysBelowThePointerThatDragsIt()
    {
        _game.LookAt(_places['C']);
        var start = _game.PlaceOf(_places['C']) + new Vector2(0, -170);
        var ground = Eye.Camera.ToRay(start).MeetsGround()!.Value;
        var end = start + new Vector2(-140, 60);
        _game.Drag(start, end);
        _game.Frames(2);
        Assert.True(Vector2.Distance(end, MathTools.ToUIVector2(Eye.Camera.ToScreen(ground))) < 4);
    }

    [Fact]
    public void ADragFromABuildingThatHasJustFallenSaysSoAndMovesNoMap()
    {
        var own = PlayerService.single.GetCurrentPlayer()!;
        var house = _places['H'];
        _game.LookAt(Places("HT"));
        _game.HandOver(house, PlayerService.single.GetPlayerList()!.First(side => side.isPlayer && side != own));
        _game.RunUntil(() => !house.State.IsSelf, "the fall of the house");
        var view = Eye.GetPoint();

        Assert.Equal("", SentBy(() => _game.Drag(Places("HT"), beforeRelease: ExpectReason)));
        Assert.Equal(view, Eye.GetPoint());

        void ExpectReason() => Assert.Equal(Local("BATTLE_SOURCE_LOST"), Scenes.Find<OrderCount>()!.text.Content);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ADragTellsWhoStandsOnTheRoadAndHowManyTheTargetHasRoomFor(bool fromAfar)
    {
        // Else the house that lies on the way would send its men to the capital, where the drags end.
        SetSwitches(many: false, path: false);
        var tower = _places['T'];
        var beyond = _game.Neighbours(tower).Single(build => build != _places['H']);
        _game.SetTroops(tower, 33);
        PutBoulder(RoadService.single.GetRoad(_places['H'].Offset, tower.Offset)![1], troops: 7);
        _game.SetTroops(_places['C'], 50);
        _game.Buildings.ForEach(build => BigGameService.single.UpdateBuild(build.Data, null));
        if (fromAfar)
            _game.Click("HUD_OVERVIEW");
        _game.Run(2);

        Aim(beyond, isBlocked: true, () => ["40 in the way"]);
        var house = _places['H'];
        Aim(
            house,
            isBlocked: false,
            () =>
            {
                var room = house.State.AllHealth - house.State.Health;
                return [$"Room for {room}", $"{_places['C'].State.Health - room} turn back"];
            }
        );

        _game.SetTroops(_places['C'], 90);
        // Not fewer than stand there, but it has walls and makes more until they come.
        _game.SetTroops(tower, 85);
        _game.Buildings.ForEach(build => BigGameService.single.UpdateBuild(build.Data, null));
        _game.Run(2);
        Aim(tower, isBlocked: false, () => ["Probably too few"]);

        void Aim(BuildElement target, bool isBlocked, Func<string[]> lines)
        {
            if (!fromAfar)
                _game.LookAt(_places['C'], target);
            _game.Press(_game.PlaceOf(_places['C']));
            _game.MoveTo(_game.PlaceOf(target));
            _game.Screenshot($"match-order-{(isBlocked ? "road" : "room")}-{(fromAfar ? "afar" : "near")}");
            Assert.All(lines(), line => Assert.True(_game.Shows(line), line));
            Assert.Equal(isBlocked, tower.Panel!.list.Exists(text => text is PlateSign));
            _game.MoveTo(_game.PlaceOf(_places['C']));
            _game.Release();
        }
    }

    [Fact]
    public void TheCameraObeysMouseAndKeysAlsoOverTheHud()
    {
        _game.LookAt(_places['T']);
        var before = Eye.GetPoint();
        _game.Drag(_game.PlaceOf(_places['T']), _game.PlaceOf(_places['T']) + new Vector2(150, 0));
        Assert.True(Eye.GetPoint().X < before.X - 1, "a drag on a foreign building pans");

        _game.Click("BATTLE_NORMAL_SPEED");
        InputState.Press(Key.D);
        ExpectViewToGoRight();
        InputState.Release(Key.D);
        var zoom = Eye.process;
        _game.Scroll(1);
        Assert.True(Eye.process < zoom, "the wheel zooms in");
        var onHud = _game.PlaceOf("BATTLE_NORMAL_SPEED");
        _game.Drag(onHud, onHud - new Vector2(60, 0), MouseButton.Right);
        Assert.Equal(330, (Eye.SceneObject.Angles.Y + 360) % 360, 0.5f);

        before = Eye.GetPoint();
        _game.Drag(onHud, SystemInput.screenCenter);
        Assert.Equal(before, Eye.GetPoint());
    }

    /// <summary>Equally far in the same time, whether the frames are short or long.</summary>
    private void ExpectViewToGoRight()
    {
        var start = Eye.GetPoint().X;
        _game.Run(0.2f);
        var middle = Eye.GetPoint().X;
        _game.Play(0.2f);
        Assert.True(middle > start + 1);
        Assert.Equal(middle - start, Eye.GetPoint().X - middle, 0.1f * (middle - start));
    }

    [Fact]
    public void AnOrderAtTheWindowsEdgeScrollsTheMap()
    {
        _game.LookAt(_places['C']);
        _game.Press(_game.PlaceOf(_places['C']));
        _game.MoveTo(new(SystemInput.screenSize.X - 2, SystemInput.screenCenter.Y));
        ExpectViewToGoRight();
        _game.MoveTo(Sea);
        var scrolled = Eye.GetPoint();
        _game.Run(0.5f);
        Assert.Equal(scrolled, Eye.GetPoint());
    }

    [Fact]
    public void FingersDragPanAndPinch()
    {
        _game.MoveTo(Vector2.Zero);
        _game.LookAt(Places("CF"));
        Assert.Equal("MoreMove C F", SentBy(() => Touch((_game.PlaceOf(_places['C']), _game.PlaceOf(_places['F'])))));

        var before = Eye.GetPoint();
        Touch((Sea, Sea - new Vector2(200, 0)));
        Assert.True(Eye.GetPoint().X > before.X + 0.5f);

        var zoom = Eye.process;
        Touch((Sea, Sea - new Vector2(120, 0)), (Sea + new Vector2(40, 0), Sea + new Vector2(160, 0)));
        Assert.True(Eye.process < zoom);

        void Touch(params (Vector2 From, Vector2 To)[] fingers)
        {
            for (var step = 0; step <= 6; step++)
            {
                foreach (var (index, (from, to)) in fingers.Index())
                {
                    if (step == 0)
                        InputState.FingerDown(index + 1, from);
                    InputState.FingerMove(index + 1, Vector2.Lerp(from, to, step / 6f));
                }
                _game.Frames(1);
            }
            for (var index = 0; index < fingers.Length; index++)
                InputState.FingerUp(index + 1);
            _game.Frames(3);
        }
    }

    [Fact]
    public void FromAfarTerritoriesAreDraggedOrGatheredInFormations()
    {
        SetSwitches(many: false, path: true);
        _game.LookAt(Places("CHFT"));
        ZoomToTable();
        Assert.Equal(
            "MoreMove C F",
            SentBy(() => _game.Drag(_game.PlaceOf(_places['C']), _game.PlaceOf(_places['F'])))
        );

        _game.Page.Trigger(CoreSystemEvent.ChangeTableMode, "team");
        var space = Scenes.Find<CoreUISpace>()!;
        Assert.Equal("CH", AfterClicks("CHF"));
        Assert.Equal("H", AfterClicks("C"));
        _game.Page.Trigger(CoreSystemEvent.SwitchFormation, "2");
        Assert.Equal("CH", AfterClicks("HC"));
        _game.Page.Trigger(CoreSystemEvent.SwitchFormation, "1");
        Assert.Equal("", AfterClicks(""));

        string AfterClicks(string names)
        {
            Places(names).ForEach(build => _game.Click(_game.PlaceOf(build)));
            return string.Concat(_places.Where(place => space.InSelect(place.Value)).Select(place => place.Key));
        }
    }

    [Fact]
    public void TheFrameOnTheMachineMapFollowsTheCamera()
    {
        _game.Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild);
        Assert.True(FrameAt(_game.OwnCapital) != FrameAt(_game.EnemyCapital));

        Vector2 FrameAt(BuildElement build)
        {
            Eye.SetPosition(build.GetPosition());
            _game.Run(1);
            return _game.View.MachineMap.itemList[0].Rect.AnchoredPosition;
        }
    }

    [Fact]
    public void TheChoiceOfMachinesReturnsToTheViewAsItWas()
    {
        ZoomToTable();
        var place = Eye.GetPoint();
        _game.Page.Trigger(CoreSystemEvent.OpenSelectMachineBuild);
        Assert.True(_game.View.MachineMap.SceneObject.Active);
        _game.Page.Trigger(CoreSystemEvent.CloseSelectMachineBuild);
        _game.Run(1);
        Assert.Equal(place, Eye.GetPoint());
        Assert.True(_game.View.IsTable);
        Assert.True(_game.View.MiniMap.SceneObject.Active);
    }

    [Fact]
    public void AnUnknownItemOrASecondOpeningZoomLeavesNothingBehind()
    {
        var moveTime = Eye.time;
        _game.Page.Trigger(CoreSystemEvent.GameReady);
        _game.Run(0.5f);
        _game.Page.Trigger(CoreSystemEvent.GameReady);
        _game.Run(2);
        Assert.Equal(moveTime, Eye.time);

        Errors.Allow("GetTool");
        _game.Page.Trigger(CoreSystemEvent.SelectItemTarget, 987654);
        _game.Page.Trigger(CoreSystemEvent.SelectTarget, PlayerService.single.GetDirectList()[0]);
        Assert.True(_game.View.dragSelect.IsShow());
    }

    [Fact]
    public void EveryHandlerOfThePageHasAControl()
    {
        string[] own =
        [
            "leave",
            "out",
            "next",
            "stop",
            "restart",
            "normal",
            "fast",
            "slow",
            "jump",
            "like",
            "collect",
            "playRecord",
            "timeOut",
            "bossTimeOut",
            "resultShare",
            "fastEnd",
            "giveUp",
            "showBattleLog",
            "showEvent",
        ];
        Assert.DoesNotContain(HandlerCheck.Unreached(_game.Page), handler => own.Contains(handler.Split(' ')[0]));
    }

    private void PutBoulder(Vector2Int cell, int troops) =>
        _game.Match.GameModule.FrameModule.WithoutFrames(() =>
        {
            var rules = _game.Match.GameModule.GameLogicModule;
            var boulder = rules.MakeItem().Set(cell);
            boulder.MapProp.Key = "bigRock";
            boulder.BattleProp.Health = troops;
            rules.CreateItem(boulder);
        });

    private void ZoomToTable()
    {
        _game.MoveTo(Sea);
        for (var notch = 0; notch < 30 && !_game.View.IsTable; notch++)
            _game.Scroll(-1);
        _game.Frames(2);
        Assert.Equal("table", _game.Page.state["handle"]["showMode"].Text);
    }

    private List<BuildElement> Places(string names) => [.. names.Select(name => _places[name])];

    private void SetSwitches(bool many, bool path)
    {
        var hud = _game.Page.state["handle"];
        if (hud["handleModelMultiple"].Flag != many)
            _game.Click("HUD_GATHER");
        if (hud["handleModelContinuous"].Flag != path)
            _game.Click("HUD_PATH");
    }

    /// <summary>The commands that a gesture gives, with their cells as letters.</summary>
    private string SentBy(Action gesture)
    {
        var before = _game.Commands.Count;
        gesture();
        _game.Play(0.5f);
        return string.Join("; ", _game.Commands.Skip(before).Select(Describe));
    }

    private string Describe(PlayerAction command) =>
        string.Join(
            ' ',
            command.data!.Select(Letters).Where(letters => letters.Length > 0).Prepend($"{command.action}")
        );

    private string Letters(object? argument) =>
        argument switch
        {
            byte[] cell => $"{_places.Single(place => place.Value.Offset == MathTools.ToVector2(cell)).Key}",
            object[] cells => string.Concat(cells.Select(Letters)),
            _ => "",
        };
}
