namespace Hexmarch.Tests;

using Kiv;

/// <summary>The tables are loaded once per process, at the first look-up, so all look-ups are in this test.</summary>
public class LookUpTests
{
    [Fact]
    public void LookUpsReturnTheirEntriesAndDefaultsForUnknownKeys()
    {
        using var folder = new DataFolder();
        CacheTools.LoadData();
        BuiltIn.Source = (type, _) =>
            type == typeof(ColorSettings)
                ? new ColorSettings
                {
                    ColorGroups = [new() { type = "Player", list = [new() { key = "Player1", value = Colour.White }] }],
                }
            : type == typeof(FormationSettings)
                ? new FormationSettings { formationItems = [new() { key = "2", values = [new(1, 0), new(0, -0.5f)] }] }
            : type == typeof(ReplaceSettings)
                ? new ReplaceSettings { replaceItems = [new() { key = "card|3", value = "fire" }] }
            : type == typeof(ScreenSettings)
                ? new ScreenSettings { SizeItems = [new() { name = "1280x720", value = 1 }] }
            : type == typeof(TipSettings) ? new TipSettings { tipItems = ["a", "b", "c"] }
            : type == typeof(UserCustomSettings)
                ? new UserCustomSettings { customs = [new() { key = "won", value = 4 }, new() { value = 5 }] }
            : type == typeof(MapTagSettings)
                ? new MapTagSettings
                {
                    TagItems =
                    [
                        new()
                        {
                            id = "sea",
                            label = "海战",
                            show = true,
                        },
                    ],
                }
            : null;
        using var log = new LogCapture();
        try
        {
            Assert.Equal(
                [Colour.White, Colour.Black],
                [ColorTools.Get("Player", "Player1"), ColorTools.Get("Player-Player2")]
            );
            Assert.Equal([new(2, 0), new(0, -1)], FormationTools.Get(2, 2));
            Assert.Equal([new(1, 0), new(0, -0.5f)], FormationTools.Get(2, 1));
            Assert.Empty(FormationTools.Get(3, 1));
            Assert.Equal(["fire", ""], [ReplaceTools.GetSprite("card", "3"), ReplaceTools.Get("none")]);
            Assert.Equal(
                ("1280x720", 1, 0),
                (
                    ScreenTools.GetName(ScreenTools.Type.Size, 0),
                    ScreenTools.GetCount(ScreenTools.Type.Size),
                    ScreenTools.GetValue((ScreenTools.Type)9, 0)
                )
            );
            Assert.Equal(
                [4, -1, -1],
                [UserCustomTools.Get("won"), UserCustomTools.Get("lost"), UserCustomTools.Get("")]
            );
            Assert.Equal("""[{"id":"sea","label":"海战","show":true}]""", MapTagTools.GetAll().ToString());
            Assert.Equal(("海战", ""), (MapTagTools.Get("sea").label, MapTagTools.Get("land").label));

            Assert.Equal(["a", "b", "c", "a"], [TipTools.Get(), TipTools.Next(), TipTools.Next(), TipTools.Next()]);
            TipTools.SetIndex(9);
            Assert.Equal("a", TipTools.Get());

            Assert.Empty(log.Lines);
            Assert.Equal([""], CountryTools.GetCountrys());
            Assert.Equal("", BuffTools.Get("fire"));
            Assert.Equal(
                ["CountrySettings is not exist (Resources)", "BuffSettings is not exist (Resources)"],
                log.Texts
            );
        }
        finally
        {
            BuiltIn.Source = null;
        }
        Errors.Expect("Settings is not exist");
    }
}
