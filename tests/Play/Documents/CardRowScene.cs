/*
 * Lays five cards in a row and lets the pointer carry them about. Lift puts an invisible gap in
 * the card's place and moves the card to the root, Carry keeps it under the pointer, and Drop
 * either fades it out over the board while the gap closes or puts it back where the gap is. The
 * handlers write what they receive into _seen, by which the test checks that the press survives
 * the change of parent.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

/// <summary>
/// Cards that are lifted out of their row, carried over the page and played on the board; the row closes up behind
/// them.
/// </summary>
public class CardRowScene : DocumentScene
{
    private static readonly string[] Cards = ["fire", "archer", "catapult", "shield", "crown"];
    private static readonly string[] Names = ["烈焰", "游侠", "投石机", "坚守", "王冠"];

    private readonly List<string> _seen = [];
    private Element _row = null!;
    private Element _board = null!;
    /// <summary>
    /// Set by Lift and needed by Drop, so a drop must follow a lift.
    /// </summary>
    private Element? _gap;

    protected override string Page =>
        """
            <Document>
              <Element style="position: absolute; left: 0; right: 0; top: 0; bottom: 0; background-color: #f3e6cf">
                <Element name="board" />
                <Element name="row" />
              </Element>
            </Document>
            """;

    /// <summary>
    /// A card takes 180 + 2 × 10 = 200 units of the row. The gap wears the same class and so keeps
    /// the same room, and it shrinks to nothing within 220 ms when it gets the closed class.
    /// </summary>
    private const string Looks = """
        @import "palette";
        #board { flex: 1; margin: 48px 240px 24px; border-radius: 36px; border: 4px var(--paper-deep); background-color: #e6efd6; }
        #row { flex-direction: row; justify-content: center; align-items: flex-end; height: 300px; padding-bottom: 28px; }
        .hand-card {
          width: 180px; height: 240px; margin: 0 10px; border-radius: 20px; background-color: var(--paper); box-shadow: var(--lift); align-items: center;
          padding-top: 30px; transition: scale 160ms ease-out-back, width 220ms ease-out, margin 220ms ease-out;
        }
        .hand-card:hover { scale: 1.05; }
        .hand-card.hand-card--lifted { scale: 1.15; box-shadow: var(--float); }
        .hand-card--gap { background-color: #00000000; box-shadow: none; }
        .hand-card--closed { width: 0; margin: 0; }
        .hand-icon { width: 110px; height: 110px; background-tint: var(--gold-deep); }
        .hand-name { font-weight: bold; margin-top: 16px; }
        .hand-cost { position: absolute; left: -8px; top: -8px; width: 48px; height: 48px; border-radius: 24px; background-color: var(--blue); color: white; font-weight: bold; text-align: center; vertical-align: middle; border: 3px var(--paper); }
        """;

    protected override void Build()
    {
        base.Build();
        _seen.Clear();
        Root.AddStyleSheet(StyleSheet.Read("CardRowScene.css", Looks));
        _row = Root.Find("row")!;
        _board = Root.Find("board")!;
        for (var i = 0; i < Cards.Length; i++)
            _row.Add(Card(Cards[i], Names[i], i + 1));
    }

    private Element Card(string icon, string name, int cost)
    {
        var card = new Element { Name = icon, Class = "hand-card" };
        card.Add(
            new Element
            {
                Class = "hand-icon",
                TakesPointer = false,
                Style = { BackgroundImage = Resources.Load<Texture>($"icons/Interface/{icon}") },
            }
        );
        // The parts of a card let the pointer through, so that the card itself is what gets
        // pressed.
        card.Add(new Label(name) { Class = "hand-name", TakesPointer = false });
        card.Add(new Label($"{cost}") { Class = "hand-cost", TakesPointer = false });
        card.On<PointerDown>(down =>
        {
            Lift(card, down);
            Tell("down");
        });
        card.On<PointerMove>(move =>
        {
            // Without the capture a pointer that merely passes over the card would drag it along.
            if (card.HasPointer(move.Pointer))
                Carry(card, move.Position);
        });
        card.On<PointerUp>(up =>
        {
            // Told before Drop releases the pointer, so that anything the release sets off would
            // be listed after it.
            Tell("up");
            Drop(card, up);
        });
        card.On<CaptureLost>(_ => Tell("lost"));
        card.On<Click>(_ => Tell("click"));
        return card;

        void Tell(string what) => _seen.Add($"{icon} {what}");
    }

    private void Lift(Element card, PointerDown down)
    {
        _gap = new Element { Class = "hand-card hand-card--gap", TakesPointer = false };
        // The place has to be read before the card goes to the root, since the row no longer holds
        // it afterwards.
        var place = _row.IndexOf(card);
        card.CapturePointer(down.Pointer);
        Root.Add(card); // it moves to another parent during the press
        _row.Insert(place, _gap);
        card.AddClass("hand-card--lifted");
        card.Style.Position = Position.Absolute;
        Carry(card, down.Position);
    }

    private static void Carry(Element card, Vector2 at)
    {
        // Left places the outer edge of the margin: 10 of margin and half of the width of 180 make
        // 100. With half of the height of 240, the card's middle lies under the pointer.
        card.Style.Left = at.X - 100;
        card.Style.Top = at.Y - 120;
    }

    private void Drop(Element card, PointerUp up)
    {
        var gap = _gap!;
        card.ReleasePointer(up.Pointer);
        card.RemoveClass("hand-card--lifted");
        // The pointer's position decides, not how far the card overlaps the board.
        if (_board.WorldRect.Contains(up.Position.X, up.Position.Y))
        {
            card.Animate(1, 0, 150, part => card.Style.Opacity = part, done: card.Remove);
            gap.AddClass("hand-card--closed");
            // Waits a little longer than the 220 ms of the closing, so that the row does not jump
            // when the gap goes.
            gap.After(240, gap.Remove);
            return;
        }
        // Null hands these back to the style sheet, so that the card lines up in the row again.
        card.Style.Position = null;
        card.Style.Left = null;
        card.Style.Top = null;
        // The gap goes only after the card is in, because it marks the place: with the gap at 1,
        // the card enters at 1, the gap slides to 2 and is then removed.
        _row.Insert(_row.IndexOf(gap), card);
        gap.Remove();
    }

    [Fact]
    public void ALiftedCardIsPlayedOnTheBoardAndTheRowClosesUp()
    {
        Open();
        var neighbour = Root.Find("catapult")!;
        var before = neighbour.WorldRect.Left;
        Drag(
            Middle(Root.Find("archer")!),
            Middle(_board),
            beforeRelease: () =>
            {
                Screenshot("carried");
                Assert.Equal(before, neighbour.WorldRect.Left, 0.5f); // its place is kept while it is carried
            }
        );
        // A "lost" here would mean that the capture broke, and a "click" that a drag was taken for
        // one.
        Assert.Equal(["archer down", "archer up"], _seen);

        Run(0.05f);
        Screenshot("closing");
        var halfway = neighbour.WorldRect.Left;
        Run(0.5f);
        Assert.Equal(before - 100, neighbour.WorldRect.Left, 0.5f); // half of a card and its margins: the row stays centred
        // After 50 of the 220 ms the neighbour must have left its place without having arrived,
        // which proves that the row glides.
        Assert.InRange(halfway, before - 99, before - 1);
        Assert.Null(Root.Find("archer"));

        Drag(Middle(neighbour), Middle(neighbour) + new Vector2(-60, 20)); // not on the board: it goes back
        Run(0.4f);
        Assert.Equal(1, _row.IndexOf(neighbour));
        Screenshot("played");
    }
}
