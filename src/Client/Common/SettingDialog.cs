namespace project.game.view;

using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;
using project.game.define;

/// <summary>A choice of a setting: the key of its caption, and what is reported for it.</summary>
public sealed record SettingOption(string Label, string Value);

/// <summary>A row of the settings dialog: of the type "bool" a switch, of the type "string" a choice.</summary>
public sealed record SettingItem(string Key, string Label, string Type)
{
    public bool BoolValue { get; init; }
    public string StringValue { get; init; } = "";
    public SettingOption[] Options { get; init; } = [];
}

/// <summary>A list of settings. Every change is reported at once, by the setting's key.</summary>
public sealed class SettingDialog : DialogView
{
    private const string ActiveOption = "setting-option--active";

    private readonly Element _settingBody;
    private Action? _onClose;

    public SettingDialog()
    {
        AddClass("dialog-overlay");
        var frame = BuildFrame("BATTLE_SETTINGS");
        frame.OnDismiss(Hide);
        _settingBody = frame.Body.Append("setting-body");
        // Whoever looks for the keys looks here. The handbook's sentence names them.
        var help = Define.LoadData(DescriptionData.type, DescriptionData.fields);
        frame.Body.Append(new GameLabel(help.First(row => row["key"].Text == "camera")["desc"].Text), "setting-note");
    }

    public void Show(
        IEnumerable<SettingItem> settings,
        Action<string, bool>? onBoolChanged,
        Action<string, string>? onStringChanged,
        Action? onClose
    )
    {
        _onClose = onClose;
        _settingBody.Clear();
        foreach (var item in settings)
        {
            if (item.Type == "bool")
                AddRow(item).Add(new Switch(item.BoolValue, isOn => onBoolChanged?.Invoke(item.Key, isOn)));
            else if (item.Type == "string")
                AddStringRow(item, onStringChanged);
        }
        ShowDialog();
    }

    public override void Hide()
    {
        _onClose?.Invoke();
        base.Hide();
    }

    private Element AddRow(SettingItem item)
    {
        var row = _settingBody.Append("setting-row");
        row.Append(new GameLabel(item.Label, localize: true), "setting-label");
        return row;
    }

    private void AddStringRow(SettingItem item, Action<string, string>? onChanged)
    {
        var options = AddRow(item).Append("setting-options");
        foreach (var option in item.Options)
        {
            var button = options.Append(
                option.Value == item.StringValue ? $"setting-option {ActiveOption}" : "setting-option"
            );
            button.Append(new GameLabel(option.Label, localize: true), "setting-option-label");
            button.OnClick(
                SoundType.Switch,
                () =>
                {
                    foreach (var other in options.Children)
                        other.RemoveClass(ActiveOption);
                    button.AddClass(ActiveOption);
                    onChanged?.Invoke(item.Key, option.Value);
                }
            );
        }
    }
}
