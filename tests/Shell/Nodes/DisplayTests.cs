namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>What the text, time, progress and image helpers show.</summary>
public class DisplayTests : NodeTest
{
    private const string Xp = "<SuperXPHelper dataKey='v' xpKey='xp' attrKey='user' xpInfoKey='table' Text='#label' />";

    [Theory]
    [InlineData(
        "<TextHelper dataKey='v' local='true' format='({0})' prefix='a' suffixKey='n' />",
        "'BTN_CLOSE'",
        "a(Close)3"
    )]
    [InlineData("<TextHelper dataKey='v' local='true' />", "'no such key'", "no such key")]
    [InlineData("<TextHelper dataKey='missing' placeholder='BTN_DONE' placeholderOnline='true' />", "0", "Done")]
    [InlineData(
        "<FormatTextHelper dataKey='v' judgeKey='missing' successFormat='-' failFormat='{0}/{1}' />",
        "'3,5'",
        "3/5"
    )]
    [InlineData("<NumberHelper dataKey='v' />", "0", "of the template")]
    [InlineData("<NumberHelper dataKey='v' max='99' />", "120", "99+")]
    [InlineData("<NumberHelper dataKey='v' min='1' placeholder='-' />", "-1", "-")]
    [InlineData(
        "<TotalNumHelper dataKey='v' numKey='a' numTotalKey='b' max='true' compareType='Equal' successFormat='{0}={1}' />",
        "{'a':12,'b':10}",
        "10=10"
    )]
    [InlineData("<TextProgressHelper dataKey='v' maxKey='n' />", "7", "3/3")]
    [InlineData("<BadgeHelper dataKey='v' Text='#label' />", "100", "99+")]
    [InlineData("<BadgeHelper dataKey='v' Text='#label' />", "0", "")]
    [InlineData("<AttrFormatHelper dataKey='v' attrKey='a' attrCountKey='b' format='{0}x{1}' />", "{'a':5}", "5x0")]
    [InlineData("<AttrHelper dataKey='v' attrKey='a' handle='TimeToSpeed' />", "{'a':1500}", "40")]
    [InlineData("<AttrHelper dataKey='v' attrKey='a' handle='Time' format='{0}s' />", "{'a':2500}", "2.5s")]
    [InlineData(
        "<AttrHelper dataKey='v' attrKey='a' handle='ReplaceValue'><list><Item value='10' text='low' /><Item value='20' text='high' /></list></AttrHelper>",
        "{'a':25}",
        "high"
    )]
    [InlineData(
        "<SuperAttrHelper attrDataKey='v' originalAttrDataKey='user' attrKey='time' handle='TimeToSpeed' changeFormat='{0}+{1}={2}' />",
        "{'time':1500}",
        "20+40=60"
    )]
    [InlineData(Xp, "3", "50/200")]
    [InlineData(Xp, "4", "200/200")]
    [InlineData(Xp, "9", "200/200")]
    [InlineData("<DateHelper dataKey='v' time='true' />", "3725", "01:02:05")]
    [InlineData("<DateHelper dataKey='v' />", "3725", "1970-01-01 01:02:05")]
    [InlineData(
        "<DateFormatHelper dataKey='v'><list><Item text='now' /><Item second='60' text='long ago' /></list></DateFormatHelper>",
        "1000",
        "long ago"
    )]
    [InlineData("<ProgressTextHelper dataKey='v' size='true' />", "1572864", "0MB / 1.5MB")]
    [InlineData("<ValuesHelper keys='v, table, name' format='{0:0%} {1} {2}' />", "0.354", "35% 3 Close")]
    public void ALabelShows(string helper, string value, string shown)
    {
        var state = $"{{'v':{value},'n':3,'name':'BTN_CLOSE','user':{{'xp':300,'time':3000}},'table':[100,250,450]}}";
        Open($"<Object Id='label'><Text Content='of the template' />{helper}</Object>", state);
        Assert.Equal(shown, Texts());
    }

