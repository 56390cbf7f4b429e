namespace Hexmarch.Tests;

using System.Numerics;
using System.Text.RegularExpressions;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;
using project.game.view;

/// <summary>A campaign's markup with every kind of tag, as a page and as a dialog.</summary>
public sealed partial class CampaignScene : ViewScene
{
    private const string Body = """
        <img src="banner" />
        <h>Harvest week 丰收周</h>
        <p>Win <b>three</b> matches for <color value="#d65745">double</color> gold. 赢得<size value="32">三场</size>对局。</p>
        <p><a act="open_url" arg="https://example.org/rules?a|b"><u>Rules</u></a></p>
        <tabs>
          <tab title="DIALOG_REWARD">
            <row gap="20">
              <reward key="gold" num="500" slot="1" act="claim_reward" size="sm" />
              <reward key="crystal" num="30" slot="2" act="claim_reward" size="sm" />
              <item type="Item" key="cannon" num="2" slot="3" size="sm" />
              <col style="flex-grow: 1; align-items: flex-end"><btn act="goto_match" arg="101">Play</btn></col>
            </row>
          </tab>
          <tab title="设置">
            <ul><li>Matches against people count</li><li>Ends on <i>Sunday</i></li></ul>
            <row gap="20">
              <label loc="提示" /><switch act="remind" /><cost count="2" /><dropdown act="mode" options="Duel,Teams,Free" />
            </row>
          </tab>
        </tabs>
        """;

    private static readonly string[] Numbers =
    [
        "NaN",
        "Infinity",
        "-Infinity",
        "1e38",
        "-1e38",
        "-1",
        "0",
        "1e-40",
        "99999%",
    ];

    private static readonly string[] Fragments =
    [
        .. "< > \" = / & &lt; \0 \n \u200b \ud83d </#root> </row> <row> <col> <tabs> <tab> <b> <ul> <li> <close> <page> <hr>".Split(
            ' '
        ),
        "<p class=\"dialog-mask\">",
        "<col class=\"toast-container campaign-scroll\">",
        "<space h=\"9\">",
        "<size value=\"999\">",
        "<img w=\"5\" h=\"5\" src=\"../../x\">",
        "<dropdown index=\"-7\">",
    ];

    private static readonly string[] Properties =
        "width height top left right bottom margin padding font-size border-radius border-width opacity flex-grow".Split(
            ' '
        );

    private readonly List<string> _acts = [];
    private readonly Dictionary<string, int> _claims = new() { ["1"] = 2, ["2"] = 1 };
    private CampaignView _campaign = null!;

    protected override DocumentTemplate DefaultView => GalleryView.Template();

    protected override void Build()
    {
        base.Build();
        _campaign = new CampaignView(Root);
        GalleryView.Offer("page", () => Show($"<page title=\"Harvest 丰收\">{Body}<close/></page>"));
        GalleryView.Offer("dialog", () => Show($"<dialog title=\"Harvest 丰收\">{Body}</dialog>"));
    }

    private void Show(string markup) => _campaign.Show(markup, Act, slot => _claims.GetValueOrDefault(slot));

    private void Act(string act, string? arg)
    {
        _acts.Add($"{act} {arg}");
        if (act == "claim_reward")
        {
            _claims[arg!] = 2;
            _campaign.Refresh();
        }
    }

    [Theory]
    [InlineData(Chinese, "page")]
    [InlineData(English, "page")]
    [InlineData(Chinese, "dialog")]
    [InlineData(English, "dialog")]
    public void EveryControlOfTheMarkupReportsItsAction(string language, string host)
    {
        // The sample campaign is written in both languages at once.
        AllowLayoutFault("Chinese in the English");
        Open(language);
        Click(host);
        Run(0.8f);
        Look(host);
        Assert.Single(AllShown("item-claimed"));
        Click(Shown("item-claimable-border"));
        Assert.Equal(2, AllShown("item-claimed").Count);
        Click("2");
        Click("Play");
        ClickStartOf("Rules");

        Click("设置");
        Assert.Empty(AllShown("item-root"));
        Click(Shown("switch"));
        Click("Duel");
        Look($"{host}-choice");
        Click("Teams");
        Assert.Equal(
            ["claim_reward 2", "goto_match 101", "open_url https://example.org/rules?a|b", "remind 1", "mode Teams"],
            _acts
        );

        Click(Shown("btn-close"));
        Settle();
        Assert.Empty(AllShown("campaign-content"));
    }

