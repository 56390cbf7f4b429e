/*
 * Checks the services and spaces a running game leans on: start and update order, events, logs,
 * relations and overlay panels. The order tests let services, plug-ins and listeners write into
 * one list, _heard, which AssertHeard compares and then empties, so a check covers just what
 * happened since the one before. Run lets scene time pass, and EndScene closes the scene. xUnit
 * builds a new instance for each test, so the list starts empty.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

public class ServiceTests : SceneTest
{
    private readonly List<string> _heard = [];

    [Fact]
    public void ASpaceStartsEachServiceOnceAndDrivesAllInOrder()
    {
        // Both plug-ins require this one instance, so it must start and update once although it is
        // asked for twice.
        var shared = new Service("shared", _heard);
        var first = new Plugin("first", _heard, new Service("own", _heard), shared);
        var space = new SceneObject("space").Add<Space>();
        // The plug-in named first is passed twice, and the second time must add nothing. At the
        // start a plug-in is followed by the services it requires before the next plug-in comes;
        // updates and endings run through the plug-ins first and then the services.
        space.Register(first, new Plugin("second", _heard, shared), first);
        AssertHeard("first starts", "own starts", "shared starts", "second starts");
        Run(FrameTime);
        AssertHeard("first updates", "second updates", "own updates", "shared updates");
        EndScene();
        // Only the last four entries are compared, so whatever was heard earlier while the scene
        // closed does not disturb the check.
        Assert.Equal(["first ends", "second ends", "own ends", "shared ends"], _heard[^4..]);
    }

    [Fact]
    public void AnEventReachesTheListenersOfItsTypeThenThoseOfItsCategory()
    {
        var events = EventService.single;
        var id = events.On(0, 2, (object value) => _heard.Add("category"));
        events.On(0, (byte category, object value) => _heard.Add($"type {category}"));
        events.On(0, 0, (object value) => _heard.Add("category 0 is no category"));
        events.On(0, (byte category, int value) => _heard.Add($"number {category} {value}"));
        events.On(0, 2, () => _heard.Add("no value"));
        events.On(0, 3, (int[] value) => _heard.Add($"{value.Length} numbers"));
        // An object?[] reaches the listeners that take object, but not the one that takes int,
        // although the array holds an int.
        object?[] info = [1];

        events.Emit(0, 2, info);
        AssertHeard("type 2", "category");
        events.Emit(0, info);
        AssertHeard("type 0");
        events.Emit(0, 3, new Uri("test:of-another-class"));
        AssertHeard("type 3");
        // The type of the value itself decides, not the declared one: sent as object, the int[]
        // still reaches the listener for int[].
        events.Emit<object>(0, 3, new[] { 1, 2 });
        AssertHeard("type 3", "2 numbers");
        // With neither category nor value, the listener for int is called with 0 for both.
        events.Emit(0);
        AssertHeard("number 0 0");
        // The cast makes 2 a category, since a plain 2 is an int and could be taken for the value.
        events.Emit(0, (byte)2);
        AssertHeard("no value");
        events.Emit(0, 2, "a text is a kind of its own");
        AssertHeard();
        // The id alone is not enough: the listener was added for category 2, so it goes on hearing
        // events until Off names that category too.
        events.Off(0, id);
        events.Emit(0, 2, info);
        AssertHeard("type 2", "category");
        events.Off(0, 2, id);
        events.Emit(0, 2, info);
        AssertHeard("type 2");
    }

    [Fact]
    public void ListenersMayComeAndGoDuringAnEmission()
    {
        var events = EventService.single;
        // This listener leaves while the emission is running, and the one after it must not be
        // skipped. The listener it adds waits for the next emission.
        events.Once(
            1,
            1,
            () =>
            {
                _heard.Add("once");
                events.On(1, 1, () => _heard.Add("late"));
            }
        );
        events.On(1, 1, () => _heard.Add("always"));
        events.Emit(1, (byte)1);
        AssertHeard("once", "always");
        events.Emit(1, (byte)1);
        AssertHeard("always", "late");
    }

    [Fact]
    public void TheLogSumsByTypeAndCategory()
    {
        var log = LogService.single;
        log.OnChange(3, (category, value) => _heard.Add($"type {category} {value}"));
        log.OnChange(3, 2, value => _heard.Add($"category {value}"));
        log.SaveLog(3, 2, 1.5f);
        log.SaveLog(3, 5, 1);
        AssertHeard("type 2 1.5", "category 1.5", "type 5 1");
        // Type 3 sums 1.5 + 1 = 2.5 and its category 2 holds 1.5. Category 0 was not logged and
        // reads 0, not the sum of the type.
        Assert.Equal((2.5f, 1.5f, 0f), (log.LoadLog(3), log.LoadLog(3, 2), log.LoadLog(3, 0)));
    }

    [Fact]
    public void AnObjectStaysWithItsFirstMaster()
    {
        RelationService.single.Register("king", "pawn");
        // The second master is turned down without an exception, and its list of subs is then
        // null, not empty.
        RelationService.single.Register("rebel", "pawn");
        Assert.Equal("king", RelationService.single.LoadMaster("pawn"));
        Assert.Equal(["pawn"], RelationService.single.LoadSub("king"));
        Assert.Null(RelationService.single.LoadSub("rebel"));
    }

    [Fact]
    public void APanelFollowsItsElementAndItsTextsOutliveIt()
    {
        var overlays = OverlayService.single;
        var body = new SceneObject("body");
        var camera = new SceneObject("camera") { Position = new(0, 0, -5) }.Add<Camera>();
        // A fighter at the origin lies on the camera's axis, so it appears in the middle of the
        // 400 by 200 target, at (200, 100).
        camera.Target = new(400, 200);
        overlays.SetCanvasAndCamera(body, camera);
        overlays.OnUpdate();
        var fighter = MakeFighter();
        OverlayItem? panel = null;
        OverlayItem? other = null;
        overlays.OpenOverlayItem("test", ref panel, fighter);
        overlays.OpenOverlayItem("test", ref other, fighter);
        Run(FrameTime);
        AssertNear(new(200, 100, 0), panel!.SceneObject.Position);
        fighter.MoveTo(Vector3.UnitX);
        Run(FrameTime);
        Assert.True(panel.SceneObject.Position.X > 220);
        panel.Click();
        // A click moves the panel to the end of the body's children.
        Assert.Same(panel.SceneObject, body.Children[^1]);

        var texts = new List<OverlayText>();
        overlays.ApplyOverlayText("test", panel, texts.Add);
        overlays.CloseOverlayItem(panel);
        // The panel is closed by now, so this call must not run the callback: the list keeps the
        // one text from before, still shown where the panel was.
        overlays.ApplyOverlayText("test", panel, texts.Add);
        var text = Assert.Single(texts);
        Assert.True(text.SceneObject.IsShown);
        AssertNear(panel.SceneObject.Position, text.SceneObject.Position);

        // Without its panel it closes once for each number, and must still be pooled only once.
        text.Play([3, 4]);
        // The first request takes the text back out of the pool. Had it been pooled twice, the
        // second request would get the same object again.
        overlays.ApplyOverlayText("test", other, texts.Add);
        overlays.ApplyOverlayText("test", other, texts.Add);
        Assert.Same(text, texts[1]);
        Assert.NotSame(text, texts[2]);
    }

    private void AssertHeard(params string[] expected)
    {
        Assert.Equal(expected, _heard);
        _heard.Clear();
    }

    private sealed class Space : BaseGameSpace
    {
        public void Register(params GamePlugin[] plugins) => Array.ForEach(plugins, RegisterPlugin);
    }

    /// <summary>
    /// Writes its calls into the list that the plug-ins write to as well, so that the order between
    /// the two kinds can be checked.
    /// </summary>
    private sealed class Service(string name, List<string> heard) : GameService
    {
        public void OnInit() => heard.Add($"{name} starts");

        public void OnUpdate() => heard.Add($"{name} updates");

        public void OnDestroy() => heard.Add($"{name} ends");
    }

    private sealed class Plugin(string name, List<string> heard, params GameService[] services) : GamePlugin
    {
        public GameService[] GetRequireService() => services;

        public void OnInit(BaseGameSpace space) => heard.Add($"{name} starts");

        public void OnUpdate() => heard.Add($"{name} updates");

        public void OnDestroy() => heard.Add($"{name} ends");
    }
}