    [Fact]
    public void AnotherLanguageShowsWithTheNextBinding()
    {
        Open(
            "<label text='BTN_CLOSE' /><label bind='v' /><label bind='v' verbatim='true' /><label values='v' />",
            "{'v':'BTN_DONE'}"
        );
        Assert.Equal("Close|Done|BTN_DONE|Done", Texts());
        Localization.Instance.Refresh("中文");
        Bind("{}");
        Assert.Equal("关闭|完成|BTN_DONE|完成", Texts());
    }

    [Fact]
    public void ATextThatWasSavedAsAKeyFollowsTheLanguage()
    {
        Open("<Object><Text Content='BTN_DONE' /><TextHelper /></Object>");
        Get<TextHelper>().SaveLocal();
        Localization.Instance.Refresh("中文");
        Bind("{}");
        Assert.Equal("完成", Texts());
    }

    [Fact]
    public void BubblesFollowTheirTextAndUnderlinesItsLines()
    {
        Open(
            """
            <Object><ContentTextHelper dataKey='v' text='#text' textRect='#text' imageRect='#bubble' maxWidth='200' lineHeight='30' horizontalPadding='10' verticalPadding='5' />
              <Object Id='bubble' Name='bubble'><RectNode /></Object>
              <Object Id='text' Name='text'><RectNode /><Text FontSize='30' /></Object>
            </Object>
            <Object><RectNode SizeDelta='300 200' /><Text Content='ab&#10;&#10;abcd' /><TextExtend /></Object>
            """,
            "{'v':'一二三四五六七八九十一二\\n一'}"
        );
        Assert.Equal(new(180, 120), RectOf("text").Size);
        Assert.Equal(new(200, 130), RectOf("bubble").Size);
        var bars = Get<TextExtend>().Underlines().ToList();
        Assert.True(
            bars is [var first, var second] && first.Height == 3 && second.Width > first.Width && second.Top > first.Top
        );
    }

    [Fact]
    public void NumbersCountAndTextsAreTyped()
    {
        Open(
            """
            <Object><Text /><AnimNumberHelper dataKey='n' time='2' eventKey='e' key='count' /></Object>
            <Object><Text /><AnimTextHelper dataKey='s' time='4' eventKey='e' key='typing' /></Object>
            """,
            "{'n':100,'s':'abcdefghij'}"
        );
        Pass(0.96f);
        Assert.Equal("50|ab", Texts());
        Get<AnimTextHelper>().Over();
        Pass(5);
        Assert.Equal(("100|abcdefghij", "End count"), (Texts(), Heard()));
    }

    [Fact]
    public void ACountdownWarnsAndTimesOutOnce()
    {
        Open(
            "<label><DateHelper dataKey='v' totalKey='total' dateAction='CountDown' number='true' tipTime='3' list='#warning' eventKey='e' /></label><box Id='warning' Name='warning' />",
            "{'v':10,'total':15}"
        );
        var warning = Named("warning").Get<StyledBox>()!;
        Assert.Equal(("5", false), (Texts(), warning.HasClass("on")));
        Pass(3.1f);
        Assert.Equal(("2", true, ""), (Texts(), warning.HasClass("on"), Heard()));
        Pass(5);
        Assert.Equal(("0", "TimeOut"), (Texts(), Heard()));
    }

    [Theory]
    [InlineData(
        "<ProgressHelper dataKey='end' Bar='#bar' anim='true' type='One' easeType='easeInQuad' eventKey='e' />",
        0.25f,
        1,
        "End"
    )]
    [InlineData(
        "<ProgressHelper dataKey='full' Bar='#bar' anim='true' animType='Process' time='4' eventKey='e' />",
        0.5f,
        1,
        "End"
    )]
    [InlineData("<TimeHelper dataKey='span' fillImage='#bar' eventKey='e' />", 0.5f, 1, "End")]
    [InlineData("<CoolTimeHelper dataKey='end' />", 0.5f, 0, "")]
    [InlineData(
        "<LoadingHelper dataKey='loading' Progress='#bar' refreshTime='0.1' /><ProgressHelper Bar='#bar' />",
        0.5f,
        0,
        ""
    )]
    [InlineData("<TimerHelper dataKey='end' dataType='Float' eventKey='e' />", 1, 1, "End")]
    public void ABarRunsForFourSecondsAndEndsOnce(string helpers, float halfway, float atTheEnd, string heard)
    {
        Open($"<Object Id='bar'><Image Fill='Right' />{helpers}</Object>");
        Pass(MathF.Ceiling(Stage.Clock.Time) - Stage.Clock.Time);
        var now = (int)MathF.Round(Stage.Clock.Time);
        Bind(
            $"{{'full':100,'end':{now + 4},'span':{{'start':{now},'count':4,'end':{now + 4}}},'loading':{{'time':{now + 4},'direction':-1}}}}"
        );
        Pass(2);
        Assert.Equal(halfway, Get<Image>().FillAmount, 0.05f);
        Assert.Equal("", Heard());
        Pass(4);
        Assert.Equal((atTheEnd, heard), (Get<Image>().FillAmount, Heard()));
    }

