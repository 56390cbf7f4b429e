/*
 * Checks the settings a player makes for the device: sound, display, volume and language. Choices
 * go in through GameCenter and are read back from Display, Mixer, SystemInput and Localization,
 * where they take effect. To show that a choice is stored, a test overwrites the live value and
 * starts the game again.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

public sealed class DeviceSettingsTests : ShellTest
{
    [Fact]
    public void EveryKindOfSoundHasAFileThatCanBeDecoded()
    {
        var kinds = Enum.GetValues<SoundType>().Except([SoundType.None]);
        Assert.All(kinds, kind => Assert.True(SoundTools.Get(kind) is { Seconds: > 0.1f }));
    }

    [Fact]
    public void TheFirstStartIsModestAndEveryChoiceSurvivesTheNext()
    {
        var center = GameCenter.single;
        Assert.Equal(
            (60, 75, 100, 50, 50, "中文", "1280x720"),
            (
                center.GetFrameRate(),
                center.GetResolution(),
                center.GetALLVolume(),
                center.GetBGMVolume(),
                center.GetEFFVolume(),
                center.GetLanguage(),
                center.GetSize()
            )
        );
        // 75 percent of 1920x1080; the 50 percent chosen below give 960x540.
        Assert.Equal(new(1440, 810), Display.Size);

        center.UpdateFrameRate(30);
        center.UpdateQuality(0);
        center.UpdateResolution(50);
        // A size that cannot be read must not keep the next start from working.
        center.UpdateSize("oops");
        center.SetBGMVolume(0);
        center.SetEFFVolume(100);
        Assert.Equal((-80, 5), (Mixer.Get(Mixer.Music), Mixer.Get(Mixer.Effects)));
        // These change only the live values, so what stands there after Start can only come from
        // the stored choices.
        Display.FrameRate = 10;
        Display.Quality = 2;
        Mixer.Set(Mixer.Music, 0);

        Start();
        Assert.Equal((30, 0, new(960, 540)), (Display.FrameRate, Display.Quality, Display.Size));
        Assert.Equal(0, Mixer.Get(Mixer.Music));
        // The music's volume is not back right after Start; it takes some frames.
        Run(12);
        Assert.Equal(-80, Mixer.Get(Mixer.Music));

        GameCenter.single.UpdateFull(1);
        Assert.Equal(
            (true, new(Display.Resolution.X, Display.Resolution.Y)),
            (SystemInput.full, SystemInput.resolution)
        );
    }

    [Fact]
    public void AnotherLanguageForgetsWhatServersSaid()
    {
        // Only the key that begins with "api" is forgotten. "my api" merely contains it and stays.
        CacheTools.SetVal("api12", "old", player: false);
        CacheTools.SetVal("my api", "kept", player: false);
        Frames.RunToEnd(Resource.LoadBundle("OnlineData", "", (_, _) => { }));
        GameCenter.single.ChangeLanguage("English");
        Assert.Equal(
            ("", "kept"),
            (CacheTools.GetVal("api12", "", player: false), CacheTools.GetVal("my api", "", player: false))
        );
        Assert.Equal(
            ("Not enough gold", "en"),
            (Texts.Find("金币不足"), Localization.Instance.GetLanguageAbbreviation())
        );
        GameCenter.single.ChangeLanguage("中文");
        Assert.Equal("金币不足", Texts.Find("金币不足"));
        Assert.Equal("金币不足", Localization.Instance.GetOnlineValue("金币不足"));
        Assert.Equal("", Texts.Find("nobody wrote this"));
    }

    [Fact]
    public void LanguageFilesHaveNotesAndQuotedTexts()
    {
        // The value ends at a second colon, so "more" is dropped. The backslash and n stay two
        // characters here, and GetLocalValue turns them into a line break. The lone "x" is passed
        // over, but a longer line without a colon throws.
        var texts = Localization.Cov("# a note\n\n  # another\nx\nstart: \"Go\"\nline: one\\ntwo: more\n");
        Assert.Equal(new Dictionary<string, string> { ["start"] = "Go", ["line"] = "one\\ntwo" }, texts);
        Assert.Throws<FormatException>(() => Localization.Cov("no colon"));
        Localization.Instance.Update(new Dictionary<Language, string> { [Language.Chinese] = "line: one\\ntwo" });
        Assert.Equal("one\ntwo", Localization.Instance.GetLocalValue("line"));
        // Chinese is the fallback in both directions, for an unknown name and for None.
        Assert.Equal(
            (Language.Chinese, Language.Korean, "中文"),
            (
                Localization.StringToLanguage("Klingon"),
                Localization.StringToLanguage("한국어"),
                Localization.LanguageToString(Language.None)
            )
        );

        using var log = new LogCapture();
        LogTools.settings.error = true;
        var tables = Localization.Parse(
            MessagePack.MessagePackSerializer.Serialize(new object[][] { ["card:fire", "Fire"], ["lonely", 1] })
        );
        // TestGuard fails a test that leaves a log switch changed.
        LogTools.settings.error = false;
        Assert.Equal("Fire", tables.Single().Value["fire"]);
        Assert.Contains("lonely", log.Texts.Single());
    }

    [Fact]
    public void WithoutAWindowThereIsNoPictureToTake()
    {
        (bool, string) answer = default;
        GameCenter.single.CaptureScreenshotTmp((isThere, path) => answer = (isThere, path));
        Run(12);
        // The answer began without a path, so the path shows that the callback has run.
        Assert.Equal((false, Folder.At("data/ScreenShot/tmp.png")), answer);
    }
}
