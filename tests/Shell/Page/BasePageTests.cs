/*
 * Checks the page without any scene: its frame update, work handed over from other threads,
 * repeated rounds, typed event handlers, and the lifetime of components and their handlers.
 * Everything observed goes into one list, written by handlers, by Part and by Root. Told returns
 * that list and empties it, so each expectation starts from the previous call. Stage.Begin and
 * Stage.End enclose every test.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

public sealed class BasePageTests : IDisposable
{
    private readonly BasePage _page = new();
    private readonly List<string> _seen = [];

    public BasePageTests() => Stage.Begin();

    public void Dispose() => Stage.End();

    [Fact]
    public void AFrameShowsTheStateAndThenOnlyTheNodesThatAsked()
    {
        _page.RegisterRootPage(new Part("page", _seen), Json.Object().With("gold", 5));
        _page.BindNode(new Root(_seen));
        // Asked for before the first frame, this is covered by showing the whole state, so "list"
        // does not appear on its own.
        _page.RefreshChildUI("list");
        _page.Update();
        // The list's cells were shown with the rest.
        Assert.Equal(["page!", """state {"gold":5}"""], Told());

        // Two requests for the same key within a frame run its refresh once, and a key that nobody
        // registered is passed over.
        _page.RefreshChildUI("list");
        _page.RefreshChildUI("list");
        _page.RefreshChildUI("nobody");
        _page.Update();
        Assert.Equal(["list"], Told());
    }

    [Fact]
    public void WorkOfOtherThreadsRunsInItsOrderAlsoWhenOneFails()
    {
        OnAnotherThread(() =>
        {
            _page.Sync(() =>
            {
                Say("sync 1");
                // Queued while the queue is being worked off, so it waits for the next Update.
                // That keeps a piece of work that queues itself again from holding up the frame
                // forever.
                _page.Sync(() => Say("sync 3"));
            });
            // The failure is logged as a single line and does not keep "sync 2" from running in
            // the same frame.
            _page.Sync(() => throw new InvalidOperationException("oh"));
            _page.Sync(() => Say("sync 2"));
        });
        using (var log = new LogCapture())
        {
            _page.Update();
            Assert.Single(log.Lines);
        }
        Assert.Equal(["sync 1", "sync 2"], Told());
        _page.Update();
        Assert.Equal(["sync 3"], Told());
        Errors.Expect("InvalidOperationException: oh");
    }

    [Fact]
    public void ARoundMayCancelAndAddOthers()
    {
        _page.Round(
            "b",
            () =>
            {
                Say("round b");
                // Changes made during a pass count at once for removal and later for addition: "c"
                // is already registered but no longer runs in this frame, and "d" first runs in
                // the next.
                _page.CancelRound("b");
                _page.CancelRound("c");
                _page.Round("d", () => Say("round d"));
            }
        );
        _page.Round("c", () => Say("round c"));
        _page.Update();
        Assert.Equal(["round b"], Told());
        _page.Update();
        Assert.Equal(["round d"], Told());
        // A round stays until it is cancelled, so "d" is still registered after it has run, and
        // its key cannot be taken twice.
        Assert.Throws<ArgumentException>(() => _page.Round("d", () => { }));
    }

    [Fact]
    public void AHandlerHearsItsOwnKindOfValue()
    {
        // Each read of SystemValue.Gain gives another id, as the last IsOn below shows. It has to
        // be kept in a variable to be registered and triggered alike.
        var id = SystemValue.Gain;
        _page.On(id, () => Say("nothing"));
        _page.On(id, (string text) => Say("former"));
        // Takes the place of the string handler above: there is one handler for each kind of
        // value, and the later one wins.
        _page.On(id, (string text) => Say("text " + text));
        _page.On(id, (Json json) => Say("json " + json));
        _page.On(id, (object? one) => Say("object " + one));
        _page.Trigger(id);
        _page.Trigger(id, "a");
        _page.Trigger(id, Json.List([1]));
        _page.Trigger(id, new Vector2Int(1, 2));
        // An int reaches nobody, not even the object handler, which does get the Vector2Int. Send
        // does not reach handlers set with On either, although one of them takes a string.
        _page.Trigger(id, 5);
        _page.Send(id, "nobody receives");
        Assert.Equal(["nothing", "text a", "json [1]", "object (1, 2)"], Told());
        Assert.Equal((true, true, false), (_page.IsOn(id), _page.IsReceive(id), _page.IsOn(SystemValue.Gain)));

        _page.OnClick("buy", () => Say("buy"));
        _page.OnClick("buy", (string key, int index) => Say($"buy {key} {index}"));
        _page.OnChange("buy", (int index, bool isOn) => Say($"row {index} {isOn}"));
        _page.OnEvent("buy", UIEvent.TimeOut, (string key) => Say("late " + key));
        _page.Click("buy");
        _page.Click("buy", "card", 3);
        _page.Change("buy", 7, true);
        // Only an index with a bool is handled, so a bool alone is dropped without an error. The
        // same goes for the Open event below.
        _page.Change("buy", true);
        _page.Event("buy", UIEvent.TimeOut, "fire");
        _page.Event("buy", UIEvent.Open, "fire");
        Assert.Equal(["buy", "buy card 3", "row 7 True", "late fire"], Told());
    }

    [Fact]
    public void WhatBelongsToNoSceneSurvivesItsEndAndPagesShareTheState()
    {
        var shop = new Part("shop", _seen);
        var news = new Part("news", _seen);
        // Handlers set during a component's OnInit belong to that component. This one ends with
        // the scene, while those of the global component stay.
        shop.Init = () => _page.On(SystemEvent.GetCount, () => Say("count"));
        news.Init = () =>
        {
            _page.On(SystemEvent.Check, () => Say("check"));
            _page.OnClick("bell", () => Say("bell"));
        };
        var unread = Json.Object().With("unread", 2);
        _page.RegisterGlobalComponent(news, unread);
        _page.RegisterComponent(shop, Json.Object());
        Assert.Throws<ArgumentException>(() => _page.RegisterComponent(new Part("shop", _seen), Json.Object()));
        // Throws away the "shop!" and "news!" lines, which do not matter here.
        Told();

        _page.Destroy();
        _page.Trigger(SystemEvent.GetCount);
        _page.Trigger(SystemEvent.Check);
        _page.Click("bell");
        // Only the shop is told of the end; the global component gets no OnDestroy and its
        // handlers still answer.
        Assert.Equal(["shop.", "check", "bell"], Told());

        _page.On(SystemEvent.Check, () => { });
        Errors.Expect("from a global component");

        _page.RegisterRootPage(new Part("page", _seen), Json.Object());
        // Registered again, the component is not started again, as "news!" is missing below. The
        // state holds the same Json object and no copy, so the later change to 3 shows through the
        // page.
        _page.RegisterGlobalComponent(news, unread);
        unread["unread"] = 3;
        Assert.Equal(3, _page.state["news"]["unread"].Int);
        Assert.Equal(["page!"], Told());

        // A component that fails to begin leaves nobody marked as global.
        var broken = new Part("broken", _seen) { Init = () => throw new InvalidOperationException("oh") };
        // Had the failure left the page in its global mode, the handler set next would survive
        // Destroy.
        Assert.Throws<InvalidOperationException>(() => _page.RegisterGlobalComponent(broken, Json.Object()));
        _page.On(SystemEvent.GetCount, () => Say("count"));
        _page.Destroy();
        Assert.False(_page.IsOn(SystemEvent.GetCount));
    }

    [Fact]
    public void KeysLeadIntoTheState()
    {
        var state = Json.Parse("""{"user": {"name": "A"}, "list": [5, 6]}""");
        Assert.Equal(
            ["A", "6"],
            new[] { "user.name", "list.[1]" }.Select(key =>
                new SelectKey { key = key }
                    .Get(state)
                    .Text
            )
        );
        Assert.True(
            new SelectKey { key = "user.age" }
                .Get(state)
                .IsMissing
        );
        Assert.Equal(
            [true, true, true, false],
            new[] { ("", ""), ("", "-1"), ("-1", "a"), ("text", "a") }.Select(one =>
                new SelectKey { type = one.Item1, key = one.Item2 }.IsEmpty()
            )
        );
        Assert.Equal("text->a", new SelectKey { type = "text", key = "a" }.ToString());

        // The ids are numbered in a row, so ZoneInfo, 135 after None, is the last of 136. Adding
        // or removing a field shifts the numbers and needs these counts changed.
        var first = SystemMessage.None.value;
        Assert.Equal(first + 135, SystemMessage.ZoneInfo.value);
        Assert.Equal((103, 136), (typeof(SystemEvent).GetFields().Length, typeof(SystemMessage).GetFields().Length));
        Assert.NotEqual(SystemEvent.IsAuthorized, SystemMessage.IsAuthorized);
    }

    [Fact]
    public void TheCatalogueAndTheSmallBusKeepTheirOrder()
    {
        RefData.AddRef("test", "gold", "金币");
        RefData.AddRef("test", "gold", "金币");
        RefData.SetRef("test", "gold", "金币", "gem", "宝石");
        RefData.AddRef("test", "map", "a", "b");
        // The gold entry, added twice, is still listed beside the gem that SetRef put in, and
        // several values are joined by a space.
        Assert.Equal(["gem-宝石", "gold-金币", "map-a b"], RefData.GetRefList("test"));
        Assert.Empty(RefData.GetRefList("none"));

        var bus = new EasyEvent();
        bus.On("score", (string text) => Say("text " + text));
        bus.On("score", (int score) => Say($"int {score}"));
        bus.Emit("score", 5);
        // A float is not converted for the int handler, so nobody hears it. Off then clears the
        // key for whatever type comes.
        bus.Emit("score", 5f);
        bus.Off("score");
        bus.Emit("score", "x");
        Assert.Equal(["int 5"], Told());
    }

    /// <summary>
    /// Blocks until the work is done, so everything is queued before the test steps a frame, and a
    /// failure in it is thrown here.
    /// </summary>
    private static void OnAnotherThread(Action work) => Task.Run(work).GetAwaiter().GetResult();

    private void Say(string what) => _seen.Add(what);

    private string[] Told()
    {
        string[] told = [.. _seen];
        _seen.Clear();
        return told;
    }

    private sealed class Part(string key, List<string> seen) : NodePage, NodeComponent
    {
        public Action Init = () => { };

        public string GetKey() => key;

        public void OnInit()
        {
            // Noted before Init runs, so a component whose Init throws has still left its line.
            seen.Add(key + "!");
            Init();
        }

        public void OnDestroy() => seen.Add(key + ".");
    }

    private sealed class Root(List<string> seen) : IPageRoot
    {
        public void SetData(Json data) => seen.Add("state " + data);

        public void BindEvent(BasePage page) { }

        public void OnRefresh(Action<string, Action> register) => register("list", () => seen.Add("list"));
    }
}