    [Fact]
    public void ADownloadSaysHowManyMegabytesOfHowManyBytesAreThere()
    {
        Open("<Object><Text /><ProgressTextHelper dataKey='v' size='true' /></Object>", "{'v':10485760}");
        Get<ProgressTextHelper>().SetProgress(0.25f);
        Assert.Equal("2.5MB / 10MB 10485760", Texts());
    }

    [Fact]
    public void ATimerInsideABoxRunsEachTimeTheBoxShows()
    {
        Open("<box show='on'><TimerHelper dataKey='on' time='0.2' eventKey='e' /></box>");
        for (var round = 0; round < 2; round++)
        {
            Bind("{'on':true}");
            Pass(0.5f);
            Assert.Equal("End", Heard());
            Bind("{'on':false}");
        }
    }

    [Fact]
    public void ACameraViewThatEndsLeavesItsPictureNeitherOnTheCameraNorOnTheImage()
    {
        Open(
            """
            <Object Id='eye'><Camera /></Object>
            <Object Id='screen'><RawImage /></Object>
            <Object Name='view'><ShowCamera targetCamera='#eye' image='#screen' /></Object>
            """
        );
        var (camera, image) = (Get<Camera>(), Get<RawImage>());
        Assert.Same(Assert.IsType<CameraPicture>(image.Texture), camera.Target);
        Named("view").Destroy();
        Pass(0.1f);
        Assert.Equal((null, null), (camera.Target, image.Texture));
    }

    [Theory]
    [InlineData(150, "150", 4)]
    [InlineData(800, "800", 1)]
    [InlineData(-1, "--", 5)]
    public void LatencyShowsAsBars(int latency, string text, int bars)
    {
        var children = string.Concat(Enumerable.Repeat("<icon />", 5));
        Open(
            $"<row><NetworkLatencyHelper leaf='false' dataKey='v' text='#text' />{children}</row><label Id='text'><TextHelper /></label>",
            $"{{'v':{latency}}}"
        );
        Assert.Equal((text, bars), (Texts(), Root.FindAll<Image>().Count(bar => bar.IsShown)));
    }

    [Fact]
    public void TwoViewsAlternateWhileTheirFlagHolds()
    {
        Open(
            "<box><PollingHelper dataKey='v' primary='#a' secondary='#b' interval='1' /><label Id='a' text='A' /><label Id='b' text='B' /></box>",
            "{'v':true}"
        );
        Assert.Equal("A", Texts());
        Pass(1.2f);
        Assert.Equal("B", Texts());
        Bind("{'v':false}");
        Pass(1.2f);
        Assert.Equal("A", Texts());
    }

    [Fact]
    public void AnIconStaysWhenTheNextIsMissingButAWidgetsIconIsEmptied()
    {
        Open(
            "<Object><Image /><ImageHelper dataKey='v' type='Unit' /></Object><icon bind='v' group='Unit' />",
            "{'v':'archer'}"
        );
        var archer = Resources.Load<Texture>("icons/Unit/archer")!;
        Assert.Equal([archer, archer], Root.FindAll<Image>().Select(image => image.Sprite));
        Bind("{'v':'nobody'}");
        Assert.Equal([archer, null], Root.FindAll<Image>().Select(image => image.Sprite));
    }

