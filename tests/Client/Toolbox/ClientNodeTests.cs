/*
 * Runs page helpers on small pieces of markup and compares the texts, nodes and events that come
 * out. Open builds the nodes and may bind a first JSON value, Bind hands over new values, Pass
 * lets time go by, and Press or a direct call stands for the player. Texts gives the shown texts
 * joined by a bar, in page order, and Heard gives the events told to the page since it was last
 * read. Time matters in many tests: the numbers given to Pass are chosen to fall before or after
 * the times written in the markup.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Game.Scripts.Activity;
using Game.Scripts.Helper;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Charts, carousels, guide tips, troop slots, plots and the raffle.</summary>
public class ClientNodeTests : NodeTest
{
    /// <summary>
    /// The tip finds its target through the list: the word before the colon in its value is matched
    /// with an Item key, and the number after it picks a row of '#rows'. The box has no text of its
    /// own, so a third text on the page can only come from the copied row.
    /// </summary>
    private const string Tip = """
        <repeat Id='rows' bind='rows' filter='on' class='row at-top-left'><button bind='n' /></repeat>
        <Object><GuideTipHelper dataKey='tip' ui='#ui' body='#ui' arrow='#arrow' content='#box' contentOffset='30 -10 0'>
            <list><Item key='row' obj='#rows' type='list' /></list>
          </GuideTipHelper>
          <Object Id='ui' Name='ui'><Object Id='arrow' Name='arrow' /><Object Id='box' Name='box'><RectNode /></Object></Object>
        </Object>
        """;
    /// <summary>
    /// The filter reads 'on', which b lacks, so the page shows a and c only.
    /// </summary>
    private const string Rows = "{'rows':[{'n':'a','on':true},{'n':'b'},{'n':'c','on':true}]}";

    /// <summary>
    /// The fills fit an axis that ends at 1200, four steps of 300: 480 / 1200 = 0.4, 120 / 1200 =
    /// 0.1, and 1234 lies past the end and is held at 1. The second case has nothing but zero,
    /// where the scale must not divide by the largest value.
    /// </summary>
    [Theory]
    [InlineData(
        "[{'v':120,'n':'a'},{'v':1234,'n':'b'},{'v':480,'n':'c'}]",
        "300|1234|b|480|c|120|a",
        new[] { 1, 0.4f, 0.1f }
    )]
    [InlineData("[{'v':0,'n':'a'}]", "0|0|a", new[] { 0f })]
    public void BarsAreSortedAndScaledToTheAxis(string values, string texts, float[] fills)
    {
        // The step label is listed twice in totalList, so both entries write to the same text and
        // it still appears once.
        Open(
            """
            <Object Id='step'><Text /></Object>
            <Object><BarHelper dataKey='values' valueKey='v' nameKey='n' item='#bar' totalList='#step, #step' />
              <Object Id='bar' Active='false'><Image Fill='Up' /><BarItemHelper bg='#bar' value='#value' text='#name' height='200' width='300' />
                <Object Id='value'><Text /></Object><Object Id='name'><Text /></Object>
              </Object>
            </Object>
            """,
            $"{{'values':{values}}}"
        );
        // FindAll also returns the inactive '#bar', from which the bars are copied, so it has to
        // be filtered out.
        var bars = Root.FindAll<BarItemHelper>().FindAll(bar => bar.IsShown);
        Assert.Equal(texts, Texts());
        Assert.Equal(fills, bars.Select(bar => bar.bg!.FillAmount));
        // A height computed from 0 / 0 would be NaN and would pass unseen through a comparison of
        // texts.
        Assert.All(bars, bar => Assert.True(float.IsFinite(bar.value!.SceneObject.LocalPosition.Y)));

        // Make fills the chart without bound data. Its values are not fixed, so only the number of
        // bars and the change of the texts can be checked.
        Get<BarHelper>().Make();
        Assert.InRange(Root.FindAll<BarItemHelper>().Count(bar => bar.IsShown), 1, 4);
        Assert.NotEqual(texts, Texts());
    }

    /// <summary>
    /// The texts show how each value is read. The badge adds its keys, 2 + 3 = 5. The group hands
    /// its inner object to the child, which reads n = 7. The list counts from 0: index 1 is the
    /// last entry, so only the left arrow A stays, and index 0 is the first, so only B does. A
    /// result is won by its success flag and lost with a score of -5. An owned model hides lock and
    /// price, while one that costs 120 shows both.
    /// </summary>
    [Theory]
    [InlineData("<ManyBadgeHelper dataKey='v' keys='a, b' badgeHelper='#t' />", "{'a':2,'b':3}", "5|A|B")]
    [InlineData("<RelationGroupAttrHelper dataKey='v' attrKey='inner' child='#t' />", "{'inner':{'n':7}}", "7|A|B")]
    [InlineData(
        "<TeachListHelper dataKey='v' indexKey='n' center='#t' left='#a' right='#b' />",
        "[{'n':1},{'n':8}]",
        "8|A"
    )]
    [InlineData(
        "<TeachListHelper dataKey='v' indexKey='zero' center='#t' left='#a' right='#b' />",
        "[{'n':1},{'n':8}]",
        "1|B"
    )]
    [InlineData(
        "<ResultHelper dataKey='v' text='#t' selfName='#a' otherName='#b' />",
        "{'success':true,'self':{'name':'me'},'other':{'name':'you'}}",
        "Won|me|you"
    )]
    [InlineData(
        "<ResultHelper dataKey='v' text='#t' selfName='#a' otherName='#b' />",
        "{'score':-5,'self':{'name':'me'},'other':{'name':'you'}}",
        "Lost|me|you"
    )]
    [InlineData("<SelectModelHelper dataKey='v' lockItem='#a' price='#b' text='#t' />", "{'own':true}", "")]
    [InlineData("<SelectModelHelper dataKey='v' lockItem='#a' price='#b' text='#t' />", "{'gold':120}", "120|A|B")]
    public void ACardShows(string helper, string value, string texts)
    {
        // The keys n and zero beside v serve as the list's index, 1 and 0, while the entry that is
        // picked brings its own n for the number in '#t'.
        Open(
            $"""
            <Object>{helper}
              <Object Id='t'><Text /><NumberHelper dataKey='n' /></Object>
              <Object Id='a'><Text Content='A' /><ShowHelper /></Object>
              <Object Id='b'><Text Content='B' /><ShowHelper /></Object>
            </Object>
            """,
            $"{{'v':{value},'n':1,'zero':0}}"
        );
        // A shown node with an empty text leaves an empty piece between the bars. Those pieces are
        // dropped, so that the owned model can be compared with an empty string.
        Assert.Equal(texts, string.Join('|', Texts().Split('|', StringSplitOptions.RemoveEmptyEntries)));
    }

    [Fact]
    public void ATipAndACardPlayOnceForEachNewValue()
    {
        // Every animation has autoPlay off, so whatever moves was started by the helper that
        // received a value.
        Open(
            """
            <Object><GameTextTipHelper dataKey='tip' animation='#slide' /></Object>
            <Object Id='slide'><AnimationManagerHelper autoPlay='false' list='#move' /></Object>
            <Object Id='move' Name='move'><SimpleAnimationHelper type='Scale' time='0.1' autoPlay='false' system='false' end='3 3 3' /></Object>
            <Object Id='card' Name='card' Active='false'><CardShowHelper dataKey='at' end='#slot' anim='#card' /><MultipleAnimationHelper time='0.2' autoPlay='false' system='false' /></Object>
            <Object Id='slot'><RectNode AnchoredPosition='300 200' /></Object>
            <Object Name='button'><RectNode SizeDelta='50 50' /><Image /><ShowDataAttrHelper attrKey='speed' eventKey='e' /></Object>
            """
        );
        Bind("{'tip':'new','at':1}");
        Assert.True(Named("card").Active);
        // 0.4 s is longer than both the 0.1 s scaling and the 0.2 s card, so the scale has reached
        // its end of 3 and the card has hidden itself again.
        Pass(0.4f);
        Assert.Equal((3, false), (Named("move").LocalScale.X, Named("card").Active));
        // The scale is put back by hand, since a second run would otherwise end at the same 3 and
        // go unnoticed. After 0.04 s of a 0.1 s run it would already differ from 1.
        Named("move").LocalScale = Vector3.One;
        Bind("{'tip':'new','at':1}");
        Pass(0.04f);
        Assert.Equal((1, false), (Named("move").LocalScale.X, Named("card").Active));
        Press(Middle("button"));
        Assert.Equal("click speed", Heard());
    }

    [Fact]
    public void APieHasASliceForEachValueAboveZero()
    {
        // Only a and b have an entry in cList. The value c has none, and so gets neither a colour
        // nor a label outside the pie.
        Open(
            """
            <Object Id='a'><Text /></Object><Object Id='b'><Text /></Object>
            <Object><PieHelper dataKey='values' valueKey='v' idKey='id' item='#slice'><cList><Item id='a' color='#f00' text='#a' /><Item id='b' text='#b' /></cList></PieHelper>
              <Object Id='slice' Active='false'><Image Fill='Clockwise' /><Text /><PieItemHelper bg='#slice' text='#slice' /></Object>
            </Object>
            """,
            "{'values':[{'id':'a','v':1},{'id':'b','v':0},{'id':'c','v':3}]}"
        );
        // The sum is 1 + 0 + 3 = 4, which makes 25% and 75%. The zero still reaches its label '#b'
        // but gets no slice.
        Assert.Equal("1|0|25%|75%", Texts());
        var slices = Root.FindAll<Image>()
            .Where(slice => slice.IsShown)
            .Select(slice => (slice.Colour, slice.SceneObject.LocalAngles.Z));
        // Slices are laid clockwise, while angles grow the other way. The first takes 360 * 0.25 =
        // 90 degrees, so the second starts at -90, which reads as 270. The slice without a colour
        // entry is black.
        Assert.Equal([(new Colour(1, 0, 0), 0), (Colour.Black, 270)], slices);

        // The labels must fall back to 0 here instead of keeping the 1 of the values bound before.
        Get<PieHelper>().Make();
        Assert.StartsWith("0|0|", Texts());
        Assert.DoesNotContain("75%", Texts());
    }

    /// <summary>
    /// B is the current map but has room for one player only, so it is left out and the ring is A
    /// and C. A stands in the centre, and with two maps C is its neighbour on both sides. Without
    /// maps the three labels stay empty and nothing is told.
    /// </summary>
    [Theory]
    [InlineData("[{'id':'A','p':2},{'id':'B','p':1},{'id':'C','p':4}]", "C|A|C", "change 'C', change 'A'")]
    [InlineData("[]", "||", "")]
    public void TheCarouselOffersMapsForSeveralPlayersInARing(string maps, string texts, string heard)
    {
        Open(
            "<box><MapListHelper dataKey='maps' eventKey='e' currentKey='current' soloKey='solo' idKey='id' peopleKey='p' left='#l' center='#c' right='#r' leaf='false' /><label Id='l' bind='id' /><label Id='c' bind='id' /><label Id='r' bind='id' /></box>",
            $"{{'current':'B','maps':{maps}}}"
        );
        Assert.Equal(texts, Texts());
        // Next goes from A to C and Prev from there back to A. The carousel moves on by itself, as
        // no new current map is bound between the two calls.
        Get<MapListHelper>().Next();
        Get<MapListHelper>().Prev();
        Assert.Equal(heard, Heard());
    }

    /// <summary>
    /// The third text is the copy. Index 1 gives a, and index 2 gives c because b is not shown. An
    /// index beyond the list, one that is no number and an unknown key all leave the tip without a
    /// copy.
    /// </summary>
    [Theory]
    [InlineData("row:2", "a|c|c")]
    [InlineData("row:1", "a|c|a")]
    [InlineData("row:9", "a|c")]
    [InlineData("row:x", "a|c")]
    [InlineData("row:300", "a|c")]
    [InlineData("other", "a|c")]
    public void ATipCopiesTheFirstShownRowFromItsIndexOn(string tip, string texts)
    {
        // The list's first child is its template.
        Open(Tip, Rows);
        Bind($"{{'tip':'{tip}'}}");
        Assert.Equal(texts, Texts());
    }

    [Fact]
    public void ATipStandsOnItsTargetAndClosesWhenThatIsGone()
    {
        Open(Tip, Rows);
        // Without an index the tip takes the first shown row, which is a.
        Bind("{'tip':'row'}");
        Pass(0.1f);
        var tip = Get<GuideTipHelper>();
        // The two distances are added, so a sum below 0.1 proves at once that the copy and the
        // arrow both lie on the target.
        Assert.True(
            Vector3.Distance(tip.obj!.Position, tip.item!.Position)
                + Vector3.Distance(tip.obj.Position, Named("arrow").Position)
                < 0.1f
        );
        // A pivot of (0, 1) is the box's upper left corner, so the box spreads to the right and
        // downwards, the same way as its offset of 30 and -10.
        Assert.Equal((180, new(0, 1)), (Named("arrow").LocalAngles.Z, RectOf("box").Pivot));
        tip.obj.Destroy();
        // The short step gives the tip its turn to find the target gone. It then closes, hides its
        // ui and drops the copy of a, which leaves only the row c.
        Pass(0.02f);
        Assert.Equal((false, false, "c"), (tip.open, Named("ui").Active, Texts()));
    }

    /// <summary>
    /// Both helpers get the same attributes through the placeholder and differ in how they name the
    /// number of slots, which is 5 for both.
    /// </summary>
    [Theory]
    [InlineData("<TroopListHelper total='5' {0} />")]
    [InlineData("<TroopDragListHelper num='5' horizontal='true' idKey='.' {0} />")]
    public void TroopsAreFollowedByFreeAndLockedSlots(string helper)
    {
        var list = string.Format(helper, "dataKey='troops' numKey='open' item='#troop' add='#add' error='#locked'");
        Open(
            $"""
            <Object><RectNode />{list}
              <Object Id='troop' Active='false'><Text /><DragItemHelper setChildren='true' child='#name' /><TextHelper Id='name' dataKey='.' /></Object>
              <Object Id='add' Active='false'><Text Content='+' /><DragItemHelper /></Object>
              <Object Id='locked' Active='false'><Text Content='x' /><DragItemHelper /></Object>
            </Object>
            """,
            "{'troops':['a','b'],'open':4}"
        );
        // Two troops stand first, then 4 - 2 = 2 free slots, then 5 - 4 = 1 locked slot.
        Assert.Equal("a|b|+|+|x", Texts());
        // The number of open slots is not sent again and remains 4, so the third troop takes the
        // place of a free slot.
        Bind("{'troops':['a','b','c']}");
        Assert.Equal("a|b|c|+|x", Texts());
        // A troop is shown even when no slot is open. It counts towards the five, so four locked
        // slots follow it and not five.
        Bind("{'troops':['c'],'open':0}");
        Assert.Equal("c|x|x|x|x", Texts());
        // For the plain list Find returns null, which also differs from true, so this line tests
        // something only for the draggable list.
        Assert.NotEqual(true, Root.Find<TroopDragListHelper>()?.allowDrag);
    }

    [Fact]
    public void APlotTypesWaitsSkipsAndPassesOverAnEmptyScene()
    {
        // The five scenes each stand for one way through a plot: typed text with a task, no text
        // at all, a delayed text, a scene that is jumped over, and a last one that does not allow
        // a jump.
        Open(
            """
            <Object Name='plot'><PlotHelper dataKey='v' eventKey='e' details='#first, #empty, #skipped, #alsoSkipped, #last' />
              <Object Id='text'><Text /><AnimTextHelper /></Object>
              <Object Id='task' Name='task' Active='false'><Image /><ButtonHelper /></Object>
              <Object Id='first'><PlotItemHelper animText='#text'><details><Item text='one' /><Item text='two' task='true' button='#task' /></details></PlotItemHelper></Object>
              <Object Id='empty'><PlotItemHelper /></Object>
              <Object Id='skipped'><PlotItemHelper animText='#text' allowJump='true'><details><Item text='three' delayTime='1.5' /></details></PlotItemHelper></Object>
              <Object Id='alsoSkipped'><PlotItemHelper animText='#text' allowJump='true'><details><Item text='never' /></details></PlotItemHelper></Object>
              <Object Id='last'><PlotItemHelper animText='#text'><details><Item text='four' /></details></PlotItemHelper></Object>
            </Object>
            """
        );
        var scenes = Get<PlotHelper>().details;
        // The second round proves that a finished plot starts again from its first scene with
        // nothing left over.
        for (var round = 0; round < 2; round++)
        {
            Bind("{'v':true}");
            // Next during the typing completes the line at once, so the whole text is there
            // without any time passing.
            scenes[0].Next();
            Assert.Equal("one", Texts());
            // The presses lead on to the second line but not past it, because a task waits for its
            // own button.
            for (var press = 0; press < 3; press++)
                scenes[0].Next();
            Pass(1.1f);
            Assert.Equal("two", Texts());
            // The button ends the first scene, and the empty one after it is passed over without a
            // press. The next line waits 1.5 s, which Next does not shorten, so the old text still
            // stands after 1.2 s.
            Press(Middle("task"));
            scenes[2].Next();
            Pass(1.2f);
            Assert.Equal("two", Texts());
            // This makes 2.7 s in all: 1.5 s of waiting and 1.2 s for the typing.
            Pass(1.5f);
            Assert.Equal("three", Texts());
            // A jump runs on through every following scene that allows it, so 'never' is not typed
            // and the plot stops at 'four'. It has not ended yet, so no event may have been told.
            scenes[2].Jump();
            Pass(1.1f);
            Assert.Equal(("four", ""), (Texts(), Heard()));
            scenes[4].Next();
            Assert.Equal((false, "End"), (Named("plot").Active, Heard()));
            // The value goes back to false, so that the true of the next round is a change again.
            Bind("{'v':false}");
        }
    }

    [Fact]
    public void AChangeFliesFromItsCellShowsItsAmountAndReturnsToThePool()
    {
        // The camera hangs above the origin and looks straight down, which puts cell 0,0 in the
        // middle of the screen, where the flight begins.
        new SceneObject("camera") { LocalPosition = new(0, 20, 0), LocalAngles = new(90, 0, 0) }.Add<Camera>();
        Open(
            """
            <Object Id='counter' Name='counter'><RectNode AnchoredPosition='500 400' /></Object>
            <Object Name='changes'><ChangeManageHelper dataKey='changes' item='#change' />
              <Object Id='change' Active='false'><ChangeItemHelper child='#show' /><ChangeShowHelper Id='show' dataKey='cell' end='#counter' anim='#image' image='#image' value='#value' helper='#change' />
                <Object Id='image'><SimpleAnimationHelper type='Position' local='false' time='1' autoPlay='false' system='false' /></Object>
                <Object Id='value' Active='false'><SimpleAnimationHelper time='1' autoPlay='false' system='false' /></Object>
              </Object>
            </Object>
            """,
            "{'changes':[{'cell':'0,0'}]}"
        );
        // The first match is the inactive '#change' that serves as the template, and the second is
        // the copy made for the bound change.
        var change = Root.FindAll<ChangeShowHelper>()[1];
        Pass(0.46f);
        // The middle of the screen is (960, 540) and the counter lies (500, 400) away from it.
        // About half of the 1 s flight is over, so the image should be near half that distance,
        // and 30 pixels allow for the steps of time.
        Assert.True(Vector3.Distance(new(960 + 250, 540 + 200, 0), change.image!.Position) < 30);
        // The flight is over now: the image is hidden and the amount has its second.
        Pass(1);
        Assert.Equal((ChangeShowHelper.Status.Value, false), (change.status, change.image.Active));
        Pass(1);
        // The first change has run out, so its node is free and is used again: the parent still
        // has two children, the template and this one. Without a cell there is nowhere to fly
        // from, and the amount is shown at once.
        Bind("{'changes':[{}]}");
        Assert.Equal((ChangeShowHelper.Status.Value, 2), (change.status, Named("changes").Children.Count));
    }

    [Fact]
    public void ARaffleFlicksThroughItsPrizesAndLandsOnTheOneThatWasWon()
    {
        Open(
            "<Object><Raffle helper='#prize' btns='#draw' max='0.1' min='0.2' time='1' waitTime='0.5' count='3' /></Object><label Id='prize' bind='n' /><box Id='draw' Name='draw' />"
        );
        var rewards = new List<string>();
        var button = Named("draw").Get<StyledBox>()!;
        // Init ties the raffle to the page, so it has to come before the events are triggered.
        Get<Raffle>().Init(Page);
        Page.Receive(RaffleMessage.ShowReward, (Json prize) => rewards.Add(prize["n"].Text));
        // An empty list starts no draw. The end that follows it therefore has nothing to stop: no
        // prize is shown and the button stays on.
        Page.Trigger(RaffleEvent.Start, Json.List());
        Page.Trigger(RaffleEvent.End, Parse("{'n':'late'}"));
        Pass(3);
        Assert.Equal(("", true), (Texts(), button.HasClass("on")));

        Page.Trigger(RaffleEvent.Start, Parse("[{'n':'a'},{'n':'b'}]"));
        // The flicking has no end of its own. It goes on past 3 s, until the prize that was won
        // arrives.
        Pass(3);
        var shown = new SortedSet<string>();
        // Eight looks at 0.04 s cover 0.32 s, in which both prizes must turn up. The set drops
        // repeats and sorts, so it does not matter which one is seen first.
        for (var look = 0; look < 8; look++)
        {
            Pass(0.04f);
            shown.Add(Texts());
        }
        Assert.Equal(["a", "b"], shown);
        Assert.False(button.HasClass("on"));
        Page.Trigger(RaffleEvent.End, Parse("{'n':'won'}"));
        // The raffle does not stop at once when the prize is known, so no reward may be told after
        // 0.8 s. Later it is told once, together with the prize on show and the button back on.
        Pass(0.8f);
        Assert.Empty(rewards);
        Pass(3);
        Assert.Equal(("won", true, "won"), (Texts(), button.HasClass("on"), Assert.Single(rewards)));
    }

    [Fact]
    public void AWheelTurnsTheChosenEntryToTheFront()
    {
        // The first placeholder is the key, which also makes the ids unique, and the second is the
        // entry's angle on the wheel.
        const string Entry = """
            <Object Name='{0}'><Image Id='i{0}' /><IdSelectItem key='{0}' angle='{1}' image='#i{0}' title='#t{0}' desc='#t{0}' selectColor='#ff0000' />
              <Object Id='t{0}' Active='false'><Text Content='{0}' /></Object>
            </Object>
            """;
        Open(
            $"""
            <Object Name='wheel'><IdSelect dataKey='v' info='#info' alert='#alert' button='#go' />
              {string.Format(Entry, "king", 90)}{string.Format(Entry, "queen", 200)}
            </Object>
            <Object Id='info' Active='false'><Text Content='info' /></Object><Object Id='go' Active='false'><Text Content='go' /></Object>
            <Object Id='alert'><Text Content='Choose!' /></Object>
            """,
            "{'v':''}"
        );
        // An empty choice shows the alert alone. Once an entry is chosen, the alert gives way to
        // its title, the info and the button.
        Assert.Equal("Choose!", Texts());
        foreach (var (key, angle) in new[] { ("king", 90), ("queen", 200) })
        {
            Bind($"{{'v':'{key}'}}");
            Pass(1.1f);
            Assert.Equal($"{key}|info|go", Texts());
            Assert.Equal(angle, Get<IdSelect>().angle, 0.1f);
            // Being the last child puts the chosen entry in front of its neighbours.
            Assert.Equal(Named("wheel").Children[^1], Named(key));
        }
        // The king was red while chosen and must lose that colour when the queen takes over.
        Assert.Equal(Colour.White, Named("king").Get<Image>()!.Colour);
    }

    [Fact]
    public void BannersComeOneAfterAnother()
    {
        Open(
            "<Object><Banner time='2' item='#banner' /><Object Id='banner' Active='false'><ShowHelper leaf='false' /><label bind='n' /></Object></Object>"
        );
        // This time passes before Init and must not count: the first banner comes as soon as it is
        // pushed, and the second 2 s after it.
        Pass(2.1f);
        Get<Banner>().Init(Page);
        Page.Trigger(BannerEvent.Push, Parse("[{'n':'a'},{'n':'b'}]"));
        Pass(1.9f);
        Assert.Equal("a", Texts());
        // 1.9 + 0.3 = 2.2 s is just past the interval. The first banner is still shown when the
        // second one joins it.
        Pass(0.3f);
        Assert.Equal("a|b", Texts());
    }
}
