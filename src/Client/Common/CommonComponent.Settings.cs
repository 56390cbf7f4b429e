namespace project.core.component;

using Game.Spaces;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.view;
using ScreenList = Kiv.ScreenTools.Type;

// The game centre applies and stores sound, screen and language, which all players of a device share. The settings of battles are the
// player's own, and are stored here.
public sealed partial class CommonComponent
{
    private const string SettingPrefix = "GAME-SETTING:";
    private const string WindowWatch = "windowSize";

    private static readonly string[] languages = Localization.GetLanguageList();

    private static readonly ScreenOption[] ScreenOptions =
    [
        new(Keys.ChangeFull, "full", ScreenList.Full, () => Center.GetFull(), value => Center.UpdateFull(value.Int)),
        new(Keys.ChangeSize, "size", ScreenList.Size, ReadSize, value => Center.UpdateSize(value.Text)),
        new(
            Keys.ChangeQuality,
            "quality",
            ScreenList.Quality,
            () => Center.GetQuality(),
            value => Center.UpdateQuality(value.Int)
        ),
        new(
            Keys.ChangeResolution,
            "resolution",
            ScreenList.Resolution,
            () => Center.GetResolution(),
            value => Center.UpdateResolution(value.Int)
        ),
        new(
            Keys.ChangeFrameRate,
            "frameRate",
            ScreenList.FrameRate,
            () => Center.GetFrameRate(),
            value => Center.UpdateFrameRate(value.Int)
        ),
    ];

    private Vector2Int _shownSize;

    /// <summary>Runs in place of the panel of battle settings, for a page that has its own. The page clears it when it ends.</summary>
    public Action? OnGameSettingClick { get; set; }

    private static GameCenter Center => GameCenter.single;
    private Json GameSettings => state[Keys.GameSettingInfo];

    public void InitSetting(string key, string defaultValue)
    {
        // Earlier versions kept one for all players.
        var former = CacheTools.GetVal(SettingPrefix + key, defaultValue, player: false);
        GameSettings[key] = CacheTools.GetVal(SettingPrefix + key, former, player: true);
    }

    public void InitSetting(string key, bool defaultValue)
    {
        var former = CacheTools.GetVal(SettingPrefix + key, defaultValue, player: false);
        GameSettings[key] = CacheTools.GetVal(SettingPrefix + key, former, player: true);
    }

    /// <summary>Reads the settings of battles, or their defaults.</summary>
    public void InitBattleSettings()
    {
        foreach (var setting in BattleSettings.All)
        {
            if (setting.Options.Length > 0)
                InitSetting(setting.Key, setting.StringValue);
            else
                InitSetting(setting.Key, setting.BoolValue);
        }
    }

    /// <summary>Missing for a key that was never initialised.</summary>
    public Json GetSetting(string key) => GameSettings[key];

    public void SetSetting(string key, string value)
    {
        GameSettings[key] = value;
        CacheTools.SetVal(SettingPrefix + key, value, player: true);
        ShowBattleSettings();
    }

    public void SetSetting(string key, bool value)
    {
        GameSettings[key] = value;
        CacheTools.SetVal(SettingPrefix + key, value, player: true);
        ShowBattleSettings();
    }

    /// <summary>Brings the panel's rows up to date.</summary>
    private void ShowBattleSettings()
    {
        state[Keys.GameSettingList] = Json.List(BattleSettings.Read(this).Select(RowOf));
        Page.RefreshUI();
    }

    private static Json RowOf(SettingItem setting) =>
        Json.Object()
            .With(Keys.Key, setting.Key)
            .With(Keys.Label, setting.Label)
            .With(Keys.IsOn, setting.BoolValue)
            .With(
                Keys.Options,
                Json.List(
                    setting.Options.Select(option =>
                        Json.Object()
                            .With(Keys.Key, setting.Key)
                            .With(Keys.Label, option.Label)
                            .With(Keys.Value, option.Value)
                            .With(Keys.IsOn, option.Value == setting.StringValue)
                    )
                )
            );

    /// <summary>Reads the choices and the chosen values into the state.</summary>
    private void InitOptions()
    {
        state[Keys.AllValue] = Center.GetALLVolume();
        state[Keys.BgmValue] = Center.GetBGMVolume();
        state[Keys.EffValue] = Center.GetEFFVolume();
        state[Keys.LanguageKey] = Center.GetLanguage();
        state[Keys.LanguageSelect] = Json.List(languages.Select(name => (Json)name));
        state[Keys.LanguageValue] = Math.Max(0, Array.IndexOf(languages, Center.GetLanguage()));
        foreach (var option in ScreenOptions)
        {
            var indexes = Enumerable.Range(0, option.Count);
            var stored = option.Read();
            var names = indexes.Select(index => ScreenTools.GetName(option.List, index)).ToList();
            if (option.List == ScreenList.Size && !names.Contains(stored.Text))
            {
                // As the player has dragged the window.
                state[option.ValueKey] = names.Count;
                names.Add(stored.Text);
            }
            state[option.SelectKey] = Json.List(names.Select(name => (Json)name));
            state[option.ValueKey] = indexes.FirstOrDefault(
                index => option.ValueAt(index).SameAs(stored),
                state[option.ValueKey].Int
            );
        }
    }