    [Fact]
    public void AWebPictureLoadsWhenItIsSeenIsCachedAndNeverReplacesANewerOne()
    {
        var folder = Directory.CreateDirectory(Folder.At("web")).FullName;
        File.WriteAllBytes(Path.Combine(folder, "a.png"), new Picture(3, 3).ToPng());
        File.WriteAllBytes(Path.Combine(folder, "b.png"), new Picture(5, 5).ToPng());
        using var server = new FileServer(folder);
        var (a, b) = (
            new Uri(new(server.Address), "a.png").ToString(),
            new Uri(new(server.Address), "b.png").ToString()
        );
        Open(
            "<Object Name='image'><RectNode AnchoredPosition='-5000 0' /><Image /><WebImageHelper dataKey='v' /></Object>",
            $"{{'v':'{a}'}}"
        );
        var (image, helper) = (Get<Image>(), Get<WebImageHelper>());
        Assert.EndsWith(Path.Combine("imageCache", "1099313834.png"), helper.GetCachedFilePath("abc"));
        Pass(0.2f);
        Assert.Equal(0, server.Served);
        RectOf("image").AnchoredPosition = Vector2.Zero;
        Frames.Until(() => image.Sprite?.Width == 3);

        // The cached picture is there at once, while the other one is still on its way.
        Bind($"{{'v':'{b}'}}");
        Bind($"{{'v':'{a}'}}");
        Frames.Until(() => File.Exists(helper.GetCachedFilePath(b)));
        Assert.Equal((3, 2), (image.Sprite?.Width, server.Served));
        Bind("{'v':''}");
        Assert.Null(image.Sprite);
        Bind($"{{'v':'{a}'}}");
        Assert.Equal(3, image.Sprite?.Width);

        // A damaged cache file is fetched once more, and then serves again.
        File.WriteAllBytes(helper.GetCachedFilePath(b), [1, 2, 3]);
        Bind($"{{'v':'{b}'}}");
        Frames.Until(() => image.Sprite?.Width == 5);
        Bind($"{{'v':'{a}'}}");
        Bind($"{{'v':'{b}'}}");
        Assert.Equal((5, 3), (image.Sprite?.Width, server.Served));
    }

    /// <summary>A stranger's room can name another version of its picture many times a second.</summary>
    [Fact]
    public void APictureThatChangesAllTheTimeIsFetchedRarelyAndFillsNoDisk()
    {
        var folder = Directory.CreateDirectory(Folder.At("web")).FullName;
        File.WriteAllBytes(Path.Combine(folder, "a.png"), new Picture(3, 3).ToPng());
        using var server = new FileServer(folder);
        var address = new Uri(new(server.Address), "a.png").ToString();
        Open(
            "<Object><Image /><WebImageHelper dataKey='v' versionKey='version' pause='1000' /></Object>",
            $"{{'v':'{address}','version':0}}"
        );
        var (image, helper) = (Get<Image>(), Get<WebImageHelper>());
        Frames.Until(() => image.Sprite?.Width == 3);
        var cache = Path.GetDirectoryName(helper.GetCachedFilePath(address))!;
        for (var number = 0; number < 300; number++)
        {
            var old = Path.Combine(cache, $"{number}.png");
            File.WriteAllBytes(old, []);
            File.SetLastWriteTimeUtc(old, DateTime.UnixEpoch);
        }

        for (var version = 1; version <= 50; version++)
            Bind($"{{'version':{version}}}");
        Assert.Equal(1, server.Served);

        Stage.Step(1000);
        Frames.Until(() => File.Exists(helper.GetCachedFilePath(address)));
        Assert.Equal((2, 200), (server.Served, Directory.GetFiles(cache).Length));

        // While it waits, it looks for its file once.
        Bind("{'version':60}");
        var own = helper.GetCachedFilePath(address);
        Bind("{'version':61}");
        using (File.Open(own, FileMode.Create, FileAccess.Write, FileShare.None))
        using (var log = PlatformLog.Capture())
        {
            Bind("{'version':60}");
            Pass(0.5f);
            Assert.Single(log.Texts, line => line.Contains("could not be read"));
        }
        Errors.Expect("could not be read");

        // No version hits the file of another picture.
        Bind("{'version':23}");
        var file = helper.GetCachedFilePath("1");
        Bind("{'version':3}");
        Assert.NotEqual(file, helper.GetCachedFilePath("12"));
    }

