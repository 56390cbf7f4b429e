/*
 * Fills a scroll view with a search field and 200 rows and makes it scroll by a drag that starts
 * on them. FollowFinger catches the press on its way down to the rows and captures the pointer;
 * its move handler then scrolls, and its release handler sends a click of its own if the finger
 * hardly moved. The rows answer that click by toggling their selection and adding their name to
 * _clicked, which the test reads.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// A long list that follows the finger anywhere on its rows, as the game's lists do, with a field to write in.
/// </summary>
public class LongListScene : DocumentScene
{
    private readonly List<string> _clicked = [];
    private ScrollView _list = null!;

    protected override string Page =>
        """
            <Document>
              <Element style="position: absolute; left: 0; right: 0; top: 0; bottom: 0; background-color: #f3e6cf; align-items: center; justify-content: center">
                <Element class="dialog-panel" style="width: 900px; height: 860px">
                  <Element class="dialog-header"><Label class="dialog-title" text="好友" /></Element>
                  <Element class="dialog-title-line" />
                  <ScrollView name="list" style="flex: 1; margin: 0 -16px 0 0" />
                </Element>
              </Element>
            </Document>
            """;

    protected override void Build()
    {
        base.Build();
        _clicked.Clear();
        _list = Root.Find<ScrollView>("list")!;
        // The page lets the list reach 16 units further to the right; this padding keeps the rows
        // out of that strip.
        _list.Content.Style.PaddingRight = 16;
        // Without FlexShrink = 0 the many rows could squeeze the field.
        _list.Add(
            new TextField
            {
                Name = "search",
                Placeholder = "搜索玩家",
                Style = { MarginBottom = 16, FlexShrink = 0 },
            }
        );
        for (var i = 1; i <= 200; i++)
        {
            var name = $"玩家 {i}";
            var row = new Element
            {
                Name = $"row{i}",
                Class = "list-item",
                Style = { MarginBottom = 10 },
            };
            row.Add(new Label($"{i}") { Class = "list-item-secondary" });
            row.Add(new Label(name) { Class = "list-item-primary" });
            row.Add(new Element { Style = { FlexGrow = 1 } });
            row.Add(new Label(i % 3 == 0 ? "对战中" : "在线") { Class = "list-item-secondary" });
            row.OnClick(() =>
            {
                _clicked.Add(name);
                row.SetClass("list-item--selected", !row.HasClass("list-item--selected"));
            });
            _list.Add(row);
        }
        FollowFinger(_list);
    }

    /// <summary>
    /// The list takes every press before its rows see it. After more than ten units it scrolls; otherwise the press was
    /// meant for what lies under the finger, which gets the click.
    /// </summary>
    private static void FollowFinger(ScrollView list)
    {
        // These four variables are shared by the three handlers and describe a single press; -1
        // means that none is being followed.
        var pointer = -1;
        var start = 0f;
        var offset = 0f;
        var drags = false;
        list.On<PointerDown>(
            down =>
            {
                // Climbs from the pressed element to the list. A button or scroller on the way
                // keeps its press, and the list stays out of it.
                for (var under = down.Target; under != list; under = under.Parent!)
                {
                    if (under is Button or Scroller)
                        return;
                }

                pointer = down.Pointer;
                start = down.Position.Y;
                offset = list.Offset.Y;
                drags = false;
                // The capture brings later moves to the list even when the finger leaves it, and
                // stopping the event keeps the rows from seeing the press.
                list.CapturePointer(pointer);
                down.StopAtOnce();
            },
            trickles: true
        );
        list.On<PointerMove>(move =>
        {
            if (!list.HasPointer(move.Pointer))
                return;
            // Once set, it stays set for this press: a finger that returns to its start does not
            // click. A way of exactly 10 is still a tap, 11 is a drag.
            drags |= MathF.Abs(move.Position.Y - start) > 10;
            // Panel positions grow downwards, so a finger that goes up by 11 raises the offset by
            // 11. The first ten units are made good as soon as the drag is recognised.
            if (drags)
                list.Offset = new(0, offset - move.Position.Y + start);
        });
        list.On<PointerUp>(up =>
        {
            if (up.Pointer != pointer)
                return;
            pointer = -1;
            list.ReleasePointer(up.Pointer);
            // The rows never saw the press, so the click has to be made here, for whatever lies at
            // the point of release.
            if (!drags)
                list.Panel!.Pick(up.Position)?.Send(new Click { Position = up.Position });
        });
    }

    [Fact]
    public void ADragScrollsATapClicksAndTheFieldTakesChineseText()
    {
        Open(1920, 1080); // one pixel is one panel unit
        var row = Middle(Root.Find("row3")!);
        // Screen pixels count from the bottom, so +11 moves the finger up, just past the limit of
        // 10.
        Drag(row, row + new Vector2(0, 11));
        Assert.Empty(_clicked);
        Assert.Equal(11, _list.Offset.Y, 0.01f);

        // The row has moved with the list, so its middle is measured again.
        Click(Middle(Root.Find("row3")!));
        Assert.Equal(["玩家 3"], _clicked);
        Assert.True(Root.Find("row3")!.HasClass("list-item--selected"));

        Click(Middle(Root.Find("search")!));
        Type("你好，");
        Type("将军");
        Press(Key.Backspace);
        Assert.Equal("你好，将", Root.Find<TextField>("search")!.Value);
        Screenshot("written");

        MoveTo(Middle(_list));
        Scroll(-5);
        Frames(3);
        Assert.InRange(_list.Offset.Y, 12, 500); // on its way
        Run(0.5f);
        // The 11 units of the drag and 100 for each of the five steps of the wheel.
        Assert.Equal(511, _list.Offset.Y, 0.01f);
        Screenshot("scrolled");

        // Further than the whole dialog is high, 860, so the list has to stop at its end.
        Drag(Middle(_list.VerticalScroller), Middle(_list.VerticalScroller) - new Vector2(0, 900));
        Assert.Equal(_list.Longest.Y, _list.Offset.Y, 0.01f);
        var last = Root.Find("row200")!.WorldRect;
        Assert.True(last.Bottom <= _list.WorldRect.Bottom && last.Top > _list.WorldRect.Top);
    }
}
