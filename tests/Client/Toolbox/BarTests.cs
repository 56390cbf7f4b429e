namespace Hexmarch.Tests;

using System.Numerics;
using Game.Scripts.Bar;
using global::Core.Defines;

/// <summary>The small bars for plates and screens.</summary>
public class BarTests : NodeTest
{
    private const string Parts = """
        <Object Id='t'><Text /></Object>
        <Object Id='icon'><Image /><TextHelper /><Text /></Object>
        <Object Id='arrow' /><Object Id='robot' />
        """;

    private static readonly Colour _red = new(1, 0, 0),
        _green = new(0, 1, 0);

    [Fact]
    public void APlayersLineIsMarkedWhileItIsSelected()
    {
        var bar = Make<PlayerBar>("selectBg='#icon' selectColor='#ff0000' robotIcon='#robot'");
        bar.Select();
        Assert.Equal(_red, bar.selectBg.Colour);
        bar.Init();
        bar.SetRobot(false);
        Assert.Equal((Colour.Clear, false), (bar.selectBg.Colour, bar.robotIcon.Active));
    }

    [Fact]
    public void AnArrowAtTheEdgeShowsANumberOrAnIcon()
    {
        var bar = Make<TrackBar>("arrow='#arrow' image='#icon' text='#t' icon='#icon'");
        bar.SetNum(12);
        Assert.Equal(("12", true, false), (bar.text.Content, bar.text.IsShown, bar.icon.IsShown));
        bar.SetIcon("tower");
        Assert.Equal((false, true), (bar.text.IsShown, bar.icon.IsShown));
        bar.SetUp(Vector3.UnitX);
        Assert.Equal(1, Vector3.Dot(Vector3.UnitX, bar.arrow.Up), 0.001f);
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 1)]
    public void ASkillsIconGoesUnlessTheSkillLasts(bool lasts, float size)
    {
        var bar = Make<SkillBar>(
            "icon='#icon' anim='#pop'",
            "<SimpleAnimationHelper Id='pop' target='#icon' type='Scale' start='0 0 0' end='1 1 1' time='0.2' autoPlay='false' />"
        );
        if (lasts)
            bar.Set("charge", 0f, 5);
        else
            bar.Set("charge");
        Pass(0.5f);
        Assert.Equal(size, bar.icon.SceneObject.LocalScale.X);
        bar.Cancel();
        Assert.Equal(0, bar.icon.SceneObject.LocalScale.X);
    }

    [Fact]
    public void AHealthBarLosesItsBackgroundWithTheLastHealth()
    {
        var bar = Make<HealthBar>("health='#icon' bg='#icon' bgColor='#00ff00' enemy='#ff0000'");
        bar.SetHealth(0);
        Assert.Equal(Colour.Clear, bar.bg.Colour);
        bar.SetHealth(0.4f);
        Assert.Equal((_green, 0.4f), (bar.bg.Colour, bar.health.FillAmount));
        bar.Set(Identity.None, Group.None, Relation.Enemy);
        Assert.Equal(_red, bar.health.Colour);
    }

    [Theory]
    [InlineData("a fixed status", 1, "Done")]
    [InlineData("one that runs on", 0.75f, "Done")]
    [InlineData("one that ends by itself", 0.5f, "Roland")]
    public void ATitleGivesWayToAStatus(string kind, float fill, string after)
    {
        var bar = Make<TitleBar>("text='#t' bg='#icon' statusBg='#icon' cancelOffsetTime='0.4'");
        bar.SetName("Roland");
        if (kind == "a fixed status")
            bar.SetStatus("BTN_DONE", _red);
        else if (kind == "one that runs on")
            bar.SetStatus("BTN_DONE", _red, 1, 2);
        else
            bar.SetStatus("BTN_DONE", _red, 1, fills: true);
        bar.SetName("Roland");
        Pass(0.5f);
        Assert.Equal(fill, bar.statusBg.FillAmount, 0.03f);
        Assert.Equal("Done", bar.text.Content);
        Pass(0.7f);
        Assert.Equal("Done", bar.text.Content);
        Pass(0.4f);
        Assert.Equal(after, bar.text.Content);
        bar.CancelStatus();
        Pass(0.5f);
        Assert.Equal(("Roland", 0), (bar.text.Content, bar.statusBg.FillAmount));
    }

    [Fact]
    public void EveryLivingFigureHasAHealthBar()
    {
        var bars = Make<HealthsBar>(
            "item='#one'",
            "<Object Id='one' Active='false'><Image Id='fill' /><HealthBar health='#fill' bg='#fill' enemy='#ff0000' /></Object>"
        );
        bars.InitHealths([100, 40, 0]);
        Assert.Equal([true, true, false], bars.list.Select(bar => bar.show));
        Assert.Equal(0.4f, bars.list[1].health.FillAmount);
        bars.Set(Identity.None, Group.None, Relation.Enemy);
        Assert.All(bars.list, bar => Assert.Equal(_red, bar.health.Colour));
        bars.InitHealths([70]);
        Assert.Equal([true, false, false], bars.list.Select(bar => bar.show));
    }

    [Fact]
    public void ASimpleBarShowsOnlyTheStripsThatHaveSomethingToSay()
    {
        const string Strips = """
            <Object Id='s1'><SimpleIconBar helper='#icon' selectBg='#icon' /></Object>
            <Object Id='s2'><SimpleTimeBar ShowHelper='#icon' DateHelper='#icon' /></Object>
            <Object Id='s3'><SimpleHealthBar health='#icon' /></Object>
            <Object Id='s4'><SimpleHotBar hot='#icon' /></Object>
            <Object Id='s5'><SimpleModeBar helper='#icon' /></Object>
            """;
        var bar = Make<SimpleBar>(
            "SimpleIconBar='#s1' SimpleTimeBar='#s2' SimpleHealthBar='#s3' SimpleHotBar='#s4' SimpleModeBar='#s5'",
            Strips
        );
        Bar[] strips = [bar.SimpleIconBar, bar.SimpleTimeBar, bar.SimpleHealthBar, bar.SimpleHotBar, bar.SimpleModeBar];
        bar.Init("tower");
        Assert.Equal([true, false, false, false, false], strips.Select(strip => strip.show));
        bar.Init("tower", time: 5);
        bar.SetHot(0.5f);
        bar.SetMode("guard");
        Assert.Equal([true, true, false, true, true], strips.Select(strip => strip.show));
    }

    [Fact]
    public void AnInfoBarHasNoLevelZero()
    {
        const string Inner = """
            <Object Id='title'><TitleBar text='#t' /></Object>
            <Object Id='level'><IconBar icon='#icon' level='#t' /></Object>
            """;
        var bar = Make<InfoBar>("title='#title' icon='#level' buffList='#icon'", Inner);
        bar.SetName("Roland");
        Assert.Equal("Roland", bar.title.text.Content);
        bar.SetLevel(0);
        Assert.False(bar.icon.show);
        bar.SetLevel(3);
        Assert.Equal((true, "3"), (bar.icon.show, bar.icon.level.Content));
    }

    private T Make<T>(string fields, string more = "")
        where T : Bar
    {
        Open($"{Parts}{more}<Object><{typeof(T).Name} {fields} /></Object>", "{}");
        return Root.Find<T>()!;
    }
}