    /// <summary>Rooms of one stranger can fill the list, and each picture may have half a megabyte.</summary>
    [Fact]
    public void LargePicturesOfStrangersDoNotFillTheLine()
    {
        var folder = Directory.CreateDirectory(Folder.At("web")).FullName;
        File.WriteAllBytes(Path.Combine(folder, "a.png"), [.. new Picture(3, 3).ToPng(), .. new byte[1 << 20]]);
        using var server = new FileServer(folder);
        var address = new Uri(new(server.Address), "a.png").ToString();
        Open(
            "<Object><Image /><WebImageHelper dataKey='v' versionKey='version' pause='0.001' /></Object>",
            $"{{'v':'{address}','version':0}}"
        );
        var helper = Get<WebImageHelper>();
        for (var version = 1; version <= 6; version++)
        {
            Frames.Until(() => File.Exists(helper.GetCachedFilePath(address)));
            Bind($"{{'version':{version}}}");
        }
        Pass(0.5f);
        Assert.Equal(6, server.Served);

        Stage.Step(1000);
        Frames.Until(() => File.Exists(helper.GetCachedFilePath(address)));
    }

    [Fact]
    public void PicturesOfStrangersThatAreStillOnTheirWayCountToo()
    {
        var folder = Directory.CreateDirectory(Folder.At("web")).FullName;
        File.WriteAllBytes(Path.Combine(folder, "a.png"), new Picture(3, 3).ToPng());
        using var server = new FileServer(folder);
        const string Row = "<Object><Image /><WebImageHelper dataKey='v' pause='5' /></Object>";
        Open(
            $"<Object>{string.Concat(Enumerable.Repeat(Row, 40))}</Object>",
            $"{{'v':'{new Uri(new(server.Address), "a.png")}'}}"
        );
        Frames.Until(() => Root.FindAll<Image>().All(image => image.Sprite?.Width == 3));
        Assert.InRange(server.Served, 1, 11);
    }

    [Fact]
    public void WhileAStrangersPicturesChangeAllTheTimeThoseOfOthersStillCome()
    {
        var folder = Directory.CreateDirectory(Folder.At("web")).FullName;
        File.WriteAllBytes(Path.Combine(folder, "a.png"), [.. new Picture(3, 3).ToPng(), .. new byte[500 << 10]]);
        using var strangers = new FileServer(folder);
        using var others = new FileServer(folder);
        const string Changing =
            "<Object><Image /><WebImageHelper dataKey='v' versionKey='version' pause='5' /></Object>";
        Open(
            $"<Object>{string.Concat(Enumerable.Repeat(Changing, 4))}<Object><Image /><WebImageHelper dataKey='other' pause='5' /></Object></Object>",
            $"{{'v':'{new Uri(new(strangers.Address), "a.png")}'}}"
        );
        var version = 0;
        while (version < 40)
        {
            Change();
            Stage.Step(5);
        }

        Bind($"{{'other':'{new Uri(new(others.Address), "a.png")}'}}");
        Frames.Until(() =>
        {
            Change();
            return others.Served > 0;
        });

        void Change() => Bind($"{{'version':{++version}}}");
    }

    [Theory]
    [InlineData("inside.png", true)]
    [InlineData("../outside.png", false)]
    public void ALocalPictureComesOnlyFromTheDataFolder(string name, bool isShown)
    {
        Directory.CreateDirectory(Machine.DataFolder);
        File.WriteAllBytes(Path.Combine(Machine.DataFolder, name), new Picture(3, 3).ToPng());
        Open("<Object><Image /><LocalImageHelper dataKey='v' /></Object>", $"{{'v':'{name}'}}");
        Assert.Equal(isShown, Get<Image>().Sprite is not null);
    }
}
