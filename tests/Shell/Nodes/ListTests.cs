/*
 * Checks list-like helpers by building a small node tree from template text, binding it to a page
 * and reading back texts, sizes, positions and raised events. Open builds and binds the tree, Bind
 * replaces members of the state and refreshes, and Hold, MoveTo and LetGo each step a frame, so
 * their order makes up the gesture. Heard empties its record as it answers, so an expectation
 * covers only what happened since the previous one. Y grows upwards, and a slot's local position
 * is counted from the middle of its list.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>Rows, grids, queues, drag lists and chat.</summary>
public class ListTests : NodeTest
{
    private const string Cell =
        "<Object Id='cell' Active='false'><RectNode SizeDelta='100 80' /><Text /><TextHelper dataKey='.' /></Object>";
    /// <summary>
    /// The slot raises its events under "e", the key that Open listens to. The placeholder has no
    /// event key and stays silent, and its name is what the test counts it by.
    /// </summary>
    private const string Slots = """
        <Object Id='slot' Active='false'><RectNode SizeDelta='100 80' /><Image /><DragItemHelper allowDrag='true' eventKey='e' /></Object>
        <Object Id='free' Name='free' Active='false'><RectNode SizeDelta='100 80' /><DragItemHelper /></Object>
        """;

    [Fact]
    public void RowsAreReusedFilteredAndReplacedByTheEmptyState()
    {
        Open("<list bind='rows' filter='on' empty='BTN_DONE'><label Name='row' bind='n' event='e' /></list>");
        Assert.Equal("Done", Texts());
        Bind("{'rows':[{'n':1,'on':true},{'n':2},null,{'n':4,'on':true}]}");
        Assert.Equal("1|4", Texts());
        // The list holds an object for each entry of the data, also for the hidden ones: the entry
        // without "on" and the null. So the row showing 4 lies at index 3 and reports 3, not its
        // place among the shown rows.
        var rows = Get<ListHelper>().list;
        var made = rows.ToList();
        Press(rows[3].Get<RectNode>()!.WorldPoint(new(0.5f)));
        Assert.Equal("click #3", Heard());
        Bind("{'rows':[{'n':9,'on':true}]}");
        Assert.Equal("9", Texts());
        // One entry is left, yet the same four objects are still held: surplus rows are hidden and
        // not removed.
        Assert.Equal(made, rows);
    }

    [Fact]
    public void AListStaysWhereItWasScrolledWhenItsRowsChangeAndTellsOfAPull()
    {
        Open(
            "<list Name='list' style='height: 300px; width: 400px' bind='rows' pull='e'><label style='height: 90px' bind='.' /></list>",
            "{'rows':[1,2,3,4,5,6,7,8]}"
        );
        var area = Get<ScrollArea>();
        Hold(Middle("list"));
        MoveTo(Middle("list") - new Vector2(0, 60));
        LetGo();
        Assert.Equal("PullDown", Heard());
        Get<ListHelper>().ToIndex(5);
        var offset = area.Offset.Y;
        Assert.InRange(offset, 250, 320);
        Bind("{'rows':[1,2,3,4,5,6,7,8,9,10]}");
        // Half a second is 25 frames, so a jump back that comes some frames after the refresh
        // would be caught too.
        Pass(0.5f);
        Assert.Equal(offset, area.Offset.Y, 0.01f);
    }

    /// <summary>
    /// Columns are as many as fit with their gaps: in 500, 4 × 100 + 3 × 20 = 460 fits and a fifth
    /// does not. Five cells then need two rows, 2 × 80 + 20 = 180. With isFill the three allowed
    /// columns share the room, (500 - 2 × 20) / 3 = 153.33. A minimum of 5 wins even over a room of
    /// 50, which leaves one row of 80.
    /// </summary>
    [Theory]
    [InlineData(500, "", 4, 100, 180)]
    [InlineData(300, "", 2, 100, 280)]
    [InlineData(500, "maxNumber='3' isFill='true'", 3, 153.33f, 180)]
    [InlineData(50, "minNumber='5'", 5, 100, 80)]
    public void AGridCountsItsColumnsFromItsRoom(int width, string settings, int columns, float cellWidth, float height)
    {
        Open(
            $"<Object Name='grid'><RectNode /><GridGroup cellSize='100 80' spacing='20 20' /><ListHelper dataKey='rows' item='#cell' isGrid='true' vertical='true' {settings} />{Cell}</Object>",
            "{'rows':[1,2,3,4,5]}"
        );
        Get<ListHelper>().RefreshWidthHeight(width, 500);
        Assert.Equal((columns, height), (Get<ListHelper>().number, RectOf("grid").Height));
        Assert.Equal(cellWidth, Get<GridGroup>().cellSize.X, 0.01f);
    }

    [Fact]
    public void AColumnIsAsHighAsItsRowsAndItsSelection()
    {
        Open(
            """
            <Object Name='list'><RectNode /><ColumnGroup spacing='10' />
              <ListHelper dataKey='rows' item='#row' isAuto='true' vertical='true' isSelect='true' selectIndexKey='chosen' selectSize='0 5' />
              <Object Id='row' Active='false'><RectNode SizeDelta='100 80' /><ListItemHelper selectList='#mark' />
                <Object Id='mark'><Text /><TextHelper originText='x' disableText='-' /></Object>
              </Object>
            </Object>
            """,
            "{'rows':[1,2,3],'chosen':1}"
        );
        // Three rows and two gaps make 3 × 80 + 2 × 10 = 260, and selectSize adds 5 once for the
        // one selected row. The index "chosen" counts from zero, so the middle row shows its
        // selected text.
        Assert.Equal(("-|x|-", 265), (Texts(), RectOf("list").Height));
    }

    [Fact]
    public void QueuesShowNewEntriesAndEmptyTheirArrays()
    {
        Open(
            $"""
            <Object><EventManageHelper dataKey='feed' max='3' item='#entry' /><Object Id='entry'><Text /><TextHelper dataKey='.' /></Object></Object>
            <Object Name='changes'><ChangeManageHelper dataKey='changes' eventKey='e' item='#change' /><Object Id='change' Active='false'><ChangeItemHelper /></Object></Object>
            """,
            "{'feed':[1,2,3,4,5],'changes':[{},{}]}"
        );
        // The leading bar comes from the entry template, which is active and has an empty text. Of
        // five entries the last three stay, as max demands, and both arrays in the state are
        // emptied once they are taken over.
        Assert.Equal(("|3|4|5", "End", 0), (Texts(), Heard(), Page.state["feed"].Count + Page.state["changes"].Count));
        // Index 0 is the template, so this hands back the first of two copies. The next two
        // changes reuse it and need one new copy, which makes three beside the template.
        Root.FindAll<ChangeItemHelper>()[1].OnRecovery();
        Bind("{'changes':[{},{}]}");
        Assert.Equal(1 + 3, Named("changes").Children.Count);
    }

    [Fact]
    public void ADraggedSlotReportsItsOldPositionUnderItsNewOne()
    {
        Open(
            $"<Object Name='list'><RectNode SizeDelta='100 300' /><DragListHelper dataKey='rows' item='#slot' vertical='true' space='10' time='0.1' /></Object>{Slots}",
            "{'rows':[1,2,3]}"
        );
        var list = Get<DragListHelper>();
        Pass(0.2f);
        // Neighbours lie 80 + 10 = 90 apart around the middle, and the first entry is the lowest.
        Assert.Equal([-90, 0, 90], list.list.Select(slot => slot.SceneObject.LocalPosition.Y));
        // A slot's centre may go as far as half the list less half the slot, 150 - 40 = 110. The
        // limit itself still counts as inside.
        Assert.Equal((false, true, true), (list.OutTop(110), list.OutTop(111), list.OutBottom(-111)));
        var lowest = list.list[0];
        Press(Middle("list") - new Vector2(0, 90));
        Assert.Equal("Select #0", Heard());

        Hold(Middle("list") - new Vector2(0, 90));
        MoveTo(Middle("list") + new Vector2(300, 200));
        // A refresh in the middle of a drag must not put the slot back. It stays under the
        // pointer, but held to the list: x remains 0 and y stops at 110 instead of 200.
        Bind("{}");
        Assert.Equal(new(0, 110, 0), lowest.SceneObject.LocalPosition);
        LetGo();
        Pass(0.2f);
        // The change names the new index first and the old one as its value: from 0 to 2. The wait
        // outlasts the 0.1 seconds of the slot's move, so it has settled at 90.
        Assert.Equal(("Select #0, change #2 0", 90), (Heard(), lowest.SceneObject.LocalPosition.Y));
    }

    [Fact]
    public void DroppingASlotBesideItsListCancelsTheMoveAndPlaceholdersFillTheRest()
    {
        Open(
            $"<Object Name='list'><RectNode SizeDelta='100 440' /><DragListHelper dataKey='rows' item='#slot' empty='#free' num='5' vertical='true' allowOut='true' space='10' /></Object>{Slots}",
            "{'rows':[1,2]}"
        );
        var list = Get<DragListHelper>();
        Hold(Middle("list") - new Vector2(0, 180));
        MoveTo(Middle("list") - new Vector2(0, 90));
        MoveTo(Middle("list") + new Vector2(400, 0));
        // Five places less the dragged one: while the slot is outside, it is not part of the list.
        // Letting go there raises no change, although the slot had passed over its neighbour
        // before.
        Assert.Equal(4, list.list.Count);
        LetGo();
        Assert.Equal("Select #0", Heard());

        // The counts go up and down on purpose, so that placeholders are both added and taken
        // away. Their number is 5 less the rows but not below zero, and of seven rows only five
        // get a slot.
        foreach (
            var (rows, placeholders) in new[] { ("[1,2,3,4]", 1), ("[1]", 4), ("[1,2,3,4,5,6,7]", 0), ("[1,2]", 3) }
        )
        {
            Bind($"{{'rows':{rows}}}");
            Assert.Equal(
                (5, placeholders),
                (Named("list").Children.Count, Named("list").Children.Count(slot => slot.Name == "free"))
            );
        }
    }

    [Fact]
    public void APagedAreaSnapsToTheNearestPage()
    {
        Open(
            "<Object Name='area'><RectNode SizeDelta='500 100' /><Image /><ScrollArea content='#pages' horizontal='true' vertical='false' /><ScrollRectHelper itemCount='6' pageCount='2' /><Object Id='pages'><RectNode SizeDelta='1500 100' /></Object></Object>"
        );
        Pass(3);
        // Six items at two a page make three pages, at the places 0, 0.5 and 1. The drag covers
        // 300 of the 1000 units that can be scrolled, so from the first page it ends near 0.3,
        // closer to 0.5 than to 0.
        Hold(Middle("area") + new Vector2(200, 0));
        MoveTo(Middle("area") - new Vector2(100, 0));
        LetGo();
        Pass(8);
        Assert.Equal(0.5f, Get<ScrollArea>().Place.X, 0.01f);
    }

    [Fact]
    public void ChatAppendsSizedBubblesAndStartsAfreshInAnotherChannel()
    {
        const string Sizes = "maxWidth='200' lineHeight='30' horizontalPadding='10' verticalPadding='5' textKey='text'";
        Open(
            $"""
            <Object Id='chat' Name='chat'><RectNode /><ColumnGroup spacing='10' /><ChatListHelper dataKey='chats' channelKey='channel' selfKey='mine' rect='#chat' self='#self' other='#other' />
              <Object Id='self' Active='false'><RectNode /><ChatItemHelper text='#a' imageRect='#a' {Sizes} /><Object Id='a'><RectNode /><Text FontSize='30' /></Object></Object>
              <Object Id='other' Active='false'><RectNode /><ChatTextHelper tagKey='by' text='#b' imageRect='#b' {Sizes} /><Object Id='b'><RectNode /><Text /></Object></Object>
            </Object>
            """,
            "{'channel':'room','chats':{'room':[{'text':'一二三四五六七八九十一二三四五','mine':true}],'team':[{'text':'go','by':'Bo'}]}}"
        );
        var first = Named("chat").Children[2];
        // Fifteen characters of size 30 fit six to a line of 200, so they take three lines: 3 × 30
        // + 2 × 5 = 100 high and 200 + 2 × 10 = 220 wide. The two templates are children 0 and 1,
        // hence index 2 for the first bubble.
        Assert.Equal(new(220, 100), first.Children[0].Get<RectNode>()!.Size);
        Page.state["chats"]["room"].Add(Parse("{'text':'hi','by':'Al'}"));
        Bind("{}");
        // The second bubble has one line and is 30 + 10 = 40 high, so the chat measures 100 + 10 +
        // 40 = 150. The first bubble must survive, as new messages are appended and not rebuilt.
        Assert.Equal(
            ("一二三四五六七八九十一二三四五|Al hi", 150, false),
            (Texts(), RectOf("chat").Height, first.IsGone)
        );
        // One message goes and another comes, so the count stays at two. The chat still has to
        // notice the change and drop the oldest bubble.
        Page.state["chats"]["room"].RemoveAt(0);
        Page.state["chats"]["room"].Add(Parse("{'text':'ho','by':'Cy'}"));
        Bind("{}");
        Assert.Equal(("Al hi|Cy ho", true), (Texts(), first.IsGone));
        Bind("{'channel':'team'}");
        Assert.Equal("Bo go", Texts());
    }
}
