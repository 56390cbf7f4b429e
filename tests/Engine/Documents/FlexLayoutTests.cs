/*
 * Checks the layout of flexible boxes by building a small tree, running a frame and reading where
 * the children stand. The first test is driven by a table: every row describes a parent, its
 * children and the expected places as short texts, which the method turns into a style sheet and
 * elements. The second builds its tree by hand, because there the size comes from text. Styles go
 * through Sheet of the base class, which fails on anything logged while reading, so a misspelt
 * rule does not pass unnoticed.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine.Documents;

/// <summary>
/// Boxes in a box, against places worked out by hand from the flexbox rules of the web. Ours begin as columns, and
/// borders and paddings count into stated sizes.
/// </summary>
public class FlexLayoutTests : PanelTest
{
    /// <summary>
    /// A row of the table holds the parent as direction, width, height and further styles, then the
    /// styles of the children between bars, then x, y, width and height of each child. In the first
    /// case 50 of 300 are taken and the other 250 are shared 1 : 3, giving 62.5 and 187.5. Where a
    /// limit stops a child, the others share what is left: with one of three held at 40, the
    /// remaining 260 make 130 each.
    /// </summary>
    [Theory]
    // Growing, shrinking, basis.
    [InlineData(
        "row 300 100",
        "width:50 | flex-grow:1 | flex-grow:3",
        "0 0 50 100 | 50 0 62.5 100 | 112.5 0 187.5 100"
    )]
    [InlineData("row 300 100", "flex-grow:0.25 | flex-grow:0.25", "0 0 75 100 | 75 0 75 100")] // half a share takes half of the room
    [InlineData("row 300 100", "width:200 | width:400", "0 0 100 100 | 100 0 200 100")] // 300 too much, shared 200 : 400
    [InlineData("row 300 100", "width:200; flex-shrink:0 | width:200", "0 0 200 100 | 200 0 100 100")]
    [InlineData("row 300 100", "flex-basis:100; width:20 | flex:1", "0 0 100 100 | 100 0 200 100")]
    [InlineData("row 300 100", "flex:1; min-width:200 | flex:1 | flex:1", "0 0 200 100 | 200 0 50 100 | 250 0 50 100")]
    [InlineData("row 300 100", "flex:1; max-width:40 | flex:1 | flex:1", "0 0 40 100 | 40 0 130 100 | 170 0 130 100")]
    [InlineData("column 100 300", "height:50 | flex:1 | height:10%", "0 0 100 50 | 0 50 100 220 | 0 270 100 30")]
    // Limits: the lower one wins.
    [InlineData(
        "column 100 300",
        "height:50; min-height:80; max-height:60 | width:50%; min-width:70; height:10",
        "0 0 100 80 | 0 80 70 10"
    )]
    // Alignment on both axes.
    [InlineData(
        "row 300 100; justify-content:center; align-items:center",
        "width:100; height:20 | width:50; height:40",
        "75 40 100 20 | 175 30 50 40"
    )]
    [InlineData(
        "row 300 100; justify-content:space-between; align-items:flex-end",
        "width:50; height:20 | width:50; height:40 | width:50",
        "0 80 50 20 | 125 60 50 40 | 250 100 50 0"
    )]
    [InlineData("row 300 100; justify-content:space-around", "width:50 | width:50", "50 0 50 100 | 200 0 50 100")]
    [InlineData("row 300 100; justify-content:space-evenly", "width:60 | width:60", "60 0 60 100 | 180 0 60 100")]
    [InlineData(
        "row 300 100; justify-content:flex-end",
        "width:50; align-self:center; height:10 | width:50",
        "200 45 50 10 | 250 0 50 100"
    )]
    [InlineData("row-reverse 300 100", "width:50 | width:60", "250 0 50 100 | 190 0 60 100")]
    [InlineData(
        "row 100 50; justify-content:center",
        "width:80; flex-shrink:0 | width:60; flex-shrink:0",
        "-20 0 80 50 | 60 0 60 50"
    )]
    // Margins add up and never collapse; automatic ones take the free space.
    [InlineData("column 100 300", "height:50; margin:10 | height:50; margin:20 0", "10 10 80 50 | 0 90 100 50")]
    [InlineData("row 300 100", "width:50 | width:50; margin-left:auto", "0 0 50 100 | 250 0 50 100")]
    [InlineData("row 300 100", "width:50; height:20; margin:auto", "125 40 50 20")]
    [InlineData("row 200 100", "width:100; margin:10% | flex:1", "20 20 100 60 | 140 0 60 100")] // parts of the width on every side
    // Paddings and borders, of the parent and of the child.
    [InlineData(
        "column 100 100; padding:10 20; border-width:2",
        "height:50% | width:10; padding:8; height:10",
        "22 12 56 38 | 22 50 16 16"
    )]
    // Wrapping.
    [InlineData(
        "row 250 200; flex-wrap:wrap",
        "width:100; height:40 | width:100; height:60 | width:100; height:40",
        "0 0 100 40 | 100 0 100 60 | 0 110 100 40"
    )] // 100 spare: 50 a line
    [InlineData(
        "row 250 200; flex-wrap:wrap; align-content:flex-start",
        "width:100; height:40 | width:100; height:60 | width:100; height:40",
        "0 0 100 40 | 100 0 100 60 | 0 60 100 40"
    )]
    [InlineData(
        "row 250 200; flex-wrap:wrap; align-content:center",
        "width:100; height:40 | width:100 | width:100; height:40",
        "0 60 100 40 | 100 60 100 40 | 0 100 100 40"
    )]
    [InlineData(
        "row 250 200; flex-wrap:wrap; align-content:flex-start",
        "flex:1 1 100; height:40 | flex:1 1 100; height:40 | flex:1 1 100; height:40",
        "0 0 125 40 | 125 0 125 40 | 0 40 250 40"
    )]
    [InlineData(
        "row 250 200; flex-wrap:wrap; align-content:flex-start; gap:10 30",
        "width:110; height:40 | width:110; height:40 | width:110; height:40",
        "0 0 110 40 | 140 0 110 40 | 0 50 110 40"
    )]
    [InlineData(
        "row 250 100; flex-wrap:wrap-reverse; align-content:flex-start",
        "width:200; height:20 | width:200; height:30",
        "0 80 200 20 | 0 50 200 30"
    )]
    [InlineData(
        "column 200 100; flex-wrap:wrap; align-content:flex-start",
        "width:50; height:60 | width:70; height:60 | width:20; height:40",
        "0 0 50 60 | 50 0 70 60 | 50 60 20 40"
    )]
    // Absolute positions refer to the inside of the border.
    [InlineData(
        "row 300 100; padding:10; border-width:5",
        "position:absolute; left:0; right:10; top:20; bottom:0 | width:50",
        "5 25 280 70 | 15 15 50 70"
    )]
    [InlineData("row 300 100", "position:absolute; width:50%; height:50%; right:10%; bottom:10", "120 40 150 50")]
    [InlineData(
        "row 300 100; justify-content:center; align-items:center",
        "position:absolute; width:50; height:20",
        "125 40 50 20"
    )]
    [InlineData("row 300 100", "width:50; left:10; top:-5 | width:50", "10 -5 50 100 | 50 0 50 100")] // moved, the others do not notice
    [InlineData("row 300 100", "display:none; width:50 | width:50", "0 0 0 0 | 0 0 50 100")]
    public void ChildrenStandWhereTheRulesSay(string parent, string children, string places)
    {
        // Cuts \"row 300 100; align-items:center\" into the three words before the first
        // semicolon; all behind it is passed on as style.
        var size = parent.Split(';')[0].Split(' ');
        // A parent without further styles gives an empty range here, and so an empty text.
        var style = string.Join(';', parent.Split(';')[1..]);
        var boxes = children.Split('|');
        // The parent is placed absolutely so that the panel around it neither stretches nor
        // shrinks it. Each child gets a rule for its own name, such as #box0 for the first, which
        // has to match the names given to the elements below.
        var sheet =
            $"#box {{ position:absolute; flex-direction:{size[0]}; width:{size[1]}; height:{size[2]}; {style} }}"
            + string.Concat(boxes.Select((box, i) => $"#box{i} {{ {box} }}"));

        var box = new Element { Name = "box" };
        // The sheet hangs on the parent alone and reaches both it and its children.
        box.AddStyleSheet(Sheet(sheet));
        Panel.Root.Add(box);
        for (var i = 0; i < boxes.Length; i++)
            box.Add(new Element { Name = $"box{i}" });
        // Places are worked out in a frame; before it the children have none to compare.
        Step();

        // Compares one text, so a failure shows all the children side by side. Places count from
        // the parent's outer edge: with a border of 2 and paddings of 10 and 20 the first child
        // stands at 22 12. The room inside is then 100 - 44 = 56 wide and 100 - 24 = 76 high, and
        // half of that height is 38. The invariant format keeps the decimal point whatever the
        // language of the computer.
        Assert.Equal(
            places,
            string.Join(
                " | ",
                box.Children.Select(child =>
                    FormattableString.Invariant($"{child.X:0.##} {child.Y:0.##} {child.Width:0.##} {child.Height:0.##}")
                )
            )
        );
    }

    [Fact]
    public void ParentsGrowWithTheirContentAndTextIsNeverSquashed()
    {
        var page = new Element { Name = "page" };
        // The page fills the panel, and align-items: flex-start keeps it from stretching the row
        // to its full width, so the row shows the size of its content. With a line height of 1 a
        // line is 20 high.
        page.AddStyleSheet(
            Sheet(
                """
                #page { position: absolute; left: 0; right: 0; top: 0; bottom: 0; font-size: 20px; line-height: 1; align-items: flex-start; }
                .row { flex-direction: row; padding: 5px; }
                .side { width: 60px; }
                """
            )
        );
        var text = new Label("攻占城堡攻占城堡");
        var row = new Element { Class = "row" };
        row.Add(new Label("攻占"));
        row.Add(text);
        page.Add(row);
        Panel.Root.Add(page);
        Step();
        // Ten signs of 20 and two paddings of 5 make 210; one line and the paddings make 30.
        Assert.Equal((210, 30), (row.Width, row.Height));

        // Eight signs in a width of 60 need three lines, so the text is 60 high. The row becomes
        // 40 + 60 + 10 = 110 wide and 60 + 10 = 70 high.
        text.AddClass("side"); // three signs a line
        Step();
        Assert.Equal((110, 70), (row.Width, row.Height));

        row.Style.Height = 20; // too low: the text keeps its lines and sticks out
        // Children shrink along the direction of their parent, so only a column puts the height of
        // the text under pressure.
        row.Style.FlexDirection = Direction.Column;
        Step();
        Assert.Equal(60, text.Height);
    }
}