    private void InitSettingEvents()
    {
        Page.OnClick(Keys.ShowSetting, OpenSettings);
        OnDismiss(Keys.ShowSetting, Keys.SettingShow);
        OnVolume(Keys.ChangeAll, Keys.AllValue, volume => Center.SetALLVolume(volume));
        OnVolume(Keys.ChangeBgm, Keys.BgmValue, volume => Center.SetBGMVolume(volume));
        OnVolume(Keys.ChangeEff, Keys.EffValue, ChangeEffectVolume);
        foreach (var option in ScreenOptions)
            BindScreenOption(option);

        Page.OnClick(Keys.ShowLanguage, () => Set(Keys.LanguageShow, true));
        OnDismiss(Keys.ShowLanguage, Keys.LanguageShow);
        Page.OnChange(Keys.ChangeLanguage, (int index) => ChangeLanguage(index));
        Page.OnClick(Keys.ChangeLanguage, (int index) => ChangeLanguage(index));

        Page.OnClick(Keys.GameSetting, OpenGameSettings);
        Page.OnChange(Keys.GameSetting, (string key, string value) => SetSetting(key, value));
        Page.OnChange(Keys.GameSetting, (string key, bool value) => SetSetting(key, value));
        OnDismiss(Keys.GameSetting, Keys.GameSettingShow);
    }

    private void OpenSettings()
    {
        Center.KeepWindowSize();
        InitOptions();
        Set(Keys.SettingShow, true);
        Page.CancelRound(WindowWatch);
        Page.Round(WindowWatch, FollowWindow);
    }

    private static Json ReadSize() => Display.IsFullScreen ? Center.GetSize() : $"{Display.Size.X}x{Display.Size.Y}";

    /// <summary>The player may pull the window's edge while its size is on the screen.</summary>
    private void FollowWindow()
    {
        if (!state[Keys.SettingShow].Flag)
        {
            Page.CancelRound(WindowWatch);
        }
        else if (_shownSize != Display.Size)
        {
            _shownSize = Display.Size;
            InitOptions();
            Page.RefreshChildUI(this);
        }
    }

    private void OpenGameSettings()
    {
        if (OnGameSettingClick is { } ownPanel)
        {
            ownPanel();
            return;
        }
        InitBattleSettings();
        ShowBattleSettings();
        SetForPage(Keys.GameSettingShow, true);
    }

    /// <summary>A click at every tenth step lets the player hear the new volume.</summary>
    private void ChangeEffectVolume(int volume)
    {
        var before = Center.GetEFFVolume();
        Center.SetEFFVolume(volume);
        if (volume / 10 != before / 10)
            Center.PlayEFF(SoundType.Click);
    }

    private void OnVolume(string eventKey, string stateKey, Action<int> apply) =>
        Page.OnChange(
            eventKey,
            (int volume) =>
            {
                Set(stateKey, volume);
                apply(volume);
            }
        );

    private void BindScreenOption(ScreenOption option)
    {
        Page.OnChange(option.EventKey, (int index) => Choose(index));
        if (option.List == ScreenList.Full)
        {
            Page.OnEvent(option.EventKey, UIEvent.Switch, () => Choose(Chosen() == 0 ? 1 : 0));
        }
        else if (option.List != ScreenList.FrameRate)
        {
            Page.OnEvent(option.EventKey, UIEvent.Next, () => Choose(Chosen() + 1));
            Page.OnEvent(option.EventKey, UIEvent.Prev, () => Choose(Chosen() - 1));
        }

        int Chosen() => state[option.ValueKey].Int;

        void Choose(int index)
        {
            if (index < 0 || index >= option.Count)
                return;
            Set(option.ValueKey, index);
            option.Apply(option.ValueAt(index));
        }
    }

    private void ChangeLanguage(int index)
    {
        if (index == state[Keys.LanguageValue].Int || languages.ElementAtOrDefault(index) is not { } language)
            return;
        state.With(Keys.LanguageValue, index).With(Keys.LanguageKey, language).With(Keys.LanguageShow, false);
        Center.ChangeLanguage(language);
        // A guest's name is a text too.
        if (HasProfile)
            RefreshUser();
        Page.Trigger(CoreSystemEvent.ChangeLanguage);
        GameLabel.RefreshAll();
        Page.RefreshUI();
    }

    /// <summary>One list of the screen settings: its keys, and how its stored value is read and applied.</summary>
    private sealed record ScreenOption(
        string EventKey,
        string Name,
        ScreenList List,
        Func<Json> Read,
        Action<Json> Apply
    )
    {
        public string ValueKey => Name + "Value";
        public string SelectKey => Name + "Select";

        /// <summary>Sizes are listed from small to large, and those above the screen's are left out.</summary>
        public int Count => List == ScreenList.Size ? GameCenter.CountFittingSizes() : ScreenTools.GetCount(List);

        /// <summary>A window size is stored by its name, "1280x720".</summary>
        public Json ValueAt(int index) =>
            List == ScreenList.Size ? ScreenTools.GetName(List, index) : ScreenTools.GetValue(List, index);
    }
}
