/*
 * Checks how text is broken into lines, measured, drawn from fonts, read for tags, edited and hit
 * by clicks. Most tests build a TextBlock in the shared Style, wrap it and compare sizes or letter
 * positions. A Chinese sign is as wide as the font size, here 20, and a line is 1.35 times as
 * high, which gives the numbers expected below.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Painting;

public class TextTests
{
    private static readonly TextStyle Style = new(20);

    private static string[] Wrapped(string text, float width, bool tagged = false)
    {
        var block = new TextBlock(text, Style, tagged);
        // TrimEnd drops the space at which a line was broken, so the expected texts need none.
        return [.. block.Wrap(width).Lines.Select(line => block.Text[Index(line.Start)..Index(line.End)].TrimEnd())];

        int Index(int letter) => letter; // holds for texts without surrogate pairs
    }

    /// <summary>
    /// Expected lines are separated by a bar. At width 40 two signs fit, but the comma may not
    /// begin the next line, so 占 moves down with it and 攻 stands alone. An empty text still gives
    /// one empty line.
    /// </summary>
    [Theory]
    [InlineData("攻占城堡", 40, "攻占|城堡")]
    [InlineData("攻占，城堡！", 40, "攻|占，|城|堡！")] // a comma never begins a line
    [InlineData("一（二）三", 60, "一|（二）|三")]
    [InlineData("two towers", 70, "two|towers")]
    [InlineData("一\n\n二", 100, "一||二")]
    [InlineData("Extraordinarily", 60, "Extra|ordin|arily")] // torn only where nothing else helps
    [InlineData("", 100, "")]
    public void LinesBreakWhereAReaderExpectsIt(string text, float width, string lines) =>
        Assert.Equal(lines.Split('|'), Wrapped(text, width));

    [Fact]
    public void ChineseSignsFillSquaresAndEveryUsedSignIsDrawn()
    {
        Assert.Equal(80, new TextBlock("攻占城堡", Style).NaturalWidth, 0.01f);
        // A break is allowed between any two of these signs, so the narrowest layout is one sign
        // wide.
        Assert.Equal(20, new TextBlock("攻占城堡", Style).SmallestWidth, 0.01f);
        Assert.Equal(new TextBlock("ab", Style).NaturalWidth, new TextBlock("a\u200Bb", Style).NaturalWidth);

        Assert.All("•▼→★☆【】×喆玥Äß0%", sign => Assert.NotNull(Fonts.Find(sign, bold: true)));
        Assert.False(Fonts.Find('喆', bold: true)!.Value.Face.IsBold); // a rare sign of a name comes from the other weight
    }

    [Theory]
    [InlineData("Łukasz Šárka Doğan Őrsi Nguyễn Əli Ștefan")]
    [InlineData("Ελένη Ἀθηνᾶ Сергій Қайрат")]
    [InlineData("김민준 똠방각하")]
    public void NamesHaveTheirOwnLetters(string names)
    {
        foreach (var bold in new[] { false, true })
            Assert.All(names, letter => Assert.NotNull(Fonts.Find(letter, bold)));
    }

    /// <summary>
    /// The second text has one bullet for each emoji a reader sees: the skin tone, the family, the
    /// flag and the heart make four, however many characters they consist of.
    /// </summary>
    [Theory]
    [InlineData("e\u0301", "e")] // an accent that is a character of its own
    [InlineData("E\u0302\u0323", "E")]
    [InlineData("👍", "•")]
    [InlineData("👍🏽👨‍👩‍👧🇺🇦❤️", "••••")]
    public void AccentsTakeNoRoomAndOneMarkStandsForAnEmoji(string text, string asWideAs)
    {
        var lines = new TextBlock(text + "x", Style).Wrap();
        Assert.Equal(new TextBlock(asWideAs + "x", Style).NaturalWidth, lines.Size.X, 0.01f);
        // A click goes beside the whole letter, never into it.
        Assert.Equal(text.Length, lines.IndexAt(new(lines.Size.X - new TextBlock("x", Style).NaturalWidth, 5)));
    }

    [Fact]
    public void TagsChangeTheLookAndWhatIsNoTagStaysText()
    {
        var block = new TextBlock(
            "1 < 2 <b>bold <size=40>big</size></b> <link=\"shop|3\">go</link> <what> </b>",
            Style,
            tagged: true
        );
        // The second closing b has nothing left to close and "what" is no known tag, so both stay
        // as text.
        Assert.Equal("1 < 2 bold big go <what> </b>", block.Text);

        var lines = block.Wrap();
        // The largest letters set the height of the line: 40 times 1.35 is 54.
        Assert.Equal(40 * 1.35f, lines.Size.Y, 0.01f);
        Assert.Equal("shop|3", lines.LinkAt(Middle(block.Text.IndexOf("go"))));
        Assert.Null(lines.LinkAt(Middle(0)));
        // A size without text inside must leave neither width nor a larger size behind.
        Assert.Equal(Width("go"), Width("<size=40></size>go"));

        Vector2 Middle(int index) => new(lines.BoxOf(index).MidX, lines.BoxOf(index).MidY);
        static float Width(string markup) => new TextBlock(markup, Style, tagged: true).Wrap().Size.X;
    }

    [Fact]
    public void APastedTableBecomesOneLineAndBackspaceTakesAWholeLetter()
    {
        var editor = new LineEditor();
        Clipboard.Text = "first line\r\nsecond\tthird\n";
        InputState.Press(Key.LeftControl);
        // The step lets the key count as held before V arrives. The same is done after its
        // release, so that the later Backspace comes without Control.
        Controls.Step();
        editor.Press(Key.V);
        InputState.Release(Key.LeftControl);
        Controls.Step();
        // The Windows line end becomes one space and not two, the tab becomes one as well, and the
        // break at the end is dropped.
        Assert.Equal("first line second third", editor.Text);

        // The e with its accent is two characters and the family eight, yet one Backspace removes
        // either as a whole.
        editor.Text = "Anh e\u0301👨‍👩‍👧";
        editor.Press(Key.Backspace);
        Assert.Equal("Anh e\u0301", editor.Text);
        editor.Press(Key.Backspace);
        Assert.Equal("Anh ", editor.Text);
    }

    [Fact]
    public void ACaretStandsWhereSomebodyClicks()
    {
        var lines = new TextBlock("攻占城堡", Style).Wrap(40);
        // A sign is 20 wide, so 12 lies past the middle of the first one and the caret goes behind
        // it. A height of 30 is in the second line, which begins at 27, and a point beyond the
        // text gives its end.
        Assert.Equal(1, lines.IndexAt(new(12, 5)));
        Assert.Equal(2, lines.IndexAt(new(-5, 30)));
        Assert.Equal(4, lines.IndexAt(new(500, 500)));
        Assert.Equal(20, lines.BoxOf(3).Left);
        Assert.Equal(27, lines.BoxOf(3).Top, 0.01f);
    }
}
