namespace project.game.view;

using System.Security.Cryptography;
using Hexmarch.Engine.Documents;
using project.core.view;

public sealed class RoomSettingDialogVM(Action onClose, Action onConfirm) : DialogVM(onClose, onConfirm)
{
    public Observable<string> RoomName { get; } = new("");
    public Observable<bool> IsPublic { get; } = new(true);
    public Observable<bool> IsAnonymous { get; } = new(false);

    /// <summary>Empty for a public room.</summary>
    public string Password { get; private set; } = "";

    /// <summary>Six digits.</summary>
    public static string GeneratePassword() => $"{RandomNumberGenerator.GetInt32(100000, 999999)}";

    /// <summary>Making the room private generates a new password every time.</summary>
    public void SetPublic(bool isPublic) => SetPassword(isPublic ? "" : GeneratePassword());

    public void SetPassword(string? password)
    {
        Password = password ?? "";
        IsPublic.Value = Password == "";
    }

    public void RefreshConfirmState() => SetConfirmEnabled(!string.IsNullOrWhiteSpace(RoomName.Value));
}

/// <summary>The host names the room, protects it with a generated password, or hides the players' names.</summary>
public sealed class RoomSettingDialog : DialogView
{
    public const string TemplateName = "RoomSettingDialog";

    private readonly RoomSettingDialogVM _vm;
    private readonly Switch _publicSwitch;
    private readonly Switch _anonymousSwitch;
    private Action<string, string, bool>? _onConfirm;

    public RoomSettingDialog()
    {
        _vm = new RoomSettingDialogVM(Hide, OnConfirm);
        LoadTemplate(TemplateName, _vm);
        _publicSwitch = new Switch(isOn: true, SetPublic) { Name = "public-toggle" };
        _anonymousSwitch = new Switch(isOn: false, isOn => _vm.IsAnonymous.Value = isOn) { Name = "anonymous-toggle" };
        PageView.ReplaceElement(Part(_publicSwitch.Name), _publicSwitch);
        PageView.ReplaceElement(Part(_anonymousSwitch.Name), _anonymousSwitch);
        Part("name-field").On<Changed<string>>(change => SetName(change.Value));
    }

    /// <param name="onConfirm">gets the name, the password (empty for a public room) and whether names are hidden</param>
    public void Show(
        string? currentName,
        string? currentPassword,
        bool isAnonymous,
        Action<string, string, bool>? onConfirm
    )
    {
        _onConfirm = onConfirm;
        SetName(currentName ?? "");
        _vm.SetPassword(currentPassword);
        _vm.IsAnonymous.Value = isAnonymous;
        _publicSwitch.SetValueWithoutNotify(_vm.IsPublic.Value);
        _anonymousSwitch.SetValueWithoutNotify(isAnonymous);
        UpdatePasswordDisplay();
        ShowDialog();
    }

    public override void Hide()
    {
        _onConfirm = null;
        base.Hide();
    }

    private void SetName(string name)
    {
        _vm.RoomName.Value = name;
        _vm.RefreshConfirmState();
    }

    private void SetPublic(bool isPublic)
    {
        _vm.SetPublic(isPublic);
        UpdatePasswordDisplay();
    }

    private void UpdatePasswordDisplay()
    {
        Part("password-display").IsDisplayed = !_vm.IsPublic.Value;
        Part<Label>("password-label").Text = _vm.Password;
    }

    private void OnConfirm()
    {
        var onConfirm = _onConfirm;
        Hide();
        onConfirm?.Invoke(_vm.RoomName.Value.Trim(), _vm.Password, _vm.IsAnonymous.Value);
    }
}
