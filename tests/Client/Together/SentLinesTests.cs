namespace Hexmarch.Tests;

using project.core.component;

public sealed class SentLinesTests
{
    private readonly List<string> _published = [];
    private readonly SentLines _lines;

    public SentLinesTests() => _lines = new((channel, text) => _published.Add($"{channel} {text}"));

    [Fact]
    public void ALineThatABrokenConnectionSwallowedIsSentAgainBeforeTheNext()
    {
        _lines.Send("ben", "hi");
        _lines.OnOwnLine("ben", "hi");
        _lines.Send("ben", "hi");
        _lines.Send("ben", "are you there?");
        _lines.Send("cleo", "hello");
        Assert.Equal(["ben hi", "ben hi", "cleo hello"], _published);

        // The centre has kept the first "hi" and Cleo's line, but not the second "hi".
        _published.Clear();
        _lines.OnRestart("ben");
        _lines.OnOwnLine("ben", "hi");
        _lines.OnRestart("cleo");
        _lines.OnOwnLine("cleo", "hello");
        _lines.Repeat();
        _lines.Repeat();
        Assert.Equal(["ben hi"], _published);
        _lines.OnOwnLine("ben", "hi");
        Assert.Equal(["ben hi", "ben are you there?"], _published);
    }

    [Fact]
    public void ALineThatIsOnlyUnderWayWhenAChatOpensIsNotDoubled()
    {
        _lines.OnRestart("ben");
        _lines.Send("ben", "hi");
        _lines.Repeat();
        Assert.Equal(["ben hi"], _published);
    }

    [Fact]
    public void ALineThatTheCentreHasChangedDoesNotHoldUpTheNext()
    {
        _lines.Send("ben", "an emoji that is cut in two \ud83d");
        _lines.Send("ben", "two");
        _lines.OnOwnLine("ben", "an emoji that is cut in two \ufffd");
        Assert.Equal("ben two", _published[^1]);
    }

    [Fact]
    public void ARefusedLineIsGivenBackAndTheNextFollows()
    {
        _lines.Send("ben", "one");
        _lines.Send("ben", "two");
        Assert.Equal("one", _lines.OnRefused("ben"));
        Assert.Equal("two", _lines.OnRefused("ben"));
        Assert.Equal("", _lines.OnRefused("ben"));
        Assert.Equal(["ben one", "ben two"], _published);
    }
}