    [Fact]
    public void OnlyWebAddressesReachTheHandlerOfLinks()
    {
        Open(Chinese);
        foreach (
            var address in new[]
            {
                "file:///etc/passwd",
                "/bin/sh",
                "javascript:x()",
                "httpx://a",
                "",
                "HTTP://a.example/",
            }
        )
        {
            Show(
                $"<p><a act=\"open_url\" arg=\"{address}\">Link</a></p><btn act=\"open_url\" arg=\"{address}\">Go</btn>"
            );
            Settle();
            ClickStartOf("Link");
            Click("Go");
        }
        Assert.Equal(["open_url HTTP://a.example/", "open_url HTTP://a.example/"], _acts);
    }

    [Fact]
    public void AWebImageAppearsAndOneThatIsMissingOrHugeIsReported()
    {
        Open(Chinese);
        using var folder = new DataFolder();
        File.WriteAllBytes(folder.At("red.png"), new Picture(1, 1, [255, 0, 0, 255]).ToPng());
        File.WriteAllBytes(
            folder.At("huge.gif"),
            [.. "GIF89a"u8, 0, 128, 1, 128, 0, 0, 0, 44, 0, 0, 0, 0, 0, 128, 1, 128, 0, 2, 1, 0, 0, 59]
        );
        using var server = new FileServer(folder.Path);
        using var log = PlatformLog.Capture();
        Show(
            string.Concat(
                "red.png none.png huge.gif".Split(' ').Select(file => $"<img h=\"80\" src=\"{server.Address}{file}\">")
            )
        );
        var image = AllShown("rt-img")[0];
        RunUntil(
            () =>
                image.Style.BackgroundImage is not null && log.Texts.Count(text => text.Contains("图片下载失败")) == 2,
            "all answered",
            120
        );
        Assert.True(Seen.IsLike(Look("web-image").At(Middle(image)), new Colour(1, 0, 0)));
    }

    [Fact]
    public void MutatedMarkupNeverThrowsHangsOrMovesThePage()
    {
        Open(Chinese);
        using var log = PlatformLog.Capture();
        Show("<page>");
        Settle();
        var page = Root.Find<CampaignPage>()!;
        var back = Shown("page-back-btn");
        var frame = Shown("campaign-scroll");
        var restingFrame = frame.WorldRect;
        var backAt = new Vector2(back.WorldRect.MidX, back.WorldRect.MidY);

        var random = new Random(30);
        foreach (
            var (i, markup) in Floods().Concat(Enumerable.Range(0, 10_000).Select(_ => Mutate(Body, random))).Index()
        )
        {
            page.Content.SetMarkup(markup);
            // Styles, layout and hit testing for each of them; painting, which is slow here, for some.
            Stage.IsSeen = false;
            Stage.Step(1 / 60f);
            if (i < 10 || i % 200 == 0)
                Frames(1);
            var isSound = page.FindAll<Element>()
                .TrueForAll(element => float.IsFinite(element.X + element.Y + element.Width + element.Height));
            Assert.True(
                isSound && frame.WorldRect == restingFrame && Panel.Pick(backAt)!.IsInside(back),
                $"text {i} broke the page: {markup}"
            );
        }
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>What no mutation reaches: one piece many thousand times.</summary>
    private static IEnumerable<string> Floods() =>
        new[]
        {
            "<",
            "&lt;",
            "<row>a",
            "<b>a",
            "<tabs><tab>",
            "<col style=\"width: 1e9%; padding: 1e9\">",
            "<p a=",
        }.Select(piece => string.Concat(Enumerable.Repeat(piece, 5000)));

    private static string Mutate(string text, Random random)
    {
        for (var count = random.Next(1, 8); count > 0; count--)
        {
            var start = random.Next(text.Length + 1);
            var end = Math.Min(text.Length, start + random.Next(80));
            text = random.Next(5) switch
            {
                0 => text.Remove(start, end - start),
                1 => text.Insert(random.Next(text.Length + 1), text[start..end]),
                2 => text.Insert(start, Any(Fragments)),
                3 => text.Insert(
                    start,
                    $"<col style=\"{Style()}; {Style()}; position: {Any(["absolute", "relative"])}\">"
                ),
                _ => QuotedNumber().Replace(text, found => random.Next(3) == 0 ? Any(Numbers) : found.Value),
            };
        }
        return text;

        string Any(string[] choices) => choices[random.Next(choices.Length)];
        string Style() => $"{Any(Properties)}: {Any(Numbers)}";
    }

    /// <summary>A paragraph is as wide as the page, its link only as wide as its words.</summary>
    private void ClickStartOf(string linkText)
    {
        var paragraph = AllShown("rt-p")
            .OfType<Label>()
            .Single(label => label.Text.Contains($">{linkText}<"))
            .WorldRect;
        Click(ToScreen(new Vector2(paragraph.Left + 15, paragraph.MidY)));
    }

    [GeneratedRegex("(?<=\")[0-9]+(?=\")")]
    private static partial Regex QuotedNumber();
}
